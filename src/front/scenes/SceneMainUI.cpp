#include "scenes/SceneMainUI.h"
#include "actors/Actor.h"
#include "app/GameSetting.h"
#include "app/NotificationManager.h"
#include "drawing/Camera.h"
#include "drawing/RendererFeatures.h"
#include "drawing/World.h"
#include "effects/FlyManager.h"
#include "effects/runtime/CullingHelpers.h"
#include "effects/runtime/ParticleEffectManagerSystem.h"
#include "entities/CharacterManager.h"
#include "entities/GameEntity.h"
#include "model/GameChat.h"
#include "model/GameEventUIToUI.h"
#include "model/GameItem.h"
#include "model/GamePlayer.h"
#include "model/events/PopupEvents.h"
#include "model/events/QuickBarEvents.h"
#include "model/events/SceneEvents.h"
#include "session/GameNetworkStream.h"
#include "ui/Canvas.h"
#include "webapi/RemoteConfig.h"

namespace GameMain
{
void SceneMainUI::Created()
{
    _windows->AddAllWindows();
    RegisterEventHandlers();
    _windows->SubscribeEarlyEvents();
    InitializeUI();
    if (const auto selectCharacter = std::exchange(GameEventUIToUI::Instance().ActionMainSceneLoaded, nullptr))
    {
        selectCharacter();
        const auto& connection = GameNetworkStream::Instance().Channel();
        if (!connection || !connection->IsConnect())
            OnEventDisconnect(/*isRemote=*/true); // the connection was lost while this scene was loading
        else
            Restart(_phaseTimeout, *this, EndGameAfterTimeout());
    }
    _windows->SubscribeLateEvents();
    _windows->CheckHandlers();
    ListenToSettings();
    RendererFeatures::SetActive("DebugLinesFeature", false); // DebugDrawers may have left them on
    World::CloudShadows = API::RemoteConfig::Instance().GetCurrentServer().CloudShadowEffect;
}

void SceneMainUI::Started()
{
    SceneEvents::Instance().OnEventChangeResolution(); // nothing listens to it yet
    GamePlayer::Instance().QuickbarLock = true;        // taps use the quick bar until the player unlocks it to edit it
    QuickBarEvents::Instance().QuickbarLock();
}

void SceneMainUI::Destroyed()
{
    CullingHelpers::SetFarClip(std::make_unique<DefaultFarClip>());
    World::CloudShadows = false;
    ParticleEffectManagerSystem::GetSingleton().ClearEffects();
    if (FlyManager::Instantiated()) FlyManager::Instance().Clear();
    if (GamePlayer::Instantiated()) GamePlayer::Instance().Clear();
    if (GameChat::Instantiated()) GameChat::Instance().Clear();
    if (GameItem::Instantiated()) GameItem::Instance().DeleteAllItems();
    if (NotificationManager::Instantiated()) NotificationManager::Instance().ClearNotifications();
}

// ---- main canvas

void SceneMainUI::ToggleMainUI(bool isOn)
{
    _windows->EnableCanvases({MainCanvas::Canvas}, isOn);
    if (!isOn) PopupEvents::Instance().OnEventCloseAllPopup();
}

// ---- settings (FollowCamera handles those of the camera)

void SceneMainUI::ListenToSettings()
{
    GameSetting& settings = GameSetting::Instance();
    settings.Changed<int32_t>(EnumSetting::Game_ViewRange).Add(*this, [this](int32_t range) {
        OnSettingViewRange(range);
    });
    settings.Changed<int32_t>(EnumSetting::Game_ViewRangeShop).Add(*this, [this](int32_t range) {
        OnSettingViewRangeShop(range);
    });
    settings.Changed<bool>(EnumSetting::Interface_ShowLootEffect).Add(*this, [](bool isActive) {
        ParticleEffectManagerSystem& effects = ParticleEffectManagerSystem::GetSingleton();
        if (isActive)
            effects.ShowGroundItemEffects();
        else
            effects.HideGroundItemEffects();
    });
    OnSettingViewRange(settings.GetSettingInt(EnumSetting::Game_ViewRange));
    OnSettingViewRangeShop(settings.GetSettingInt(EnumSetting::Game_ViewRangeShop));
    OnQualityChanged(settings.GetSettingInt(EnumSetting::Graphic_Quality));
}

void SceneMainUI::OnSettingViewRange(int32_t range)
{
    const Ref<Camera> camera = Camera::Main();
    if (!camera) return;
    const float distance = Actor::GetEntityCullRange(float(range));
    for (const int32_t layer : {Actor::Layer_Entity, Actor::Layer_Entity_BlobShadow})
        camera->CullDistances.at(size_t(layer)) = distance;
}

void SceneMainUI::OnSettingViewRangeShop(int32_t range)
{
    const Ref<Camera> camera = Camera::Main();
    if (!camera) return;
    const auto layer = uint32_t(Actor::Layer_Entity_Shop);
    constexpr float CameraDistance = 10; // from the camera to the player, from whom the range is measured
    camera->CullDistances.at(layer) = float(range) + CameraDistance;
    if (range)
        camera->Layers |= 1u << layer;
    else
        camera->Layers &= ~(1u << layer);
}

void SceneMainUI::OnQualityChanged(int32_t level)
{
    const CharacterManager& characters = CharacterManager::Instance();
    for (const auto& entities : {characters.GetAliveEntities(), characters.GetShops()})
        for (const auto& entity : entities)
            if (const auto actor = entity->GetActor()) actor->OnQualityChanged(level);
    constexpr int32_t MinOutlineQuality = 2; // medium
    if (API::RemoteConfig::Instance().GetCurrentServer().HighlightEffect)
        RendererFeatures::SetActive("HighlightOutlineFeature", level >= MinOutlineQuality);
}
}
