#include "model/GameEventToInGame.h"
#include "model/GameEventToUI.h"
#include "model/GameEventUIToUI.h"
#include "scenes/SceneMainUI.h"

namespace GameMain
{
// Handles the events that concern the scene itself. The windows handle all others.
void SceneMainUI::RegisterEventHandlers()
{
    MainWindows& main = *_windows;
    main.On(&GameEventToInGame::EventMyCharacterLogin, [this] { OnMyCharacterLogin(); });
    main.On(&GameEventToInGame::EventMyCharacterDataReceived,
            [this](const Ref<Object>& model) { OnMyCharacterDataReceived(model); });
    main.On(&GameEventToInGame::EventQualityChange, [this](int32_t level) { OnQualityChanged(level); });
    main.On(&GameEventUIToUI::EventOnLoading, &SceneMainUI::SelectCharacter);
    main.On(&GameEventToUI::EventPhaseChanged, [this](EnumPhaseNetwork phase) { OnEventPhaseChanged(phase); });
    main.On(&GameEventToUI::EventConnectFailure, [this] { ReturnToLogin(); });
    main.On(&GameEventToUI::EventDisconnect, [this](bool isRemote, bool) { OnEventDisconnect(isRemote); });
    main.On(&GameEventToUI::EventOnMapEnter, [this] { OnEventOnMapEnter(); });
    main.On(&GameEventToUI::EventLoadingShow, [this] { OnEventLoadingShow(); });
    main.On(&GameEventToUI::EventLoadingHide, [this] { OnEventLoadingHide(); });
    main.On(&GameEventToUI::EventWarp, [this] { OnEventWarp(); });
    main.On(&GameEventToUI::EventGameOver, [this] { OnEventGameOver(); });
    main.On(&GameEventToUI::EventCloseRestartWindow, [this] { OnEventCloseRestartWindow(); });
    main.On(&GameEventUIToUI::EventVisibleMainUI, [this](bool isVisible) { ToggleMainUI(isVisible); });
    main.On(&GameEventToUI::EventHideMainUI, [this](bool isHidden) { ToggleMainUI(!isHidden); });
    ConnectionEvents::Instance().EventMapFailure.Add(*this, [this] { EndGame("LAND_NOT_LOADED"); });
    // The next server has refused the player.
    LoginEvents::Instance().EventOnLoginFailure.Add(*this, [this](const auto&...) { OnEventDisconnect(true); });
}
}
