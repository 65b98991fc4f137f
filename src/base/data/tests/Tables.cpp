#include "data/Tables.h"
#include "data/CollectionTables.h"
#include "data/ItemData.h"
#include "data/MobTables.h"
#include "data/RowRef.h"
#include "data/SkillTables.h"
#include "data/TextTables.h"
#include "tables/TableText.h"
#include "testing/Testing.h"

using namespace Platform::Testing;

namespace GameMain::MetaData
{
TEST(GameTables, ColumnsKeepValuesWithoutEnumMember)
{
    RegisterTables();
    const CompiledTables compiled =
        CompileTables({{"ItemData", R"(Id,Type,SubType,WearFlags,AntiFlags
11200,ITEM_TYPE_ARMOR,ARMOR_FOOTS,WEARABLE_FOOTS,ANTI_SELL|ANTI_DROP
5,99,,,
)"},
                       {"MobData", R"(Id,Rank,Type,AIFlag,RaceFlag
101,S_PAWN,TYPE_STONE,-1,RACEFLAG_ANIMAL|RACEFLAG_ATT_DARK
102,,,2,
)"},
                       {"SkillGrade", "SkillId,GradeId,MotionIndex\n5,0,10\n4,0,20\n5,1,11\n"},
                       {"CollectionItem", "Id,CollectionId\n1,7\n2,8\n3,7\n"},
                       {"Locale", "name,Localization\nen,North\npl,North\n"},
                       {"Localization", R"(name,Locale,current
North,en|pl,pl
South,en,en
West,en|pl,pl
)"}});
    EXPECT_THAT(compiled.errors, testing::IsEmpty());
    ASSERT_EQ(TableDatabase::Load(compiled.database), std::nullopt);

    const ItemData& boots = *ItemData::GetEntityByKeyKey_Id(11200);
    EXPECT_EQ(boots.SubType, ARMOR_FOOTS);
    EXPECT_EQ(int(boots.WearFlags), WEARABLE_FOOTS);
    EXPECT_EQ(boots.AntiFlags, ANTI_SELL | ANTI_DROP);
    EXPECT_EQ(int(ItemData::GetEntityByKeyKey_Id(5)->Type), 99);

    const MobData& stone = *MobData::GetEntityByKeyKey_Id(101);
    EXPECT_TRUE(stone.IsAgressive()); // its AIFlag -1 has all bits
    EXPECT_EQ(stone.GetRank(), EnumMobRank::S_PAWN);
    EXPECT_THAT(stone.RaceFlag, testing::ElementsAre(RACEFLAG_ANIMAL, RACEFLAG_ATT_DARK));
    EXPECT_FALSE(MobData::GetEntityByKeyKey_Id(102)->IsAgressive());

    EXPECT_EQ(SkillGrade::GetEntityByKeyKey_SkillId_Grade(5, 1)->MotionIndex, 11);
    EXPECT_EQ(SkillGrade::GetEntityByKeyKey_SkillId_Grade(5)->MotionIndex, 10);
    EXPECT_EQ(SkillGrade::FindEntitiesByIndexIndex_SkillId(IndexRange::Equal, 5).size(), 2u);
    EXPECT_EQ(CollectionItem::GetEntitiesByKeyKeyCollectionId(7).back()->Id, 3);
    EXPECT_EQ(LocaleItem::GetEntityByKeyNameKey("5"), nullptr);
    std::string polish;
    for (const Localization* localization : Locale::GetEntity("pl")->RelatedLocalizationListUsingcurrentRelation())
        polish += std::string(localization->name) + " ";
    EXPECT_EQ(polish, "North West ");

    const ItemDataRef reference(boots);
    EXPECT_EQ(ItemDataRef(reference).Get(), &boots) << "a copy refers to the same row";
    MobDataRef mob;
    EXPECT_EQ(mob.Get(), nullptr);
    mob.Id = reference.Id;
    EXPECT_EQ(mob.Get(), nullptr) << "the ID belongs to a row of another table";
    EXPECT_EQ(LocaleGameRef::TargetMetaId(), (TableId{0x4a525780a9646ee5, 0x31d73e8f9d4ad590}))
        << "the ID that data/Tables.cpp gives to LocaleGame";
    TableDatabase::Unload();
    EXPECT_EQ(reference.Get(), nullptr) << "the rows are gone";
}
}
