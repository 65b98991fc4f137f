#include "data/CollectionTables.h"
#include "data/ItemData.h"
#include "data/ItemTables.h"
#include "data/MobTables.h"
#include "data/SkillData.h"
#include "data/SkillTables.h"
#include "data/TableChecks.h"
#include "data/Tables.h"
#include "machine/Files.h"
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
        std::map<std::string, std::string, std::less<>> texts;
        for (const TableType& type : TableDatabase::Types())
            if (auto text = Files::Read(fmt::format("assets/tables/{}.csv", type.name))) texts[std::string(type.name)] = *text;
        const CompiledTables made = CompileTables(texts);
        ASSERT_THAT(made.errors, testing::IsEmpty());
        ASSERT_EQ(TableDatabase::Load(made.database), std::nullopt);
    }
    void TearDown() override { TableDatabase::Unload(); }
};

// What the members of an enumeration lack, as names. Counts and bounds are no kinds.
template<class E> std::string Missing(const std::function<bool(E)>& has)
{
    std::string missing;
    for (const EnumEntry& e : EnumEntries<E>())
        if (!e.name.ends_with("_MAX_NUM") && !e.name.ends_with("_NUM_TYPES") && !has(E(e.value))) missing += fmt::format("{} ", e.name);
    return missing;
}
template<class E> std::string MissingKinds(EnumItemType type)
{
    return Missing<E>([type](E kind) { return ItemData::FindEntity([&](const ItemData& i) { return i.Type == type && i.SubType == uint8_t(kind); }); });
}
}

TEST_F(StarterContent, FitsTogether) { EXPECT_THAT(CheckTables(), testing::IsEmpty()); }

TEST_F(StarterContent, HasEveryKindThatTheGameTellsApart)
{
    EXPECT_EQ(Missing<EnumItemType>([](EnumItemType t) { return ItemData::FindEntity([t](const ItemData& i) { return i.Type == t; }); }), "");
    EXPECT_EQ(MissingKinds<EnumWeaponSubTypes>(ITEM_TYPE_WEAPON), "WEAPON_NONE ");
    EXPECT_EQ(MissingKinds<EnumArmorSubTypes>(ITEM_TYPE_ARMOR), "");
    EXPECT_EQ(MissingKinds<EnumUseSubTypes>(ITEM_TYPE_USE), "");
    EXPECT_EQ(MissingKinds<EnumCostumeSubTypes>(ITEM_TYPE_COSTUME), "");
    EXPECT_EQ(MissingKinds<EnumUniqueSubTypes>(ITEM_TYPE_UNIQUE), "");
    EXPECT_EQ(MissingKinds<EnumResourceSubTypes>(ITEM_TYPE_RESOURCE), "");
    EXPECT_EQ(MissingKinds<EnumPetSubTypes>(ITEM_TYPE_PET), "");
    EXPECT_EQ(MissingKinds<EnumRuvekSubTypes>(ITEM_TYPE_RUVEK), "");
    EXPECT_EQ(Missing<EnumItemFlag>([](EnumItemFlag f) { return ItemData::FindEntity([f](const ItemData& i) { return i.Flags & f; }); }),
              "ITEM_UNUSED03 ITEM_FLAG_UNUSED03 ");
    EXPECT_EQ(Missing<EnumItemAntiFlag>([](EnumItemAntiFlag f) { return ItemData::FindEntity([f](const ItemData& i) { return i.AntiFlags & f; }); }), "");
    for (int size = 1; size <= 3; ++size) EXPECT_TRUE(ItemData::FindEntity([size](const ItemData& i) { return i.Size == size; })) << size;

    EXPECT_EQ(Missing<EnumMobRank>([](EnumMobRank r) { return MobData::FindEntity([r](const MobData& m) { return m.GetRank() == r; }); }), "");
    // A player's race has no row, a building is told by its announcement.
    EXPECT_EQ(Missing<EnumActorType>([](EnumActorType t) { return MobData::FindEntity([t](const MobData& m) { return m.Type == t; }); }),
              "TYPE_BUILDING TYPE_PC ");
    EXPECT_EQ(Missing<EnumSkillAttribute>([](EnumSkillAttribute a) { return SkillData::FindEntity([a](const SkillData& s) { return s.Attribute & a; }); }), "");
}

TEST_F(StarterContent, RefinesByOneAndNeverForLess)
{
    for (const ItemData& item : ItemData::All())
        if (const ItemData* next = ItemData::GetEntityByKeyKey_Id(item.RefinedId))
        {
            EXPECT_EQ(next->Id, item.Id + 1);
            EXPECT_GT(next->SellItemPrice, item.SellItemPrice) << item.name;
        }
    for (const SkillData& skill : SkillData::All())
        EXPECT_EQ(SkillGrade::FindEntitiesByIndexIndex_SkillId(IndexRange::Equal, skill.Id).size(), 4u) << skill.name;
}
}
