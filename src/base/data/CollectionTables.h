#pragma once
#include "core/Enumerations.h"
#include "tables/TableRow.h"

namespace GameMain::MetaData
{
// A set of items that a player hands in one by one, for a reward.
struct Collection final : TableRow<Collection>
{
    COLUMN(int32_t, Id)
    COLUMN(std::string_view, Name) // text key of the title
    COLUMN(int32_t, RewardGoldAmount)
    COLUMN(int32_t, RewardItemId)
    KEY(KeyId, Id)
    INDEX(IndexId, Id)
};

struct CollectionItem final : TableRow<CollectionItem>
{
    COLUMN(int32_t, Id)
    COLUMN(int32_t, CollectionId)
    COLUMN(int32_t, ItemId)
    COLUMN(int32_t, ItemSocket0) // required value of the first socket, 0 = any
    KEY(KeyId, Id)
    SHARED_KEY(KeyCollectionId, CollectionId)
    INDEX(IndexCollectionId, CollectionId)
    INDEX(IndexId, Id)
};

// A permanent bonus for a complete collection, which may have several.
struct CollectionRewardBuff final : TableRow<CollectionRewardBuff>
{
    COLUMN(int32_t, CollectionId)
    COLUMN(EnumApplyTypes, ApplyType)
    COLUMN(int32_t, ApplyValue)
    KEY(KeyCollectionId, CollectionId) // finds only the first of them; the index finds all
    INDEX(IndexCollectionId, CollectionId)
};
}
