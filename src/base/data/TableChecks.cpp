#include "data/TableChecks.h"
#include "data/CollectionTables.h"
#include "data/ItemData.h"
#include "data/ItemTables.h"
#include "data/MobTables.h"
#include "data/SkillData.h"
#include "data/SkillTables.h"
#include "data/TextTables.h"
#include "data/WorldTables.h"
#include "runtime/Fields.h"
#include "text/Encoding.h"
#include "text/Expression.h"
#include <fmt/format.h>
#include <set>

namespace GameMain::MetaData
{
namespace
{
enum class Zero : uint8_t { IsAnId, MeansNone };

// Collects the mistakes. `table` is the name of the table in messages.
class Checker
{
public:
    std::vector<std::string> faults;

    template<class T> void CheckUnique(std::string_view table, int32_t T::* column)
    {
        std::set<int32_t> known;
        for (const T& row : T::All())
            if (!known.insert(row.*column).second) AddFault(table, row, fmt::format("{} is there twice", row.*column));
    }
    // Checks that `find` returns a row for every ID in the column.
    template<class T, class Find>
    void CheckReferences(std::string_view table, int32_t T::* column, Find find, Zero zero = Zero::IsAnId)
    {
        for (const T& row : T::All())
        {
            const int32_t id = row.*column;
            const bool isNone = id == 0 && zero == Zero::MeansNone;
            if (!isNone && !find(id)) AddFault(table, row, fmt::format("{} does not exist", id));
        }
    }
    template<class T>
    void CheckFormulas(std::string_view table, std::string_view T::* column, EnumValueType variables = VALUE_TYPE_FREE)
    {
        for (const T& row : T::All())
            try
            {
                if ((row.*column).empty()) continue;
                const Expression formula(row.*column);
                for (const std::string& name : formula.Variables())
                    if (!SkillData::HasState(name, variables))
                        AddFault(table, row, fmt::format("{}: {} stands for nothing", row.*column, name));
            }
            catch (const std::exception& e)
            {
                AddFault(table, row, fmt::format("{}: {}", row.*column, e.what()));
            }
    }
    // Checks that each row has a text in the table `Texts`, whose key is the row's ID and `suffix`.
    template<class Texts, class T>
    void CheckNames(std::string_view table, int32_t T::* id, std::string_view suffix = "")
    {
        for (const T& row : T::All())
            CheckText<Texts>(table, row, fmt::format("{}{}", row.*id, suffix));
    }
    template<class Texts, class T> void CheckText(std::string_view table, const T& row, std::string_view key)
    {
        if (!Texts::GetEntity(key)) AddFault(table, row, fmt::format("there is no text {}", key));
    }
    template<class T> void AddFault(std::string_view table, const T& row, std::string_view fault)
    {
        faults.push_back(fmt::format("{}.csv: row {}: {}", table, row.Position() + 1, fault));
    }
};

// Calls `check` for every row of T that belongs to a skill, with its index among the skill's rows.
template<class T, class Check> void ForEachSkillRow(Check check)
{
    for (const SkillData& skill : SkillData::All())
    {
        int32_t index = 0;
        for (const T* row : T::FindEntitiesByIndexIndex_SkillId(Platform::IndexRange::Equal, skill.Id))
            check(skill, *row, index++);
    }
}

const auto FindItem = [](int32_t id) { return ItemData::GetEntityByKeyKey_Id(id); };
const auto FindSkill = [](int32_t id) { return SkillData::GetEntityByKeySkillData_Key_Id(id); };
const auto FindRace = [](int32_t id) { return RaceList::GetEntityByKeyKey_Id(id); };
const auto FindCollection = [](int32_t id) { return Collection::GetEntityByKeyKeyId(id); };

void CheckItems(Checker& check)
{
    check.CheckUnique("ItemData", &ItemData::Id);
    check.CheckReferences("ItemData", &ItemData::RefinedId, FindItem, Zero::MeansNone);
    check.CheckReferences("ItemLimit", &ItemLimit::ItemId, FindItem);
    check.CheckReferences("ItemApply", &ItemApply::ItemId, FindItem);
    check.CheckReferences("ItemValue", &ItemValue::ItemId, FindItem);
    check.CheckReferences("ItemSocket", &ItemSocket::ItemId, FindItem);
    check.CheckUnique("ItemValue", &ItemValue::ItemId);
    check.CheckNames<LocaleItem>("ItemData", &ItemData::Id);
    for (const ItemData& item : ItemData::All())
        if (item.Size < 1 || item.Size > 3)
            check.AddFault("ItemData", item, fmt::format("an item can't be {} cells high", item.Size));
}

void CheckSkillLines(Checker& check)
{
    ForEachSkillRow<SkillGrade>([&](const SkillData&, const SkillGrade& row, int32_t index) {
        if (row.GradeId != index)
            check.AddFault("SkillGrade", row, fmt::format("grade {} is in the row of grade {}", row.GradeId, index));
    });
    ForEachSkillRow<SkillCondition>([&](const SkillData& skill, const SkillCondition& row, int32_t index) {
        check.CheckText<LocaleSkill>("SkillCondition", row, skill.GetConditionLocalizedKey(index));
    });
    ForEachSkillRow<SkillAffectData>([&](const SkillData& skill, const SkillAffectData& row, int32_t index) {
        const std::string name = fmt::format("{}_affect{}", skill.Id, index + 1);
        if (row.LocaleDescription != name)
            check.AddFault("SkillAffectData", row, fmt::format("{} has to be {}", row.LocaleDescription, name));
        check.CheckText<LocaleSkill>("SkillAffectData", row, skill.GetAffectLocalizedKey(index));
    });
}

void CheckSkills(Checker& check)
{
    check.CheckUnique("SkillData", &SkillData::Id);
    check.CheckReferences("SkillGrade", &SkillGrade::SkillId, FindSkill);
    check.CheckReferences("SkillCondition", &SkillCondition::SkillId, FindSkill);
    check.CheckReferences("SkillRequireStat", &SkillRequireStat::SkillId, FindSkill);
    check.CheckReferences("SkillAffectData", &SkillAffectData::SkillId, FindSkill);
    check.CheckReferences("SkillAffectDataNew", &SkillAffectDataNew::SkillId, FindSkill);
    for (const auto formula :
         {&SkillData::FormulaCooltime, &SkillData::FormulaTargetCount, &SkillData::FormulaNeedSP,
          &SkillData::FormulaMotionLoopCount, &SkillData::FormulaContinuationSP, &SkillData::Duration})
        check.CheckFormulas("SkillData", formula);
    check.CheckFormulas("SkillAffectData", &SkillAffectData::MinFormula);
    check.CheckFormulas("SkillAffectData", &SkillAffectData::MaxFormula);
    check.CheckFormulas("SkillAffectDataNew", &SkillAffectDataNew::Poly, VALUE_TYPE_MIN);
    check.CheckNames<LocaleSkill>("SkillData", &SkillData::Id, "_NAME1");
    CheckSkillLines(check);
}

void CheckMonsters(Checker& check)
{
    check.CheckUnique("MobData", &MobData::Id);
    check.CheckUnique("RaceList", &RaceList::RaceId);
    check.CheckReferences("MobData", &MobData::Id, FindRace);
    check.CheckNames<LocaleMob>("MobData", &MobData::Id);
}

void CheckMaps(Checker& check)
{
    for (const AtlasConfig& config : AtlasConfig::All())
    {
        // The second comparison is for map_devilcatacomb: see AtlasConfig.
        const auto isSameMap = [&](const AtlasInfo& map) {
            return Platform::Lower(map.MapName) == config.name || "map_" + Platform::Lower(map.name) == config.name;
        };
        if (!AtlasInfo::FindEntity(isSameMap))
            check.AddFault("AtlasConfig", config, fmt::format("there is no map {}", config.name));
    }
}

bool IsItemWithCount(std::string_view material) // "90010,20"
{
    const size_t comma = material.find(',');
    if (comma == std::string_view::npos) return false;
    int32_t item = 0, count = 0;
    return Platform::ReadField(material.substr(0, comma), item) &&
           Platform::ReadField(material.substr(comma + 1), count) && FindItem(item) && count >= 1;
}

void CheckBuildings(Checker& check)
{
    check.CheckReferences("GuildBuilding", &GuildBuilding::Id, FindRace);
    for (const GuildBuilding& building : GuildBuilding::All())
    {
        std::string_view rest = building.Material;
        while (!rest.empty())
        {
            const std::string_view material = rest.substr(0, rest.find('/'));
            rest.remove_prefix(std::min(rest.size(), material.size() + 1));
            if (!IsItemWithCount(material))
                check.AddFault("GuildBuilding", building, fmt::format("{} is no item with a count", material));
        }
    }
}

void CheckCollections(Checker& check)
{
    check.CheckUnique("Collection", &Collection::Id);
    for (const Collection& collection : Collection::All())
        check.CheckText<LocaleGame>("Collection", collection, collection.Name);
    check.CheckReferences("Collection", &Collection::RewardItemId, FindItem, Zero::MeansNone);
    check.CheckUnique("CollectionItem", &CollectionItem::Id);
    check.CheckReferences("CollectionItem", &CollectionItem::CollectionId, FindCollection);
    check.CheckReferences("CollectionItem", &CollectionItem::ItemId, FindItem);
    check.CheckReferences("CollectionRewardBuff", &CollectionRewardBuff::CollectionId, FindCollection);
}
}

std::vector<std::string> CheckTables()
{
    Checker check;
    CheckItems(check);
    CheckSkills(check);
    CheckMonsters(check);
    CheckMaps(check);
    CheckBuildings(check);
    CheckCollections(check);
    return std::move(check.faults);
}
}
