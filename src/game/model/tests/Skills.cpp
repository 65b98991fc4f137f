#include "model/GamePlayer.h"
#include "model/GameSkill.h"
#include "testing/GameTables.h"

using namespace GameMain;
using namespace GameMain::Testing;

TEST(SkillVocabulary, CharacterLearnsSkillsOfItsClass)
{
    const GameSkill skills;
    const auto learned = [&](uint32_t race, std::string_view group, EnumEmpire empire) {
        GamePlayer player;
        GamePlayer::Create(player);
        skills.RegisterSkill(race, group, empire);
        std::string all;
        for (int32_t skill = 0; skill < SKILL_MAX_NUM; skill++)
            if (player.GetSkillSlotIndex(skill) == skill) all += fmt::format("{} ", skill);
        return all;
    };
    EXPECT_EQ(learned(6, "1", EMPIRE_B), "61 62 63 64 65 66 121 122 123 124 125 126 128 129 130 131 137 138 139 ");
    EXPECT_EQ(learned(0, "3", EMPIRE_NONE), "121 122 123 124 125 129 130 131 137 138 139 ");
    EXPECT_EQ(learned(8, "2", EMPIRE_A), "0 121 122 123 124 125 127 128 129 130 131 137 138 139 ");
    EXPECT_FALSE(skills.GetSkillMap(EnumJob(9)));
    EXPECT_TRUE(skills.GetSkillGroup(EnumJob(9)).empty());
}

TEST(SkillVocabulary, GroupNamesFollowLanguage)
{
    GameTables tables{{{"LocaleGame", "name,en,de\nSKILL_GROUP_SURA_2,Black Magic,Schwarze Magie\n"}}};
    tables.Use();
    const GameSkill skills;
    std::string names;
    for (const auto language : {EnumGameLanguage::English, EnumGameLanguage::German})
    {
        LocalizationManager::Instance().SetCurrent(language);
        names += skills.GetSkillGroup(JOB_SURA).at(2) + " ";
    }
    EXPECT_EQ(names, "Black Magic Schwarze Magie ");
}

TEST(SkillVocabulary, MapsWordsOfTables)
{
    EXPECT_EQ(GameSkill::SkillTypes().at("wolfman"), SKILL_TYPE_ACTIVE);
    EXPECT_EQ(GameSkill::SkillAttributes().size(), 24u);
    EXPECT_EQ(GameSkill::SkillAttributes().at("SEARCH_TARGET"), 0x800000);
    EXPECT_EQ(GameSkill::SkillNeedWeapons().size(), 11u);
    EXPECT_EQ(GameSkill::SkillNeedWeapons().at("DOUBLE_SWORD"), GameSkill::SkillNeedWeapons().at("DAGGER"));
    EXPECT_EQ(GameSkill::SkillWeaponTypes().at("DOUBLE_SWORD"), WEAPON_DAGGER);
    EXPECT_EQ(GameSkill::PathNames().at("GUILD"), "common/guild");
}

TEST(SkillVocabulary, ReturnsSkillDataForScreens)
{
    GameTables tables{
        {{"SkillData", "Id,Type,MaxLevel,LevelLimit,Attribute\n5,SKILL_TYPE_ACTIVE,20,30,\n"
                       "6,SKILL_TYPE_HORSE,20,0,SKILL_ATTRIBUTE_CANNOT_LEVEL_UP\n7,SKILL_TYPE_SUPPORT,1,0,SKILL_"
                       "ATTRIBUTE_PASSIVE\n"},
         {"SkillGrade", "SkillId,GradeId,ImageReference\n5,0,a0\n5,1,a1\n5,2,a2\n5,3,a3\n6,0,b0\n6,1,b1\n"}}};
    for (const char* address : {"a0", "a1", "b0"})
        tables.Add(address, "image", "x");
    tables.Use();
    std::string icons;
    for (const auto& [skill, grade] : {std::pair(5, -1), {5, 1}, {5, 2}, {5, 7}, {6, 0}, {6, 3}, {7, 1}})
        icons += GameSkill::GetSkillIcon(skill, grade) + " ";
    EXPECT_EQ(icons, "a0 a1 a1 a2 b0 b0  "); // the icon of the grade before if its own is missing
    EXPECT_EQ(GameSkill::GetSkillName(5, 2) + GameSkill::GetSkillName(5, 3) + GameSkill::GetSkillDesc(5),
              "5_NAME25_NAME15_DESC");
    EXPECT_TRUE(GameSkill::CanLevelUpSkill(5, 19) && GameSkill::CanUseSkill(5));
    EXPECT_FALSE(GameSkill::CanLevelUpSkill(5, 20) || GameSkill::CanLevelUpSkill(6, 1) || GameSkill::CanUseSkill(7));

    CapturedLog log;
    EXPECT_EQ(GameSkill::GetSkillData(99), nullptr);
    EXPECT_EQ(GameSkill::GetSkillIcon(99, 0) + GameSkill::GetSkillName(99, 0) + GameSkill::GetSkillDesc(99), "");
    EXPECT_EQ(GameSkill::GetSkillType(99) + GameSkill::GetSkillMaxLevel(99) + GameSkill::GetSkillLevelLimit(99), 0);
    const auto lines = log.Take();
    ASSERT_EQ(lines.size(), 6u);
    EXPECT_THAT(lines[0], testing::HasSubstr("GameSkill.GetSkillIcon - Failed to find skill by 99"));
}
