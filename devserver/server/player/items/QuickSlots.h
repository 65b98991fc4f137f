#pragma once
#include "net/packets/CGPlay.h"
#include "server/player/Feature.h"

namespace DevServer
{
// The quick slots, which follow their items through the bag.
class QuickSlots final : public Feature
{
public:
    using Feature::Feature;
    void Start();
    void SendAll();
    void FollowItem(ItemPos from, ItemPos to, bool areSwapped = false); // within the bag
    void ClearCell(int32_t cell);                           // no quick slot shows this cell of the bag any more
    void ReplaceUsedUp(ItemPos used, const ItemData& kind); // does nothing if the cell still has an item
    void Refill(int32_t cell, const ItemData& kind);        // sets the slots that have waited for such an item

private:
    void Set(const PacketCGQuickSlotAdd& request);
    void Clear(const PacketCGQuickSlotDel& request);
    void Swap(const PacketCGQuickSlotSwap& request);
};
}
