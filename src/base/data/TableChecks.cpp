#include "data/TableChecks.h"
#include "data/CollectionTables.h"
#include "data/ItemData.h"
#include "data/ItemTables.h"
#include "data/MobTables.h"
#include "data/SkillData.h"
#include "data/SkillTables.h"
#include "data/TextTables.h"
#include "data/WorldTables.h"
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
    // Every number of the column is one that `find` knows.
    template<class T, class F> void Refers(std::string_view table, int32_t T::* column, F find, bool zeroIsNone = false)
    {
        for (const T& row : T::All())
            if (const int32_t id = row.*column; !(zeroIsNone && id == 0) && !find(id)) Say(table, row, fmt::format("{} does not exist", id));
    }
    template<class T> void Formula(std::string_view table, std::string_view T::* column)
    {
        for (const T& row : T::All()) try
            {
                if (!(row.*column).empty()) Expression(row.*column);
            }
            catch (const std::exception& e)
            {
                Say(table, row, fmt::format("{}: {}", row.*column, e.what()));
            }
    }
    template<class Texts, class T> void Named(std::string_view table, int32_t T::* id, std::string_view ending = "")
    {
        for (const T& row : T::All())
            if (const std::string key = fmt::format("{}{}", row.*id, ending); !Texts::GetEntity(key)) Say(table, row, fmt::format("there is no text {}", key));
    }

private:
    template<class T> void Say(std::string_view table, const T& row, std::string_view what)
    { faults.push_back(fmt::format("{}.csv: row {}: {}", table, row.Position() + 1, what)); }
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
}

void CheckSkills(Checker& check)
{
    check.Unique("SkillData", &SkillData::Id);
    check.Refers("SkillGrade", &SkillGrade::SkillId, Skill);
    check.Refers("SkillCondition", &SkillCondition::SkillId, Skill);
    check.Refers("SkillRequireStat", &SkillRequireStat::SkillId, Skill);
    check.Refers("SkillAffectData", &SkillAffectData::SkillId, Skill);
    check.Refers("SkillAffectDataNew", &SkillAffectDataNew::SkillId, Skill);
    for (const auto formula : {&SkillData::FormulaCooltime, &SkillData::FormulaTargetCount, &SkillData::FormulaNeedSP, &SkillData::FormulaMotionLoopCount,
                               &SkillData::FormulaContinuationSP, &SkillData::Duration})
        check.Formula("SkillData", formula);
    check.Formula("SkillAffectData", &SkillAffectData::MinFormula);
    check.Formula("SkillAffectData", &SkillAffectData::MaxFormula);
    check.Formula("SkillAffectDataNew", &SkillAffectDataNew::Poly);
    check.Named<LocaleSkill>("SkillData", &SkillData::Id, "_NAME1");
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
    check.Refers("GuildBuilding", &GuildBuilding::Id, [](int32_t id) { return RaceList::GetEntityByKeyKey_Id(id); });
    check.Unique("Collection", &Collection::Id);
    check.Refers("Collection", &Collection::RewardItemId, Item, true);
    check.Unique("CollectionItem", &CollectionItem::Id);
    check.Refers("CollectionItem", &CollectionItem::CollectionId, CollectionRow);
    check.Refers("CollectionItem", &CollectionItem::ItemId, Item);
    check.Refers("CollectionRewardBuff", &CollectionRewardBuff::CollectionId, CollectionRow);
    return std::move(check.faults);
}
}
