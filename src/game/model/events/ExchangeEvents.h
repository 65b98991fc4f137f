#pragma once
#include "core/BusEvent.h"
#include <functional>

namespace GameMain
{
// Trades between two players, and the dialog for an amount of money or items.
struct ExchangeEvents : Singleton<ExchangeEvents>
{
    EVENT_RAISED_BY(EventExchangeStart, OnExchangeStart)
    EVENT_RAISED_BY(EventExchangeItemAdd, OnExchangeItemAdd, uint32_t /*slotIndex*/, bool /*isMe*/)
    EVENT_RAISED_BY(EventExchangeItemDel, OnExchangeItemDel, uint32_t /*slotIndex*/, bool /*isMe*/)
    EVENT_RAISED_BY(EventExchangeGoldAdd, OnExchangeGoldAdd, uint32_t /*goldAmount*/, bool /*isMe*/)
    EVENT_RAISED_BY(EventExchangeAccept, OnExchangeAccept, bool /*accept*/, bool /*isMe*/)
    EVENT_RAISED_BY(EventExchangeEnd, OnExchangeEnd)
    EVENT_RAISED_BY(EventDialogMoneyOpen, OnDialogMoneyOpen, std::function<void(uint64_t)> /*ok*/,
                    std::function<void()> /*cancel*/, uint64_t /*current*/, int64_t /*max*/)
    EVENT_RAISED_BY(EventDialogMoneyClose, OnDialogMoneyClose)
};
}
