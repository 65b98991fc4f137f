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
class Checker
{
public:
    std::vector<std::string> faults;

    template<class T> void Unique(std::string_view table, int32_t T::* id)
    {
        std::set<int32_t> seen;
        for (const T& row : T::All())
            if (!seen.insert(row.*id).second) Say(table, row, fmt::format("{} is there twice", row.*id));
    }
    // Checks that `find` knows every number in the column.
    template<class T, class F> void Refers(std::string_view table, int32_t T::* column, F find, bool zeroIsNone = false)
    {
        for (const T& row : T::All())
            if (const int32_t id = row.*column; !(zeroIsNone && id == 0) && !find(id))
                Say(table, row, fmt::format("{} does not exist", id));
    }
    template<class T>
    void Formula(std::string_view table, std::string_view T::* column, EnumValueType variables = VALUE_TYPE_FREE)
    {
        for (const T& row : T::All())
            try
            {
                if ((row.*column).empty()) continue;
                const Expression formula(row.*column);
                for (const std::string& name : formula.Variables())
                    if (!SkillData::HasState(name, variables))
                        Say(table, row, fmt::format("{}: {} stands for nothing", row.*column, name));
            }
            catch (const std::exception& e)
            {
                Say(table, row, fmt::format("{}: {}", row.*column, e.what()));
            }
    }
    template<class Texts, class T> void Named(std::string_view table, int32_t T::* id, std::string_view ending = "")
    {
        for (const T& row : T::All())
            HasText<Texts>(table, row, fmt::format("{}{}", row.*id, ending));
    }
    template<class Texts, class T> void HasText(std::string_view table, const T& row, std::string_view key)
    {
        if (!Texts::GetEntity(key)) Say(table, row, fmt::format("there is no text {}", key));
    }
    // Calls `check` for every row that belongs to a skill, with its index among them.
    template<class T, class F> void Rows(F check)
    {
        for (const SkillData& skill : SkillData::All())
            for (int32_t place = 0;
                 const T* row : T::FindEntitiesByIndexIndex_SkillId(Platform::IndexRange::Equal, skill.Id))
                check(skill, *row, place++);
    }
    template<class T> void Say(std::string_view table, const T& row, std::string_view what)
    {
        faults.push_back(fmt::format("{}.csv: row {}: {}", table, row.Position() + 1, what));
    }
};

const auto Item = [](int32_t id) { return ItemData::GetEntityByKeyKey_Id(id); };
const auto Skill = [](int32_t id) { return SkillData::GetEntityByKeySkillData_Key_Id(id); };
const auto CollectionRow = [](int32_t id) { return Collection::GetEntityByKeyKeyId(id); };

void CheckItems(Checker& check)
{
    check.Unique("ItemData", &ItemData::Id);
    check.Refers("ItemData", &ItemData::RefinedId, Item, true);
    check.Refers("ItemLimit", &ItemLimit::ItemId, Item);
    check.Refers("ItemApply", &ItemApply::ItemId, Item);
    check.Refers("ItemValue", &ItemValue::ItemId, Item);
    check.Refers("ItemSocket", &ItemSocket::ItemId, Item);
    check.Unique("ItemValue", &ItemValue::ItemId);
    check.Named<LocaleItem>("ItemData", &ItemData::Id);
    for (const ItemData& item : ItemData::All())
        if (item.Size < 1 || item.Size > 3)
            check.Say("ItemData", item, fmt::format("an item can't be {} cells high", item.Size));
}

void CheckSkills(Checker& check)
{
    check.Unique("SkillData", &SkillData::Id);
    check.Refers("SkillGrade", &SkillGrade::SkillId, Skill);
    check.Refers("SkillCondition", &SkillCondition::SkillId, Skill);
    check.Refers("SkillRequireStat", &SkillRequireStat::SkillId, Skill);
    check.Refers("SkillAffectData", &SkillAffectData::SkillId, Skill);
    check.Refers("SkillAffectDataNew", &SkillAffectDataNew::SkillId, Skill);
    for (const auto formula :
         {&SkillData::FormulaCooltime, &SkillData::FormulaTargetCount, &SkillData::FormulaNeedSP,
          &SkillData::FormulaMotionLoopCount, &SkillData::FormulaContinuationSP, &SkillData::Duration})
        check.Formula("SkillData", formula);
    check.Formula("SkillAffectData", &SkillAffectData::MinFormula);
    check.Formula("SkillAffectData", &SkillAffectData::MaxFormula);
    check.Formula("SkillAffectDataNew", &SkillAffectDataNew::Poly, VALUE_TYPE_MIN);
    check.Named<LocaleSkill>("SkillData", &SkillData::Id, "_NAME1");
    check.Rows<SkillGrade>([&](const SkillData&, const SkillGrade& row, int32_t place) {
        if (row.GradeId != place)
            check.Say("SkillGrade", row, fmt::format("grade {} stands at the place of grade {}", row.GradeId, place));
    });
    check.Rows<SkillCondition>([&](const SkillData& skill, const SkillCondition& row, int32_t place) {
        check.HasText<LocaleSkill>("SkillCondition", row, skill.GetConditionLocalizedKey(place));
    });
    check.Rows<SkillAffectData>([&](const SkillData& skill, const SkillAffectData& row, int32_t place) {
        const std::string tag = fmt::format("{}_affect{}", skill.Id, place + 1);
        if (row.LocaleDescription != tag)
            check.Say("SkillAffectData", row, fmt::format("{} has to be {}", row.LocaleDescription, tag));
        check.HasText<LocaleSkill>("SkillAffectData", row, skill.GetAffectLocalizedKey(place));
    });
}

void CheckWorld(Checker& check)
{
    for (const AtlasConfig& map : AtlasConfig::All()) // by the map's name, or by the text key of its announcement
    {
        const auto isOf = [&](const AtlasInfo& info) {
            return Platform::Lower(info.MapName) == map.name || "map_" + Platform::Lower(info.name) == map.name;
        };
        if (!AtlasInfo::FindEntity(isOf)) check.Say("AtlasConfig", map, fmt::format("there is no map {}", map.name));
    }
    check.Refers("GuildBuilding", &GuildBuilding::Id, [](int32_t id) { return RaceList::GetEntityByKeyKey_Id(id); });
    for (const GuildBuilding& building : GuildBuilding::All())
        for (std::string_view rest = building.Material; !rest.empty();)
        {
            const std::string_view material = rest.substr(0, rest.find('/'));
            rest.remove_prefix(std::min(rest.size(), material.size() + 1));
            int32_t item = 0, count = 0;
            const size_t comma = std::min(material.find(','), material.size() - 1);
            const bool isRead = Platform::ReadField(material.substr(0, comma), item) &&
                                Platform::ReadField(material.substr(comma + 1), count);
            if (!isRead || !Item(item) || count < 1)
                check.Say("GuildBuilding", building, fmt::format("{} is no item with a count", material));
        }
}
}

std::vector<std::string> CheckTables()
{
    Checker check;
    CheckItems(check);
    CheckSkills(check);
    check.Unique("MobData", &MobData::Id);
    check.Unique("RaceList", &RaceList::RaceId);
    check.Refers("MobData", &MobData::Id, [](int32_t id) { return RaceList::GetEntityByKeyKey_Id(id); });
    check.Named<LocaleMob>("MobData", &MobData::Id);
    CheckWorld(check);
    check.Unique("Collection", &Collection::Id);
    for (const Collection& collection : Collection::All())
        check.HasText<LocaleGame>("Collection", collection, collection.Name);
    check.Refers("Collection", &Collection::RewardItemId, Item, true);
    check.Unique("CollectionItem", &CollectionItem::Id);
    check.Refers("CollectionItem", &CollectionItem::CollectionId, CollectionRow);
    check.Refers("CollectionItem", &CollectionItem::ItemId, Item);
    check.Refers("CollectionRewardBuff", &CollectionRewardBuff::CollectionId, CollectionRow);
    return std::move(check.faults);
}
}
