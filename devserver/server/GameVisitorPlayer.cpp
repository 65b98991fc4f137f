#include "core/GameTypes.h"
#include "data/SkillData.h"
#include "net/packets/GCPlayer.h"
#include "server/GameVisitor.h"

// What a character is: points and skills.
namespace DevServer
{
namespace
{
constexpr int32_t HealthOfVitality = 40, SpiritOfMind = 20; // for each point

// Each group of a job has its skills in a row.
void LearnSkills(Character& character)
{
    const EnumJob job = RaceToJob(character.info.Job);
    const int32_t group = std::max<int32_t>(character.info.SkillGroup, 1) - 1;
    const int32_t first = job == JOB_WOLFMAN ? 170 : job * 30 + group * 15 + 1;
    const auto level = uint8_t(std::min(character.info.Level / 2, 20));
    for (int32_t id = first; id < first + 6; ++id)
        if (level && GameMain::MetaData::SkillData::GetEntityByKeySkillData_Key_Id(id)) character.skills[size_t(id)] = {uint8_t(level >= 20), level};
    character.skills[SkillIndex_Tongsol] = {0, level};
}

void Grow(std::array<int32_t, POINT_MAX_NUM>& points, const SimplePlayerInformation& info)
{
    points[POINT_LEVEL] = info.Level;
    points[POINT_NEXT_EXP] = 300 * info.Level * info.Level;
    points[POINT_HP] = points[POINT_MAX_HP] = 600 + HealthOfVitality * info.Stat_VIT;
    points[POINT_SP] = points[POINT_MAX_SP] = 200 + SpiritOfMind * info.Stat_INT;
    points[POINT_STAMINA] = points[POINT_MAX_STAMINA] = 800;
    const int32_t stats[] = {info.Stat_STR, info.Stat_VIT, info.Stat_DEX, info.Stat_INT};
    for (int i = 0; i < 4; ++i) points[size_t(POINT_ST + i)] = points[size_t(POINT_REAL_ST + i)] = stats[i];
    points[POINT_MOV_SPEED] = points[POINT_ATT_SPEED] = points[POINT_CASTING_SPEED] = 100;
    points[POINT_STAT] = points[POINT_SKILL] = 3;
    points[POINT_PLAYTIME] = int32_t(info.PlayMinutes);
}
}

void GameVisitor::SendPlayer()
{
    if (!std::exchange(_character->hasPlayed, true))
    {
        Grow(_character->points, _character->info);
        _character->points[POINT_GOLD] = _world.start.gold;
        LearnSkills(*_character);
        for (const GivenItem& item : _world.start.items) Give(item.Vnum, item.Count);
    }
    if (int32_t& health = _character->points[POINT_HP]; health <= 0) health = std::max(Point(POINT_MAX_HP) / 10, 1); // it has left the game dead
    WeighArmour();
    Send(PacketGCPoints{_character->points});
    for (const EnumWindow window : {INVENTORY, DRAGON_SOUL_INVENTORY})
        for (const auto& [cell, item] : BoxOf(window)->Items) TellItem({window, cell});
    for (uint8_t i = 0; i < _character->quickSlots.size(); ++i)
        if (const QuickSlot slot = _character->quickSlots[i]; slot.Type != SLOT_TYPE_NONE) Send(PacketGCQuickSlotAdd{i, slot});
    SendSkills();
}

void GameVisitor::WeighArmour()
{
    int32_t defence = Point(POINT_LEVEL) + Point(POINT_HT) * 4 / 5;
    for (const auto& [cell, item] : _character->items.Items)
        if (const ItemData* kind = cell >= Equipment_Start ? FindItemKind(item.Vnum) : nullptr; kind && kind->Type == ITEM_TYPE_ARMOR)
            defence += kind->GetValue(1) + 2 * kind->GetValue(5);
    if (defence != Point(POINT_DEF_GRADE)) SetPoint(POINT_DEF_GRADE, defence);
}

void GameVisitor::SendSkills() { Send(PacketGCSkillLevelNew{_character->skills}); }

void GameVisitor::SetPoint(EnumPointTypes type, int32_t value)
{
    const int32_t old = std::exchange(_character->points[size_t(type)], value);
    Send(PacketGCPointChange{_character->Vid(), false, type, WrapSubtract(value, old), value});
}

void GameVisitor::Heal(int32_t hp, int32_t sp)
{
    if (Point(POINT_HP) <= 0) return; // nothing wakes the dead
    if (hp) SetPoint(POINT_HP, std::min(Point(POINT_HP) + hp, Point(POINT_MAX_HP)));
    if (sp) SetPoint(POINT_SP, std::min(Point(POINT_SP) + sp, Point(POINT_MAX_SP)));
}

bool GameVisitor::Pay(int64_t gold)
{
    if (gold < 0 || gold > Point(POINT_GOLD)) return false;
    if (gold) SetPoint(POINT_GOLD, Point(POINT_GOLD) - int32_t(gold));
    return true;
}

bool GameVisitor::Earn(int64_t gold)
{
    if (gold < 0 || gold > INT32_MAX - Point(POINT_GOLD)) return false;
    if (gold) SetPoint(POINT_GOLD, Point(POINT_GOLD) + int32_t(gold));
    return true;
}

void GameVisitor::ChangeStat(std::string_view name, int32_t change)
{
    constexpr std::string_view Names[] = {"st", "ht", "dx", "iq"};
    const auto type = EnumPointTypes(POINT_ST + (std::ranges::find(Names, name) - std::begin(Names)));
    if (type > POINT_IQ || Point(POINT_STAT) < change || Point(type) + change < 1) return;
    SetPoint(POINT_STAT, Point(POINT_STAT) - change);
    SetPoint(type, Point(type) + change);
    if (type == POINT_HT) SetPoint(POINT_MAX_HP, Point(POINT_MAX_HP) + change * HealthOfVitality), WeighArmour();
    if (type == POINT_IQ) SetPoint(POINT_MAX_SP, Point(POINT_MAX_SP) + change * SpiritOfMind);
    const int32_t base = _character->points[size_t(POINT_REAL_ST + type - POINT_ST)] += change;
    Send(PacketGCPointChange{_character->Vid(), true, type, change, base});
}

void GameVisitor::JoinSkillGroup(uint8_t group)
{
    _character->info.SkillGroup = group;
    LearnSkills(*_character);
    Send(PacketGCChangeSkillGroup{group});
    SendSkills();
}

void GameVisitor::RaiseSkill(uint32_t id)
{
    const auto* kind = GameMain::MetaData::SkillData::GetEntityByKeySkillData_Key_Id(int32_t(id));
    if (!kind || id >= _character->skills.size() || _character->skills[id].Level >= kind->MaxLevel || Point(POINT_SKILL) < 1) return;
    SetPoint(POINT_SKILL, Point(POINT_SKILL) - 1);
    ++_character->skills[id].Level;
    SendSkills();
}
}
