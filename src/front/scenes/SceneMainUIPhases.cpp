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
#include "model/GameSkill.h"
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

// ---- arrival of the player's character

void SceneMainUI::OnMyCharacterLogin()
{
    const GameNetworkStream& session = GameNetworkStream::Instance();
    GamePlayer::Instance().ClearSkillData(true);
    _isArriving = true;
    GameSkill::Instance().RegisterSkill(session.GetMainActorRace(), std::to_string(session.GetMainActorSkillGroup()),
                                        EnumEmpire(session.GetMainActorEmpire()));
    Assets::UnloadUnused();
}

void SceneMainUI::OnMyCharacterDataReceived(const Ref<Object>& model)
{
    if (const Ref<Object> rig = Scene::Find("FollowRig"))
    {
        const Ref<FreeLook> look = rig->Find("FreeLook")->Get<FreeLook>();
        look->Follow = look->LookAt = model;
        if (std::exchange(_isArriving, false)) // else the player has only mounted or dismounted
        {
            if (const auto hero = CharacterManager::Instance().GetMainEntity()) // looks over the player's shoulder
                look->TurnTo(model->Position() + FromAngles({0, hero->GetRotation() - 180, 0}) * glm::vec3(0, 0, 1));
            look->Host()->SetActive(false); // restarts the camera, so that it doesn't fly to the player
            look->Host()->SetActive(true);
        }
    }
    Analytics::User(GameNetworkStream::Instance().GetUsername(), {{"character", GamePlayer::Instance().GetName()}});
    if (const Ref<MapConfig> map = MapManager::Instance().GetMapConfig())
        map->ToggleSnowMode(MapManager::Instance().IsSnow());
}

// ---- phases

void SceneMainUI::OnEventPhaseChanged(EnumPhaseNetwork phase)
{
    if (phase == Phase_Game)
        Stop(_enumeratorMove);
    else if (phase != Phase_Offline && !disconnected)
        Restart(_enumeratorMove, *this, WatchMove());
    if (phase == Phase_Game) OnGame();
    if (phase == Phase_Loading) OnLoadingPhase();
}

void SceneMainUI::OnGame()
{
    constexpr int32_t QuickSlots = 36;
    _windows->EnableCanvases({MainCanvas::Canvas, Canvas1, Canvas3, CanvasHud, CanvasTouch, CanvasLayoutCustomizer},
                             true);
    _touchController->SetActive(true);
    _windows->EnableInput({MainCanvas::Canvas, Canvas1, Canvas3}, true);
    Restart(_enumeratorPicture, *this, ShowLand());
    for (int32_t slot = 0; slot < QuickSlots; ++slot)
        QuickBarEvents::Instance().OnRefreshQuickSlot(slot);
    GamePlayer::Instance().SetAutoPlay(false);
    GameAutoPotion::LoadSetting();
    GamePet::LoadSetting();
    Restart(_enumeratorFetchMallToken, *this, FetchMallToken());
    _windows->NotifyWorldEntered();
}

// Hides the loading picture once the player's character exists, whose data may arrive after the map.
Routine SceneMainUI::ShowLand()
{
    constexpr double Patience = 10;
    constexpr float Appearing = 1; // seconds until the character is fully visible
    const double end = Clock::RealTime() + Patience;
    co_await Until{[end] { return CharacterManager::Instance().GetMainEntity() || Clock::RealTime() > end; }};
    co_await Seconds{Appearing};
    _trLoadingImage->SetActive(false);
    if (std::exchange(_huntGoesOn, false)) GamePlayer::Instance().SetAutoPlay(true);
}

void SceneMainUI::OnLoadingPhase()
{
    Stop(_enumeratorPicture);
    if (MouseController::Instantiated()) MouseController::Instance().DetachObject();
    LeaveSoul(); // a player moved while dead is alive now, or dies again in the new land
    ToggleMainUI(true);
    _windows->EnableCanvases({Canvas2}, true);
    _windows->ShowCanvases({CanvasDeath, CanvasObserver}, false);
    _windows->ShowCanvases({MainCanvas::Canvas, Canvas1, Canvas2, Canvas3, CanvasHud}, true);

    GameAutoPotion::ResetSetting();
    GamePet::ResetSetting();
    GameCollection::Instance().Clear();
    _windows->EnableCanvases({MainCanvas::Canvas, Canvas1, Canvas3, CanvasHud, CanvasTouch, CanvasLayoutCustomizer},
                             false);
    _touchController->SetActive(false);
    _windows->EnableInput({MainCanvas::Canvas, Canvas1, Canvas3}, false);
    if (Pathfinding::Instantiated()) Pathfinding::Instance().OnDeletePath();
    MessageEvents::Instance().ServerCommand(std::string("hide_horse_state"));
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

// ---- travelling

void SceneMainUI::OnEventWarp()
{
    _huntGoesOn = GamePlayer::Instance().IsAutoHuntNearGate();
    constexpr float Amount = 1.5f, Seconds = 5000; // until the next map loads
    Stop(_enumeratorSoul);
    _windows->EnableCanvases({MainCanvas::Canvas, Canvas1, CanvasHud, CanvasTouch, CanvasLayoutCustomizer}, false);
    _windows->ShowCanvases({CanvasDeath, CanvasObserver}, false);
    _touchController->SetActive(false);
    _windows->EnableInput({MainCanvas::Canvas, Canvas1, Canvas2, Canvas3}, false);
    OnEventLoadingHide();
    Stop(_enumeratorPicture);
    _trLoadingImage->SetActive(true); // hides the old land, whose creatures disappear now
    Restart(_enumeratorMove, *this, WatchMove());
    if (!Camera::Main()) return;
    if (CameraShakeController::Instantiated()) CameraShakeController::Instance().DoShake(Amount, Seconds);
    GamePlayer::Instance().ClearPet();
}

// Selects the character on the next server.
Routine SceneMainUI::SelectAgain()
{
    GameNetworkStream& session = GameNetworkStream::Instance();
    session.SendSelectCharacterPacket(session.GetCharacterSlot());
    TargetEvents::Instance().CloseTargetBoard();
    co_return;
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

void SceneMainUI::OnEventLoadingShow() { Restart(_enumeratorLoading, *this, ShowLoading()); }

void SceneMainUI::OnEventLoadingHide()
{
    Stop(_enumeratorLoading);
    _goLoading->SetActive(false);
}

Routine SceneMainUI::ShowLoading()
{
    co_await Seconds{0.5f}; // most answers come earlier
    _goLoading->SetActive(true);
}
}
