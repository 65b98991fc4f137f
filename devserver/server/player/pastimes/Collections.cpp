#include "server/player/pastimes/Collections.h"
#include "data/CollectionTables.h"
#include "server/connections/GameConnection.h"
#include <ranges>

namespace DevServer
{
using GameMain::MetaData::Collection;
using GameMain::MetaData::CollectionItem;

namespace
{
bool Matches(const CollectionItem& wanted, const GameItemData& item) // ItemSocket0: 0 = any
{
    const bool isSocketRight = !wanted.ItemSocket0 || uint32_t(wanted.ItemSocket0) == item.Sockets[0];
    return uint32_t(wanted.ItemId) == item.Vnum && isSocketRight;
}
}

void Collections::Start()
{
    On(&Collections::HandIn);
    PacketGCCollection progress{COLLECTION_SUBHEADER_PROGRESS};
    for (const auto& [id, collection] : _character->collections)
        progress.Collections.push_back(collection);
    Send(progress);
}

void Collections::HandIn(const PacketCGCollectionAdd& request)
{
    const Collection* collection = Collection::GetEntityByKeyKeyId(int32_t(request.CollectionId));
    if (!collection) return SendRefusal(); // otherwise each number would get a record in the saved game
    PacketCollectionItem& progress = _character->collections[request.CollectionId];
    progress.CollectionId = request.CollectionId;
    const GameItemData* item =
        request.ItemPos < ItemSlot_Count ? _player.inventory.ItemAt(ItemPos(request.ItemPos)) : nullptr;
    if (!item) return SendRefusal();

    const auto wantedItems = CollectionItem::GetEntitiesByKeyKeyCollectionId(collection->Id);
    const size_t count = std::min(wantedItems.size(), progress.Items.size());
    size_t index = 0;
    while (index < count && (progress.Items[index] || !Matches(*wantedItems[index], *item)))
        ++index;
    if (index == count) return SendRefusal();

    const auto missing = std::ranges::count(progress.Items | std::views::take(ptrdiff_t(wantedItems.size())), 0u);
    const bool isLast = missing == 1;
    if (isLast && !HasRoomForReward(*collection, ItemPos(request.ItemPos))) return Inform(NoRoom);
    const auto entryId = uint32_t(wantedItems[index]->Id);
    progress.Items[index] = entryId;
    _player.quests.Achieve(QuestObjective::COLLECT);
    _player.inventory.Take(ItemPos(request.ItemPos), 1);
    Send(PacketGCCollection{
        .Type = COLLECTION_SUBHEADER_ADDED, .CollectionId = request.CollectionId, .ItemId = entryId});
    if (isLast) Complete(progress);
}

// Returns whether the reward fits into the bag once the last item has been handed in.
bool Collections::HasRoomForReward(const Collection& collection, ItemPos lastItem)
{
    Inventory::Bags bags = _player.inventory.OwnBags();
    if (_player.inventory.ItemAt(lastItem)->Count == 1) bags.at(INVENTORY).Items.erase(lastItem.Cell);
    return _player.inventory.HasRoom(std::move(bags), MakeItems(uint32_t(collection.RewardItemId), 1));
}

void Collections::SendRefusal()
{
    constexpr uint8_t AnyReason = 1; // the client shows none
    Send(PacketGCCollection{.Type = COLLECTION_SUBHEADER_ADD_FAIL, .Reason = AnyReason});
}

void Collections::Complete(PacketCollectionItem& progress)
{
    progress.IsCompleted = true;
    const Collection* collection = Collection::GetEntityByKeyKeyId(int32_t(progress.CollectionId));
    _player.inventory.EarnOrDrop(collection->RewardGoldAmount);
    _player.inventory.Put(MakeItems(uint32_t(collection->RewardItemId), 1), {.dropsRest = true});
    _player.equipment.UpdateBonuses();
    Send(PacketGCCollection{.Type = COLLECTION_SUBHEADER_COMPLETED, .CollectionId = progress.CollectionId});
}
}
