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
        Callbacks = {[] { return race; }, [](EnumPointTypes point) { return points[point]; },
                     [](const std::string& key, float a, float b) {
                         return key == "5_AFFECT2" ? key : fmt::format("{}: {} to {}", key, a, b);
                     }};
    }
    void TearDown() override
    {
        TableDatabase::Unload();
        Callbacks = {};
    }
    static void Load(const std::map<std::string, std::string, std::less<>>& texts)
    {
        RegisterTables();
        const CompiledTables made = CompileTables(texts);
        ASSERT_THAT(made.errors, testing::IsEmpty());
        ASSERT_EQ(TableDatabase::Load(made.database), std::nullopt);
    }
    static const ItemData& Item(int32_t id) { return *ItemData::GetEntityByKeyKey_Id(id); }
    static const SkillData& Skill(int32_t id) { return *SkillData::GetEntityByKeySkillData_Key_Id(id); }
};
}

TEST_F(Rows, ItemsReportTheirKind)
{
    Load({{"ItemData",
           "Id,Type,SubType,Flags,WearFlags,Specular,ModelReference,SubModelReference\n"
           "27995,ITEM_TYPE_USE,USE_POTION,ITEM_COUNT_PER_1GOLD,,50,,\n"
           "2,ITEM_TYPE_USE,USE_TUNING,,,,,\n3,ITEM_TYPE_USE,USE_RESET_COSTUME_ATTR,,,,,\n4,ITEM_TYPE_USE,33,,,,,\n"
           "5,ITEM_TYPE_WEAPON,WEAPON_QUIVER,,WEARABLE_ARROW,,a,\n6,ITEM_TYPE_WEAPON,13,,,,a,b\n"
           "7,ITEM_TYPE_COSTUME,COSTUME_WEAPON,,,,,\n8,ITEM_TYPE_COSTUME,COSTUME_MOUNT,,,,,\n"
           "9,ITEM_TYPE_ARMOR,ARMOR_WRIST,,,,,\n10,ITEM_TYPE_ARMOR,ARMOR_FOOTS,,,,,\n"},
          {"ItemValue", "ItemId,Value4\n7,258\n7,1\n9,4294967297\n"}});
    std::string uses;
    for (const int id : {27995, 2, 3, 4, 5})
        uses += std::string(Item(id).GetUseType()) + " ";
    EXPECT_EQ(uses, "USE_UNKNOWN_TYPE USE_TUNING USE_RESET_COSTUME_ATTR USE_UNKNOWN_TYPE NOT_USE_TYPE ");
    std::string equips;
    for (const int id : {5, 6, 7, 9, 10, 2})
        equips += Item(id).CanEquipItem() ? "1" : "0";
    EXPECT_EQ(equips, "010010");

    EXPECT_EQ(Item(7).GetWeaponType(), WEAPON_BOW); // the low byte of 258
    EXPECT_EQ(Item(5).GetWeaponType(), WEAPON_QUIVER);
    EXPECT_EQ(Item(9).GetShapeId(), 1u);
    EXPECT_EQ(Item(9).GetValue(6) + Item(9).GetValue(-1) + Item(10).GetValue(3), 0);
    EXPECT_TRUE(Item(27995).Is1GoldItem() && Item(2).IsRefineScroll() && Item(8).IsRideItem() &&
                Item(5).IsWearableFlag(WEARABLE_ARROW));
    EXPECT_FALSE(Item(2).Is1GoldItem() || Item(7).IsRideItem() || Item(6).IsWearableFlag(WEARABLE_ARROW));
    EXPECT_EQ(Item(27995).GetRefine(), 5);
    EXPECT_EQ(Item(27995).GetSpecularPower(), 0.5f);
    EXPECT_TRUE(Item(5).GetSubModelReference() == "a" && Item(6).GetSubModelReference() == "b");
    EXPECT_EQ(Item(2).GetLocaleName() + Item(2).GetLocaleDesc() + Item(2).GetLocaleSummary(), "22_DESC2_SUM");
}

TEST_F(Rows, MissingItemRowsAreBlank)
{
    Load({{"ItemData", "Id\n1\n2\n"},
          {"ItemLimit", "ItemId,Type,Value\n1,LIMIT_LEVEL,30\n"},
          {"ItemApply", "ItemId,Type,Value\n1,APPLY_STR,4\n1,APPLY_ATT_SPEED,7\n"}});
    EXPECT_EQ(Item(1).GetLimit(0).Value, 30);
    EXPECT_TRUE(Item(1).GetLimit(1).Type == LIMIT_NONE && Item(1).GetLimit(1).Value == 0 &&
                Item(1).GetLimit(1).ItemId == 1);
    EXPECT_EQ(Item(2).GetLimit(0).Type, LIMIT_NONE);
    EXPECT_EQ(ItemLimit::CountEntities(), 1);
    EXPECT_EQ(Item(1).GetAffect(1).Value, 7);
    EXPECT_EQ(Item(1).GetAffect(APPLY_ATT_SPEED).Value, 7);
    EXPECT_TRUE(Item(1).GetAffect(APPLY_MAX_HP).Type == APPLY_NONE && Item(1).GetAffect(2).Value == 0);
}

TEST_F(Rows, ItemsCheckJobSexAndLevel)
{
    std::string items = "Id,Type,AntiFlags\n";
    const EnumItemAntiFlag flags[] = {ANTI_WARRIOR, ANTI_ASSASSIN, ANTI_SURA,  ANTI_SHAMAN,
                                      ANTI_WOLFMAN, ANTI_MALE,     ANTI_FEMALE};
    for (const EnumItemAntiFlag flag : flags)
        items += fmt::format("{},ITEM_TYPE_ARMOR,{}\n", int(flag), int(flag));
    items += "100,ITEM_TYPE_USE,-1\n200,ITEM_TYPE_WEAPON,\n201,ITEM_TYPE_WEAPON,\n";
    Load({{"ItemData", items},
          {"ItemLimit", "ItemId,Type,Value\n200,LIMIT_STR,99\n200,LIMIT_LEVEL,30\n201,LIMIT_NONE,0\n201,LIMIT_NONE,"
                        "0\n201,LIMIT_LEVEL,99\n"}});

    // For each race, the flags that refuse it: warrior, assassin, sura, shaman, wolfman, male, female.
    const char* const refused[] = {"1000010", "0100001", "0010010", "0001001", "1000001",
                                   "0100010", "0010001", "0001010", "0000110"};
    for (race = 0; race < std::size(refused); race++)
    {
        std::string result;
        for (const EnumItemAntiFlag flag : flags)
            result += Item(flag).CanEquip() ? "0" : "1";
        EXPECT_EQ(result, refused[race]) << race;
        EXPECT_TRUE(Item(100).CanEquip());
    }
    race = 0;
    std::string levels;
    for (const int level : {29, 30, 31})
    {
        points[POINT_LEVEL] = level;
        levels += Item(200).CanEquip() ? "1" : "0";
        EXPECT_TRUE(Item(201).CanEquip()); // a third limit is ignored
    }
    EXPECT_EQ(levels, "011");
}

TEST_F(Rows, IconsFallBackToTheFirstGrade)
{
    Load({{"ItemData", "Id,IconImageReference\n11209, \n1,d:/dalvenn work/Icon/A.dds\n2,icon/none.tga\n"}});
    std::string icons;
    for (const char* left : {"icon/item/11209.tga", "icon/item/11200.tga", "else"})
    {
        TestCatalogue catalogue;
        catalogue.Add("icon/item/27995.tga", "bytes", "x");
        if (std::string_view(left) == "icon/item/11209.tga") catalogue.Add("icon/item/11200.tga", "bytes", "x");
        catalogue.Add(left, "bytes", "x");
        catalogue.Use();
        icons += Item(11209).GetItemIcon() + " ";
    }
    EXPECT_EQ(icons, "icon/item/11209.tga icon/item/11200.tga icon/item/27995.tga ");
    EXPECT_EQ(Item(1).GetItemIcon(), "icon/a.png");
    EXPECT_EQ(Item(2).GetItemIcon(), "icon/none.tga"); // a picture named in the table isn't checked
}

TEST_F(Rows, SkillsReportRequirementsAndTextKeys)
{
    Load({{"SkillData", "Id,Attribute,NeedWeapon,TargetRange,MotionIndex\n"
                        "5,SKILL_ATTRIBUTE_WEAPON_LIMITATION|SKILL_ATTRIBUTE_CHARGE_ATTACK,SKILL_NEED_WEAPON_BOW,900,"
                        "77\n6,SKILL_ATTRIBUTE_PASSIVE,-1,900,0\n"},
          {"SkillGrade", "SkillId,GradeId,MotionIndex\n5,1,11\n5,4,44\n6,0,60\n"},
          {"SkillCondition", "SkillId\n5\n6\n5\n"}});
    EXPECT_TRUE(Skill(5).IsNeedBow() && Skill(5).CanUseWeaponType(WEAPON_BOW) && Skill(5).IsCanUseSkill() &&
                Skill(5).IsChargeSkill());
    EXPECT_FALSE(Skill(5).CanUseWeaponType(WEAPON_SWORD) || Skill(5).CanUseWeaponType(EnumWeaponSubTypes(34)) ||
                 Skill(6).IsNeedBow() || Skill(6).IsCanUseSkill());
    EXPECT_TRUE(Skill(6).CanUseWeaponType(EnumWeaponSubTypes(34)));
    EXPECT_TRUE(Skill(5).GetTargetRange() == 170 && Skill(6).GetTargetRange() == 900);
    EXPECT_TRUE(Skill(5).GetSkillMotionIndex(1) == 11 && Skill(5).GetSkillMotionIndex(4) == 77 &&
                Skill(5).GetSkillMotionIndex(0) == 77);
    EXPECT_TRUE(Skill(5).GetSkillConditionCount() == 2 && Skill(5).GetSkillAffectDescriptionCount() == 0);

    std::string keys;
    for (const int grade : {-1, 0, 1, 2, 3, 9})
        keys += Skill(5).GetNameLocalizedKey(grade) + " ";
    EXPECT_EQ(keys, "5_NAME1 5_NAME1 5_NAME1 5_NAME2 5_NAME3 5_NAME3 ");
    EXPECT_EQ(Skill(5).GetAffectLocalizedKey(2) + Skill(5).GetAffectLocalizedKey(3) +
                  Skill(5).GetAffectLocalizedKey(-1),
              "5_AFFECT3");
    EXPECT_EQ(Skill(5).GetConditionLocalizedKey(3) + Skill(5).GetConditionLocalizedKey(4), "5_CONDITION4");
}

TEST_F(Rows, SkillFormulasUsePlayerPoints)
{
    Load({{"SkillData",
           "Id,FormulaCooltime,FormulaNeedSP,FormulaTargetCount,FormulaMotionLoopCount\n"
           "1,-1,floor(100*k),2.9, \n2,ar*100 + HR,,SkillPoint + skillpoint,lv + 0.9\n3,,(,chain + nobody,-1.5\n"}});
    points = {{POINT_HIT_RATE, 50}, {POINT_LEVEL, 7}};
    EXPECT_EQ(Skill(1).GetSkillCoolTime(1), 4294967295u);
    EXPECT_EQ(Skill(1).GetNeedSP(0.29f), 29);
    EXPECT_EQ(Skill(1).GetTargetCount(1), 2);
    EXPECT_EQ(Skill(1).GetMotionLoopCount(1), 0u);
    EXPECT_EQ(Skill(2).GetSkillCoolTime(1), 100u); // 0.5 and 50
    EXPECT_TRUE(Skill(2).GetNeedSP(5) == 0 && Skill(2).GetSkillNeedSP(5) == 1 && Skill(1).GetSkillNeedSP(5) == 500);
    // Formulas ignore case: both are one variable, and "skillpoint" is unknown.
    EXPECT_EQ(Skill(2).GetTargetCount(9), 0);
    EXPECT_EQ(Skill(2).GetMotionLoopCount(9), 7u);
    EXPECT_EQ(Skill(3).GetTargetCount(9), 0);
    EXPECT_EQ(Skill(3).GetMotionLoopCount(9), 4294967295u);
    EXPECT_THROW(Skill(3).GetNeedSP(1), std::invalid_argument);
    int32_t state = 1;
    EXPECT_FALSE(SkillData::GetState("lv", state, EnumValueType(3)) || state != 0);
}

TEST_F(Rows, SkillsDescribeTheirEffects)
{
    Load({{"SkillData", "Id\n5\n6\n"},
          {"SkillAffectData", "SkillId,LocaleDescription,MinFormula,MaxFormula\n6,5_affect1,1,1\n5,5_affect2,1,\n5,5_"
                              "affect1,-12.7*k,lv*10\n5,5_affect3,,5\n"},
          {"SkillAffectDataNew", "SkillId,Type,Poly\n6,HP,1\n5,HP,-(atk + wep)*k\n"}});
    points = {{POINT_LEVEL, 7}, {POINT_MIN_ATK, 10}, {POINT_MAX_ATK, 20}, {POINT_MIN_WEP, 1}, {POINT_MAX_WEP, 2}};
    EXPECT_EQ(Skill(5).GetSkillAffectDescription(0, 1), "5_AFFECT1: 12 to 70");
    EXPECT_EQ(Skill(5).GetSkillAffectDescription(1, 1), ""); // there is no such text
    EXPECT_EQ(Skill(5).GetSkillAffectDescription(2, 1), "");
    EXPECT_EQ(Skill(5).GetSkillAffectDescription(7, 1), "");

    const SkillData::Affect affect = Skill(5).GetNewAffectData(1, 2);
    EXPECT_TRUE(affect.type == "HP" && affect.least == -22 && affect.greatest == -44);
    EXPECT_EQ(Skill(5).GetNewAffectData(0, 2).type, ""); // another skill's row
}
}
