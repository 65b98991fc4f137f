#include "machine/Random.h"
#include "server/GameVisitor.h"

// One grade more for a weapon or armour, if it succeeds.
namespace DevServer
{
namespace
{
RefineTable TableFor(const ItemData& kind)
{
    constexpr uint32_t WolfHide = 90021, RoughEmerald = 90025;
    const auto grade = int32_t(kind.GetRefine());
    RefineTable table{uint32_t(kind.Id), uint32_t(kind.RefinedId), uint8_t(grade / 3), kind.BuyItemPrice, 100 - 10 * grade};
    table.Materials = {{{WolfHide, 1}, {RoughEmerald, 1}}};
    table.MaterialCount = std::min<uint8_t>(table.MaterialCount, 2);
    return table;
}
}

void GameVisitor::OfferRefine(ItemPos target, ItemPos scroll)
{
    const ItemData& kind = *FindItemKind(ItemAt(target)->Vnum);
    if (!kind.HasNextGrade() || target.Cell >= ItemSlot_Count) return Inform("SAY_CANT_REFINE");
    _refining = {target, scroll};
    Send(PacketGCRefineInformationNew{0, uint8_t(target.Cell), TableFor(kind)});
}

void GameVisitor::Refine(const PacketCGRefineItem& request)
{
    const auto [target, scroll] = std::exchange(_refining, {});
    GameItemData* item = ItemAt(target);
    if (!item || !ItemAt(scroll) || request._slotIndex != target.Cell) return; // given up
    const RefineTable table = TableFor(*FindItemKind(item->Vnum));
    const auto materials = std::span(table.Materials).first(table.MaterialCount);
    const bool isThere = std::ranges::all_of(materials, [&](const RefineMaterial& one) { return BoxOf(INVENTORY)->Count(one.Vnum) >= int32_t(one.Count); });
    if (!isThere || !Pay(table.Cost)) return Inform("SAY_COSTS");
    for (const RefineMaterial& one : materials) TakeFromBag(one.Vnum, one.Count);
    Take(scroll, 1);
    if (Random::Int(1, 100) > table.Prob) return Command("RefineFailed");
    item->Vnum = table.ResultVnum;
    TellItem(target);
    Command("RefineSuceeded"); // as the client spells it
}
}
