#pragma once
#include "core/BusEvent.h"
#include "core/Enumerations.h"
#include <functional>

namespace GameMain
{
enum class EnumMainMenu : int32_t;
enum class EnumSubMenu : int32_t;

// Windows, questions and short messages over the game.
struct PopupEvents : Singleton<PopupEvents>
{
    EVENT_RAISED_BY(EventAddAffect, AddAffect, EnumAffect /*affect*/, EnumPointTypes /*pointType*/, int32_t /*value*/,
                    int32_t /*seconds*/)
    EVENT_RAISED_BY(EventOpenQuestWindow, OpenQuestWindow, EnumQuestSkin /*skin*/, int32_t /*scriptIndex*/,
                    uint32_t /*speakerVid*/)
    Delegate<bool /*isEnabled*/> EventDisplayJoystickEffect; // never raised
    EVENT_RAISED_BY(EventVisibleMainUI, OnEventVisibleMainUI, bool /*isVisible*/)
    EVENT_RAISED_BY(EventCloseAllPopup, OnEventCloseAllPopup)
    EVENT_RAISED_BY(EventShowMapName, OnEventShowMapName, std::string /*mapName*/, float /*sceneX*/, float /*sceneZ*/)
    EVENT_RAISED_BY(EventInfoMessage, OnInfoMessage, std::string /*textOrKey*/) // PanelToast localizes keys
    EVENT_RAISED_BY(EventErrorMessage, OnErrorMessage, std::string /*textOrKey*/)
    EVENT_RAISED_BY(EventPopupOpen, OnEventPopupOpen, EnumMainMenu /*mainMenu*/, EnumSubMenu /*subMenu*/)
    EVENT_RAISED_BY(EventPopupClose, OnEventPopupClose)
    EVENT_RAISED_BY(EventTouchUp, OnTouchUp) // a finger was lifted from an item slot
    EVENT_RAISED_BY(EventShowDialog, OnShowDialog, std::string /*message*/, std::function<void()> /*okAction*/,
                    std::function<void()> /*cancelAction*/)
};
}
