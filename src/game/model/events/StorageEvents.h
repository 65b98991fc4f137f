#pragma once
#include "core/BusEvent.h"

namespace GameMain
{
// Safebox and mall storage.
struct StorageEvents : Singleton<StorageEvents>
{
    EVENT_RAISED_BY(EventMallOpen, MallOpen, uint8_t /*cells*/)
    EVENT_RAISED_BY(EventSafeBoxOpen, SafeBoxOpen, uint8_t /*rows*/)
    EVENT_RAISED_BY(EventSafeBoxError, SafeBoxError) // wrong password
    EVENT_RAISED_BY(EventSafeBoxMoneyUpdate, SafeBoxMoneyUpdate)
};
}
