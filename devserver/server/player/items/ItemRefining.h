#pragma once
#include "net/packets/CGPlay.h"
#include "server/player/Feature.h"

namespace DevServer
{
// Refining raises a weapon or armour by one grade. If it fails, the scroll decides what is lost, as the dialog says
// before.
class ItemRefining final : public Feature
{
public:
    using Feature::Feature;
    void Start();
    void Offer(ItemPos target, ItemPos scroll); // shows the price and the chance

private:
    void Refine(const PacketCGRefineItem& request);
    const Refining* FindRefining(const ItemData& kind) const; // null if the item can't be refined
    const RefineScroll* FindScroll(ItemPos pos) const;        // null if there is none
    // Returns the price, the materials and the chance of success.
    RefineTable TableFor(const ItemData& kind, const Refining& refining, const RefineScroll& scroll) const;
    bool PayFor(const RefineTable& table); // false if gold or materials are missing

    struct
    {
        ItemPos target, scroll;
        uint32_t targetVnum = 0, scrollVnum = 0;
    } _offer; // that the dialog shows
};
}
