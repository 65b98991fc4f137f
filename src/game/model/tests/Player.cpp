#include "core/Timer.h"
#include "model/GameAutoPotion.h"
#include "model/GameEventToUI.h"
#include "model/GameEventUIToUI.h"
#include "model/GameGuild.h"
#include "model/GamePet.h"
#include "model/GamePlayer.h"
#include "testing/FakeWorld.h"
#include "testing/GameTables.h"

using namespace GameMain;
using namespace GameMain::Testing;
using testing::ElementsAre;
using testing::HasSubstr;

namespace
{
struct Player : testing::Test
{
    Player()
    {
        GameEventToUI::Create(model);
        GameEventUIToUI::Create(screens);
        GamePlayer::Create(player);
        const auto say = [this](auto& event, const char* word) {
            event.Add(*this, [word](int32_t number) { RecordEvent(fmt::format("{}:{}", word, number)); });
        };
        say(screens.EventRefreshQuickSlot, "quick");
        say(screens.EventSetSkill, "skill");
        say(model.EventActivateSkillSlot, "on");
        say(model.EventDeactivateSkillSlot, "off");
        screens.EventUseSkill.Add(
            *this, [](uint32_t slot, float seconds) { RecordEvent(fmt::format("use:{}:{}", slot, seconds)); });
    }
    ~Player() override { TakeEvents(); }

    CapturedLog log;
    GameEventToUI model;
    GameEventUIToUI screens;
    FakeCharacters world;
    FakeEntity hero{7}, ann{8, "Ann"};
    GamePlayer player;
    Lifetime Life;
};
}

TEST_F(Player, CalculatesBattlePoints)
{
    struct Row
    {
        int32_t level, strength, dexterity;
        uint32_t race; // 1 fights with dexterity, 3 with intelligence
        const char* expected;
    };
    player.SetWeaponPower(40, 60, 7, 9, 5);
    player.SetStatus(POINT_IQ, 80);
    for (const Row& row : {Row{30, 50, 20, 0, "77 11 206 237"},
                           {30, 50, 20, 1, "77 11 190 221"},
                           {30, 50, 20, 3, "77 11 221 252"},
                           {1, 0, 0, 99, "70 1 65 93"},
                           {90, 0, 90, 0, "100 30 270 310"},
                           {1, 0, -95, 0, "49 0 46 65"},
                           {INT32_MIN, INT32_MAX, INT32_MIN, 0, "-715827812 60 -629928474 -916259599"}})
    {
        player.SetRace(row.race);
        player.SetStatus(POINT_ST, row.strength);
        player.SetStatus(POINT_DX, row.dexterity);
        player.SetStatus(POINT_LEVEL, row.level);
        const auto point = [this](int32_t type) { return player.GetStatus(type); };
        EXPECT_EQ(fmt::format("{} {} {} {}", point(POINT_HIT_RATE), point(POINT_EVADE_RATE), point(POINT_MIN_ATK),
                              point(POINT_MAX_ATK)),
                  row.expected);
    }
    player.SetStatus(POINT_MAX_MAGIC_WEP, 1);
    EXPECT_EQ(player.GetStatus(POINT_MAX_MAGIC_WEP), 1);
    player.SetStatus(POINT_MIN_WEP, 1); // recalculates all points
    EXPECT_EQ(player.GetStatus(POINT_MIN_WEP), 45);
    EXPECT_EQ(player.GetStatus(POINT_MAX_MAGIC_WEP), 14);

    player.SetRace(MAIN_RACE_WARRIOR_M);
    player.SetStatus(POINT_ST, 10);
    player.SetStatus(POINT_LEVEL, 7);
    EXPECT_EQ(fmt::format("{} {} {}", player.GetLevelAtk(), player.GetStatAtk(), GamePlayer::GetWeaponAtk(15)),
              "14 20 30");

    log.Take();
    player.SetStatus(255, 1);
    EXPECT_EQ(player.GetStatus(-1), 0);
    EXPECT_THAT(log.Take(), ElementsAre(HasSubstr("GamePlayer.SetStatus - Set Status Type Error"),
                                        HasSubstr("GamePlayer.GetStatus - Get Status Type Error")));
}

TEST_F(Player, FindsItems)
{
    const GameTables tables{{{"ItemData", "Id,Type\n11,ITEM_TYPE_WEAPON\n12,ITEM_TYPE_USE\n"}}};
    const auto put = [this](int32_t cell, uint32_t item, uint8_t count, uint32_t socket0) {
        player.SetItemData(ItemPos(cell), {item, count, 0, 0, {socket0}, {}});
    };
    put(3, 12, 200, 1);
    put(215, 12, 100, 2);
    put(Equipment_Weapon, 11, 1, 0);
    put(299, 12, 50, 2);
    EXPECT_EQ(player.GetItemCountById(12), 300u);
    EXPECT_EQ(player.GetInventoryItemCount(12), 350u);
    EXPECT_EQ(player.GetItemById(12).first, 3);
    EXPECT_EQ(player.GetItemByIdAndSocket0(12, 2).first, 215);
    EXPECT_EQ(player.GetCountItemByIdAndSocket0(12, 2), 1u);
    EXPECT_FALSE(player.IsAnyItemById(11)) << "worn items aren't in the bag";
    EXPECT_TRUE(player.IsEquipItemInSlot(ItemPos(EQUIPMENT, Equipment_Weapon)));
    EXPECT_FALSE(player.IsEquipItemInSlot(ItemPos(3)) || player.IsEquipItemInSlot(ItemPos(Equipment_Head)));
    EXPECT_EQ(player.GetItemData(SAFEBOX, 3), nullptr);
    EXPECT_EQ(player.GetItemData(EQUIPMENT, 266), nullptr);

    for (int32_t cell = 0; cell < Inventory_Count; ++cell)
        put(cell, 12, 1, 0);
    EXPECT_FALSE(player.HasEmptyInventorySlot());
    put(Equipment_Head, 0, 0, 0);
    EXPECT_TRUE(player.HasEmptyInventorySlot());
}

TEST_F(Player, UpdatesQuickSlots)
{
    player.AddQuickSlot(3, SLOT_TYPE_SKILL, 5);
    player.AddQuickSlot(35, SLOT_TYPE_EMOTION, 6);
    player.AddQuickSlot(36, SLOT_TYPE_SKILL, 5);
    player.MoveQuickSlot(3, 4);
    player.MoveQuickSlot(4, 36);
    player.DeleteQuickSlot(35);
    EXPECT_EQ(TakeEvents(), "quick:3 quick:35 quick:3 quick:4 quick:35");
    EXPECT_EQ(player.GetGlobalQuickSlotData(4), (QuickSlot{SLOT_TYPE_SKILL, 5}));
    for (const int32_t empty : {3, 35, 36, -1})
        EXPECT_EQ(player.GetGlobalQuickSlotData(empty), QuickSlot{}) << empty;

    player.RefLocalQuickSlot(5) = player.RefGlobalQuickSlot(40) = {SLOT_TYPE_EMOTION, 6};
    EXPECT_EQ(player.GetGlobalQuickSlotData(5), (QuickSlot{SLOT_TYPE_EMOTION, 6}));
    for (const int32_t none : {40, -1})
        EXPECT_EQ(player.RefGlobalQuickSlot(none), QuickSlot{}) << none;
}

TEST_F(Player, LearnsSkills)
{
    player.SetSkill(5, 5);
    player.AddQuickSlot(2, SLOT_TYPE_SKILL, 5);
    player.AddQuickSlot(32, SLOT_TYPE_SKILL, 5); // beyond the usable slots
    TakeEvents();
    const auto shows = [this](uint8_t grade, uint8_t level) {
        player.SetSkillLevel(5, grade, level);
        const SkillInstance& skill = player.GetSkill(5);
        return fmt::format("{} {} {:.2f} {:.2f}", skill.Grade, skill.Level, skill.CurEfficientPercentage,
                           skill.NextEfficientPercentage);
    };
    EXPECT_EQ(shows(0, 7), "0 7 0.16 0.18");
    EXPECT_EQ(TakeEvents(), "skill:5 quick:2");
    EXPECT_EQ(shows(1, 20), "1 1 0.50 0.52");
    EXPECT_EQ(shows(1, 10), "1 247 0.22 0.24");
    EXPECT_EQ(shows(5, 12), "1 247 0.26 0.28");
    EXPECT_EQ(shows(3, 40), "3 1 1.25 1.25");
    EXPECT_EQ(shows(3, 41), "3 2 0.00 0.00");
    TakeEvents();
    player.SetSkillLevel(6, 1, 20);
    EXPECT_EQ(TakeEvents(), "") << "a skill without a slot should change nothing";
    EXPECT_EQ(GamePlayer::GetSkillPower(41), 125);
    EXPECT_EQ(GamePlayer::GetSkillPower(42) + GamePlayer::GetSkillPowerByLevel(41), 0);
}

TEST_F(Player, WaitsForSkillsToCoolDown)
{
    const GameTables tables{
        {{"SkillData", "Id,FormulaCooltime,Attribute\n5,10,\n11,1,SKILL_ATTRIBUTE_TOGGLE\n19,1,\n"}}};
    SteppedClock clock;
    ElapsedTimer::Init();
    clock.Step(100);
    player.SetSkill(5, 5);
    for (const auto& [speed, expected] :
         {std::pair(90, "use:5:11"), {125, "use:5:8"}, {0, "use:5:20"}, {100, "use:5:10"}, {101, "use:5:9.9"}})
    {
        player.SetStatus(POINT_CASTING_SPEED, speed);
        player.RunCoolTime(5);
        EXPECT_EQ(TakeEvents(), expected);
    }
    clock.Step(9.8);
    EXPECT_TRUE(player.IsSkillCoolTime(5));
    clock.Step(0.2);
    EXPECT_FALSE(player.IsSkillCoolTime(5) || player.IsSkillCoolTime(255));
    log.Take();
    player.RunCoolTime(6);
    EXPECT_THAT(log.Take(), ElementsAre(HasSubstr("GamePlayer..SendUseSkill(skillSlotIndex=6) - NOT CHECK")));

    {
        const GameTables strange{{{"SkillData", "Id,FormulaCooltime\n0,10\n"}}}; // skill 0, which empty slots have
        log.Take();
        player.RunCoolTime(300);
        EXPECT_THAT(log.Take(), ElementsAre(HasSubstr("GamePlayer..SendUseSkill(skillSlotIndex=300) - NOT CHECK")));
    }
}

TEST_F(Player, AffectsSwitchToggleSkills)
{
    const GameTables tables{{{"SkillData", "Id,Attribute\n11,SKILL_ATTRIBUTE_TOGGLE\n19,\n"}}};
    player.SetSkill(11, 11);
    player.SetSkill(19, 19);
    player.SetAffect(AFFECT_JEUNGRYEOK);
    EXPECT_TRUE(player.GetSkill(11).IsActive);
    player.SetAffect(AFFECT_CHEONGEUN);
    player.ResetAffect(AFFECT_KWAESOK);
    EXPECT_EQ(TakeEvents(), "on:11 off:11");
    player.SetAffect(AFFECT_JEUNGRYEOK);
    player.ClearAffects();
    EXPECT_EQ(TakeEvents(), "on:11 off:11") << "clearing all affects should switch the skill off";

    world.Add(hero);
    player.SetMainCharacterIndex(7);
    player.SetSkill(SkillIndex_Combo, SkillIndex_Combo);
    player.SetComboSkillFlag(true);
    player.SetSkillLevel(SkillIndex_Combo, 0, 3);
    player.SetComboSkillFlag(true);
    player.SetComboSkillFlag(false);
    EXPECT_EQ(TakeEvents(),
              "Hero.SetEventHandler(none) skill:122 Hero.SetComboType(2) on:122 Hero.SetComboType(0) off:122");
}

TEST_F(Player, TracksPartyMembers)
{
    world.Add(ann);
    player.AppendPartyMember(5, "Ann");
    player.AppendPartyMember(5, "Bob");
    player.LinkPartyMember(5, 8);
    player.UpdatePartyMemberInfo(5, PARTY_ROLE_LEADER, 90);
    player.UpdatePartyMemberAffect(5, 6, -3);
    const PartyMemberInfo& member = *player.GetPartyMember(5);
    EXPECT_EQ(fmt::format("{} {} {} {}", member.Name, member.State, member.HPPercentage, member.Affects[6]),
              "Ann 1 90 -3");
    EXPECT_EQ(player.PartyMemberVIDToPID(8), 5u);
    EXPECT_TRUE(player.IsPartyMemberByName("Ann") && !player.IsPartyMemberByName("An") &&
                !player.IsSamePartyMember(7, 8));
    player.UnlinkPartyMember(5);
    EXPECT_EQ(player.PartyMemberPIDToVID(5), 0u);
    player.LinkPartyMember(5, 8);
    player.RemovePartyMember(5);
    player.ExitParty();
    EXPECT_EQ(TakeEvents(), "Ann.RefreshTextTail() Ann.RefreshTextTail() Ann.RefreshTextTail() RefreshAllPCTextTail()");

    log.Take();
    player.LinkPartyMember(5, 8);
    player.UpdatePartyMemberAffect(5, 6, 1);
    player.UpdatePartyMemberAffect(5, 7, 1);
    EXPECT_THAT(log.Take(), ElementsAre(HasSubstr("LinkPartyMember(PID=5, VID=8) - Failed to find party member"),
                                        HasSubstr("Failed to find character"), HasSubstr("Strange affect slot index")));
}

TEST_F(Player, TracksRelationsWithOthers)
{
    const auto relation = [this] {
        return fmt::format("{:d}{:d}{:d}", player.IsChallengeEntity(8), player.IsRevengeEntity(8),
                           player.IsCantFightEntity(8));
    };
    player.RememberRevengeEntity(8);
    player.RememberChallengeEntity(8);
    player.RememberCantFightEntity(8);
    EXPECT_EQ(relation(), "101");
    player.RememberRevengeEntity(8);
    EXPECT_EQ(relation(), "011");
    player.ForgetEntity(8);
    EXPECT_EQ(relation(), "000");

    GameGuild guild;
    GameGuild::Create(guild);
    guild.RegisterGuildName(12, "Ravens");
    const auto self = [this] {
        return fmt::format("{} {} {} {} {} {}", player.IsPVPEntity(8), player.GetCharacterDistance(8),
                           player.GetPkMode(), player.GetAlignmentData().first, player.GetGuildId(),
                           player.GetGuildName());
    };
    EXPECT_EQ(self(), "false -1 0 4 4294967295 ");
    hero.AnswerIsPVPEntity = true;
    hero.AnswerGetDistance = 2.5;
    hero.AnswerGetPKMode = PK_MODE_FREE;
    hero.AnswerGetAlignmentGrade = 2;
    hero.AnswerGetGuildID = 12;
    world.Add(hero);
    world.Add(ann);
    player.SetMainCharacterIndex(7);
    EXPECT_EQ(self(), "true 2.5 2 2 12 Ravens");
    player.NotifyDeletingCharacterInstance(7);
    EXPECT_EQ(player.GetMainCharacterIndex(), 0u);
}

TEST_F(Player, EachCharacterHasItsOwnSettings)
{
    const OwnFolder folder;
    {
        PreferenceStore preferences(folder / "preferences");
        Preferences::Use(preferences);
        GamePet::SaveSetting(false); // no character yet: saves nothing
        player.SetName(" Ann ");
        GamePet::LoadSetting();
        EXPECT_TRUE(GamePet::Setting.IsEnable && GamePet::Setting.IsOther);
        GamePet::SaveSetting({.AccessType = 5, .IsGold = false});
        GameAutoPotion::SaveSetting(
            {.IsAutoPotionHP = true, .AutoPotionItemWaterDict = {{50802, true}}, .AutoPotionWaterHPPercent = 30});
        player.SetName("Bob");
        GamePet::SaveSetting(false);
        Preferences::Set("AutoPotionSetting_Bob_AutoPotionHP", 2); // only 1 is true
        preferences.WriteChanges();
    }
    PreferenceStore preferences(folder / "preferences"); // after a restart
    Preferences::Use(preferences);
    const auto settings = [this](const char* name) {
        player.SetName(name);
        GamePet::LoadSetting();
        GameAutoPotion::LoadSetting();
        const GamePetSetting& pet = GamePet::Setting;
        GameAutoPotionSetting& potion = GameAutoPotion::Setting;
        return fmt::format("{:d}{}{:d}{:d} {:d}{:d} {} {} {}", pet.IsEnable, pet.AccessType, pet.IsGold, pet.IsFish,
                           potion.IsAutoPotionHP, potion.AutoPotionItemWaterDict[50802], potion.AutoPotionHPPercent,
                           potion.AutoPotionWaterHPPercent, potion.AutoPotionWaterMPTimePercent);
    };
    EXPECT_EQ(settings("Ann"), "1001 11 50 30 5");
    EXPECT_EQ(settings(" "), "1001 11 50 30 5") << "an empty name should keep the settings";
    EXPECT_EQ(settings("Bob"), "0011 00 50 50 5");
    Preferences::UseMemory();
    GamePet::ResetSetting();
}
