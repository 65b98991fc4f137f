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
    struct Bonus // a temporary one
    {
        EnumPointTypes point;
        int32_t value, seconds;
    };
    void Use(const PacketCGItemUse& request);

    bool UseSpecial(ItemPos pos);                                  // false if the item has no special use
    bool UseByPurpose(ItemPos pos, const ItemData& kind);          // for ITEM_TYPE_USE; false if it has no special use
    static std::optional<Bonus> BonusOf(const GameItemData& item); // none if the item gives no temporary bonus
    bool TakeBonus(ItemPos pos);                                   // false if the item has none
    void TakeOneIf(bool hadEffect, ItemPos pos);
    void FindStar(ItemPos pos);
    void Polymorph(uint32_t race); // 0 = that of the last victim
    void DrawLot();

    // These return false if the item isn't used up.
    bool Consume(const ItemData& kind);
    bool GiveContents(const ItemData& box);
    bool ProvokeMonsters();
    bool UseReturnScroll(ItemPos pos);
    bool MakeSpiritStone();
};
}
