#pragma once
#include "data/CollectionTables.h"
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
    void HandIn(const PacketCGCollectionAdd& request);
    bool HasRoomForReward(const GameMain::MetaData::Collection& collection, ItemPos lastItem);
    void SendRefusal(); // the collection doesn't need the item
    void Complete(PacketCollectionItem& progress);
};
}
