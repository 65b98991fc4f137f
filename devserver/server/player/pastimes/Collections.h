#pragma once
#include "net/packets/CGTradeAndCommunity.h"
#include "server/player/Feature.h"

namespace DevServer
{
// The book of collections: items to hand in for a reward.
class Collections final : public Feature
{
public:
    using Feature::Feature;
    void Start();

private:
    void Complete(PacketCollectionItem& progress);
    void HandIn(const PacketCGCollectionAdd& request);
};
}
