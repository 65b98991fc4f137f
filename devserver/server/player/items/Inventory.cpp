#include "server/player/items/Inventory.h"
#include "net/packets/GCItems.h"
#include "net/packets/GCPlayer.h"
#include "server/connections/GameConnection.h"

namespace DevServer
{
namespace
{
// Returns the item that refining makes of this one; 0 = none.
uint32_t NextGradeOf(uint32_t itemId)
{
    const ItemData* kind = FindItemKind(itemId);
    return kind ? uint32_t(kind->RefinedId) : 0;
}
}

void Inventory::Start() { On(&Inventory::HandleMove); }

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
    ItemContainer* container = ContainerOf(pos.WindowType);
    return container ? container->Find(pos.Cell) : nullptr;
}

void Inventory::SendItem(ItemPos pos, bool isNew)
{
    PacketGCItemSet2 packet{.Cell = pos, .Highlight = isNew};
    const GameItemData* item = ItemAt(pos);
    if (item)
    {
        packet.Vnum = item->Vnum;
        packet.Count = item->Count;
        packet.Sockets = item->Sockets;
        packet.Attributes = item->Attr;
        if (const ItemData* kind = FindItemKind(item->Vnum))
        {
            packet.Flags = uint32_t(kind->Flags);
            packet.AntiFlags = uint32_t(kind->AntiFlags);
        }
    }
    const bool isInSafebox = pos.WindowType == SAFEBOX, isInMall = pos.WindowType == MALL;
    if (!isInSafebox && !isInMall) return Send(packet); // without an item, it clears the cell
    const auto cell = uint8_t(pos.Cell);
    if (isInSafebox && item) return Send(PacketGCSafeboxSet{packet});
    if (isInSafebox) return Send(PacketGCItemDel{cell}); // despite its name, only for the safebox
    if (item) return Send(PacketGCMallSet{packet});
    Send(PacketGCMallDel{cell});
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
    if (IsWorn(pos)) _player.equipment.HandleChange();
}

GameItemData Inventory::Take(ItemPos pos, uint8_t count, TakeOptions options)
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
        if (IsWorn(pos)) _player.equipment.HandleChange();
    }
    SendItem(pos);
    if (options.isMoved) return taken;
    if (IsPetEgg(taken) && std::exchange(taken.Sockets[PetIsOutSocket], 0)) _player.pet.SendBack();
    if (const ItemData* kind = FindItemKind(taken.Vnum)) _player.quickSlots.ReplaceUsedUp(pos, *kind);
    return taken;
}

bool Inventory::Put(const std::vector<GameItemData>& items, PutOptions options)
{
    if (!options.dropsRest && !HasRoom(OwnBags(), items)) return false;
    for (const GameItemData& item : items)
        PutOrDrop(item, options.isSilent);
    return true;
}

bool Inventory::Put(uint32_t itemId, uint32_t count, PutOptions options)
{
    return FindItemKind(itemId) && Put(MakeItems(itemId, count), options);
}

void Inventory::ReportReceived(uint32_t itemId, uint32_t count, uint32_t skill)
{
    constexpr uint8_t NumberArgument = 7, ItemArgument = 14, EndOfArguments = 0;
    constexpr uint16_t ReceivedText = 266; // the client's number of this text, which it translates
    PacketWriter text;
    text(uint8_t(CHAT_TYPE_INFO), ReceivedText);
    text(ItemArgument, int32_t(itemId));
    text(NumberArgument, count);
    text(NumberArgument, skill);
    text(EndOfArguments);
    Send(PacketGCChat{.Type = CHAT_TYPE_QMLOCALIZATON, .Message = {}, .Buffer = std::move(text.Bytes())});
}

void Inventory::PutOrDrop(GameItemData item, bool isSilent)
{
    constexpr uint32_t SkillBook = 50300;
    const ItemData* kind = FindItemKind(item.Vnum);
    if (!kind) return;
    if (!item.Sockets[0] && (item.Vnum == SkillBook || kind->Type == ITEM_TYPE_SKILLFORGET))
        item.Sockets[0] = _player.training.ChooseBookSkill();
    if (!item.Sockets[0] && kind->Type == ITEM_TYPE_POLYMORPH) item.Sockets[0] = _player.experience.LastVictim();
    if (IsPetEgg(item)) item.Sockets[PetIsOutSocket] = 0; // the pet of the previous owner doesn't come along
    const bool isInBag = AddToBag(item);
    if (!isInBag) _player.loot.DropOnGround(item);
    const bool isInGame = std::ranges::count(_world.players, &_player); // false while the player enters or leaves it
    if (isSilent || !isInGame) return;
    if (isInBag)
        ReportReceived(item.Vnum, item.Count, item.Sockets[0]);
    else
        Inform(NoRoom);
}

bool Inventory::HasRoom(Bags bags, const std::vector<GameItemData>& items)
{
    const auto add = [&](const GameItemData& item) {
        return !item.Vnum || bags.at(BagFor(item.Vnum)).Add(item) >= 0; // a companion may give nothing
    };
    return std::ranges::all_of(items, add);
}

bool Inventory::AddToBag(const GameItemData& item)
{
    const EnumWindow window = BagFor(item.Vnum);
    const int32_t cell = ContainerOf(window)->Add(item);
    if (cell < 0) return false;
    SendItem({window, cell}, true);
    const bool isNewStack = ItemAt({window, cell})->Count == item.Count;
    if (window != INVENTORY || !isNewStack) return true;
    _player.quickSlots.ClearCell(cell);
    _player.quickSlots.Refill(cell, *FindItemKind(item.Vnum));
    return true;
}

EnumWindow Inventory::BagFor(uint32_t itemId)
{
    const ItemData* kind = FindItemKind(itemId);
    return kind && kind->Type == ITEM_TYPE_DS ? DRAGON_SOUL_INVENTORY : INVENTORY;
}

uint32_t Inventory::CountOwned(uint32_t itemId)
{
    uint32_t count = 0;
    for (uint32_t grade = itemId; grade; grade = NextGradeOf(grade))
        for (const auto& [cell, item] : ContainerOf(INVENTORY)->Items)
            count += item.Vnum == grade ? item.Count : 0;
    return count;
}

void Inventory::Take(uint32_t itemId, uint32_t count)
{
    const ItemContainer& bag = *ContainerOf(INVENTORY);
    uint32_t grade = itemId;
    while (grade && count)
    {
        const auto found =
            std::ranges::find_if(bag.Items, [&](const auto& entry) { return entry.second.Vnum == grade; });
        if (found == bag.Items.end())
            grade = NextGradeOf(grade);
        else
            count -= Take(ItemPos(found->first), uint8_t(std::min<uint32_t>(count, found->second.Count))).Count;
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
    const GameItemData* other = target->Find(to.Cell);
    const bool canStack = other && AreAlike(*other, *item) && kind && kind->HasFlag(ITEM_STACKABLE);
    if (canStack) return MergeStacks(from, to, count);

    const bool isSameWindow = from.WindowType == to.WindowType;
    const bool isWholeStack = isSameWindow && count == item->Count; // false between two windows
    if (!target->HasRoom(to.Cell, item->Vnum, isWholeStack ? from.Cell : -1))
    {
        if (!isWholeStack || !SwapItems(from, to)) Inform(DoesntFit);
        return;
    }
    Put(to, Take(from, count, {.isMoved = isSameWindow}));
    if (to.WindowType == INVENTORY)
        _player.quickSlots.ClearCell(to.Cell); // they belonged to the item that lay there before
    if (isWholeStack) _player.quickSlots.FollowItem(from, to);
    if (to.WindowType == INVENTORY && !isSameWindow && kind) _player.quickSlots.Refill(to.Cell, *kind);
}

// Moves as many pieces as the other stack can take.
void Inventory::MergeStacks(ItemPos from, ItemPos to, uint8_t count)
{
    GameItemData& target = *ItemAt(to);
    count = uint8_t(std::min<int>(count, MaxStack - target.Count));
    if (!count) return Inform(DoesntFit);
    target.Count += count;
    const bool isSameWindow = from.WindowType == to.WindowType;
    Take(from, count, {.isMoved = isSameWindow});
    SendItem(to);
    if (isSameWindow && !ItemAt(from)) _player.quickSlots.FollowItem(from, to);
    if (!isSameWindow && to.WindowType == INVENTORY) _player.quickSlots.Refill(to.Cell, *FindItemKind(target.Vnum));
}

bool Inventory::SwapItems(ItemPos first, ItemPos second)
{
    if (IsWorn(first)) return false;                      // the second item would be worn without any check
    ItemContainer trial = *ContainerOf(first.WindowType); // a copy, to try whether both fit
    if (!trial.Find(second.Cell)) return false;
    const GameItemData firstItem = trial.Items.extract(first.Cell).mapped();
    const GameItemData secondItem = trial.Items.extract(second.Cell).mapped();
    if (!trial.HasRoom(second.Cell, firstItem.Vnum)) return false;
    trial.Items[second.Cell] = firstItem;
    if (!trial.HasRoom(first.Cell, secondItem.Vnum)) return false;

    Take(first, WholeStack, {.isMoved = true});
    Take(second, WholeStack, {.isMoved = true});
    Put(second, firstItem);
    Put(first, secondItem);
    _player.quickSlots.FollowItem(first, second, true);
    return true;
}

void Inventory::HandleMove(const PacketCGItemMove& request)
{
    const ItemPos from = ToBagPosition(request._srcPos), to = ToBagPosition(request._dstPos);
    if (from == to) return;
    if (!IsWorn(to)) return MoveItem(from, to, request._count);
    const GameItemData* item = ItemAt(from);
    const ItemData* kind = item && !IsWorn(from) ? FindItemKind(item->Vnum) : nullptr;
    if (!kind) return;
    const int32_t cell = EquipmentCellFor(*kind);
    if (cell == to.Cell || (cell == Equipment_Unique1 && to.Cell == Equipment_Unique2)) // both are for special items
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

void Inventory::EarnOrDrop(int64_t gold)
{
    if (!Earn(gold)) _player.loot.DropOnGround({.Vnum = VNUM_MONEY, .Count = 1, .Sockets = {uint32_t(gold)}});
}

void Inventory::SendAll()
{
    for (const EnumWindow window : {INVENTORY, DRAGON_SOUL_INVENTORY})
        for (const auto& [cell, item] : ContainerOf(window)->Items)
            SendItem({window, cell});
}
}
