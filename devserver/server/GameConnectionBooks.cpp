#include "data/CollectionTables.h"
#include "runtime/Find.h"
#include "server/GameConnection.h"
#include <ranges>

// The mailbox and the book of collections.
namespace DevServer
{
using GameMain::MetaData::Collection;
using GameMain::MetaData::CollectionItem;

void GameConnection::OpenBooks()
{
    On(&GameConnection::HandIn);
    _account->DropOldMails();
    Send(PacketGCMail{0, _account->mails});
    PacketGCCollection progress{COLLECTION_SUBHEADER_PROGRESS};
    for (const auto& [id, collection] : _character->collections)
        progress.Collections.push_back(collection);
    Send(progress);
}

void GameConnection::SendMail(Mail mail) { Send(PacketGCMail{1, {_account->AddMail(std::move(mail))}}); }

void GameConnection::AnswerMail(const CommandWords& words) // "system_mails r 3" reads it, "p" also takes what is in it
{
    Mail* mail = FindBy(_account->mails, NumberIn(words, 2), &Mail::MailId);
    if (!mail) return Inform("SAY_NO_MAIL");
    mail->IsRead = true;
    if (words[1] == "p" && !mail->IsTaken)
    {
        std::vector<GameItemData> gifts;
        for (const MailReward& reward : mail->Rewards)
            gifts.push_back({reward.Vnum, reward.Count, 0, 0, reward.Sockets, reward.Attributes});
        mail->IsTaken = Give(gifts);
        if (!mail->IsTaken) Inform(NoRoom);
    }
    Send(PacketGCMail{1, {*mail}});
}

void GameConnection::HandIn(const PacketCGCollectionAdd& request)
{
    constexpr uint8_t NotWanted = 1;
    const auto id = int32_t(request.CollectionId);
    const auto wanted = CollectionItem::GetEntitiesByKeyKeyCollectionId(id);
    PacketCollectionItem& progress = _character->collections[request.CollectionId];
    progress.CollectionId = request.CollectionId;
    const GameItemData* item = request.ItemPos < ItemSlot_Count ? ItemAt(ItemPos(request.ItemPos)) : nullptr;
    for (size_t i = 0; item && i < std::min(wanted.size(), progress.Items.size()); ++i)
    {
        const CollectionItem& entry = *wanted[i];
        if (progress.Items[i] || uint32_t(entry.ItemId) != item->Vnum ||
            (entry.ItemSocket0 && uint32_t(entry.ItemSocket0) != item->Sockets[0]))
            continue;
        const bool isLast = std::ranges::count(progress.Items | std::views::take(ptrdiff_t(wanted.size())), 0u) == 1;
        Bags bags = OwnBags();
        if (item->Count == 1) bags.at(INVENTORY).Items.erase(request.ItemPos); // handing it in frees its cell
        if (isLast &&
            !HasRoom(std::move(bags), MakeItems(uint32_t(Collection::GetEntityByKeyKeyId(id)->RewardItemId), 1)))
            return Inform(NoRoom);
        progress.Items[i] = uint32_t(entry.Id);
        Achieve(QuestObjective::COLLECT);
        GiveAway(ItemPos(request.ItemPos), 1);
        Send(PacketGCCollection{
            .Type = COLLECTION_SUBHEADER_ADDED, .CollectionId = request.CollectionId, .ItemId = uint32_t(entry.Id)});
        if (isLast) Complete(progress);
        return;
    }
    Send(PacketGCCollection{.Type = COLLECTION_SUBHEADER_ADD_FAIL, .Reason = NotWanted});
}

void GameConnection::Complete(PacketCollectionItem& progress)
{
    progress.IsCompleted = true;
    const Collection* collection = Collection::GetEntityByKeyKeyId(int32_t(progress.CollectionId));
    Receive(MakeItems(uint32_t(collection->RewardItemId), 1), collection->RewardGoldAmount);
    for (const auto& bonus : GameMain::MetaData::CollectionRewardBuff::All())
        if (bonus.CollectionId == collection->Id) AddBonus(bonus.ApplyType, bonus.ApplyValue);
    Send(PacketGCCollection{.Type = COLLECTION_SUBHEADER_COMPLETED, .CollectionId = progress.CollectionId});
}
}
