#pragma once
#include "core/Delegate.h"
#include "core/Items.h"
#include "core/Singleton.h"
#include "net/packets/GCCommunity.h"
#include "runtime/Find.h"
#include <deque>

namespace GameMain
{
// An entry of a collection: an item that the player hands in.
struct CollectionItemData
{
    int32_t Id = 0; // of this entry, elsewhere called `collectionItemId`
    int32_t CollectionId = 0;
    int32_t ItemId = 0;      // kind of the item to hand in
    int32_t ItemSocket0 = 0; // required value of its first socket; 0 = any
    bool IsCollected = false;
    Delegate<> OnItemUpdated;
};

// A bonus for a completed collection.
struct CollectionApplyData
{
    int32_t CollectionId = 0;
    EnumApplyTypes ApplyType{};
    int32_t ApplyValue = 0;
};

struct CollectionData
{
    int32_t Id = 0;
    std::string CollectionName; // key of a localized text
    uint8_t CollectedCount = 0; // collected entries. OnCompleted() leaves it: OnAdded() has counted the last one
    bool IsCompleted = false;
    int32_t RewardItemId = 0, RewardGoldAmount = 0; // 0 = none
    GameItemData RewardItemData;                    // for display
    std::deque<CollectionItemData> ListItem;
    std::vector<CollectionApplyData> ListApply;
    Delegate<> OnCollectionUpdated;
};

// All collections in the game database, and the player's progress in them.
class GameCollection : public Singleton<GameCollection>
{
public:
    GameCollection();

    // Events for screens.
    Delegate<std::vector<PacketCollectionItem>> OnCollectionProgress;
    Delegate<uint32_t /*collectionId*/, uint32_t /*collectionItemId*/> OnCollectionAdded;
    Delegate<uint32_t /*collectionId*/> OnCollectionCompleted;
    Delegate<uint8_t /*reason*/> OnCollectionAddFail;

    const std::deque<CollectionData>& GetAllCollections() const { return _collections; }
    const CollectionData* GetCollectionById(int32_t collectionId) const
    {
        return FindBy(_collections, collectionId, &CollectionData::Id);
    }
    // Take the ID of an entry, not of a kind of item.
    const CollectionData* GetCollectionDataByItemId(int32_t collectionItemId) const; // the entry's collection
    const CollectionItemData* GetCollectionItemById(int32_t collectionItemId) const;

    // Called by the session for packets from the server. They update the data and raise the events above.
    void OnProgress(const std::vector<PacketCollectionItem>& progress);
    void OnAdded(uint32_t collectionId, uint32_t collectionItemId);
    void OnCompleted(uint32_t collectionId);
    void OnAddFail(uint8_t reason) { OnCollectionAddFail(reason); }
    void Clear(); // called before a map loads; raises no events

private:
    CollectionData* Find(uint32_t collectionId)
    {
        return FindBy(_collections, int32_t(collectionId), &CollectionData::Id);
    }
    static void MarkCollect(uint32_t collectionItemId, CollectionData& collection);

    std::deque<CollectionData> _collections;
};
}
