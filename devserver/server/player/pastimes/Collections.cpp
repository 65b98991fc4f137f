#include "server/player/pastimes/Collections.h"
#include "data/CollectionTables.h"
#include "runtime/Find.h"
#include "server/connections/GameConnection.h"
#include <ranges>

namespace DevServer
{
using GameMain::MetaData::Collection;
using GameMain::MetaData::CollectionItem;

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
    constexpr uint8_t NotWanted = 1;
    const auto id = int32_t(request.CollectionId);
    if (!Collection::GetEntityByKeyKeyId(id)) // otherwise each number would get a record in the saved game
        return Send(PacketGCCollection{.Type = COLLECTION_SUBHEADER_ADD_FAIL, .Reason = NotWanted});
    const auto wanted = CollectionItem::GetEntitiesByKeyKeyCollectionId(id);
    PacketCollectionItem& progress = _character->collections[request.CollectionId];
    progress.CollectionId = request.CollectionId;
    const GameItemData* item =
        request.ItemPos < ItemSlot_Count ? _player.inventory.ItemAt(ItemPos(request.ItemPos)) : nullptr;
    for (size_t i = 0; item && i < std::min(wanted.size(), progress.Items.size()); ++i)
    {
        const CollectionItem& entry = *wanted[i];
        if (progress.Items[i] || uint32_t(entry.ItemId) != item->Vnum ||
            (entry.ItemSocket0 && uint32_t(entry.ItemSocket0) != item->Sockets[0]))
            continue;
        const bool isLast = std::ranges::count(progress.Items | std::views::take(ptrdiff_t(wanted.size())), 0u) == 1;
        Inventory::Bags bags = _player.inventory.OwnBags();
        if (item->Count == 1) bags.at(INVENTORY).Items.erase(request.ItemPos); // handing it in frees its cell
        if (isLast && !_player.inventory.HasRoom(
                          std::move(bags), MakeItems(uint32_t(Collection::GetEntityByKeyKeyId(id)->RewardItemId), 1)))
            return Inform(NoRoom);
        progress.Items[i] = uint32_t(entry.Id);
        _player.quests.Achieve(QuestObjective::COLLECT);
        _player.inventory.GiveAway(ItemPos(request.ItemPos), 1);
        Send(PacketGCCollection{
            .Type = COLLECTION_SUBHEADER_ADDED, .CollectionId = request.CollectionId, .ItemId = uint32_t(entry.Id)});
        if (isLast) Complete(progress);
        return;
    }
    Send(PacketGCCollection{.Type = COLLECTION_SUBHEADER_ADD_FAIL, .Reason = NotWanted});
}

void Collections::Complete(PacketCollectionItem& progress)
{
    progress.IsCompleted = true;
    const Collection* collection = Collection::GetEntityByKeyKeyId(int32_t(progress.CollectionId));
    _player.inventory.Receive(MakeItems(uint32_t(collection->RewardItemId), 1), collection->RewardGoldAmount);
    for (const auto& bonus : GameMain::MetaData::CollectionRewardBuff::All())
        if (bonus.CollectionId == collection->Id) _player.equipment.AddBonus(bonus.ApplyType, bonus.ApplyValue);
    Send(PacketGCCollection{.Type = COLLECTION_SUBHEADER_COMPLETED, .CollectionId = progress.CollectionId});
}
}
