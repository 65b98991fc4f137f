#include "core/GameTypes.h"
#include "net/packets/GCItems.h"
#include "net/packets/GCPlayer.h"
#include "net/packets/GCWorld.h"
#include "server/Fights.h"
#include "server/GameConnection.h"
#include "server/ItemUpgrades.h"
#include "server/WebServices.h"

namespace DevServer
{
namespace
{
bool IsWorn(ItemPos pos)
{
    return pos.WindowType == INVENTORY && pos.Cell >= Equipment_Start && pos.Cell < DragonSoul_Equip_End;
}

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

void GameConnection::OpenItems()
{
    On(&GameConnection::Move);
    On(&GameConnection::Use);
    On(&GameConnection::UseOnItem);
    On(&GameConnection::Refine);
    On(&GameConnection::Drop);
    On(&GameConnection::PickUp);
    On(&GameConnection::AddQuickSlot);
    On(&GameConnection::DeleteQuickSlot);
    On(&GameConnection::SwapQuickSlots);
}

// ---- bags and storage

ItemContainer* GameConnection::ContainerOf(EnumWindow window)
{
    switch (window)
    {
    case INVENTORY:
    case EQUIPMENT:
    case BELT_INVENTORY: return &_character->items;
    case DRAGON_SOUL_INVENTORY: return &_character->dragonSouls;
    case SAFEBOX: return _isSafeboxOpen ? &_account->safebox : nullptr;
    case MALL: return _isMallOpen ? &_account->mall : nullptr;
    default: return nullptr;
    }
}

GameItemData* GameConnection::ItemAt(ItemPos pos)
{
    pos = Plain(pos);
    ItemContainer* box = ContainerOf(pos.WindowType);
    return box ? box->Find(pos.Cell) : nullptr;
}

void GameConnection::TellItem(ItemPos pos, bool isNew)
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

void GameConnection::Put(ItemPos pos, const GameItemData& item)
{
    pos = Plain(pos);
    ContainerOf(pos.WindowType)->Items[pos.Cell] = item;
    TellItem(pos);
    if (IsWorn(pos)) ChangeBonuses(item.Vnum, 1);
}

GameItemData GameConnection::Take(ItemPos pos, uint8_t count)
{
    pos = Plain(pos);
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
        if (IsWorn(pos)) ChangeBonuses(taken.Vnum, -1);
    }
    TellItem(pos);
    return taken;
}

EnumWindow GameConnection::BagFor(uint32_t vnum)
{
    const ItemData* kind = FindItemKind(vnum);
    return kind && kind->Type == ITEM_TYPE_DS ? DRAGON_SOUL_INVENTORY : INVENTORY;
}

// Gives the player items and gold. What has no room is laid on the ground.
void GameConnection::Receive(const std::vector<GameItemData>& items, int64_t gold)
{
    constexpr uint32_t SkillBook = 50300;
    if (!Earn(gold)) LayDown({.Vnum = VNUM_MONEY, .Count = 1, .Sockets = {uint32_t(gold)}});
    for (GameItemData item : items)
    {
        const ItemData* kind = FindItemKind(item.Vnum);
        if (!kind) continue;
        if (!item.Sockets[0] && (item.Vnum == SkillBook || kind->Type == ITEM_TYPE_SKILLFORGET))
            item.Sockets[0] = SkillOfBook();
        if (!item.Sockets[0] && kind->Type == ITEM_TYPE_POLYMORPH) item.Sockets[0] = _beaten;
        if (IsPetEgg(item)) item.Sockets[AwayFromEgg] = 0; // the pet of the previous owner doesn't come along
        const bool isStowed = Stow(item), isHere = std::ranges::count(_world.players, this);
        if (!isStowed) LayDown(item);
        if (isHere) isStowed ? Send(Receipt(item)) : Inform(NoRoom);
    }
}

bool GameConnection::Give(const std::vector<GameItemData>& items)
{
    if (!HasRoom(OwnBags(), items)) return false;
    Receive(items);
    return true;
}

// Returns whether all items fit together. `bags` are copies that are filled on trial.
bool GameConnection::HasRoom(Bags bags, const std::vector<GameItemData>& items)
{
    return std::ranges::all_of(
        items, [&](const GameItemData& item) { return !item.Vnum || bags.at(BagFor(item.Vnum)).Add(item) >= 0; });
}

bool GameConnection::Stow(const GameItemData& item)
{
    const EnumWindow window = BagFor(item.Vnum);
    const int32_t cell = ContainerOf(window)->Add(item);
    if (cell < 0) return false;
    TellItem({window, cell}, true);
    if (window != INVENTORY || ItemAt({window, cell})->Count != item.Count) return true;
    ForgetShortcuts(cell);
    FillShortcuts(cell, *FindItemKind(item.Vnum));
    return true;
}

uint32_t GameConnection::CountOwned(uint32_t vnum)
{
    uint32_t count = 0;
    for (const auto& [cell, item] : ContainerOf(INVENTORY)->Items)
        count += item.Vnum == vnum ? item.Count : 0;
    return count;
}

void GameConnection::TakeFromBag(uint32_t vnum, uint32_t count)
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

void GameConnection::MoveItem(ItemPos from, ItemPos to, uint8_t count)
{
    from = Plain(from);
    to = Plain(to);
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
        TellItem(to);
        if (stays && !ItemAt(from)) MoveShortcuts(from, to);
        if (!stays && to.WindowType == INVENTORY) FillShortcuts(to.Cell, *kind);
        return;
    }
    const bool isAllOfIt = stays && count == item->Count;
    if (!target->HasRoom(to.Cell, item->Vnum, isAllOfIt ? from.Cell : -1))
    {
        if (!isAllOfIt || !ChangePlaces(from, to)) Inform(DoesntFit);
        return;
    }
    Put(to, stays ? Take(from, count) : GiveAway(from, count));
    if (to.WindowType == INVENTORY) ForgetShortcuts(to.Cell); // they belonged to the item that lay there before
    if (isAllOfIt) MoveShortcuts(from, to);
    if (to.WindowType == INVENTORY && !stays && kind) FillShortcuts(to.Cell, *kind);
}

bool GameConnection::ChangePlaces(ItemPos one, ItemPos other)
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
    MoveShortcuts(one, other, true);
    return true;
}

void GameConnection::Move(const PacketCGItemMove& request)
{
    const ItemPos from = Plain(request._srcPos), to = Plain(request._dstPos);
    if (from == to) return;
    if (!IsWorn(to)) return MoveItem(from, to, request._count);
    const GameItemData* item = ItemAt(from);
    const ItemData* kind = item && !IsWorn(from) ? FindItemKind(item->Vnum) : nullptr;
    if (!kind) return;
    const int32_t place = WearCell(*kind);
    if (place == to.Cell || (place == Equipment_Unique1 && to.Cell == Equipment_Unique2))
        Wear(from, to.Cell);
    else
        Inform(DoesntFit);
}

// ---- equipment

void GameConnection::ChangeBonuses(uint32_t vnum, int32_t factor)
{
    EndFishing(FISHING_SUBHEADER_GC_STOP); // the rod may be taken off
    for (const auto* bonus :
         GameMain::MetaData::ItemApply::FindEntitiesByIndexIndex_ItemId(Platform::IndexRange::Equal, int32_t(vnum)))
        AddBonus(bonus->Type, factor * int32_t(bonus->Value));
    UpdateItemUpgrades();
    UpdateDefence();
    if (_body) ShowLooks();
    if (_body && _character->mount) Ride(true); // a mount costume changes the horse
}

void GameConnection::AddBonus(uint8_t kind, int32_t value)
{
    if (const EnumPointTypes point = GetPointType(kind); point != POINT_MAX_NUM) SetPoint(point, Point(point) + value);
}

bool GameConnection::Wear(ItemPos pos, int32_t wanted)
{
    const uint32_t vnum = ItemAt(pos)->Vnum;
    const ItemData& kind = *FindItemKind(vnum);
    if (!kind.CanBeUsedBy(_character->info.Job, Point(POINT_LEVEL)))
    {
        Inform("SAY_CANT_WEAR");
        return false;
    }
    if (kind.Type == ITEM_TYPE_COSTUME && kind.SubType == COSTUME_WEAPON && Weapon() && !Hides(kind))
    {
        Inform(DoesntFit);
        return false;
    }
    ItemPos place(INVENTORY, WearCell(kind));
    const ItemPos first(INVENTORY, Equipment_Unique1), second(INVENTORY, Equipment_Unique2);
    // Two equal ones can't be worn.
    const auto holds = [&](ItemPos at) { return ItemAt(at) && ItemAt(at)->Vnum == vnum; };
    const bool isSecond = wanted < 0 ? ItemAt(first) && !ItemAt(second) : wanted == second.Cell;
    if (place == first && !holds(first) && (isSecond || holds(second))) place = second;
    const GameItemData worn = ItemAt(place) ? Take(place) : GameItemData{};
    Put(place, Take(pos));
    if (!worn.Vnum) return true;
    if (ContainerOf(pos.WindowType)->HasRoom(pos.Cell, worn.Vnum))
        Put(pos, worn);
    else if (!Stow(worn)) // no room: undoes the change
    {
        Put(pos, Take(place));
        Put(place, worn);
        Inform(NoRoom);
        return false;
    }
    return true;
}

bool GameConnection::TakeOff(ItemPos pos)
{
    const EnumWindow window = pos.Cell >= DragonSoul_Equip_Start ? DRAGON_SOUL_INVENTORY : INVENTORY;
    const int32_t room = ContainerOf(window)->FindRoom(ItemAt(pos)->Vnum);
    if (room < 0)
    {
        Inform(NoRoom);
        return false;
    }
    Put({window, room}, Take(pos));
    if (window == INVENTORY) TellItem({window, room}, true); // highlights it, as it may be on another page
    return true;
}

// ---- use

static bool IsBox(const ItemData& kind)
{
    return kind.Type == ITEM_TYPE_GIFTBOX || (kind.Type == ITEM_TYPE_USE && kind.SubType == USE_TREASURE_BOX);
}

void GameConnection::Use(const PacketCGItemUse& request)
{
    const ItemPos pos = Plain(request._pos);
    const GameItemData* item = ItemAt(pos);
    const ItemData* kind = item ? FindItemKind(item->Vnum) : nullptr;
    if (!kind || Fights::IsDead(*_body)) return;
    if (_exchange &&
        std::ranges::any_of(_exchange->items, [&](const auto& offered) { return offered.second.pos == pos; }))
        return Inform("SAY_OFFERED");
    if (IsWorn(pos))
        TakeOff(pos);
    else if (WearCell(*kind) >= 0)
        Wear(pos);
    else if (kind->Type == ITEM_TYPE_PET && kind->SubType == PET_EGG)
        CallPet(pos);
    else if (!UseSpecial(pos))
    {
        const bool isBox = IsBox(*kind);
        if (isBox ? GiveContents(*kind) : Consume(*kind))
            Take(pos, 1);
        else if (!isBox)
            Inform(IsForOthers(*kind) ? "SAY_DRAG_ONTO" : "SAY_NOTHING");
    }
    ReachForNext(pos, *kind);
}

static bool IsPotion(const ItemData& kind) { return kind.Type == ITEM_TYPE_USE && kind.SubType == USE_POTION; }
static bool IsRed(const ItemData& potion) { return potion.GetValue(0); }
static bool IsLike(const ItemData& one, const ItemData& other) // potions of the same colour are alike
{
    return one.Id == other.Id || (IsPotion(one) && IsPotion(other) && IsRed(one) == IsRed(other));
}

// After the last item of a cell, its quick slots change to the next similar item, or wait until there is one.
void GameConnection::ReachForNext(ItemPos used, const ItemData& kind)
{
    if (used.WindowType != INVENTORY || ItemAt(used)) return;
    const auto isNext = [&](const auto& entry) {
        const ItemData* other = entry.first < ItemSlot_Count ? FindItemKind(entry.second.Vnum) : nullptr;
        return other && IsLike(*other, kind);
    };
    const auto& items = ContainerOf(INVENTORY)->Items;
    if (const auto next = std::ranges::find_if(items, isNext); next != items.end())
        return MoveShortcuts(used, {INVENTORY, next->first});
    for (uint8_t i = 0; i < _character->quickSlots.size(); ++i)
        if (_character->quickSlots[i] == QuickSlot{SLOT_TYPE_INVENTORY, uint8_t(used.Cell)})
            _character->emptySlots[i] = uint32_t(kind.Id);
    ForgetShortcuts(used.Cell);
}

GameItemData GameConnection::GiveAway(ItemPos pos, uint8_t count)
{
    GameItemData given = Take(pos, count);
    if (IsPetEgg(given) && std::exchange(given.Sockets[AwayFromEgg], 0)) SendPetAway();
    if (const ItemData* kind = FindItemKind(given.Vnum)) ReachForNext(pos, *kind);
    return given;
}

void GameConnection::FillShortcuts(int32_t cell, const ItemData& kind)
{
    std::erase_if(_character->emptySlots, [&](const auto& entry) {
        const auto [slot, wanted] = entry;
        if (_character->quickSlots[slot].Type != SLOT_TYPE_NONE) return true; // the player has put something else there
        if (const ItemData* other = FindItemKind(wanted); !other || !IsLike(*other, kind)) return false;
        AddQuickSlot({slot, SLOT_TYPE_INVENTORY, uint8_t(cell)});
        return true;
    });
}

bool GameConnection::Consume(const ItemData& kind)
{
    if (kind.Type == ITEM_TYPE_FISH)
    {
        Heal(kind.GetValue(0), 0);
        return true;
    }
    if (kind.Type != ITEM_TYPE_USE) return false;
    const auto percent = [&](int32_t value, EnumPointTypes most) {
        return int32_t(int64_t(kind.GetValue(value)) * Point(most) / 100);
    };
    switch (kind.SubType)
    {
    case USE_POTION:
    case USE_POTION_CONTINUE:
        _world.SendToViewers(*_body,
                             PacketGCSpecialEffect{uint8_t(kind.GetValue(0) ? 1 : 2), _body->Vid()}); // red or blue
        Heal(kind.GetValue(0) * (100 + Point(POINT_POTION_BONUS)) / 100,
             kind.GetValue(1) * (100 + Point(POINT_POTION_BONUS)) / 100);
        return true;
    case USE_POTION_NODELAY: Heal(percent(3, POINT_MAX_HP), percent(4, POINT_MAX_SP)); return true;
    case USE_MONEYBAG: return Earn(10'000);
    case USE_AFFECT:
        // For those with a duration see PotionIn().
        Heal(kind.GetValue(0), kind.GetValue(1));
        return true;
    case USE_CLEAR: Fights::End(_world, *_body, NEW_AFFECT_POISON); return true;
    case USE_INVISIBILITY:
        Fights::Begin(
            _world, *_body,
            {.type = NEW_AFFECT_INVISIBILITY, .flag = AFFECT_EUNHYEONG, .end = Now() + kind.GetValue(0) * 1000ll});
        return true;
    default: return false;
    }
}

// ---- on the ground

void GameConnection::Drop(const PacketCGItemDrop& request)
{
    GameItemData dropped;
    if (request._gold)
    {
        if (!Pay(request._gold)) return;
        dropped = {.Vnum = VNUM_MONEY, .Sockets = {request._gold}};
    }
    else
    {
        const GameItemData* item = ItemAt(request._pos);
        const ItemData* kind = item ? FindItemKind(item->Vnum) : nullptr;
        if (!kind) return;
        if (kind->IsAntiFlag(ANTI_DROP)) return Inform("SAY_CANT_DROP");
        dropped = GiveAway(request._pos, request._count);
    }
    LayDown(dropped);
}

void GameConnection::LayDown(const GameItemData& dropped)
{
    _world.LayDown(dropped, _body->PlaceAt(Now()), *_body);
    _world.RefreshViews();
}

// Allows items that belong to nobody, to the player, or to a party member who could give them away.
bool GameConnection::MayTake(const GroundItem& lying)
{
    if (!lying.ownerVid || lying.ownerVid == _body->Vid()) return true;
    const Party* party = _world.PartyOf(Id());
    const ItemData* kind = FindItemKind(lying.item.Vnum);
    return party && party->members.contains(_world.Find(&Person::vid, lying.ownerVid).pid) && kind &&
           !kind->IsAntiFlag(ANTI_GIVE) && !kind->IsAntiFlag(ANTI_DROP);
}

void GameConnection::PickUp(const PacketCGItemPickUp& request)
{
    constexpr float Reach = 10; // units; the client's position may be ahead of the one known here
    const auto found = _world.ground.find(request._vid);
    if (found == _world.ground.end() || glm::distance(found->second.place, _body->PlaceAt(Now())) > Reach) return;
    if (!MayTake(found->second)) return Inform("SAY_NOT_YOURS");
    const GameItemData& item = found->second.item;
    const bool isGold = item.Vnum == VNUM_MONEY;
    if (!(isGold ? Earn(item.Sockets[0]) : Give({item}))) return Inform(isGold ? "SAY_TOO_MUCH_GOLD" : NoRoom);
    _world.ground.erase(found);
    _world.RefreshViews();
}

// ---- quick slots

void GameConnection::AddQuickSlot(const PacketCGQuickSlotAdd& request)
{
    if (request._pos >= _character->quickSlots.size()) return;
    const QuickSlot slot{request._slotType, uint8_t(request._slotPos)};
    _character->quickSlots[request._pos] = slot;
    Send(PacketGCQuickSlotAdd{request._pos, slot});
}

// Makes quick slots follow an item that moves within the bag.
void GameConnection::MoveShortcuts(ItemPos from, ItemPos to, bool areExchanged)
{
    if (from.WindowType != INVENTORY || to.WindowType != INVENTORY) return;
    for (uint8_t i = 0; i < _character->quickSlots.size(); ++i)
    {
        const QuickSlot slot = _character->quickSlots[i];
        if (slot.Type != SLOT_TYPE_INVENTORY) continue;
        if (slot.Position == from.Cell)
            AddQuickSlot({i, SLOT_TYPE_INVENTORY, uint8_t(to.Cell)});
        else if (areExchanged && slot.Position == to.Cell)
            AddQuickSlot({i, SLOT_TYPE_INVENTORY, uint8_t(from.Cell)});
    }
}

// Clears the quick slots of a cell. Its next item may be quite different: a sword instead of a potion.
void GameConnection::ForgetShortcuts(int32_t cell)
{
    for (uint8_t i = 0; i < _character->quickSlots.size(); ++i)
        if (const QuickSlot slot = _character->quickSlots[i]; slot.Type == SLOT_TYPE_INVENTORY && slot.Position == cell)
            DeleteQuickSlot({i});
}

void GameConnection::DeleteQuickSlot(const PacketCGQuickSlotDel& request)
{
    if (request._pos >= _character->quickSlots.size()) return;
    _character->quickSlots[request._pos] = {};
    Send(PacketGCQuickSlotDel{request._pos});
}

void GameConnection::SwapQuickSlots(const PacketCGQuickSlotSwap& request)
{
    auto& slots = _character->quickSlots;
    if (request._pos >= slots.size() || request._changePos >= slots.size()) return;
    std::swap(slots[request._pos], slots[request._changePos]);
    Send(PacketGCQuickSlotSwap{request._pos, request._changePos});
}
}
