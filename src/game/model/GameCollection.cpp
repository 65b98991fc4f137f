#include "model/GameCollection.h"
#include "data/CollectionTables.h"

namespace GameMain
{
GameCollection::GameCollection()
{
    for (const MetaData::Collection& row : MetaData::Collection::All())
    {
        CollectionData& collection = _collections.emplace_back(row.Id, std::string(row.Name));
        collection.RewardItemId = row.RewardItemId;
        collection.RewardGoldAmount = row.RewardGoldAmount;
        collection.RewardItemData = {.Vnum = uint32_t(row.RewardItemId), .Count = 1};
        for (const auto* item : MetaData::CollectionItem::GetEntitiesByKeyKeyCollectionId(row.Id))
            collection.ListItem.emplace_back(item->Id, item->CollectionId, item->ItemId, item->ItemSocket0);
        for (const auto* buff :
             MetaData::CollectionRewardBuff::FindEntitiesByIndexIndexCollectionId(Platform::IndexRange::Equal, row.Id))
            collection.ListApply.emplace_back(buff->CollectionId, buff->ApplyType, buff->ApplyValue);
    }
}

const CollectionItemData* GameCollection::GetCollectionItemById(int32_t collectionItemId) const
{
    for (const CollectionData& collection : _collections)
        if (const auto* item = FindBy(collection.ListItem, collectionItemId, &CollectionItemData::Id)) return item;
    return nullptr;
}

const CollectionData* GameCollection::GetCollectionDataByItemId(int32_t collectionItemId) const
{
    const CollectionItemData* item = GetCollectionItemById(collectionItemId);
    return item ? GetCollectionById(item->CollectionId) : nullptr;
}

// An ID of 0 only updates the number of collected entries.
void GameCollection::MarkCollect(uint32_t collectionItemId, CollectionData& collection)
{
    CollectionItemData* item = FindBy(collection.ListItem, int32_t(collectionItemId), &CollectionItemData::Id);
    if (collectionItemId != 0 && item && !item->IsCollected)
    {
        item->IsCollected = true;
        item->OnItemUpdated();
    }
    collection.CollectedCount =
        uint8_t(std::ranges::count(collection.ListItem, true, &CollectionItemData::IsCollected));
}

void GameCollection::OnProgress(const std::vector<PacketCollectionItem>& progress)
{
    for (const PacketCollectionItem& record : progress)
    {
        CollectionData* collection = Find(record.CollectionId);
        if (!collection) continue;
        collection->IsCompleted = record.IsCompleted;
        for (const uint32_t item : record.Items)
            MarkCollect(item, *collection);
        collection->OnCollectionUpdated();
    }
    OnCollectionProgress(progress);
}

void GameCollection::OnAdded(uint32_t collectionId, uint32_t collectionItemId)
{
    if (CollectionData* collection = Find(collectionId)) MarkCollect(collectionItemId, *collection);
    OnCollectionAdded(collectionId, collectionItemId);
}

void GameCollection::OnCompleted(uint32_t collectionId)
{
    if (CollectionData* collection = Find(collectionId))
    {
        collection->IsCompleted = true;
        for (CollectionItemData& item : collection->ListItem)
        {
            item.IsCollected = true;
            item.OnItemUpdated();
        }
        collection->OnCollectionUpdated();
    }
    OnCollectionCompleted(collectionId);
}

void GameCollection::Clear()
{
    for (CollectionData& collection : _collections)
    {
        collection.CollectedCount = 0;
        collection.IsCompleted = false;
        for (CollectionItemData& item : collection.ListItem)
            item.IsCollected = false;
    }
}
}
