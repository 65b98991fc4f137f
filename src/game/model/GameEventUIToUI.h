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
// Events that only screens handle. They come from other screens, the session or the player's model.
class GameEventUIToUI : public EventBus<GameEventUIToUI, LoginEvents, ProgramEvents, PopupEvents, QuickBarEvents,
                                        ChatWindowEvents, UpgradeEvents, RewardEvents>
{
public:
    // Set by the intro scene. The main scene runs it once its views exist.
    std::function<void()> ActionMainSceneLoaded;

    // Do nothing: the session and the loading panel call them, but no screen needs them yet.
    void RefreshStatus() const {}
    void Refresh() const {}
    void OnEnterGame() const {}
    void OnEventLoadingSliderComplete() const {}
};
}
