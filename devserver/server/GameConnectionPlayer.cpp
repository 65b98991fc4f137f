#include "core/GameTypes.h"
#include "data/CollectionTables.h"
#include "net/packets/GCPlayer.h"
#include "server/GameConnection.h"
#include "server/Leveling.h"

// A character's points, armour, skills and gold. Its growth is in Growth.cpp.
namespace DevServer
{
void GameConnection::BeginPlaying()
{
    BeginLife(*_character);
    if (!Point(POINT_GOLD)) _character->points[POINT_GOLD] = _world.start.gold;
    std::set<int32_t> cells; // equipment cells that are filled already: of two weapons only the first is given
    for (const GivenItem& item : _world.start.items)
        if (const ItemData* kind = FindItemKind(item.Vnum);
            kind && kind->CanBeUsedBy(_character->info.Job, Point(POINT_LEVEL)))
            if (!_world.start.isWorn || !kind->IsEquipment() || cells.insert(WearCell(*kind)).second)
                Give(item.Vnum, item.Count);
    for (const auto& [cell, item] : std::map(_character->items.Items))
        if (const ItemData* kind = FindItemKind(item.Vnum);
            _world.start.isWorn && cell < ItemSlot_Count && kind && kind->IsEquipment())
            if (!ItemAt(ItemPos(WearCell(*kind)))) Wear(ItemPos(cell));
    for (int32_t cell = ItemSlot_Count; const GivenItem& item : _character->owned)
        _character->items.Items[--cell] = MakeItem(item.Vnum, uint8_t(item.Count));
    PutPotionsAtHand(*_character);
}

void GameConnection::SendPlayer()
{
    if (!std::exchange(_character->hasPlayed, true)) BeginPlaying();
    KnowTongues(*_character);
    LearnToRide(*_character);
    UpdateItemBonuses();
    UpdateDefence();
    Send(PacketGCPoints{_character->points});
    for (const EnumWindow window : {INVENTORY, DRAGON_SOUL_INVENTORY})
        for (const auto& [cell, item] : ContainerOf(window)->Items)
            TellItem({window, cell});
    for (uint8_t i = 0; i < _character->quickSlots.size(); ++i)
        if (const QuickSlot slot = _character->quickSlots[i]; slot.Type != SLOT_TYPE_NONE)
            Send(PacketGCQuickSlotAdd{i, slot});
    SendSkills();
}

void GameConnection::UpdateDefence()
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
void GameConnection::UpdateItemBonuses()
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

void GameConnection::SendSkills() { Send(PacketGCSkillLevelNew{_character->skills}); }

void GameConnection::SetPoint(EnumPointTypes type, int32_t value)
{
    const int32_t old = std::exchange(_character->points[size_t(type)], value);
    Send(PacketGCPointChange{_character->Vid(), false, type, WrapSubtract(value, old), value});
    if (type == POINT_ATT_GRADE_BONUS) SetPoint(POINT_ATT_BONUS, value); // the character window adds this one
    if (type == POINT_DEF_GRADE_BONUS || type == POINT_PARTY_DEF_GRADE) UpdateDefence();
}

void GameConnection::Heal(int32_t hp, int32_t sp)
{
    if (Point(POINT_HP) <= 0) return; // healing doesn't revive
    if (hp) SetPoint(POINT_HP, std::min(Point(POINT_HP) + hp, Point(POINT_MAX_HP)));
    if (sp) SetPoint(POINT_SP, std::min(Point(POINT_SP) + sp, Point(POINT_MAX_SP)));
}

bool GameConnection::Pay(int64_t gold)
{
    if (gold < 0 || gold > Point(POINT_GOLD)) return false;
    if (gold) SetPoint(POINT_GOLD, Point(POINT_GOLD) - int32_t(gold));
    return true;
}

bool GameConnection::Earn(int64_t gold)
{
    if (gold < 0 || gold > INT32_MAX - Point(POINT_GOLD)) return false;
    if (gold) SetPoint(POINT_GOLD, Point(POINT_GOLD) + int32_t(gold));
    return true;
}
}
