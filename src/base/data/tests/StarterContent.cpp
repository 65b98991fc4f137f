#include "core/BattleStatus.h"
#include "core/Constants.h"
#include "core/GameTypes.h"
#include "data/CollectionTables.h"
#include "data/DataCallbacks.h"
#include "data/ItemData.h"
#include "data/ItemTables.h"
#include "data/MobTables.h"
#include "data/SkillData.h"
#include "data/SkillTables.h"
#include "data/TableChecks.h"
#include "data/Tables.h"
#include "locale/Translations.h"
#include "tables/TableText.h"
#include "testing/Testing.h"
#include <fmt/format.h>
#include <set>

using namespace Platform::Testing;

namespace GameMain::MetaData
{
namespace
{
// The tables as players get them.
struct StarterContent : testing::Test
{
    void SetUp() override
    {
        RegisterTables();
        std::vector<std::filesystem::path> files;
        for (const auto& entry : std::filesystem::recursive_directory_iterator("assets/tables"))
            if (entry.is_regular_file()) files.push_back(entry);
        std::vector<std::string> errors;
        texts = ReadTables(files, errors);
        ASSERT_THAT(errors, testing::IsEmpty());
        Load();
    }
    void Load()
    {
        TableDatabase::Unload();
        const CompiledTables compiled = CompileTables(texts);
        ASSERT_THAT(compiled.errors, testing::IsEmpty());
        ASSERT_EQ(TableDatabase::Load(compiled.database), std::nullopt);
    }
    void TearDown() override { TableDatabase::Unload(); }
    std::map<std::string, std::string, std::less<>> texts; // the CSV text of each table
};

// Returns the names of members that `exists` is false for, without counts and bounds.
template<class E> std::string MissingMembers(const std::function<bool(E)>& exists)
{
    std::string missing;
    for (const EnumEntry& e : EnumEntries<E>())
        if (!e.name.ends_with("_MAX_NUM") && !e.name.ends_with("_NUM_TYPES") && !exists(E(e.value)))
            missing += fmt::format("{} ", e.name);
    return missing;
}

// Returns the members that no row has in the column.
template<class E, class T, class Column> std::string MissingValues(Column T::* column)
{
    std::set<E> present;
    for (const T& row : T::All())
        present.insert(E(row.*column));
    return MissingMembers<E>([&](E value) { return present.contains(value); });
}

// Returns the bits that no row has in the column.
template<class E, class T> std::string MissingFlags(E T::* column)
{
    int64_t present = 0;
    for (const T& row : T::All())
        present |= int64_t(row.*column);
    return MissingMembers<E>([&](E flag) { return (present & int64_t(flag)) != 0; });
}

// Returns the subtypes that no item of the type has.
template<class E> std::string MissingSubTypes(EnumItemType type)
{
    std::set<uint8_t> present;
    for (const ItemData& item : ItemData::All())
        if (item.Type == type) present.insert(item.SubType);
    return MissingMembers<E>([&](E subType) { return present.contains(uint8_t(subType)); });
}

// Returns the defence or attack that the tooltip shows.
int32_t ShownPower(const ItemData& item)
{
    // Indexes of values, see ItemValue.
    constexpr int32_t Defence = 1, Attack = 3, AddedAttack = 5, AddedDefence = 5;
    if (item.Type == ITEM_TYPE_ARMOR) return item.GetValue(Defence) + 2 * item.GetValue(AddedDefence);
    return item.GetValue(Attack) + item.GetValue(AddedAttack);
}

// Describes what a skill does at a level, for comparisons.
std::string DescribeEffects(const SkillData& skill, int32_t level)
{
    const float power = float(Skill_Power_By_Level[level]) / 100;
    std::string effects = fmt::format("{} seconds, {} victims", skill.GetDuration(power), skill.GetTargetCount(power));
    for (const SkillData::Affect& effect : skill.GetEffects(power))
        effects += fmt::format(", {} {}", effect.type, int32_t(effect.min));
    return effects;
}
}

TEST_F(StarterContent, TablesAreConsistent) { EXPECT_THAT(CheckTables(), testing::IsEmpty()); }

TEST_F(StarterContent, ChecksFindMistakesInTables)
{
    const struct
    {
        std::string_view table, correct, wrong, fault;
    } rows[] = {
        {"SkillAffectData", "minatk*3.4", "minatc*3.4",
         "SkillAffectData.csv: row 1: minatc*3.4 + (minatk*1.4 + str*5)*k: minatc stands for nothing"},
        {"SkillAffectDataNew", "3.4*atk", "3.4*minatk",
         "SkillAffectDataNew.csv: row 1: -(3.4*minatk + (1.4*atk + str*5)*k): minatk stands for nothing"},
        {"LocaleSkill", "\n1_AFFECT1", "\n1_AFFECT7", "SkillAffectData.csv: row 1: there is no text 1_AFFECT1"},
        {"LocaleSkill", "\n1_CONDITION1", "\n1_CONDITION7", "SkillCondition.csv: row 1: there is no text 1_CONDITION1"},
        {"SkillAffectData", "2_affect2", "2_affect3", "SkillAffectData.csv: row 4: 2_affect3 has to be 2_affect2"},
        {"SkillGrade", "\n1,1,", "\n1,2,", "SkillGrade.csv: row 2: grade 2 is in the row of grade 1"},
        {"AtlasConfig", "map_b1", "map_b7", "AtlasConfig.csv: row 2: there is no map map_b7"},
        {"GuildBuilding", "90012,20", "90099,20", "GuildBuilding.csv: row 2: 90099,20 is no item with a count"},
        {"GuildBuilding", "90010,8", "90010", "GuildBuilding.csv: row 5: 90010 is no item with a count"},
        {"Collection", "COLLECTION_ANGLER", "COLLECTION_DANCER",
         "Collection.csv: row 2: there is no text COLLECTION_DANCER"},
        {"ItemData", "WEAPON_SWORD,,2", "WEAPON_SWORD,,0", "ItemData.csv: row 2: an item can't be 0 cells high"},
    };
    for (const auto& row : rows)
    {
        std::string& text = texts.find(row.table)->second;
        const std::string correctText = text;
        const size_t position = text.find(row.correct);
        ASSERT_NE(position, std::string::npos) << row.correct;
        text.replace(position, row.correct.size(), row.wrong);
        Load();
        EXPECT_THAT(CheckTables(), testing::Contains(row.fault));
        text = correctText;
    }
}

TEST_F(StarterContent, TablesCoverAllKinds)
{
    EXPECT_EQ(MissingValues<EnumItemType>(&ItemData::Type), "ITEM_TYPE_CAMPFIRE ")
        << "the bag has no button for that type, so the campfire is an ITEM_TYPE_USE";
    EXPECT_EQ(MissingSubTypes<EnumWeaponSubTypes>(ITEM_TYPE_WEAPON), "WEAPON_NONE ");
    EXPECT_EQ(MissingSubTypes<EnumArmorSubTypes>(ITEM_TYPE_ARMOR), "");
    EXPECT_EQ(MissingSubTypes<EnumUseSubTypes>(ITEM_TYPE_USE), "");
    EXPECT_EQ(MissingSubTypes<EnumCostumeSubTypes>(ITEM_TYPE_COSTUME), "");
    EXPECT_EQ(MissingSubTypes<EnumUniqueSubTypes>(ITEM_TYPE_UNIQUE), "");
    EXPECT_EQ(MissingSubTypes<EnumResourceSubTypes>(ITEM_TYPE_RESOURCE), "");
    EXPECT_EQ(MissingSubTypes<EnumPetSubTypes>(ITEM_TYPE_PET), "");
    EXPECT_EQ(MissingSubTypes<EnumRuvekSubTypes>(ITEM_TYPE_RUVEK), "");
    EXPECT_EQ(MissingFlags(&ItemData::Flags), "ITEM_UNUSED03 ITEM_FLAG_UNUSED03 ");
    EXPECT_EQ(MissingFlags(&ItemData::AntiFlags), "");
    std::set<int> sizes;
    for (const ItemData& item : ItemData::All())
        sizes.insert(item.Size);
    EXPECT_THAT(sizes, testing::ElementsAre(1, 2, 3));

    EXPECT_EQ(MissingValues<EnumMobRank>(&MobData::Rank), "");
    EXPECT_EQ(MissingValues<EnumActorType>(&MobData::Type), "TYPE_BUILDING TYPE_PC ")
        << "buildings get their type from the server's announcement, and races of players have no row";
    EXPECT_EQ(MissingFlags(&SkillData::Attribute), "");
}

// Each level of a skill must change its effects, even for a new character with little intelligence.
TEST_F(StarterContent, EverySkillLevelChangesEffects)
{
    constexpr EnumPointTypes Attributes[] = {POINT_ST, POINT_HT, POINT_DX, POINT_IQ};
    constexpr int32_t StartValues[JOB_MAX_NUM][4] = {
        {8, 7, 4, 2}, {6, 4, 9, 2}, {6, 5, 4, 6}, {3, 5, 4, 9}, {7, 6, 6, 2}};
    // From level 1 to 2 the power grows by 1 percent only, which is too little for some skills.
    constexpr int32_t FirstLevel = 2, SkillIdsPerJob = 30;
    static const BattleStatusSnapshot* character;
    const auto before = std::exchange(Callbacks.GetStatus, [](EnumPointTypes point) { return (*character)[point]; });
    for (const SkillData& skill : SkillData::All())
    {
        if (skill.Type != SKILL_TYPE_ACTIVE) continue;
        const int32_t job = std::min(skill.Id / SkillIdsPerJob, int32_t(JOB_WOLFMAN));
        std::array<int32_t, POINT_MAX_NUM> points{};
        points[POINT_LEVEL] = skill.LevelLimit;
        for (size_t i = 0; i < std::size(Attributes); ++i)
            points[size_t(Attributes[i])] = StartValues[job][i];
        // The first four jobs are also races. Wolfmen get the attack of warriors here.
        BattleStatusSnapshot status(points, uint32_t(job));
        status.SetWeaponPower(/*minPower*/ 10, /*maxPower*/ 15, /*minMagicPower*/ 0, /*maxMagicPower*/ 0,
                              /*addPower*/ 0);
        character = &status;
        for (int32_t level = FirstLevel; level < skill.MaxLevel; ++level)
            EXPECT_NE(DescribeEffects(skill, level), DescribeEffects(skill, level + 1)) << skill.name << " " << level;
    }
    Callbacks.GetStatus = before;
}

TEST_F(StarterContent, RefinedItemsAreStrongerAndDearer)
{
    for (const ItemData& item : ItemData::All())
    {
        const ItemData* next = ItemData::GetEntityByKeyKey_Id(item.RefinedId);
        if (!next) continue;
        EXPECT_EQ(next->Id, item.Id + 1);
        EXPECT_GT(next->SellItemPrice, item.SellItemPrice) << item.name;
        EXPECT_GT(ShownPower(*next), ShownPower(item)) << item.name;
    }
}

TEST_F(StarterContent, SkillsHaveFourGrades)
{
    for (const SkillData& skill : SkillData::All())
        EXPECT_EQ(SkillGrade::FindEntitiesByIndexIndex_SkillId(IndexRange::Equal, skill.Id).size(), 4u) << skill.name;
}
}
