#include "core/GameTypes.h"
#include "net/packets/GCItems.h"
#include "runtime/Clock.h"
#include "server/GameConnection.h"
#include "server/ItemUpgrades.h"
#include "server/WebServices.h"

// Items used on other items, and the ageing of worn items.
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

void GameConnection::UseOnItem(const PacketCGItemUseToItem& request)
{
    const ItemPos from = Plain(request._srcPos), to = Plain(request._dstPos);
    const GameItemData *tool = ItemAt(from), *target = ItemAt(to);
    const ItemData* toolKind = tool ? FindItemKind(tool->Vnum) : nullptr;
    const ItemData* kind = target ? FindItemKind(target->Vnum) : nullptr;
    if (!toolKind || !kind || from == to) return;
    if (toolKind->Type == ITEM_TYPE_COSTUME && kind->Type == ITEM_TYPE_COSTUME) return MoveBonuses(from, to);
    if (toolKind == kind) return MoveItem(from, to, 0);
    if (toolKind->IsRefineScroll()) return OfferRefine(to, from);
    if (toolKind->IsKey()) return Unlock(from, to);

    GameItemData upgraded = *target;
    const bool isWorn = to.WindowType == INVENTORY && to.Cell >= Equipment_Start;
    if (isWorn && IsForOthers(*toolKind)) return Inform("SAY_DRAG_ONTO"); // the message asks to take the item off first
    const Upgrade upgrade = isWorn ? Upgrade() : UpgradeItem(*toolKind, upgraded);
    if (!upgrade.IsDone) return Inform(DoesntFit);
    const auto how = toolKind->SubType;
    if (toolKind->IsRuvek())
        Achieve(QuestObjective::STONE);
    else if (how == USE_ADD_ATTRIBUTE || how == USE_ADD_ATTRIBUTE2)
        Achieve(QuestObjective::BONUS);
    else if (how == USE_PUT_INTO_ACCESSORY_SOCKET)
        Achieve(QuestObjective::JEWEL);
    if (upgrade.Freed && !Give(upgrade.Freed)) return Inform(NoRoom);
    const bool hasCracked = toolKind->IsRuvek() && std::ranges::count(upgraded.Sockets, BrokenStone) >
                                                       std::ranges::count(target->Sockets, BrokenStone);
    if (hasCracked || (how == USE_DETACHMENT && !upgrade.Freed)) Inform("SAY_STONE_BROKEN");
    *ItemAt(to) = upgraded;
    GiveAway(from, 1);
    TellUpgrade(to);
}

void GameConnection::TellUpgrade(ItemPos pos)
{
    const GameItemData& item = *ItemAt(pos);
    Send(PacketGCItemUpdate{
        pos, item.Count, {int32_t(item.Sockets[0]), int32_t(item.Sockets[1]), int32_t(item.Sockets[2])}, item.Attr});
}

void GameConnection::PassTime(uint32_t seconds)
{
    if (!_character || !_character->hasPlayed) return;
    _played += seconds;
    _character->info.PlayMinutes += _played / 60;
    _played %= 60;
    if (_account->DropOldMails()) Send(PacketGCMail{0, _account->mails});
    std::vector<ItemPos> worn;
    for (const auto& [cell, item] : _character->items.Items)
        if (cell >= Equipment_Start) worn.emplace_back(cell);
    for (const ItemPos pos : worn)
        if (WearOut(*ItemAt(pos), seconds))
        {
            Take(pos);
            Inform("SAY_TIME_OVER");
        }
        else if (AgeJewels(*ItemAt(pos), seconds))
            TellUpgrade(pos);
    UpdateItemUpgrades();
}

void GameConnection::UpdateItemUpgrades()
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

void GameConnection::Unlock(ItemPos key, ItemPos box)
{
    const ItemData& kind = *FindItemKind(ItemAt(box)->Vnum);
    if (kind.Type != ITEM_TYPE_TREASURE_BOX) return Inform("SAY_KEY");
    if (!GiveContents(kind)) return;
    GiveAway(key, 1);
    GiveAway(box, 1);
}

bool GameConnection::GiveContents(const ItemData& box)
{
    const Json* content = _world.web["chests"].Find(std::to_string(box.Id));
    const auto* items = content ? content->As<Json::Array>() : nullptr;
    if (!items)
    {
        Inform("SAY_NOTHING");
        return false;
    }
    std::vector<GameItemData> all;
    for (const Json& item : *items)
        std::ranges::copy(MakeItems(uint32_t(Number(item, "itemId")), uint32_t(std::max(Number(item, "quantity"), 1))),
                          std::back_inserter(all));
    return Give(all) || (Inform(NoRoom), false);
}
}
