#include "server/player/items/Equipment.h"
#include "core/GameTypes.h"
#include "data/CollectionTables.h"
#include "data/ItemTables.h"
#include "net/packets/GCItems.h"
#include "net/packets/GCPlayer.h"
#include "runtime/Clock.h"
#include "runtime/Find.h"
#include "server/connections/GameConnection.h"
#include "server/world/ItemUpgrades.h"
#include <algorithm>

namespace DevServer
{
namespace
{
auto BonusesOf(uint32_t itemId) // rows of the table with the bonuses of items
{
    return GameMain::MetaData::ItemApply::FindEntitiesByIndexIndex_ItemId(Platform::IndexRange::Equal, int32_t(itemId));
}

bool IsArrow(const ItemData* kind) { return kind && kind->Type == ITEM_TYPE_WEAPON && kind->SubType == WEAPON_ARROW; }

// Adds to the time that an item was worn. Returns whether its lifetime is over. The first socket holds the seconds that
// are left, or the time of the end, in Unix seconds.
bool AddWornTime(GameItemData& item, uint32_t seconds)
{
    const ItemData* kind = FindItemKind(item.Vnum);
    // The first socket holds one or the other, depending on the limit.
    uint32_t &secondsLeft = item.Sockets[0], &endTime = item.Sockets[0];
    for (int32_t i = 0; kind && i < ITEM_LIMIT_MAX_NUM; ++i)
    {
        const auto limit = kind->GetLimit(i);
        if (limit.Type == LIMIT_REAL_TIME)
        {
            // The server within the client makes the mall's items before it has their tables: their time begins here.
            if (!endTime) endTime = uint32_t(Platform::Clock::UnixSeconds() + limit.Value);
            return endTime <= Platform::Clock::UnixSeconds();
        }
        if (limit.Type == LIMIT_REAL_TIME_START_FIRST_USE)
        {
            const bool wasUsedBefore = std::exchange(item.Sockets[1], 1);
            if (!wasUsedBefore) endTime = uint32_t(Platform::Clock::UnixSeconds() + limit.Value);
            return endTime <= Platform::Clock::UnixSeconds();
        }
        if (limit.Type != LIMIT_TIMER_BASED_ON_WEAR) continue;
        if (!secondsLeft) secondsLeft = uint32_t(limit.Value); // made from the world's file before the tables loaded
        secondsLeft -= std::min(secondsLeft, seconds);
        return !secondsLeft;
    }
    return false;
}
}

bool Equipment::Wear(ItemPos pos, int32_t preferredCell)
{
    if (!pos.IsValidCell()) return false; // in a storage, where the replaced item would land
    Inventory& inventory = _player.inventory;
    const ItemData& kind = *FindItemKind(inventory.ItemAt(pos)->Vnum);
    if (!CanWear(kind)) return false;
    const ItemPos cell = ChooseCell(kind, preferredCell);
    _isReplacing = true;
    const GameItemData replaced = inventory.ItemAt(cell) ? TakeToMove(cell) : GameItemData{};
    _isReplacing = false;
    inventory.Put(cell, TakeToMove(pos));
    if (replaced.Vnum && inventory.ContainerOf(pos.WindowType)->HasRoom(pos.Cell, replaced.Vnum))
        inventory.Put(pos, replaced);
    else if (replaced.Vnum && !inventory.Put({replaced}, {.isSilent = true}))
    {
        // There is no room for the replaced item: undoes the change.
        inventory.Put(pos, TakeToMove(cell));
        inventory.Put(cell, replaced);
        Inform(NoRoom);
        return false;
    }
    _player.quickSlots.ReplaceUsedUp(pos, kind);
    return true;
}

GameItemData Equipment::TakeToMove(ItemPos pos)
{
    return _player.inventory.Take(pos, Inventory::WholeStack, {.isMoved = true});
}

bool Equipment::CanWear(const ItemData& kind)
{
    if (!kind.CanBeUsedBy(_character->info.Job, Point(POINT_LEVEL)))
    {
        Inform("SAY_CANT_WEAR");
        return false;
    }
    const bool isWeaponCostume = kind.Type == ITEM_TYPE_COSTUME && kind.SubType == COSTUME_WEAPON;
    if (isWeaponCostume && Weapon() && !_player.appearance.HidesWeapon(kind))
    {
        Inform(DoesntFit);
        return false;
    }
    return true;
}

// Two cells are for special items, but not for two of the same kind: a second one replaces the first.
ItemPos Equipment::ChooseCell(const ItemData& kind, int32_t preferredCell)
{
    const ItemPos cell(INVENTORY, EquipmentCellFor(kind));
    const ItemPos first(INVENTORY, Equipment_Unique1), second(INVENTORY, Equipment_Unique2);
    if (cell != first) return cell;
    const GameItemData *firstItem = _player.inventory.ItemAt(first), *secondItem = _player.inventory.ItemAt(second);
    if (firstItem && firstItem->Vnum == uint32_t(kind.Id)) return first;
    if (secondItem && secondItem->Vnum == uint32_t(kind.Id)) return second;
    if (preferredCell >= 0) return preferredCell == second.Cell ? second : first;
    return firstItem && !secondItem ? second : first;
}

bool Equipment::TakeOff(ItemPos pos)
{
    const EnumWindow window = pos.Cell >= DragonSoul_Equip_Start ? DRAGON_SOUL_INVENTORY : INVENTORY;
    const int32_t cell = _player.inventory.ContainerOf(window)->FindRoom(_player.inventory.ItemAt(pos)->Vnum);
    if (cell < 0)
    {
        Inform(NoRoom);
        return false;
    }
    _player.inventory.Put({window, cell}, TakeToMove(pos));
    if (window == INVENTORY)
        _player.inventory.SendItem({window, cell}, true); // highlights it, as it may be on another page
    return true;
}

void Equipment::HandleChange()
{
    _player.fishing.End(FISHING_SUBHEADER_GC_STOP); // the rod may be taken off
    UpdateBonuses();
    UpdateDefence();
    if (!_body || _isReplacing) return;
    _player.appearance.Update();
    if (_character->mount) _player.horse.Ride(true); // a mount costume changes the horse
}

void Equipment::UpdateDefence()
{
    constexpr int32_t MagicDefenceValue = 0, DefenceValue = 1, DefenceGrowthValue = 5; // columns of armour
    // This server's own formula; clients only show the result.
    int32_t defence =
        Point(POINT_LEVEL) + Point(POINT_HT) * 4 / 5 + Point(POINT_DEF_GRADE_BONUS) + Point(POINT_PARTY_DEF_GRADE);
    int32_t magicDefence = 0;
    for (const auto& [cell, item] : _character->items.Items)
    {
        const ItemData* kind = IsWorn(ItemPos(cell)) ? FindItemKind(item.Vnum) : nullptr;
        if (!kind || kind->Type != ITEM_TYPE_ARMOR) continue;
        defence += kind->GetValue(DefenceValue) + 2 * kind->GetValue(DefenceGrowthValue); // as in tooltips
        magicDefence += kind->GetValue(MagicDefenceValue);
    }
    if (defence != Point(POINT_DEF_GRADE)) SetPoint(POINT_DEF_GRADE, defence);
    if (magicDefence != Point(POINT_MAGIC_DEF_GRADE)) SetPoint(POINT_MAGIC_DEF_GRADE, magicDefence);
}

// Returns what worn items and completed collections add to the points. Upgrades are stones, jewels and random bonuses.
Equipment::Points Equipment::SumBonuses(bool withUpgrades) const
{
    Points sum{};
    const auto add = [&](uint8_t kind, int32_t value) {
        if (const EnumPointTypes point = GetPointType(kind); point != POINT_MAX_NUM) sum[point] += value;
    };
    for (const auto& [cell, item] : _character->items.Items)
    {
        if (!IsWorn(ItemPos(cell))) continue;
        for (const auto* bonus : BonusesOf(item.Vnum))
            add(bonus->Type, int32_t(bonus->Value));
        if (!withUpgrades) continue;
        for (const PlayerItemAttribute& bonus : UpgradesOf(item))
            add(bonus.Type, bonus.Value);
    }
    for (const auto& bonus : GameMain::MetaData::CollectionRewardBuff::All())
    {
        const auto* collection = FindIn(_character->collections, uint32_t(bonus.CollectionId));
        if (collection && collection->IsCompleted) add(bonus.ApplyType, bonus.ApplyValue);
    }
    return sum;
}

void Equipment::UpdateBonuses(bool withUpgrades)
{
    const Points bonuses = SumBonuses(withUpgrades);
    const Points old = std::exchange(_bonuses, bonuses);
    for (size_t i = 0; i < bonuses.size(); ++i)
        if (const int32_t change = bonuses[i] - old[i]) SetPoint(EnumPointTypes(i), Point(EnumPointTypes(i)) + change);
}

void Equipment::LoadBonuses()
{
    _bonuses = SumBonuses(false);
    // Characters saved by older servers may still have temporary ones of skills.
    for (const EnumPointTypes point : {POINT_ATT_GRADE_BONUS, POINT_DEF_GRADE_BONUS})
        _character->points[point] = _bonuses[point];
    _character->points[POINT_ATT_BONUS] = Point(POINT_ATT_GRADE_BONUS); // clients add this one to the attack
}

void Equipment::RemoveUpgradesFrom(Points& points) const
{
    const Points saved = SumBonuses(false);
    for (size_t i = 0; i < points.size(); ++i)
        points[i] += saved[i] - _bonuses[i];
}

const ItemData* Equipment::Weapon()
{
    const GameItemData* item = _player.inventory.ItemAt(ItemPos(Equipment_Weapon));
    const ItemData* kind = item ? FindItemKind(item->Vnum) : nullptr;
    return kind && kind->Type == ITEM_TYPE_WEAPON ? kind : nullptr;
}

bool Equipment::HasBow()
{
    const ItemData* weapon = Weapon();
    return weapon && weapon->SubType == WEAPON_BOW && !_body->mask;
}

// Takes one arrow. After the last one, equips the next stack from the bag.
bool Equipment::UseArrow()
{
    const ItemPos arrows(Equipment_Start + WEAR_ARROW);
    const GameItemData* item = _player.inventory.ItemAt(arrows);
    const ItemData* kind = item ? FindItemKind(item->Vnum) : nullptr;
    if (!kind) return false;
    if (kind->SubType != WEAPON_ARROW) return true; // a quiver, which never gets empty
    _player.inventory.Take(arrows, 1);
    if (_player.inventory.ItemAt(arrows)) return true;
    const auto nextStack = std::ranges::find_if(_character->items.Items, [](const auto& entry) {
        return entry.first < Equipment_Start && IsArrow(FindItemKind(entry.second.Vnum));
    });
    if (nextStack != _character->items.Items.end()) Wear(ItemPos(nextStack->first));
    return true;
}

bool Equipment::HoldsTool(EnumItemType tool)
{
    const GameItemData* held = _player.inventory.ItemAt(ItemPos(Equipment_Weapon));
    const ItemData* kind = held ? FindItemKind(held->Vnum) : nullptr;
    return kind && kind->Type == tool;
}

void Equipment::Age(uint32_t seconds)
{
    std::vector<ItemPos> worn; // first of all, because items may vanish below
    for (const auto& [cell, item] : _character->items.Items)
        if (IsWorn(ItemPos(cell))) worn.emplace_back(cell);
    for (const ItemPos pos : worn)
    {
        GameItemData& item = *_player.inventory.ItemAt(pos);
        const auto oldSockets = item.Sockets;
        if (AddWornTime(item, seconds))
        {
            _player.inventory.Take(pos);
            Inform("SAY_TIME_OVER");
            continue;
        }
        AgeJewels(item, seconds);
        if (item.Sockets != oldSockets) _player.inventory.SendItemUpdate(pos); // the client shows the time left
    }
    UpdateBonuses();
}
}
