#pragma once
#include "core/BusEvent.h"

namespace GameMain
{
// Maps, loading screens and the main screen as a whole.
struct SceneEvents : Singleton<SceneEvents>
{
    Delegate<> EventJoystickStartAutoMove; // never raised
    Delegate<> EventJoystickReset;         // never raised
    BUS_EVENT(EventSceneLoadComplete, SceneLoadComplete, bool /*result*/)
    BUS_EVENT(EventChangeResolution, OnEventChangeResolution)
    BUS_EVENT(EventHideMainUI, OnEventHideMainUI, bool /*isVisible*/)
    BUS_EVENT(EventOnMapLeave, OnMapLeave)
    BUS_EVENT(EventOnMapEnter, OnMapEnter)
    BUS_EVENT(EventOnCullChange, OnCullChange)
    BUS_EVENT(EventWarp, OnEventWarp, int32_t /*x*/, int32_t /*y*/)
    BUS_EVENT(EventLoadingShow, OnLoadingShow)
    BUS_EVENT(EventLoadingHide, OnLoadingHide)
};
}
