#include "server/player/items/ItemRefining.h"
#include "machine/Random.h"
#include "runtime/Find.h"
#include "server/connections/GameConnection.h"

namespace DevServer
{
namespace
{
RefineTable TableFor(const ItemData& kind, const Refining& refining, const RefineScroll& scroll, int32_t fewerFailures)
{
    const int32_t failures = std::max(100 - refining.Percent - scroll.More, 0) * std::max(100 - fewerFailures, 0) / 100;
    RefineTable table{uint32_t(kind.Id), uint32_t(kind.RefinedId), 0, refining.Cost, 100 - failures};
    for (const GivenItem& one : refining.Materials)
        if (table.MaterialCount < table.Materials.size())
            table.Materials[table.MaterialCount++] = {one.Vnum, one.Count};
    return table;
}
}

void ItemRefining::Start() { On(&ItemRefining::Refine); }

void ItemRefining::Offer(ItemPos target, ItemPos scroll)
{
    const ItemData& kind = *FindItemKind(_player.inventory.ItemAt(target)->Vnum);
    const Refining* refining = FindBy(_world.refinings, uint32_t(kind.RefineSet), &Refining::Set);
    const RefineScroll* used = FindBy(_world.scrolls, _player.inventory.ItemAt(scroll)->Vnum, &RefineScroll::Vnum);
    if (!kind.HasNextGrade() || !refining || !used || target.Cell >= ItemSlot_Count) return Inform("SAY_CANT_REFINE");
    if (int32_t(kind.GetRefine()) >= used->Most) return Inform("SAY_WEAK_SCROLL", {std::to_string(used->Most)});
    _offered = {target, scroll};
    Send(PacketGCRefineInformationNew{used->Type, uint8_t(target.Cell),
                                      TableFor(kind, *refining, *used, _player.skillUse.GainFrom(SkillIndex_Making))});
}

void ItemRefining::Refine(const PacketCGRefineItem& request)
{
    const auto [target, scroll] = std::exchange(_offered, {});
    GameItemData* item = _player.inventory.ItemAt(target);
    const RefineScroll* used = _player.inventory.ItemAt(scroll)
                                   ? FindBy(_world.scrolls, _player.inventory.ItemAt(scroll)->Vnum, &RefineScroll::Vnum)
                                   : nullptr;
    const Refining* refining =
        item ? FindBy(_world.refinings, uint32_t(FindItemKind(item->Vnum)->RefineSet), &Refining::Set) : nullptr;
    if (!used || !refining || request._slotIndex != target.Cell) return; // the player has cancelled
    const RefineTable table =
        TableFor(*FindItemKind(item->Vnum), *refining, *used, _player.skillUse.GainFrom(SkillIndex_Making));
    const auto materials = std::span(table.Materials).first(table.MaterialCount);
    const bool isThere = std::ranges::all_of(materials, [&](const RefineMaterial& one) {
        return _player.inventory.ContainerOf(INVENTORY)->Count(one.Vnum) >= int32_t(one.Count);
    });
    if (!isThere || !_player.inventory.Pay(table.Cost)) return Inform("SAY_COSTS");
    for (const RefineMaterial& one : materials)
        _player.inventory.TakeOwned(one.Vnum, one.Count);
    _player.inventory.GiveAway(scroll, 1);
    const bool hasFailed = Random::Int(1, 101) > table.Prob;
    const auto grade = FindItemKind(item->Vnum)->GetRefine();
    if (!hasFailed)
        item->Vnum = table.ResultVnum;
    else if (used->Type == RefineScroll::LosesGrade && grade > 0)
        --item->Vnum;
    if (hasFailed && used->Type == RefineScroll::Destroys)
        _player.inventory.Take(target);
    else
        _player.inventory.SendItem(target);
    constexpr uint32_t Sixth = 6;
    if (!hasFailed && grade + 1 >= Sixth) _player.quests.Achieve(QuestObjective::REFINE_6);
    SendCommand(hasFailed ? "RefineFailed" : "RefineSuceeded"); // as the client spells it
}
}
