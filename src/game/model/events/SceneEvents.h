#pragma once
#include "core/BusEvent.h"

namespace GameMain
{
// Maps, loading screens and the main screen as a whole.
struct SceneEvents : Singleton<SceneEvents>
{
    Delegate<> EventJoystickStartAutoMove; // never raised
    Delegate<> EventJoystickReset;         // never raised
    EVENT_RAISED_BY(EventSceneLoadComplete, SceneLoadComplete, bool /*isLoaded*/)
    EVENT_RAISED_BY(EventChangeResolution, OnEventChangeResolution)
    EVENT_RAISED_BY(EventHideMainUI, OnEventHideMainUI, bool /*isHidden*/) // never raised
    EVENT_RAISED_BY(EventOnMapLeave, OnMapLeave)
    EVENT_RAISED_BY(EventOnMapEnter, OnMapEnter)
    EVENT_RAISED_BY(EventOnCullChange, OnCullChange)                      // never raised
    EVENT_RAISED_BY(EventWarp, OnEventWarp, int32_t /*x*/, int32_t /*y*/) // hundredths of a map unit
    // A web request with a loading indicator (Loading::Shown) has started or ended.
    EVENT_RAISED_BY(EventLoadingShow, OnLoadingShow)
    EVENT_RAISED_BY(EventLoadingHide, OnLoadingHide)
};
}
