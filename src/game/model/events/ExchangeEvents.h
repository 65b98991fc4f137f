#pragma once
#include "core/BusEvent.h"
#include <functional>

namespace GameMain
{
// Trades between two players, and the dialog for an amount of money.
struct ExchangeEvents : Singleton<ExchangeEvents>
{
    BUS_EVENT(EventExchangeStart, OnExchangeStart)
    BUS_EVENT(EventExchangeItemAdd, OnExchangeItemAdd, uint32_t /*slotIndex*/, bool /*isMe*/)
    BUS_EVENT(EventExchangeItemDel, OnExchangeItemDel, uint32_t /*slotIndex*/, bool /*isMe*/)
    BUS_EVENT(EventExchangeGoldAdd, OnExchangeGoldAdd, uint32_t /*goldAmount*/, bool /*isMe*/)
    BUS_EVENT(EventExchangeAccept, OnExchangeAccept, bool /*accept*/, bool /*isMe*/)
    BUS_EVENT(EventExchangeEnd, OnExchangeEnd)
    BUS_EVENT(EventDialogMoneyOpen, OnDialogMoneyOpen, std::function<void(uint64_t)> /*ok*/,
              std::function<void()> /*cancel*/, uint64_t /*cur*/, int64_t /*max*/)
    BUS_EVENT(EventDialogMoneyClose, OnDialogMoneyClose)
};
}
