#include "server/player/items/ItemUpgrading.h"
#include "core/GameTypes.h"
#include "net/packets/GCItems.h"
#include "net/packets/GCWorld.h"
#include "runtime/Clock.h"
#include "server/connections/GameConnection.h"
#include "server/web/WebServices.h"
#include "server/world/Fights.h"
#include "server/world/ItemUpgrades.h"

namespace DevServer
{
void ItemUpgrading::Start() { On(&ItemUpgrading::UseOnItem); }

void ItemUpgrading::UseOnItem(const PacketCGItemUseToItem& request)
{
    const ItemPos from = ToBagPosition(request._srcPos), to = ToBagPosition(request._dstPos);
    const GameItemData *tool = _player.inventory.ItemAt(from), *target = _player.inventory.ItemAt(to);
    const ItemData* toolKind = tool ? FindItemKind(tool->Vnum) : nullptr;
    const ItemData* kind = target ? FindItemKind(target->Vnum) : nullptr;
    if (!toolKind || !kind || from == to) return;
    if (toolKind->Type == ITEM_TYPE_COSTUME && kind->Type == ITEM_TYPE_COSTUME) return MoveBonuses(from, to);
    if (toolKind == kind) return _player.inventory.MoveItem(from, to, 0);
    if (toolKind->IsRefineScroll()) return _player.refining.Offer(to, from);
    if (toolKind->IsKey()) return _player.itemUse.Unlock(from, to);

    GameItemData upgraded = *target;
    const bool isWorn = to.WindowType == INVENTORY && to.Cell >= Equipment_Start;
    if (isWorn && IsUsedOnItems(*toolKind))
        return Inform("SAY_DRAG_ONTO"); // the message asks to take the item off first
    const Upgrade upgrade = isWorn ? Upgrade() : UpgradeItem(*toolKind, upgraded);
    if (!upgrade.IsDone) return Inform(DoesntFit);
    const auto how = toolKind->SubType;
    if (toolKind->IsRuvek())
        _player.quests.Achieve(QuestObjective::STONE);
    else if (how == USE_ADD_ATTRIBUTE || how == USE_ADD_ATTRIBUTE2)
        _player.quests.Achieve(QuestObjective::BONUS);
    else if (how == USE_PUT_INTO_ACCESSORY_SOCKET)
        _player.quests.Achieve(QuestObjective::JEWEL);
    if (upgrade.FreedStone && !_player.inventory.Give(upgrade.FreedStone)) return Inform(NoRoom);
    const bool hasCracked = toolKind->IsRuvek() && std::ranges::count(upgraded.Sockets, BrokenStone) >
                                                       std::ranges::count(target->Sockets, BrokenStone);
    if (hasCracked || (how == USE_DETACHMENT && !upgrade.FreedStone)) Inform("SAY_STONE_BROKEN");
    *_player.inventory.ItemAt(to) = upgraded;
    _player.inventory.GiveAway(from, 1);
    _player.inventory.SendItemUpdate(to);
}

void ItemUpgrading::MoveBonuses(ItemPos from, ItemPos to)
{
    constexpr uint32_t Mirror = 70065;
    const GameItemData source = *_player.inventory.ItemAt(from);
    const bool isWorn = to.WindowType == INVENTORY && to.Cell >= Equipment_Start;
    const bool isSameKind =
        FindItemKind(source.Vnum)->SubType == FindItemKind(_player.inventory.ItemAt(to)->Vnum)->SubType;
    if (isWorn || !isSameKind || !source.HasAnyAttribute() || !_player.inventory.ContainerOf(INVENTORY)->Count(Mirror))
        return Inform(DoesntFit);
    _player.inventory.ItemAt(to)->Attr = source.Attr;
    _player.inventory.Take(from);
    _player.inventory.TakeOwned(Mirror, 1);
    _player.inventory.SendItemUpdate(to);
}
}
