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
    struct
    {
        ItemPos target, scroll;
    } _offered;
};
}
