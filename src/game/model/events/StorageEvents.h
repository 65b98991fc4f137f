#pragma once
#include "core/BusEvent.h"

namespace GameMain
{
// Safebox and mall storage.
struct StorageEvents : Singleton<StorageEvents>
{
    BUS_EVENT(EventMallOpen, MallOpen, uint8_t /*size*/)
    BUS_EVENT(EventSafeBoxOpen, SafeBoxOpen, uint8_t /*size*/)
    BUS_EVENT(EventSafeBoxError, SafeBoxError)
    BUS_EVENT(EventSafeBoxMoneyUpdate, SafeBoxMoneyUpdate)
};
}
