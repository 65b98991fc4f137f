#include "server/player/items/ItemUpgrading.h"
#include "net/packets/GCItems.h"
#include "server/connections/GameConnection.h"
#include "server/world/ItemUpgrades.h"

namespace DevServer
{
void ItemUpgrading::Start() { On(&ItemUpgrading::UseOnItem); }

void ItemUpgrading::UseOnItem(const PacketCGItemUseToItem& request)
{
    const ItemPos from = ToBagPosition(request._srcPos), to = ToBagPosition(request._dstPos);
    const GameItemData *tool = _player.inventory.ItemAt(from), *target = _player.inventory.ItemAt(to);
    const ItemData* toolKind = tool ? FindItemKind(tool->Vnum) : nullptr;
    const ItemData* targetKind = target ? FindItemKind(target->Vnum) : nullptr;
    if (!toolKind || !targetKind || from == to) return;
    const bool areCostumes = toolKind->Type == ITEM_TYPE_COSTUME && targetKind->Type == ITEM_TYPE_COSTUME;
    if (areCostumes) return MoveBonuses(from, to);
    if (toolKind == targetKind)
        return _player.inventory.MoveItem(from, to, Inventory::WholeStack); // joins the two stacks
    if (toolKind->IsRefineScroll()) return _player.refining.Offer(to, from);
    if (toolKind->IsKey()) return _player.itemUse.Unlock(from, to);
    UseTool(from, to);
}

void ItemUpgrading::UseTool(ItemPos toolPos, ItemPos targetPos)
{
    const ItemData& tool = *FindItemKind(_player.inventory.ItemAt(toolPos)->Vnum);
    GameItemData& target = *_player.inventory.ItemAt(targetPos);
    if (IsWorn(targetPos)) // the first message asks to take the item off
        return Inform(IsUsedOnItems(tool) ? "SAY_DRAG_ONTO" : DoesntFit);

    GameItemData upgraded = target;
    const auto [isDone, freedStone, isStoneWhole] = UpgradeItem(tool, upgraded);
    if (!isDone) return Inform(DoesntFit);
    // A stone that breaks needs room, too: otherwise a full bag would refuse only whole ones.
    if (!Inventory::HasRoom(_player.inventory.OwnBags(), MakeItems(freedStone, 1))) return Inform(NoRoom);
    AchieveObjective(tool);
    if (isStoneWhole) _player.inventory.Put(freedStone);
    const bool hasBrokenNewStone = tool.IsRuvek() && std::ranges::count(upgraded.Sockets, BrokenStone) >
                                                         std::ranges::count(target.Sockets, BrokenStone);
    const bool hasBrokenOldStone = freedStone && !isStoneWhole;
    if (hasBrokenNewStone || hasBrokenOldStone) Inform("SAY_STONE_BROKEN");
    target = upgraded;
    _player.inventory.Take(toolPos, 1);
    _player.inventory.SendItemUpdate(targetPos);
}

void ItemUpgrading::AchieveObjective(const ItemData& tool)
{
    if (tool.IsRuvek())
        _player.quests.Achieve(QuestObjective::STONE);
    else if (tool.SubType == USE_ADD_ATTRIBUTE || tool.SubType == USE_ADD_ATTRIBUTE2)
        _player.quests.Achieve(QuestObjective::BONUS);
    else if (tool.SubType == USE_PUT_INTO_ACCESSORY_SOCKET)
        _player.quests.Achieve(QuestObjective::JEWEL);
}

void ItemUpgrading::MoveBonuses(ItemPos from, ItemPos to)
{
    constexpr uint32_t Mirror = 70065; // the item that is used up
    const GameItemData source = *_player.inventory.ItemAt(from);
    GameItemData& target = *_player.inventory.ItemAt(to);
    const bool isSameKind = FindItemKind(source.Vnum)->SubType == FindItemKind(target.Vnum)->SubType;
    const bool hasMirror = _player.inventory.ContainerOf(INVENTORY)->Count(Mirror);
    if (IsWorn(to) || !isSameKind || !source.HasAnyAttribute() || !hasMirror) return Inform(DoesntFit);
    target.Attr = source.Attr;
    _player.inventory.Take(from);
    _player.inventory.Take(Mirror, 1);
    _player.inventory.SendItemUpdate(to);
}
}
