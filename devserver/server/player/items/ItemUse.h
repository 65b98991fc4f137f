#pragma once
#include "net/packets/CGPlay.h"
#include "server/player/Feature.h"

namespace DevServer
{
// Uses of single items: potions, boxes, books, scrolls and other special ones.
class ItemUse final : public Feature
{
public:
    using Feature::Feature;
    void Start();
    void Unlock(ItemPos key, ItemPos box);

private:
    void Use(const PacketCGItemUse& request);
    struct Potion // a temporary bonus
    {
        EnumPointTypes point;
        int32_t value, seconds;
    };
    bool Consume(const ItemData& kind);                              // false if it has no use
    bool UseSpecial(ItemPos pos);                                    // false if it has no special use
    static std::optional<Potion> PotionIn(const GameItemData& item); // none if the item gives no such bonus
    void Drink(ItemPos pos, const Potion& potion);
    bool GiveContents(const ItemData& box); // false if they are unknown or don't fit into the bag
    bool FindStar(ItemPos pos);
    bool ProvokeAll();
    bool GoBack(ItemPos scroll);
    bool CutStone();
    void WearMask(uint32_t race);
    void DrawLot();
};
}
