#include "model/GamePlayer.h"
#include "model/GameSkill.h"
#include "testing/GameTables.h"

using namespace GameMain;
using namespace GameMain::Testing;

TEST(Skills, CharacterLearnsSkillsOfItsClass)
{
    const GameSkill skills;
    // Returns the skills that have a slot.
    const auto registeredSkills = [&](uint32_t race, std::string_view group, EnumEmpire empire) {
        GamePlayer player;
        GamePlayer::Create(player);
        skills.RegisterSkill(race, group, empire);
        std::string all;
        for (int32_t skill = 0; skill < SKILL_MAX_NUM; skill++)
            if (player.GetSkillSlotIndex(skill) == skill) all += fmt::format("{} ", skill);
        return all;
    };
    // 126 to 128 are the languages of the three empires. Nobody learns the one of their own, and players without
    // an empire learn none.
    EXPECT_EQ(registeredSkills(MAIN_RACE_SURA_W, "1", EMPIRE_B),
              "61 62 63 64 65 66 121 122 123 124 125 126 128 129 130 131 137 138 139 ");
    EXPECT_EQ(registeredSkills(MAIN_RACE_WARRIOR_M, "3", EMPIRE_NONE), "121 122 123 124 125 129 130 131 137 138 139 ")
        << "an unknown group should have no skills";
    EXPECT_EQ(registeredSkills(MAIN_RACE_WOLFMAN_M, "2", EMPIRE_A),
              // The second group of this class has no skills yet, only the placeholder 0.
              "0 121 122 123 124 125 127 128 129 130 131 137 138 139 ");
    constexpr auto UnknownJob = EnumJob(9);
    EXPECT_FALSE(skills.GetSkillMap(UnknownJob));
    EXPECT_TRUE(skills.GetSkillGroup(UnknownJob).empty());
}

TEST(Skills, GroupNamesFollowLanguage)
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

TEST(Skills, MapsWordsOfTables)
{
    EXPECT_EQ(GameSkill::SkillTypes().at("wolfman"), SKILL_TYPE_ACTIVE);
    EXPECT_EQ(GameSkill::SkillAttributes().size(), 24u);
    EXPECT_EQ(GameSkill::SkillAttributes().at("SEARCH_TARGET"), 0x800000);
    EXPECT_EQ(GameSkill::SkillNeedWeapons().size(), 11u);
    EXPECT_EQ(GameSkill::SkillNeedWeapons().at("DOUBLE_SWORD"), GameSkill::SkillNeedWeapons().at("DAGGER"));
    EXPECT_EQ(GameSkill::SkillWeaponTypes().at("DOUBLE_SWORD"), WEAPON_DAGGER);
    EXPECT_EQ(GameSkill::PathNames().at("GUILD"), "common/guild");
}

TEST(Skills, ReturnsSkillDataForScreens)
{
    constexpr int32_t Active = 5, Riding = 6, Passive = 7, Unknown = 99;
    GameTables tables{
        {{"SkillData", "Id,Type,MaxLevel,LevelLimit,Attribute\n"
                       "5,SKILL_TYPE_ACTIVE,20,30,\n"
                       "6,SKILL_TYPE_HORSE,20,0,SKILL_ATTRIBUTE_CANNOT_LEVEL_UP\n"
                       "7,SKILL_TYPE_SUPPORT,1,0,SKILL_ATTRIBUTE_PASSIVE\n"},
         {"SkillGrade", "SkillId,GradeId,ImageReference\n"
                        "5,0,active0\n5,1,active1\n5,2,active2\n5,3,active3\n6,0,riding0\n6,1,riding1\n"}}};
    for (const char* address : {"active0", "active1", "riding0"}) // the other icons are missing
        tables.Add(address, "image", "x");
    tables.Use();
    struct Row
    {
        int32_t skill, grade;
        const char* icon;
    };
    // A missing icon is replaced by that of the grade before, even if that is missing, too.
    for (const Row& row :
         {Row{Active, -1, "active0"}, Row{Active, 1, "active1"}, Row{Active, 2, "active1"}, Row{Active, 7, "active2"},
          Row{Riding, 0, "riding0"}, Row{Riding, 3, "riding0"}, Row{Passive, 1, ""}})
        EXPECT_EQ(GameSkill::GetSkillIcon(row.skill, row.grade), row.icon) << row.skill << " grade " << row.grade;
    EXPECT_EQ(GameSkill::GetSkillName(Active, 2), "5_NAME2");
    EXPECT_EQ(GameSkill::GetSkillName(Active, 3), "5_NAME1"); // the highest grade has the first name again
    EXPECT_EQ(GameSkill::GetSkillDesc(Active), "5_DESC");
    EXPECT_TRUE(GameSkill::CanLevelUpSkill(Active, 19));
    EXPECT_FALSE(GameSkill::CanLevelUpSkill(Active, 20));
    EXPECT_FALSE(GameSkill::CanLevelUpSkill(Riding, 1));
    EXPECT_TRUE(GameSkill::CanUseSkill(Active));
    EXPECT_FALSE(GameSkill::CanUseSkill(Passive));

    CapturedLog log;
    EXPECT_EQ(GameSkill::GetSkillData(Unknown), nullptr);
    EXPECT_EQ(GameSkill::GetSkillIcon(Unknown, 0), "");
    EXPECT_EQ(GameSkill::GetSkillName(Unknown, 0), "");
    EXPECT_EQ(GameSkill::GetSkillDesc(Unknown), "");
    EXPECT_EQ(GameSkill::GetSkillType(Unknown), SKILL_TYPE_NONE);
    EXPECT_EQ(GameSkill::GetSkillMaxLevel(Unknown), 0);
    EXPECT_EQ(GameSkill::GetSkillLevelLimit(Unknown), 0);
    const auto lines = log.Take();
    ASSERT_EQ(lines.size(), 6u) << "all but GetSkillData() should log an unknown skill";
    EXPECT_THAT(lines[0], testing::HasSubstr("GameSkill.GetSkillIcon - Failed to find skill by 99"));
}
