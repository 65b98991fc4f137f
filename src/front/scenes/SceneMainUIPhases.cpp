#include "app/FollowCamera.h"
#include "app/GameSetting.h"
#include "core/AssetManager.h"
#include "core/EnumHelper.h"
#include "drawing/FreeLook.h"
#include "effects/FlyManager.h"
#include "effects/runtime/ParticleEffectManagerSystem.h"
#include "entities/CharacterManager.h"
#include "locale/TR.h"
#include "log/Analytics.h"
#include "model/GameAutoPotion.h"
#include "model/GameCollection.h"
#include "model/GameData.h"
#include "model/GameMail.h"
#include "model/GamePet.h"
#include "model/GamePlayer.h"
#include "model/QuestTrackManager.h"
#include "model/events/MessageEvents.h"
#include "model/events/QuickBarEvents.h"
#include "model/events/TargetEvents.h"
#include "runtime/Scene.h"
#include "scenes/SceneMainUI.h"
#include "session/GameNetworkStream.h"
#include "text/Encoding.h"
#include "text/ReadNumber.h"
#include "ui/slots/MouseController.h"
#include "world/CameraShakeController.h"
#include "world/MapConfig.h"
#include "world/MapManager.h"
#include "world/Pathfinding.h"

namespace GameMain
{
using enum MainCanvas;

// ---- appearance of the player's character on a new map

void SceneMainUI::OnMyCharacterLogin()
{
    GamePlayer::Instance().ClearSkillData(true);
    _isNewMap = true;
    Assets::UnloadUnused();
}

// Lets the camera look over the character's shoulder, without flying there from its last position.
static void StartCameraBehind(const Object& model, FreeLook& look)
{
    if (const auto character = CharacterManager::Instance().GetMainEntity())
    {
        // Models face backwards, see entities/Rotation.h.
        const glm::vec3 forward = FromAngles({0, character->GetRotation() - 180, 0}) * glm::vec3(0, 0, 1);
        look.TurnTo(model.Position() + forward);
    }
    look.Host()->SetActive(false); // restarts the camera
    look.Host()->SetActive(true);
}

void SceneMainUI::OnMyCharacterDataReceived(const Ref<Object>& model)
{
    if (const Ref<Object> rig = Scene::Find("FollowRig"))
    {
        const Ref<FreeLook> look = rig->Find("FreeLook")->Get<FreeLook>();
        look->Follow = look->LookAt = model;
        if (std::exchange(_isNewMap, false)) // false: the player has only mounted or dismounted
            StartCameraBehind(*model, *look);
    }
    Analytics::User(GameNetworkStream::Instance().GetUsername(), {{"character", GamePlayer::Instance().GetName()}});
    // MapConfig does the same, but only half a second after its start.
    if (const Ref<MapConfig> map = MapManager::Instance().GetMapConfig())
        map->ToggleSnowMode(MapManager::Instance().IsSnow());
}

// ---- phases

void SceneMainUI::OnEventPhaseChanged(EnumPhaseNetwork phase)
{
    if (phase == Phase_Game)
        Stop(_phaseTimeout);
    else if (phase != Phase_Offline && !disconnected)
        Restart(_phaseTimeout, *this, EndGameAfterTimeout());
    if (phase == Phase_Game) OnGamePhase();
    if (phase == Phase_Loading) OnLoadingPhase();
}

void SceneMainUI::OnGamePhase()
{
    _windows->EnableCanvases({MainCanvas::Canvas, Canvas1, Canvas3, CanvasHud, CanvasTouch, CanvasLayoutCustomizer},
                             true);
    _touchController->SetActive(true);
    _windows->EnableInput({MainCanvas::Canvas, Canvas1, Canvas3}, true);
    Restart(_loadingImageEnd, *this, HideLoadingImage());
    for (int32_t slot = 0; slot < QuickSlotCount; ++slot)
        QuickBarEvents::Instance().OnRefreshQuickSlot(slot);
    GamePlayer::Instance().SetAutoPlay(false);
    GameAutoPotion::LoadSetting();
    GamePet::LoadSetting();
    Restart(_enumeratorFetchMallToken, *this, FetchMallToken());
    _windows->NotifyWorldEntered();
}

// Hides the loading picture once the player's character exists, whose data may arrive after the map.
Routine SceneMainUI::HideLoadingImage()
{
    constexpr double MaxWait = 10; // seconds
    constexpr float FadeTime = 1;  // seconds until the character is fully visible
    const double deadline = Clock::RealTime() + MaxWait;
    co_await Until{[deadline] { return CharacterManager::Instance().GetMainEntity() || Clock::RealTime() > deadline; }};
    co_await Seconds{FadeTime};
    _trLoadingImage->SetActive(false);
    if (std::exchange(_resumesAutoHunt, false)) GamePlayer::Instance().SetAutoPlay(true);
}

// Cleans up after the last map, and hides everything but the loading picture until the game phase begins.
void SceneMainUI::OnLoadingPhase()
{
    Stop(_loadingImageEnd);
    if (MouseController::Instantiated()) MouseController::Instance().DetachObject();
    ReturnToBody(); // a player moved while dead is alive now, or dies again in the new land
    // Undoes what a death or a watched fight has hidden.
    ToggleMainUI(true);
    _windows->EnableCanvases({Canvas2}, true);
    _windows->ShowCanvases({CanvasDeath, CanvasObserver}, false);
    _windows->ShowCanvases({MainCanvas::Canvas, Canvas1, Canvas2, Canvas3, CanvasHud}, true);

    GameAutoPotion::ResetSetting();
    GamePet::ResetSetting();
    GameCollection::Instance().Clear();
    // Until the game phase begins.
    _windows->EnableCanvases({MainCanvas::Canvas, Canvas1, Canvas3, CanvasHud, CanvasTouch, CanvasLayoutCustomizer},
                             false);
    _touchController->SetActive(false);
    _windows->EnableInput({MainCanvas::Canvas, Canvas1, Canvas3}, false);
    if (Pathfinding::Instantiated()) Pathfinding::Instance().OnDeletePath();
    MessageEvents::Instance().ServerCommand(std::string("hide_horse_state")); // as if the server had sent it
    QuestTrackManager::Instance().Clear();
    GameMail::Instance().ClearMails();
    _trLoadingImage->SetActive(true);
    AssetManager::ReleaseAll();
    OnEventLoadingHide();
    _windows->EnableInput({Canvas2}, true);
    if (FlyManager::Instantiated()) FlyManager::Instance().Clear();
    ParticleEffectManagerSystem::GetSingleton().ClearEffects();
    ShowServerName();
    GamePlayer::Instance().SetAutoPlay(false);
    Stop(_enumeratorFetchMallToken);
    GamePlayer::Instance().SetMallUrlParameters({}); // from the last character
    _windows->NotifyMapLoading();
    Assets::UnloadUnused();
    if (CameraShakeController::Instantiated()) CameraShakeController::Instance().ShakeEnd();
}

void SceneMainUI::ShowServerName()
{
    const auto server = GameData::Instance().GetGameServer();
    const auto channel = GameData::Instance().GetGameServerChannel();
    std::string name = channel ? channel->Name : "";
    if (int32_t number; ReadNumber(name, number)) name = TR::LocalizeGame("CHANNEL_NORMAL", number);
    _textServerName->SetText(server ? Escape(server->Name + " - " + name) : "");
}

// ---- map changes

void SceneMainUI::OnEventWarp()
{
    _resumesAutoHunt = GamePlayer::Instance().IsAutoHuntNearGate();
    constexpr float Strength = 1.5f, ShakeSeconds = 5000; // practically until the next map loads, which ends it
    Stop(_soulAppearance);
    _windows->EnableCanvases({MainCanvas::Canvas, Canvas1, CanvasHud, CanvasTouch, CanvasLayoutCustomizer}, false);
    _windows->ShowCanvases({CanvasDeath, CanvasObserver}, false);
    _touchController->SetActive(false);
    _windows->EnableInput({MainCanvas::Canvas, Canvas1, Canvas2, Canvas3}, false);
    OnEventLoadingHide();
    Stop(_loadingImageEnd);
    _trLoadingImage->SetActive(false); // restarts the bar if the last journey's picture is still shown
    _trLoadingImage->SetActive(true);  // hides the old land, whose creatures disappear now
    Restart(_phaseTimeout, *this, EndGameAfterTimeout());
    if (CameraShakeController::Instantiated()) CameraShakeController::Instance().DoShake(Strength, ShakeSeconds);
    GamePlayer::Instance().ClearPet(); // pets disappear with the old land
}

void SceneMainUI::SelectCharacter()
{
    GameNetworkStream& session = GameNetworkStream::Instance();
    session.SendSelectCharacterPacket(session.GetCharacterSlot());
    TargetEvents::Instance().CloseTargetBoard();
}

void SceneMainUI::OnEventOnMapEnter()
{
    const std::string map = MapManager::Instance().GetMapName();
    _windows->ShowButton("ButtonToggleMinimap", Assets::Exists("ui/MiniMap/" + map + ".png"));
    _windows->ShowButton("ButtonToggleAtlas", Assets::Exists("ui/Atlas/" + map + "_atlas.png"));
    if (!map.empty()) _textMapName->SetText(TR::LocalizeGame(Upper(map)));
    const GameSetting& settings = GameSetting::Instance();
    OnSettingViewRange(settings.GetSettingInt(EnumSetting::Game_ViewRange));
    OnSettingViewRangeShop(settings.GetSettingInt(EnumSetting::Game_ViewRangeShop));
    CullingHelpers::SetFarClip(std::make_unique<EntityFarClip>()); // its distance also depends on the map
}

// ---- loading sign during requests to web services

void SceneMainUI::OnEventLoadingShow() { Restart(_enumeratorLoading, *this, ShowLoadingSign()); }

void SceneMainUI::OnEventLoadingHide()
{
    Stop(_enumeratorLoading);
    _goLoading->SetActive(false);
}

Routine SceneMainUI::ShowLoadingSign()
{
    co_await Seconds{0.5f}; // most replies come earlier
    _goLoading->SetActive(true);
}
}
