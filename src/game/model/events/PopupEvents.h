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
    BUS_EVENT(EventAddAffect, AddAffect, EnumAffect /*elementType*/, EnumPointTypes /*elementPointIdxApplyOn*/,
              int32_t /*elementApplyValue*/, int32_t /*elementDuration*/)
    BUS_EVENT(EventOpenQuestWindow, OpenQuestWindow, EnumQuestSkin /*skin*/, int32_t /*index*/, uint32_t /*vid*/)
    Delegate<bool /*bEnable*/> EventDisplayJoystickEffect; // never raised
    BUS_EVENT(EventVisibleMainUI, OnEventVisibleMainUI, bool /*isVisible*/)
    BUS_EVENT(EventCloseAllPopup, OnEventCloseAllPopup)
    BUS_EVENT(EventShowMapName, OnEventShowMapName, std::string /*mapName*/, float /*x*/, float /*y*/)
    BUS_EVENT(EventInfoMessage, OnInfoMessage, std::string /*message*/)
    BUS_EVENT(EventErrorMessage, OnErrorMessage, std::string /*message*/)
    BUS_EVENT(EventPopupOpen, OnEventPopupOpen, EnumMainMenu /*mainMenu*/, EnumSubMenu /*subMenu*/)
    BUS_EVENT(EventPopupClose, OnEventPopupClose)
    BUS_EVENT(EventTouchUp, OnTouchUp)
    BUS_EVENT(EventShowDialog, OnShowDialog, std::string /*message*/, std::function<void()> /*okAction*/,
              std::function<void()> /*cancelAction*/)
};
}
