#include "server/player/items/Equipment.h"
#include "core/GameTypes.h"
#include "data/CollectionTables.h"
#include "net/packets/GCItems.h"
#include "net/packets/GCPlayer.h"
#include "net/packets/GCWorld.h"
#include "runtime/Clock.h"
#include "runtime/Find.h"
#include "runtime/Numbers.h"
#include "server/connections/GameConnection.h"
#include "server/web/WebServices.h"
#include "server/world/Fights.h"
#include "server/world/ItemUpgrades.h"
#include "server/world/Leveling.h"
#include <algorithm>
#include <cmath>

namespace DevServer
{
namespace
{
// Lets time pass for an item. Returns whether it has run out. The first socket holds the seconds that are left, or the
// time of the end.
bool WearOut(GameItemData& item, uint32_t seconds)
{
    const ItemData* kind = FindItemKind(item.Vnum);
    for (int32_t i = 0; kind && i < ITEM_LIMIT_MAX_NUM; ++i)
    {
        const auto limit = kind->GetLimit(i);
        uint32_t& rest = item.Sockets[0];
        if (limit.Type == LIMIT_REAL_TIME) return rest && rest <= Platform::Clock::UnixSeconds();
        if (limit.Type == LIMIT_REAL_TIME_START_FIRST_USE)
        {
            if (!std::exchange(item.Sockets[1], 1)) rest = uint32_t(Platform::Clock::UnixSeconds() + limit.Value);
            return rest <= Platform::Clock::UnixSeconds();
        }
        if (limit.Type != LIMIT_TIMER_BASED_ON_WEAR) continue;
        if (!rest) rest = uint32_t(limit.Value);
        rest -= std::min(rest, seconds);
        return !rest;
    }
    return false;
}
}

bool Equipment::Wear(ItemPos pos, int32_t wanted)
{
    const uint32_t vnum = _player.inventory.ItemAt(pos)->Vnum;
    const ItemData& kind = *FindItemKind(vnum);
    if (!kind.CanBeUsedBy(_character->info.Job, Point(POINT_LEVEL)))
    {
        Inform("SAY_CANT_WEAR");
        return false;
    }
    if (kind.Type == ITEM_TYPE_COSTUME && kind.SubType == COSTUME_WEAPON && Weapon() &&
        !_player.appearance.HidesWeapon(kind))
    {
        Inform(DoesntFit);
        return false;
    }
    ItemPos place(INVENTORY, EquipmentCellFor(kind));
    const ItemPos first(INVENTORY, Equipment_Unique1), second(INVENTORY, Equipment_Unique2);
    // Two equal special items can't be worn.
    const auto holds = [&](ItemPos at) {
        return _player.inventory.ItemAt(at) && _player.inventory.ItemAt(at)->Vnum == vnum;
    };
    const bool isSecond =
        wanted < 0 ? _player.inventory.ItemAt(first) && !_player.inventory.ItemAt(second) : wanted == second.Cell;
    if (place == first && !holds(first) && (isSecond || holds(second))) place = second;
    const GameItemData worn = _player.inventory.ItemAt(place) ? _player.inventory.Take(place) : GameItemData{};
    _player.inventory.Put(place, _player.inventory.Take(pos));
    if (!worn.Vnum) return true;
    if (_player.inventory.ContainerOf(pos.WindowType)->HasRoom(pos.Cell, worn.Vnum))
        _player.inventory.Put(pos, worn);
    else if (!_player.inventory.Stow(worn)) // no room: undoes the change
    {
        _player.inventory.Put(pos, _player.inventory.Take(place));
        _player.inventory.Put(place, worn);
        Inform(NoRoom);
        return false;
    }
    return true;
}

bool Equipment::TakeOff(ItemPos pos)
{
    const EnumWindow window = pos.Cell >= DragonSoul_Equip_Start ? DRAGON_SOUL_INVENTORY : INVENTORY;
    const int32_t room = _player.inventory.ContainerOf(window)->FindRoom(_player.inventory.ItemAt(pos)->Vnum);
    if (room < 0)
    {
        Inform(NoRoom);
        return false;
    }
    _player.inventory.Put({window, room}, _player.inventory.Take(pos));
    if (window == INVENTORY)
        _player.inventory.SendItem({window, room}, true); // highlights it, as it may be on another page
    return true;
}

void Equipment::ChangeBonuses(uint32_t vnum, int32_t factor)
{
    _player.fishing.End(FISHING_SUBHEADER_GC_STOP); // the rod may be taken off
    for (const auto* bonus :
         GameMain::MetaData::ItemApply::FindEntitiesByIndexIndex_ItemId(Platform::IndexRange::Equal, int32_t(vnum)))
        AddBonus(bonus->Type, factor * int32_t(bonus->Value));
    UpdateUpgrades();
    UpdateDefence();
    if (_body) _player.appearance.Update();
    if (_body && _character->mount) _player.horse.Ride(true); // a mount costume changes the horse
}

void Equipment::AddBonus(uint8_t kind, int32_t value)
{
    if (const EnumPointTypes point = GetPointType(kind); point != POINT_MAX_NUM) SetPoint(point, Point(point) + value);
}

void Equipment::UpdateDefence()
{
    int32_t defence =
        Point(POINT_LEVEL) + Point(POINT_HT) * 4 / 5 + Point(POINT_DEF_GRADE_BONUS) + Point(POINT_PARTY_DEF_GRADE);
    for (const auto& [cell, item] : _character->items.Items)
        if (const ItemData* kind = cell >= Equipment_Start ? FindItemKind(item.Vnum) : nullptr;
            kind && kind->Type == ITEM_TYPE_ARMOR)
            defence += kind->GetValue(1) + 2 * kind->GetValue(5);
    if (defence != Point(POINT_DEF_GRADE)) SetPoint(POINT_DEF_GRADE, defence);
}

// Recalculates the attack and defence bonuses from equipment and collections. Characters saved by older servers may
// still have temporary ones of skills.
void Equipment::UpdateBonuses()
{
    for (const EnumPointTypes point : {POINT_ATT_GRADE_BONUS, POINT_DEF_GRADE_BONUS})
    {
        int32_t& sum = _character->points[point] = 0;
        for (const auto& [cell, item] : _character->items.Items)
            for (const auto* bonus : GameMain::MetaData::ItemApply::FindEntitiesByIndexIndex_ItemId(
                     Platform::IndexRange::Equal, int32_t(item.Vnum)))
                if (cell >= Equipment_Start && GetPointType(bonus->Type) == point) sum += int32_t(bonus->Value);
        for (const auto& bonus : GameMain::MetaData::CollectionRewardBuff::All())
            if (const auto own = _character->collections.find(uint32_t(bonus.CollectionId));
                own != _character->collections.end() && own->second.IsCompleted)
                if (GetPointType(bonus.ApplyType) == point) sum += bonus.ApplyValue;
    }
    _character->points[POINT_ATT_BONUS] = Point(POINT_ATT_GRADE_BONUS);
}

void Equipment::UpdateUpgrades()
{
    std::array<int32_t, POINT_MAX_NUM> gains{};
    for (const auto& [cell, item] : _character->items.Items)
        if (_body && cell >= Equipment_Start)
            for (const PlayerItemAttribute& bonus : UpgradesOf(item))
                if (const EnumPointTypes point = GetPointType(bonus.Type); point != POINT_MAX_NUM)
                    gains[point] += bonus.Value;
    for (size_t i = 0; i < gains.size(); ++i)
        if (const int32_t change = gains[i] - _upgrades[i])
            SetPoint(EnumPointTypes(i), Point(EnumPointTypes(i)) + change);
    _upgrades = gains;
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
    return weapon && weapon->SubType == WEAPON_BOW;
}

// Takes one arrow. After the last one, equips the next stack from the bag.
bool Equipment::UseArrow()
{
    const ItemPos arrows(Equipment_Start + WEAR_ARROW);
    const GameItemData* item = _player.inventory.ItemAt(arrows);
    const ItemData* kind = item ? FindItemKind(item->Vnum) : nullptr;
    if (!kind || kind->SubType != WEAPON_ARROW) return kind;
    _player.inventory.Take(arrows, 1);
    if (_player.inventory.ItemAt(arrows)) return true;
    const auto isMore = [](const auto& one) {
        const ItemData* other = one.first < Equipment_Start ? FindItemKind(one.second.Vnum) : nullptr;
        return other && other->Type == ITEM_TYPE_WEAPON && other->SubType == WEAPON_ARROW;
    };
    if (const auto more = std::ranges::find_if(_character->items.Items, isMore); more != _character->items.Items.end())
        Wear(ItemPos(more->first));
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
    std::vector<ItemPos> worn;
    for (const auto& [cell, item] : _character->items.Items)
        if (cell >= Equipment_Start) worn.emplace_back(cell);
    for (const ItemPos pos : worn)
        if (WearOut(*_player.inventory.ItemAt(pos), seconds))
        {
            _player.inventory.Take(pos);
            Inform("SAY_TIME_OVER");
        }
        else if (AgeJewels(*_player.inventory.ItemAt(pos), seconds))
            _player.inventory.SendItemUpdate(pos);
    UpdateUpgrades();
}

void Equipment::RemoveUpgradesFrom(std::array<int32_t, POINT_MAX_NUM>& points) const
{
    for (size_t i = 0; i < points.size(); ++i)
        points[i] -= _upgrades[i];
}
}
