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
    using Bags = std::map<EnumWindow, ItemContainer>;
    void SendAll();                                // all items of the bags, when the client has loaded
    ItemContainer* ContainerOf(EnumWindow window); // null for windows without items, and for closed storages
    GameItemData* ItemAt(ItemPos pos);
    void SendItem(ItemPos pos, bool isNew = false); // or that the cell is empty now
    void SendItemUpdate(ItemPos pos);               // only its count, sockets and bonuses
    void Put(ItemPos pos, const GameItemData& item);
    GameItemData Take(ItemPos pos, uint8_t count = 0);     // count 0 = the whole stack
    GameItemData GiveAway(ItemPos pos, uint8_t count = 0); // for good: quick slots change to the next similar item
    void Receive(const std::vector<GameItemData>& items, int64_t gold = 0); // items without room are laid on the ground
    bool Give(const std::vector<GameItemData>& items); // false if there isn't room for all; then nothing is given
    bool Give(uint32_t vnum, uint32_t count = 1) { return FindItemKind(vnum) && Give(MakeItems(vnum, count)); }
    // Returns whether all items fit together. `bags` are filled on trial.
    static bool HasRoom(Bags bags, const std::vector<GameItemData>& items);
    Bags OwnBags() { return {{INVENTORY, _character->items}, {DRAGON_SOUL_INVENTORY, _character->dragonSouls}}; }
    bool Stow(const GameItemData& item);           // without a message; false if there is no room
    uint32_t CountOwned(uint32_t vnum);            // including worn items
    void TakeOwned(uint32_t vnum, uint32_t count); // takes worn items last
    void MoveItem(ItemPos from, ItemPos to, uint8_t count);
    bool Pay(int64_t gold);  // false if there isn't enough
    bool Earn(int64_t gold); // false if the sum would be too large

private:
    void AnswerMove(const PacketCGItemMove& request);
    static EnumWindow BagFor(uint32_t vnum);
    bool SwapItems(ItemPos one, ItemPos other); // both in the same window
};
}
