#pragma once
#include "net/packets/CGPlay.h"
#include "server/player/Feature.h"

namespace DevServer
{
// The player's bag, equipment cells, open storages and gold.
class Inventory final : public Feature
{
public:
    using Feature::Feature;
    void Start();
    // ---- items
    GameItemData* ItemAt(ItemPos pos);             // null if the cell is empty
    ItemContainer* ContainerOf(EnumWindow window); // null for windows without items, and for closed storages
    uint32_t CountOwned(uint32_t itemId);          // including worn items and higher grades
    void Put(ItemPos pos, const GameItemData& item);
    GameItemData Take(ItemPos pos, uint8_t count = 0); // count 0 = the whole stack
    // Like Take(), for items that leave the bag for good: quick slots change to the next similar item.
    GameItemData GiveAway(ItemPos pos, uint8_t count = 0);
    void TakeOwned(uint32_t itemId, uint32_t count); // the lowest grades first; in each, worn ones last
    void MoveItem(ItemPos from, ItemPos to, uint8_t count);

    // ---- new items
    void Receive(const std::vector<GameItemData>& items, int64_t gold = 0); // items without room fall on the ground
    bool Give(const std::vector<GameItemData>& items); // false if there isn't room for all; then nothing is given
    bool Give(uint32_t itemId, uint32_t count = 1) { return FindItemKind(itemId) && Give(MakeItems(itemId, count)); }
    bool AddToBag(const GameItemData& item); // without a message; false if there is no room

    // Returns whether all items fit together. `bags` is a copy, which the check fills.
    using Bags = std::map<EnumWindow, ItemContainer>;
    static bool HasRoom(Bags bags, const std::vector<GameItemData>& items);
    Bags OwnBags() { return {{INVENTORY, _character->items}, {DRAGON_SOUL_INVENTORY, _character->dragonSouls}}; }

    // ---- gold
    bool Pay(int64_t gold);  // false if there isn't enough
    bool Earn(int64_t gold); // false if the sum would be too large

    // ---- packets
    void SendAll();                                 // all items of the bags, when the client has loaded
    void SendItem(ItemPos pos, bool isNew = false); // or that the cell is empty now
    void SendItemUpdate(ItemPos pos);               // only its count, sockets and bonuses

private:
    void HandleMove(const PacketCGItemMove& request);
    static EnumWindow BagFor(uint32_t itemId);
    void MergeStacks(ItemPos from, ItemPos to, uint8_t count);
    bool SwapItems(ItemPos first, ItemPos second); // both in the same window; false if one doesn't fit
};
}
