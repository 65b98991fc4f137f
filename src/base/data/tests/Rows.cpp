#include "data/DataCallbacks.h"
#include "data/ItemData.h"
#include "data/SkillData.h"
#include "data/SkillTables.h"
#include "data/Tables.h"
#include "tables/TableText.h"
#include "testing/TestCatalogue.h"
#include <fmt/format.h>

using namespace Platform::Testing;

namespace GameMain::MetaData
{
namespace
{
uint32_t race;
std::map<EnumPointTypes, int32_t> points;

// Tests items and skills for a local player of `race` with `points`.
struct Rows : testing::Test
{
    void SetUp() override
    {
        points.clear();
        Callbacks.GetRace = [] { return race; };
        Callbacks.GetStatus = [](EnumPointTypes point) { return points[point]; };
        Callbacks.LocalizeSkill = [](const std::string& key, float min, float max) {
            return key == KeyWithoutText ? key : fmt::format("{}: {} to {}", key, min, max);
        };
    }
    void TearDown() override
    {
        TableDatabase::Unload();
        Callbacks = {};
    }
    static void Load(const std::map<std::string, std::string, std::less<>>& texts)
    {
        RegisterTables();
        const CompiledTables compiled = CompileTables(texts);
        ASSERT_THAT(compiled.errors, testing::IsEmpty());
        ASSERT_EQ(TableDatabase::Load(compiled.database), std::nullopt);
    }
    static constexpr std::string_view KeyWithoutText = "5_AFFECT2";
    static const ItemData& Item(int32_t id) { return *ItemData::GetEntityByKeyKey_Id(id); }
    static const SkillData& Skill(int32_t id) { return *SkillData::GetEntityByKeySkillData_Key_Id(id); }
};
}

TEST_F(Rows, ItemsReportTheirKind)
{
    Load({{"ItemData", R"(Id,Type,SubType,Flags,WearFlags,Specular,ModelReference,SubModelReference
27995,ITEM_TYPE_USE,USE_POTION,ITEM_COUNT_PER_1GOLD,,50,,
2,ITEM_TYPE_USE,USE_TUNING,,,,,
3,ITEM_TYPE_USE,USE_RESET_COSTUME_ATTR,,,,,
4,ITEM_TYPE_USE,33,,,,,
5,ITEM_TYPE_WEAPON,WEAPON_QUIVER,,WEARABLE_ARROW,,a,
6,ITEM_TYPE_WEAPON,13,,,,a,b
7,ITEM_TYPE_COSTUME,COSTUME_WEAPON,,,,,
8,ITEM_TYPE_COSTUME,COSTUME_MOUNT,,,,,
9,ITEM_TYPE_ARMOR,ARMOR_WRIST,,,,,
10,ITEM_TYPE_ARMOR,ARMOR_FOOTS,,,,,
)"},
          {"ItemValue", "ItemId,Value4\n7,258\n7,1\n9,4294967297\n"}}); // an item's first row counts

    // Only items that are used on another item have a type with a name. A potion isn't one of them.
    const std::pair<int32_t, std::string_view> useTypes[] = {{27995, "USE_UNKNOWN_TYPE"},
                                                             {2, "USE_TUNING"},
                                                             {3, "USE_RESET_COSTUME_ATTR"},
                                                             {4, "USE_UNKNOWN_TYPE"},
                                                             {5, "NOT_USE_TYPE"}};
    for (const auto& [id, useType] : useTypes)
        EXPECT_EQ(Item(id).GetUseType(), useType) << id;

    // Despite its name, CanEquipItem() returns whether an item's values can be compared with those of the worn one.
    const std::pair<int32_t, bool> comparable[] = {{5, false}, {6, true},  {7, false},
                                                   {9, false}, {10, true}, {2, false}};
    for (const auto& [id, canCompare] : comparable)
        EXPECT_EQ(Item(id).CanEquipItem(), canCompare) << id;

    EXPECT_EQ(Item(7).GetWeaponType(), WEAPON_BOW) << "the low byte of 258";
    EXPECT_EQ(Item(5).GetWeaponType(), WEAPON_QUIVER);
    EXPECT_EQ(Item(9).GetShapeId(), 1u) << "the lower 32 bits of the value";
    EXPECT_EQ(Item(9).GetValue(6), 0);
    EXPECT_EQ(Item(9).GetValue(-1), 0);
    EXPECT_EQ(Item(10).GetValue(3), 0) << "an item without a row has no values";

    EXPECT_TRUE(Item(27995).Is1GoldItem() && Item(2).IsRefineScroll() && Item(8).IsRideItem() &&
                Item(5).IsWearableFlag(WEARABLE_ARROW));
    EXPECT_FALSE(Item(2).Is1GoldItem() || Item(7).IsRideItem() || Item(6).IsWearableFlag(WEARABLE_ARROW));
    EXPECT_EQ(Item(27995).GetRefine(), 5) << "the last digit of the ID";
    EXPECT_EQ(Item(27995).GetSpecularPower(), 0.5f);
    EXPECT_EQ(Item(5).GetSubModelReference(), "a");
    EXPECT_EQ(Item(6).GetSubModelReference(), "b");
    EXPECT_EQ(Item(2).GetLocaleName(), "2");
    EXPECT_EQ(Item(2).GetLocaleDesc(), "2_DESC");
    EXPECT_EQ(Item(2).GetLocaleSummary(), "2_SUM");
}

TEST_F(Rows, MissingItemRowsAreBlank)
{
    Load({{"ItemData", "Id\n1\n2\n"},
          {"ItemLimit", "ItemId,Type,Value\n1,LIMIT_LEVEL,30\n"},
          {"ItemApply", "ItemId,Type,Value\n1,APPLY_STR,4\n1,APPLY_ATT_SPEED,7\n"}});
    EXPECT_EQ(Item(1).GetLimit(0).Value, 30);
    const ItemLimit missing = Item(1).GetLimit(1);
    EXPECT_TRUE(missing.Type == LIMIT_NONE && missing.Value == 0 && missing.ItemId == 1);
    EXPECT_EQ(Item(2).GetLimit(0).Type, LIMIT_NONE);
    EXPECT_EQ(ItemLimit::CountEntities(), 1) << "blank rows aren't added to the table";
    EXPECT_EQ(Item(1).GetAffect(1).Value, 7);
    EXPECT_EQ(Item(1).GetAffect(APPLY_ATT_SPEED).Value, 7);
    EXPECT_TRUE(Item(1).GetAffect(APPLY_MAX_HP).Type == APPLY_NONE && Item(1).GetAffect(2).Value == 0);
}

TEST_F(Rows, ItemsCheckJobSexAndLevel)
{
    const EnumItemAntiFlag flags[] = {ANTI_WARRIOR, ANTI_ASSASSIN, ANTI_SURA,  ANTI_SHAMAN,
                                      ANTI_WOLFMAN, ANTI_MALE,     ANTI_FEMALE};
    std::string items = "Id,Type,AntiFlags\n";
    for (const EnumItemAntiFlag flag : flags) // for each flag an item that has it, with the flag as its ID
        items += fmt::format("{},ITEM_TYPE_ARMOR,{}\n", int(flag), int(flag));
    items += "100,ITEM_TYPE_USE,-1\n200,ITEM_TYPE_WEAPON,\n201,ITEM_TYPE_WEAPON,\n";
    Load({{"ItemData", items}, {"ItemLimit", R"(ItemId,Type,Value
200,LIMIT_STR,99
200,LIMIT_LEVEL,30
201,LIMIT_NONE,0
201,LIMIT_NONE,0
201,LIMIT_LEVEL,99
)"}});

    // For each race, 1 for the flags that refuse it: warrior, assassin, sura, shaman, wolfman, male, female.
    const char* const refusals[] = {"1000010", "0100001", "0010010", "0001001", "1000001",
                                    "0100010", "0010001", "0001010", "0000110"};
    for (race = 0; race < std::size(refusals); race++)
    {
        std::string refused;
        for (const EnumItemAntiFlag flag : flags)
            refused += Item(flag).CanEquip() ? "0" : "1";
        EXPECT_EQ(refused, refusals[race]) << race;
        EXPECT_TRUE(Item(100).CanEquip()) << "flags count only for equipment";
    }

    race = MAIN_RACE_WARRIOR_M;
    for (const int level : {29, 30, 31})
    {
        points[POINT_LEVEL] = level;
        EXPECT_EQ(Item(200).CanEquip(), level >= 30);
        EXPECT_TRUE(Item(201).CanEquip()) << "a third limit is ignored";
    }
}

TEST_F(Rows, IconsFallBackToTheFirstGrade)
{
    Load({{"ItemData", "Id,IconImageReference\n11209, \n1,d:/dalvenn work/Icon/A.dds\n2,icon/none.tga\n"}});
    constexpr std::string_view Own = "icon/item/11209.tga", FirstGrade = "icon/item/11200.tga",
                               Fallback = "icon/item/27995.tga";
    const struct
    {
        std::vector<std::string_view> existing;
        std::string_view icon;
    } rows[] = {{{Own, FirstGrade, Fallback}, Own}, {{FirstGrade, Fallback}, FirstGrade}, {{Fallback}, Fallback}};
    for (const auto& row : rows)
    {
        TestCatalogue catalogue;
        for (const std::string_view address : row.existing)
            catalogue.Add(std::string(address), "bytes", "x");
        catalogue.Use();
        EXPECT_EQ(Item(11209).GetItemIcon(), row.icon);
    }
    EXPECT_EQ(Item(1).GetItemIcon(), "icon/a.png");
    EXPECT_EQ(Item(2).GetItemIcon(), "icon/none.tga") << "a picture named in the table isn't checked";
}

TEST_F(Rows, SkillsReportRequirementsAndTextKeys)
{
    Load({{"SkillData", R"(Id,Attribute,NeedWeapon,TargetRange,MotionIndex
5,SKILL_ATTRIBUTE_WEAPON_LIMITATION|SKILL_ATTRIBUTE_CHARGE_ATTACK,SKILL_NEED_WEAPON_BOW,900,77
6,SKILL_ATTRIBUTE_PASSIVE,-1,900,0
)"},
          {"SkillGrade", "SkillId,GradeId,MotionIndex\n5,1,11\n5,4,44\n6,0,60\n"},
          {"SkillCondition", "SkillId\n5\n6\n5\n"}});
    const SkillData &shot = Skill(5), &passive = Skill(6);
    constexpr auto UnknownWeapon = EnumWeaponSubTypes(34);
    EXPECT_TRUE(shot.IsNeedBow() && shot.IsCanUseSkill() && shot.IsChargeSkill());
    EXPECT_FALSE(passive.IsNeedBow() || passive.IsCanUseSkill());
    EXPECT_TRUE(shot.CanUseWeaponType(WEAPON_BOW));
    EXPECT_FALSE(shot.CanUseWeaponType(WEAPON_SWORD) || shot.CanUseWeaponType(UnknownWeapon));
    EXPECT_TRUE(passive.CanUseWeaponType(UnknownWeapon)) << "it isn't limited to weapons";
    EXPECT_EQ(shot.GetTargetRange(), SkillData::MELEE_SKILL_TARGET_RANGE) << "a charge ends next to the target";
    EXPECT_EQ(passive.GetTargetRange(), 900);
    EXPECT_EQ(shot.GetSkillMotionIndex(1), 11u);
    EXPECT_EQ(shot.GetSkillMotionIndex(0), 77u) << "a grade without a row has the skill's own motion";
    EXPECT_EQ(shot.GetSkillMotionIndex(4), 77u) << "there is no grade 4";
    EXPECT_EQ(shot.GetSkillConditionCount(), 2);
    EXPECT_EQ(shot.GetSkillAffectDescriptionCount(), 0);

    std::string keys;
    for (const int grade : {-1, 0, 1, 2, 3, 9})
        keys += shot.GetNameLocalizedKey(grade) + " ";
    EXPECT_EQ(keys, "5_NAME1 5_NAME1 5_NAME1 5_NAME2 5_NAME3 5_NAME3 ");
    EXPECT_EQ(shot.GetAffectLocalizedKey(2), "5_AFFECT3");
    EXPECT_EQ(shot.GetAffectLocalizedKey(3), "");
    EXPECT_EQ(shot.GetAffectLocalizedKey(-1), "");
    EXPECT_EQ(shot.GetConditionLocalizedKey(3), "5_CONDITION4");
    EXPECT_EQ(shot.GetConditionLocalizedKey(4), "");
}

TEST_F(Rows, SkillFormulasUsePlayerPoints)
{
    Load({{"SkillData", "Id,FormulaCooltime,FormulaNeedSP,FormulaTargetCount,FormulaMotionLoopCount\n"
                        "1,-1,floor(100*k),2.9, \n"
                        "2,ar*100 + HR,,SkillPoint + skillpoint,lv + 0.9\n"
                        "3,,(,chain + nobody,-1.5\n"}});
    points = {{POINT_HIT_RATE, 50}, {POINT_LEVEL, 7}};
    EXPECT_EQ(Skill(1).GetSkillCoolTime(1), 4294967295u) << "-1 wraps";
    EXPECT_EQ(Skill(1).GetNeedSP(0.29f), 29);
    EXPECT_EQ(Skill(1).GetTargetCount(1), 2);
    EXPECT_EQ(Skill(1).GetMotionLoopCount(1), 0u);
    EXPECT_EQ(Skill(1).GetSkillNeedSP(5), 500);

    EXPECT_EQ(Skill(2).GetSkillCoolTime(1), 100u) << "0.5 * 100 + 50: ar is the hit rate as a fraction";
    EXPECT_EQ(Skill(2).GetNeedSP(5), 0);
    EXPECT_EQ(Skill(2).GetSkillNeedSP(5), 1) << "without a formula";
    EXPECT_EQ(Skill(2).GetTargetCount(9), 0)
        << "formulas ignore case, so both are one variable, and \"skillpoint\" is unknown";
    EXPECT_EQ(Skill(2).GetMotionLoopCount(9), 7u);

    EXPECT_EQ(Skill(3).GetTargetCount(9), 0);
    EXPECT_EQ(Skill(3).GetMotionLoopCount(9), 4294967295u);
    EXPECT_THROW(Skill(3).GetNeedSP(1), std::invalid_argument);

    int32_t state = 1;
    constexpr auto InvalidType = EnumValueType(3);
    EXPECT_FALSE(SkillData::GetState("lv", state, InvalidType));
    EXPECT_EQ(state, 0);
}

TEST_F(Rows, SkillsDescribeTheirEffects)
{
    Load({{"SkillData", "Id\n5\n6\n"},
          {"SkillAffectData", R"(SkillId,LocaleDescription,MinFormula,MaxFormula
6,5_affect1,1,1
5,5_affect2,1,
5,5_affect1,-12.7*k,lv*10
5,5_affect3,,5
)"},
          {"SkillAffectDataNew", "SkillId,Type,Poly\n6,HP,1\n5,HP,-(atk + wep)*k\n"}});
    points = {{POINT_LEVEL, 7}, {POINT_MIN_ATK, 10}, {POINT_MAX_ATK, 20}, {POINT_MIN_WEP, 1}, {POINT_MAX_WEP, 2}};
    EXPECT_EQ(Skill(5).GetSkillAffectDescription(0, 1), "5_AFFECT1: 12 to 70") << "without sign and fraction";
    EXPECT_EQ(Skill(5).GetSkillAffectDescription(1, 1), "") << "there is no text " << KeyWithoutText;
    EXPECT_EQ(Skill(5).GetSkillAffectDescription(2, 1), "") << "there is no formula for the lowest value";
    EXPECT_EQ(Skill(5).GetSkillAffectDescription(7, 1), "");

    const SkillData::Affect affect = Skill(5).GetNewAffectData(1, 2);
    EXPECT_EQ(affect.type, "HP");
    EXPECT_EQ(affect.min, -22);
    EXPECT_EQ(affect.max, -44);
    EXPECT_EQ(Skill(5).GetNewAffectData(0, 2).type, "") << "another skill's row";
}
}
