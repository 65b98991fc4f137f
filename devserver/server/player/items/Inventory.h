#pragma once
#include "net/packets/CGPlay.h"
#include "server/player/Feature.h"

namespace DevServer
{
struct PutOptions
{
    bool dropsRest = false; // puts in what fits, and the rest falls on the ground
    bool isSilent = false;  // without calling ReportReceived()
};
struct TakeOptions
{
    bool isMoved = false; // only to another cell: its pet stays out, and its quick slots stay as they are
};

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
    static constexpr uint8_t WholeStack = 0;       // a count, also in requests
    void MoveItem(ItemPos from, ItemPos to, uint8_t count);

    // ---- put: into a certain cell, in place of what is there, or wherever the bag has room
    void Put(ItemPos pos, const GameItemData& item);
    bool Put(const std::vector<GameItemData>& items, PutOptions options = {}); // false if not all fit: puts in nothing
    bool Put(uint32_t itemId, uint32_t count = 1, PutOptions options = {});
    void ReportReceived(uint32_t itemId, uint32_t count, uint32_t skill = 0); // "You receive ..."; `skill`: of a book

    // ---- take: from a certain cell, or wherever the player has such items
    GameItemData Take(ItemPos pos, uint8_t count = WholeStack, TakeOptions options = {});
    void Take(uint32_t itemId, uint32_t count); // the lowest grades first; in each, worn ones last

    // Returns whether all items fit together. `bags` is a copy, which the check fills.
    using Bags = std::map<EnumWindow, ItemContainer>;
    static bool HasRoom(Bags bags, const std::vector<GameItemData>& items);
    Bags OwnBags() { return {{INVENTORY, _character->items}, {DRAGON_SOUL_INVENTORY, _character->dragonSouls}}; }

    // ---- gold
    bool Pay(int64_t gold);  // false if there isn't enough
    bool Earn(int64_t gold); // false if the sum would be too large
    void EarnOrDrop(int64_t gold);

    // ---- packets
    void SendAll();                                 // all items of the bags, when the client has loaded
    void SendItem(ItemPos pos, bool isNew = false); // or that the cell is empty now
    void SendItemUpdate(ItemPos pos);               // only its count, sockets and bonuses

private:
    void HandleMove(const PacketCGItemMove& request);
    static EnumWindow BagFor(uint32_t itemId);
    void PutOrDrop(GameItemData item, bool isSilent);
    bool AddToBag(const GameItemData& item); // false if there is no room
    void MergeStacks(ItemPos from, ItemPos to, uint8_t count);
    bool SwapItems(ItemPos first, ItemPos second); // both in the same window; false if one doesn't fit
};
}
