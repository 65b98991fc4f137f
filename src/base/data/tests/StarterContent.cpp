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
        const CompiledTables made = CompileTables(texts);
        ASSERT_THAT(made.errors, testing::IsEmpty());
        ASSERT_EQ(TableDatabase::Load(made.database), std::nullopt);
    }
    void TearDown() override { TableDatabase::Unload(); }
    std::map<std::string, std::string, std::less<>> texts;
};

// Returns the names of members for which `has` is false, without counts and bounds.
template<class E> std::string Missing(const std::function<bool(E)>& has)
{
    std::string missing;
    for (const EnumEntry& e : EnumEntries<E>())
        if (!e.name.ends_with("_MAX_NUM") && !e.name.ends_with("_NUM_TYPES") && !has(E(e.value)))
            missing += fmt::format("{} ", e.name);
    return missing;
}
// The defence or attack that the tooltip shows.
int32_t ShownPower(const ItemData& item)
{
    return item.Type == ITEM_TYPE_ARMOR ? item.GetValue(1) + 2 * item.GetValue(5) : item.GetValue(3) + item.GetValue(5);
}

template<class E> std::string MissingKinds(EnumItemType type)
{
    return Missing<E>([type](E kind) {
        return ItemData::FindEntity([&](const ItemData& i) { return i.Type == type && i.SubType == uint8_t(kind); });
    });
}
}

TEST_F(StarterContent, TablesAreConsistent) { EXPECT_THAT(CheckTables(), testing::IsEmpty()); }

TEST_F(StarterContent, ChecksFindMistakesInTables)
{
    const char* rows[][4] = {
        {"SkillAffectData", "minatk*3.4", "minatc*3.4",
         "SkillAffectData.csv: row 1: minatc*3.4 + (minatk*1.4 + str*5)*k: minatc stands for nothing"},
        {"SkillAffectDataNew", "3.4*atk", "3.4*minatk",
         "SkillAffectDataNew.csv: row 1: -(3.4*minatk + (1.4*atk + str*5)*k): minatk stands for nothing"},
        {"LocaleSkill", "\n1_AFFECT1", "\n1_AFFECT7", "SkillAffectData.csv: row 1: there is no text 1_AFFECT1"},
        {"LocaleSkill", "\n1_CONDITION1", "\n1_CONDITION7", "SkillCondition.csv: row 1: there is no text 1_CONDITION1"},
        {"SkillAffectData", "2_affect2", "2_affect3", "SkillAffectData.csv: row 4: 2_affect3 has to be 2_affect2"},
        {"SkillGrade", "\n1,1,", "\n1,2,", "SkillGrade.csv: row 2: grade 2 stands at the place of grade 1"},
        {"AtlasConfig", "map_b1", "map_b7", "AtlasConfig.csv: row 2: there is no map map_b7"},
        {"GuildBuilding", "90012,20", "90099,20", "GuildBuilding.csv: row 2: 90099,20 is no item with a count"},
        {"GuildBuilding", "90010,8", "90010", "GuildBuilding.csv: row 5: 90010 is no item with a count"},
        {"Collection", "COLLECTION_ANGLER", "COLLECTION_DANCER",
         "Collection.csv: row 2: there is no text COLLECTION_DANCER"},
        {"ItemData", "WEAPON_SWORD,,2", "WEAPON_SWORD,,0", "ItemData.csv: row 2: an item can't be 0 cells high"},
    };
    for (const auto& [table, good, wrong, fault] : rows)
    {
        const std::string before = texts.at(table);
        ASSERT_NE(before.find(good), std::string::npos) << good;
        texts[table].replace(before.find(good), std::string_view(good).size(), wrong);
        Load();
        EXPECT_THAT(CheckTables(), testing::Contains(fault));
        texts[table] = before;
    }
}

TEST_F(StarterContent, TablesCoverAllKinds)
{
    EXPECT_EQ(Missing<EnumItemType>(
                  [](EnumItemType t) { return ItemData::FindEntity([t](const ItemData& i) { return i.Type == t; }); }),
              "ITEM_TYPE_CAMPFIRE "); // the bag has no button for that type, so the campfire is an ITEM_TYPE_USE
    EXPECT_EQ(MissingKinds<EnumWeaponSubTypes>(ITEM_TYPE_WEAPON), "WEAPON_NONE ");
    EXPECT_EQ(MissingKinds<EnumArmorSubTypes>(ITEM_TYPE_ARMOR), "");
    EXPECT_EQ(MissingKinds<EnumUseSubTypes>(ITEM_TYPE_USE), "");
    EXPECT_EQ(MissingKinds<EnumCostumeSubTypes>(ITEM_TYPE_COSTUME), "");
    EXPECT_EQ(MissingKinds<EnumUniqueSubTypes>(ITEM_TYPE_UNIQUE), "");
    EXPECT_EQ(MissingKinds<EnumResourceSubTypes>(ITEM_TYPE_RESOURCE), "");
    EXPECT_EQ(MissingKinds<EnumPetSubTypes>(ITEM_TYPE_PET), "");
    EXPECT_EQ(MissingKinds<EnumRuvekSubTypes>(ITEM_TYPE_RUVEK), "");
    EXPECT_EQ(Missing<EnumItemFlag>(
                  [](EnumItemFlag f) { return ItemData::FindEntity([f](const ItemData& i) { return i.Flags & f; }); }),
              "ITEM_UNUSED03 ITEM_FLAG_UNUSED03 ");
    EXPECT_EQ(Missing<EnumItemAntiFlag>([](EnumItemAntiFlag f) {
                  return ItemData::FindEntity([f](const ItemData& i) { return i.AntiFlags & f; });
              }),
              "");
    for (int size = 1; size <= 3; ++size)
        EXPECT_TRUE(ItemData::FindEntity([size](const ItemData& i) { return i.Size == size; })) << size;

    EXPECT_EQ(Missing<EnumMobRank>([](EnumMobRank r) {
                  return MobData::FindEntity([r](const MobData& m) { return m.GetRank() == r; });
              }),
              "");
    // Races of players have no row, and buildings get their type from the server's announcement.
    EXPECT_EQ(Missing<EnumActorType>(
                  [](EnumActorType t) { return MobData::FindEntity([t](const MobData& m) { return m.Type == t; }); }),
              "TYPE_BUILDING TYPE_PC ");
    EXPECT_EQ(Missing<EnumSkillAttribute>([](EnumSkillAttribute a) {
                  return SkillData::FindEntity([a](const SkillData& s) { return s.Attribute & a; });
              }),
              "");
}

// Each level of a skill must change its effects, even for a new fighter with little intelligence.
TEST_F(StarterContent, EverySkillLevelChangesEffects)
{
    constexpr int32_t Stats[JOB_MAX_NUM][4] = {{8, 7, 4, 2}, {6, 4, 9, 2}, {6, 5, 4, 6}, {3, 5, 4, 9}, {7, 6, 6, 2}},
                      FirstLevel = 2;
    static const BattleStatusSnapshot* hero;
    const auto before = std::exchange(Callbacks.GetStatus, [](EnumPointTypes point) { return (*hero)[point]; });
    for (const SkillData& skill : SkillData::All())
    {
        if (skill.Type != SKILL_TYPE_ACTIVE) continue;
        const int32_t job = std::min(skill.Id / 30, int32_t(JOB_WOLFMAN));
        std::array<int32_t, POINT_MAX_NUM> points{};
        points[POINT_LEVEL] = skill.LevelLimit;
        const EnumPointTypes order[] = {POINT_ST, POINT_HT, POINT_DX, POINT_IQ};
        for (size_t i = 0; i < std::size(order); ++i)
            points[size_t(order[i])] = Stats[job][i];
        BattleStatusSnapshot fighter(points, uint32_t(job));
        fighter.SetWeaponPower(10, 15, 0, 0, 0);
        hero = &fighter;
        const auto does = [&](int32_t level) {
            const float power = float(Skill_Power_By_Level[level]) / 100;
            std::string all =
                fmt::format("{} seconds, {} victims", skill.GetDuration(power), skill.GetTargetCount(power));
            for (const SkillData::Affect& effect : skill.GetEffects(power))
                all += fmt::format(", {} {}", effect.type, int32_t(effect.least));
            return all;
        };
        for (int32_t level = FirstLevel; level < skill.MaxLevel; ++level)
            EXPECT_NE(does(level), does(level + 1)) << skill.name << " " << level;
    }
    Callbacks.GetStatus = before;
}

TEST_F(StarterContent, RefinedItemsAreStrongerAndDearer)
{
    for (const ItemData& item : ItemData::All())
        if (const ItemData* next = ItemData::GetEntityByKeyKey_Id(item.RefinedId))
        {
            EXPECT_EQ(next->Id, item.Id + 1);
            EXPECT_GT(next->SellItemPrice, item.SellItemPrice) << item.name;
            EXPECT_GT(ShownPower(*next), ShownPower(item)) << item.name;
        }
    for (const SkillData& skill : SkillData::All())
        EXPECT_EQ(SkillGrade::FindEntitiesByIndexIndex_SkillId(IndexRange::Equal, skill.Id).size(), 4u) << skill.name;
}
}
