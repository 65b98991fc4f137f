#include "server/player/items/Inventory.h"
#include "core/GameTypes.h"
#include "data/CollectionTables.h"
#include "net/packets/GCItems.h"
#include "net/packets/GCPlayer.h"
#include "net/packets/GCWorld.h"
#include "runtime/Clock.h"
#include "server/connections/GameConnection.h"
#include "server/web/WebServices.h"
#include "server/world/Fights.h"
#include "server/world/ItemUpgrades.h"
#include "server/world/Leveling.h"

namespace DevServer
{
namespace
{
// Returns the line "You receive ...", which the client translates.
PacketGCChat Receipt(const GameItemData& item)
{
    constexpr uint8_t Number = 7, Item = 14, End = 0; // kinds of arguments
    constexpr uint16_t Received = 266;
    PacketWriter text;
    text(uint8_t(CHAT_TYPE_INFO), Received, Item, int32_t(item.Vnum), Number, uint32_t(item.Count), Number,
         item.Sockets[0], End);
    return {.Type = CHAT_TYPE_QMLOCALIZATON, .Message = {}, .Buffer = std::move(text.Bytes())};
}
}

void Inventory::Start() { On(&Inventory::AnswerMove); }

ItemContainer* Inventory::ContainerOf(EnumWindow window)
{
    switch (window)
    {
    case INVENTORY:
    case EQUIPMENT:
    case BELT_INVENTORY: return &_character->items;
    case DRAGON_SOUL_INVENTORY: return &_character->dragonSouls;
    case SAFEBOX: return _player.storage.IsOpen(SAFEBOX) ? &_account->safebox : nullptr;
    case MALL: return _player.storage.IsOpen(MALL) ? &_account->mall : nullptr;
    default: return nullptr;
    }
}

GameItemData* Inventory::ItemAt(ItemPos pos)
{
    pos = ToBagPosition(pos);
    ItemContainer* box = ContainerOf(pos.WindowType);
    return box ? box->Find(pos.Cell) : nullptr;
}

void Inventory::SendItem(ItemPos pos, bool isNew)
{
    PacketGCItemSet2 told{.Cell = pos, .Highlight = isNew};
    const GameItemData* item = ItemAt(pos);
    if (item)
    {
        told.Vnum = item->Vnum;
        told.Count = item->Count;
        told.Sockets = item->Sockets;
        told.Attributes = item->Attr;
        if (const ItemData* kind = FindItemKind(item->Vnum))
        {
            told.Flags = uint32_t(kind->Flags);
            told.AntiFlags = uint32_t(kind->AntiFlags);
        }
    }
    const auto cell = uint8_t(pos.Cell);
    if (pos.WindowType == SAFEBOX)
        item ? Send(PacketGCSafeboxSet{told}) : Send(PacketGCItemDel{cell});
    else if (pos.WindowType == MALL)
        item ? Send(PacketGCMallSet{told}) : Send(PacketGCMallDel{cell});
    else
        Send(told);
}

void Inventory::SendItemUpdate(ItemPos pos)
{
    const GameItemData& item = *ItemAt(pos);
    Send(PacketGCItemUpdate{
        pos, item.Count, {int32_t(item.Sockets[0]), int32_t(item.Sockets[1]), int32_t(item.Sockets[2])}, item.Attr});
}

void Inventory::Put(ItemPos pos, const GameItemData& item)
{
    pos = ToBagPosition(pos);
    ContainerOf(pos.WindowType)->Items[pos.Cell] = item;
    SendItem(pos);
    if (IsWorn(pos)) _player.equipment.ChangeBonuses(item.Vnum, 1);
}

GameItemData Inventory::Take(ItemPos pos, uint8_t count)
{
    pos = ToBagPosition(pos);
    auto& items = ContainerOf(pos.WindowType)->Items;
    GameItemData taken = items[pos.Cell];
    if (count && count < taken.Count)
    {
        items[pos.Cell].Count -= count;
        taken.Count = count;
    }
    else
    {
        items.erase(pos.Cell);
        if (IsWorn(pos)) _player.equipment.ChangeBonuses(taken.Vnum, -1);
    }
    SendItem(pos);
    return taken;
}

GameItemData Inventory::GiveAway(ItemPos pos, uint8_t count)
{
    GameItemData given = Take(pos, count);
    if (IsPetEgg(given) && std::exchange(given.Sockets[PetIsOutSocket], 0)) _player.pet.SendBack();
    if (const ItemData* kind = FindItemKind(given.Vnum)) _player.quickSlots.ReplaceUsedUp(pos, *kind);
    return given;
}

void Inventory::Receive(const std::vector<GameItemData>& items, int64_t gold)
{
    constexpr uint32_t SkillBook = 50300;
    if (!Earn(gold)) _player.loot.DropOnGround({.Vnum = VNUM_MONEY, .Count = 1, .Sockets = {uint32_t(gold)}});
    for (GameItemData item : items)
    {
        const ItemData* kind = FindItemKind(item.Vnum);
        if (!kind) continue;
        if (!item.Sockets[0] && (item.Vnum == SkillBook || kind->Type == ITEM_TYPE_SKILLFORGET))
            item.Sockets[0] = _player.training.ChooseBookSkill();
        if (!item.Sockets[0] && kind->Type == ITEM_TYPE_POLYMORPH) item.Sockets[0] = _player.experience.LastVictim();
        if (IsPetEgg(item)) item.Sockets[PetIsOutSocket] = 0; // the pet of the previous owner doesn't come along
        const bool isStowed = Stow(item), isHere = std::ranges::count(_world.players, &_player);
        if (!isStowed) _player.loot.DropOnGround(item);
        if (isHere) isStowed ? Send(Receipt(item)) : Inform(NoRoom);
    }
}

bool Inventory::Give(const std::vector<GameItemData>& items)
{
    if (!HasRoom(OwnBags(), items)) return false;
    Receive(items);
    return true;
}

bool Inventory::HasRoom(Bags bags, const std::vector<GameItemData>& items)
{
    return std::ranges::all_of(
        items, [&](const GameItemData& item) { return !item.Vnum || bags.at(BagFor(item.Vnum)).Add(item) >= 0; });
}

bool Inventory::Stow(const GameItemData& item)
{
    const EnumWindow window = BagFor(item.Vnum);
    const int32_t cell = ContainerOf(window)->Add(item);
    if (cell < 0) return false;
    SendItem({window, cell}, true);
    if (window != INVENTORY || ItemAt({window, cell})->Count != item.Count) return true;
    _player.quickSlots.ClearCell(cell);
    _player.quickSlots.Refill(cell, *FindItemKind(item.Vnum));
    return true;
}

EnumWindow Inventory::BagFor(uint32_t vnum)
{
    const ItemData* kind = FindItemKind(vnum);
    return kind && kind->Type == ITEM_TYPE_DS ? DRAGON_SOUL_INVENTORY : INVENTORY;
}

uint32_t Inventory::CountOwned(uint32_t vnum)
{
    uint32_t count = 0;
    for (const auto& [cell, item] : ContainerOf(INVENTORY)->Items)
        count += item.Vnum == vnum ? item.Count : 0;
    return count;
}

void Inventory::TakeOwned(uint32_t vnum, uint32_t count)
{
    const ItemContainer& bag = *ContainerOf(INVENTORY);
    while (count)
    {
        const auto found =
            std::ranges::find_if(bag.Items, [&](const auto& entry) { return entry.second.Vnum == vnum; });
        if (found == bag.Items.end()) return;
        count -= GiveAway(ItemPos(found->first), uint8_t(std::min<uint32_t>(count, found->second.Count))).Count;
    }
}

void Inventory::MoveItem(ItemPos from, ItemPos to, uint8_t count)
{
    from = ToBagPosition(from);
    to = ToBagPosition(to);
    const GameItemData* item = ItemAt(from);
    ItemContainer* target = ContainerOf(to.WindowType);
    if (!item || !target || from == to || IsWorn(to)) return;
    if (!count || count > item->Count) count = item->Count;
    const ItemData* kind = FindItemKind(item->Vnum);
    const bool stays = from.WindowType == to.WindowType;
    if (GameItemData* other = target->Find(to.Cell);
        other && IsSameKind(*other, *item) && kind && kind->HasFlag(ITEM_STACKABLE))
    {
        count = uint8_t(std::min<int>(count, MaxStack - other->Count));
        if (!count) return Inform(DoesntFit);
        other->Count += count;
        stays ? Take(from, count) : GiveAway(from, count);
        SendItem(to);
        if (stays && !ItemAt(from)) _player.quickSlots.FollowItem(from, to);
        if (!stays && to.WindowType == INVENTORY) _player.quickSlots.Refill(to.Cell, *kind);
        return;
    }
    const bool isAllOfIt = stays && count == item->Count;
    if (!target->HasRoom(to.Cell, item->Vnum, isAllOfIt ? from.Cell : -1))
    {
        if (!isAllOfIt || !SwapItems(from, to)) Inform(DoesntFit);
        return;
    }
    Put(to, stays ? Take(from, count) : GiveAway(from, count));
    if (to.WindowType == INVENTORY)
        _player.quickSlots.ClearCell(to.Cell); // they belonged to the item that lay there before
    if (isAllOfIt) _player.quickSlots.FollowItem(from, to);
    if (to.WindowType == INVENTORY && !stays && kind) _player.quickSlots.Refill(to.Cell, *kind);
}

bool Inventory::SwapItems(ItemPos one, ItemPos other)
{
    ItemContainer box = *ContainerOf(one.WindowType);
    if (IsWorn(one) || !box.Find(other.Cell)) return false;
    const GameItemData first = box.Items.extract(one.Cell).mapped(), second = box.Items.extract(other.Cell).mapped();
    if (!box.HasRoom(other.Cell, first.Vnum)) return false;
    box.Items[other.Cell] = first;
    if (!box.HasRoom(one.Cell, second.Vnum)) return false;
    Take(one, 0);
    Take(other, 0);
    Put(other, first);
    Put(one, second);
    _player.quickSlots.FollowItem(one, other, true);
    return true;
}

void Inventory::AnswerMove(const PacketCGItemMove& request)
{
    const ItemPos from = ToBagPosition(request._srcPos), to = ToBagPosition(request._dstPos);
    if (from == to) return;
    if (!IsWorn(to)) return MoveItem(from, to, request._count);
    const GameItemData* item = ItemAt(from);
    const ItemData* kind = item && !IsWorn(from) ? FindItemKind(item->Vnum) : nullptr;
    if (!kind) return;
    const int32_t place = EquipmentCellFor(*kind);
    if (place == to.Cell || (place == Equipment_Unique1 && to.Cell == Equipment_Unique2))
        _player.equipment.Wear(from, to.Cell);
    else
        Inform(DoesntFit);
}

bool Inventory::Pay(int64_t gold)
{
    if (gold < 0 || gold > Point(POINT_GOLD)) return false;
    if (gold) SetPoint(POINT_GOLD, Point(POINT_GOLD) - int32_t(gold));
    return true;
}

bool Inventory::Earn(int64_t gold)
{
    if (gold < 0 || gold > INT32_MAX - Point(POINT_GOLD)) return false;
    if (gold) SetPoint(POINT_GOLD, Point(POINT_GOLD) + int32_t(gold));
    return true;
}

void Inventory::SendAll()
{
    for (const EnumWindow window : {INVENTORY, DRAGON_SOUL_INVENTORY})
        for (const auto& [cell, item] : ContainerOf(window)->Items)
            SendItem({window, cell});
}
}
