#pragma once
#include "model/events/ChatWindowEvents.h"
#include "model/events/LoginEvents.h"
#include "model/events/PopupEvents.h"
#include "model/events/ProgramEvents.h"
#include "model/events/QuickBarEvents.h"
#include "model/events/RewardEvents.h"
#include "model/events/UpgradeEvents.h"
#include <functional>

namespace GameMain
{
// What concerns only the screens among themselves, told by one of them, the session or the player's model.
class GameEventUIToUI : public EventBus<GameEventUIToUI, LoginEvents, ProgramEvents, PopupEvents, QuickBarEvents, ChatWindowEvents, UpgradeEvents, RewardEvents>
{
public:
    // Left by the intro scene for the main scene, which runs it once its views stand.
    std::function<void()> ActionMainSceneLoaded;

    // Called by the session at these moments; no screen needs them.
    void RefreshStatus() const {}
    void Refresh() const {}
    void OnEnterGame() const {}
    void OnEventLoadingSliderComplete() const {}
};
}
