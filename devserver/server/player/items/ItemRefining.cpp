#include "server/player/items/ItemRefining.h"
#include "core/RefineCommands.h"
#include "runtime/Find.h"
#include "server/connections/GameConnection.h"

namespace DevServer
{
void ItemRefining::Start() { On(&ItemRefining::Refine); }

void ItemRefining::Offer(ItemPos target, ItemPos scrollPos)
{
    const ItemData& kind = *FindItemKind(_player.inventory.ItemAt(target)->Vnum);
    const Refining* refining = FindRefining(kind);
    const RefineScroll* scroll = FindScroll(scrollPos);
    const bool isInBag = target.Cell < ItemSlot_Count;
    if (!kind.HasNextGrade() || !refining || !scroll || !isInBag) return Inform("SAY_CANT_REFINE");
    if (int32_t(kind.GetRefine()) >= scroll->Most) return Inform("SAY_WEAK_SCROLL", {std::to_string(scroll->Most)});
    _offer = {target, scrollPos, uint32_t(kind.Id), scroll->Vnum};
    Send(PacketGCRefineInformationNew{scroll->Type, uint8_t(target.Cell), TableFor(kind, *refining, *scroll)});
}

void ItemRefining::Refine(const PacketCGRefineItem& request)
{
    const auto [target, scrollPos, targetVnum, scrollVnum] = std::exchange(_offer, {});
    GameItemData* item = _player.inventory.ItemAt(target);
    const ItemData* kind = item ? FindItemKind(item->Vnum) : nullptr;
    const Refining* refining = kind ? FindRefining(*kind) : nullptr;
    const RefineScroll* scroll = FindScroll(scrollPos);
    // Other items may lie there now. If the cell differs, the player has cancelled.
    const bool isOffered = scroll && refining && item->Vnum == targetVnum && scroll->Vnum == scrollVnum;
    if (!isOffered || request._slotIndex != target.Cell) return;
    const RefineTable table = TableFor(*kind, *refining, *scroll);
    if (!PayFor(table)) return Inform("SAY_COSTS");
    _player.inventory.Take(scrollPos, 1);

    const auto grade = int32_t(kind->GetRefine());
    if (_world.random.Chance(uint32_t(table.Prob)))
    {
        constexpr int32_t ObjectiveGrade = 6;
        item->Vnum = table.ResultVnum;
        _player.inventory.SendItem(target);
        if (grade + 1 >= ObjectiveGrade) _player.quests.Achieve(QuestObjective::REFINE_6);
        return SendCommand(RefineSucceededCommand);
    }
    if (scroll->Type == RefineScroll::Destroys)
        _player.inventory.Take(target);
    else
    {
        if (scroll->Type == RefineScroll::LosesGrade && grade > 0) --item->Vnum; // grades have consecutive IDs
        _player.inventory.SendItem(target);
    }
    SendCommand(RefineFailedCommand);
}

const Refining* ItemRefining::FindRefining(const ItemData& kind) const
{
    return FindBy(_world.refinings, uint32_t(kind.RefineSet), &Refining::Set);
}

const RefineScroll* ItemRefining::FindScroll(ItemPos pos) const
{
    const GameItemData* item = _player.inventory.ItemAt(pos);
    return item ? FindBy(_world.scrolls, item->Vnum, &RefineScroll::Vnum) : nullptr;
}

RefineTable ItemRefining::TableFor(const ItemData& kind, const Refining& refining, const RefineScroll& scroll) const
{
    const int32_t basicFailures = std::max(100 - refining.Percent - scroll.More, 0);
    const int32_t skillBonus = _player.skillUse.PassiveBonus(SkillIndex_Making);
    const int32_t failures = basicFailures * std::max(100 - skillBonus, 0) / 100;
    RefineTable table{.SrcVnum = uint32_t(kind.Id),
                      .ResultVnum = uint32_t(kind.RefinedId),
                      .Cost = refining.Cost,
                      .Prob = 100 - failures};
    for (const GivenItem& material : refining.Materials)
        if (table.MaterialCount < table.Materials.size())
            table.Materials[table.MaterialCount++] = {material.Vnum, material.Count};
    return table;
}

bool ItemRefining::PayFor(const RefineTable& table)
{
    const auto materials = std::span(table.Materials).first(table.MaterialCount);
    for (const RefineMaterial& material : materials)
        if (_player.inventory.ContainerOf(INVENTORY)->Count(material.Vnum) < int32_t(material.Count)) return false;
    if (!_player.inventory.Pay(table.Cost)) return false;
    for (const RefineMaterial& material : materials)
        _player.inventory.Take(material.Vnum, material.Count);
    return true;
}
}
