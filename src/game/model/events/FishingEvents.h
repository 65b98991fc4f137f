#pragma once
#include "core/BusEvent.h"

namespace GameMain
{
// Events while the player fishes. Nothing listens to EventFishingStart yet.
struct FishingEvents : Singleton<FishingEvents>
{
    EVENT_RAISED_BY(EventFishingWrongPlace, OnFishingWrongPlace)
    EVENT_RAISED_BY(EventFishingFailure, OnFishingFailure)
    // "Notify" tells what is on the hook, "Success" what was caught.
    EVENT_RAISED_BY(EventFishingNotifyUnknown, OnFishingNotifyUnknown)
    EVENT_RAISED_BY(EventFishingNotify, OnFishingNotify, bool /*isFish*/, std::string /*itemName*/)
    EVENT_RAISED_BY(EventFishingSuccess, OnFishingSuccess, bool /*isFish*/, std::string /*itemName*/)
    EVENT_RAISED_BY(EventFishingStart, OnFishingStart)
};
}
