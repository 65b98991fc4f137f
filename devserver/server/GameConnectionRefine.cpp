#include "machine/Random.h"
#include "runtime/Find.h"
#include "server/GameConnection.h"

// Refining raises a weapon or armour by one grade. If it fails, the scroll decides what is lost, as the dialog says
// before.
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

void GameConnection::OfferRefine(ItemPos target, ItemPos scroll)
{
    const ItemData& kind = *FindItemKind(ItemAt(target)->Vnum);
    const Refining* refining = FindBy(_world.refinings, uint32_t(kind.RefineSet), &Refining::Set);
    const RefineScroll* used = FindBy(_world.scrolls, ItemAt(scroll)->Vnum, &RefineScroll::Vnum);
    if (!kind.HasNextGrade() || !refining || !used || target.Cell >= ItemSlot_Count) return Inform("SAY_CANT_REFINE");
    if (int32_t(kind.GetRefine()) >= used->Most) return Inform("SAY_WEAK_SCROLL", {std::to_string(used->Most)});
    _refining = {target, scroll};
    Send(PacketGCRefineInformationNew{used->Type, uint8_t(target.Cell),
                                      TableFor(kind, *refining, *used, GainFrom(SkillIndex_Making))});
}

void GameConnection::Refine(const PacketCGRefineItem& request)
{
    const auto [target, scroll] = std::exchange(_refining, {});
    GameItemData* item = ItemAt(target);
    const RefineScroll* used =
        ItemAt(scroll) ? FindBy(_world.scrolls, ItemAt(scroll)->Vnum, &RefineScroll::Vnum) : nullptr;
    const Refining* refining =
        item ? FindBy(_world.refinings, uint32_t(FindItemKind(item->Vnum)->RefineSet), &Refining::Set) : nullptr;
    if (!used || !refining || request._slotIndex != target.Cell) return; // the player has cancelled
    const RefineTable table = TableFor(*FindItemKind(item->Vnum), *refining, *used, GainFrom(SkillIndex_Making));
    const auto materials = std::span(table.Materials).first(table.MaterialCount);
    const bool isThere = std::ranges::all_of(materials, [&](const RefineMaterial& one) {
        return ContainerOf(INVENTORY)->Count(one.Vnum) >= int32_t(one.Count);
    });
    if (!isThere || !Pay(table.Cost)) return Inform("SAY_COSTS");
    for (const RefineMaterial& one : materials)
        TakeFromBag(one.Vnum, one.Count);
    GiveAway(scroll, 1);
    const bool hasFailed = Random::Int(1, 101) > table.Prob;
    const auto grade = FindItemKind(item->Vnum)->GetRefine();
    if (!hasFailed)
        item->Vnum = table.ResultVnum;
    else if (used->Type == RefineScroll::LosesGrade && grade > 0)
        --item->Vnum;
    if (hasFailed && used->Type == RefineScroll::Destroys)
        Take(target);
    else
        TellItem(target);
    constexpr uint32_t Sixth = 6;
    if (!hasFailed && grade + 1 >= Sixth) Achieve(QuestObjective::REFINE_6);
    Command(hasFailed ? "RefineFailed" : "RefineSuceeded"); // as the client spells it
}
}
