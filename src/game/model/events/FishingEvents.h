#pragma once
#include "core/BusEvent.h"

namespace GameMain
{
// Fishing.
struct FishingEvents : Singleton<FishingEvents>
{
    BUS_EVENT(EventFishingWrongPlace, OnFishingWrongPlace)
    BUS_EVENT(EventFishingFailure, OnFishingFailure)
    BUS_EVENT(EventFishingNotifyUnknown, OnFishingNotifyUnknown)
    BUS_EVENT(EventFishingNotify, OnFishingNotify, bool /*isFish*/, std::string /*itemName*/)
    BUS_EVENT(EventFishingSuccess, OnFishingSuccess, bool /*isFish*/, std::string /*itemName*/)
    BUS_EVENT(EventFishingStart, OnFishingStart)
};
}
