#pragma once
#include "core/Items.h"
#include "core/Singleton.h"
#include <string>

namespace GameMain
{
// An item that a player offers in an exchange.
struct TradeItem
{
    uint32_t ItemId = 0; // 0 = empty
    uint8_t ItemCount = 0;
    std::array<uint32_t, 6> ItemSocket{}; // only the first three are used
    ItemAttributes ItemAttribute;

    GameItemData ToGameItemData() const
    {
        return {.Vnum = ItemId,
                .Count = ItemCount,
                .Sockets = {ItemSocket[0], ItemSocket[1], ItemSocket[2]},
                .Attr = ItemAttribute};
    }
};

// The offer of one side of an exchange.
struct Trade
{
    std::string Name;
    uint32_t Level = 0, Gold = 0;
    std::array<TradeItem, 12> Items;
    bool Accept = false;

    TradeItem* GetItem(uint32_t slot) { return slot < Items.size() ? &Items[slot] : nullptr; } // null if out of range
    const TradeItem* GetItem(uint32_t slot) const { return const_cast<Trade*>(this)->GetItem(slot); }
};

// The exchange of items and gold with another player. The server sends both offers; the exchange window clears them
// when it closes.
class GameExchange : public Singleton<GameExchange>
{
public:
    static constexpr size_t EXCHANGE_ITEM_MAX_NUM = std::tuple_size_v<decltype(Trade::Items)>;

    Trade Self, Target;
    uint32_t RequestedVID = 0; // character to whom the player has last sent a trade request; 0 = none
    bool IsRequester = false;  // the current trade began with the player's own request
    Trade& Side(bool isSelf) { return isSelf ? Self : Target; }

    void Clear() { Self = Target = {}; }
    void Start() { _isTrading = true; }
    void End() { _isTrading = false; }
    bool IsTrading() const { return _isTrading; }
    bool IsGoldMode() const { return _isGoldMode; } // free for screens; nothing uses it yet
    void SetGoldMode(bool isGoldMode) { _isGoldMode = isGoldMode; }

private:
    bool _isTrading = false, _isGoldMode = false;
};
}
