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
// Records events with their slot or skill, such as "quick:3" for a quick slot that has changed.
struct Player : testing::Test
{
    static constexpr uint32_t HeroVid = 7, AnnVid = 8;

    Player()
    {
        GameEventToUI::Create(model);
        GameEventUIToUI::Create(screens);
        GamePlayer::Create(player);
        const auto record = [this](auto& event, const char* name) {
            event.Add(*this, [name](int32_t number) { RecordEvent(fmt::format("{}:{}", name, number)); });
        };
        record(screens.EventRefreshQuickSlot, "quick");
        record(screens.EventSetSkill, "skill");
        record(model.EventActivateSkillSlot, "on");
        record(model.EventDeactivateSkillSlot, "off");
        screens.EventUseSkill.Add(
            *this, [](uint32_t slot, float seconds) { RecordEvent(fmt::format("use:{}:{}", slot, seconds)); });
    }
    ~Player() override { TakeEvents(); }

    CapturedLog log;
    GameEventToUI model;
    GameEventUIToUI screens;
    FakeCharacters world;
    FakeEntity hero{HeroVid}, ann{AnnVid, "Ann"};
    GamePlayer player;
    Lifetime Life;
};
}

TEST_F(Player, CalculatesBattlePoints)
{
    constexpr uint32_t Warrior = MAIN_RACE_WARRIOR_M, Assassin = MAIN_RACE_ASSASSIN_W, Shaman = MAIN_RACE_SHAMAN_W,
                       NoRace = 99;
    struct Row
    {
        int32_t level, strength, dexterity;
        uint32_t race;
        int32_t hitRate, evadeRate, minAttack, maxAttack; // expected: see BattleStatus.cpp
    };
    player.SetWeaponPower(40, 60, 7, 9, 5); // minimum and maximum, the same for magic, refinement bonus
    player.SetStatus(POINT_IQ, 80);
    for (const Row& row : {Row{30, 50, 20, Warrior, 77, 11, 206, 237},
                           {30, 50, 20, Assassin, 77, 11, 190, 221},
                           {30, 50, 20, Shaman, 77, 11, 221, 252},
                           {1, 0, 0, NoRace, 70, 1, 65, 93},
                           {90, 0, 90, Warrior, 100, 30, 270, 310},
                           {1, 0, -95, Warrior, 49, 0, 46, 65},
                           // Extreme points wrap around, as on the server.
                           {INT32_MIN, INT32_MAX, INT32_MIN, Warrior, -715827812, 60, -629928474, -916259599}})
    {
        player.SetRace(row.race);
        player.SetStatus(POINT_ST, row.strength);
        player.SetStatus(POINT_DX, row.dexterity);
        player.SetStatus(POINT_LEVEL, row.level);
        const std::string input = fmt::format("level {}, strength {}, race {}", row.level, row.strength, row.race);
        EXPECT_EQ(player.GetStatus(POINT_HIT_RATE), row.hitRate) << input;
        EXPECT_EQ(player.GetStatus(POINT_EVADE_RATE), row.evadeRate) << input;
        EXPECT_EQ(player.GetStatus(POINT_MIN_ATK), row.minAttack) << input;
        EXPECT_EQ(player.GetStatus(POINT_MAX_ATK), row.maxAttack) << input;
    }
    player.SetStatus(POINT_MAX_MAGIC_WEP, 1);
    EXPECT_EQ(player.GetStatus(POINT_MAX_MAGIC_WEP), 1);
    player.SetStatus(POINT_MIN_WEP, 1); // recalculates all points
    EXPECT_EQ(player.GetStatus(POINT_MIN_WEP), 45);
    EXPECT_EQ(player.GetStatus(POINT_MAX_MAGIC_WEP), 14);

    player.SetRace(MAIN_RACE_WARRIOR_M);
    player.SetStatus(POINT_ST, 10);
    player.SetStatus(POINT_LEVEL, 7);
    EXPECT_EQ(player.GetLevelAtk(), 14);
    EXPECT_EQ(player.GetStatAtk(), 20);
    EXPECT_EQ(GamePlayer::GetWeaponAtk(15), 30);

    log.Take();
    player.SetStatus(255, 1);
    EXPECT_EQ(player.GetStatus(-1), 0);
    EXPECT_THAT(log.Take(), ElementsAre(HasSubstr("GamePlayer.SetStatus - Set Status Type Error"),
                                        HasSubstr("GamePlayer.GetStatus - Get Status Type Error")));
}

TEST_F(Player, FindsItems)
{
    constexpr uint32_t Sword = 11, Potion = 12;
    constexpr int32_t LastBagCell = ItemSlot_Count - 1, LastBeltCell = Inventory_Count - 1;
    const GameTables tables{{{"ItemData", "Id,Type\n11,ITEM_TYPE_WEAPON\n12,ITEM_TYPE_USE\n"}}};
    const auto put = [this](int32_t cell, uint32_t item, uint8_t count, uint32_t socket0) {
        player.SetItemData(ItemPos(cell), {.Vnum = item, .Count = count, .Sockets = {socket0}});
    };
    put(3, Potion, 200, 1);
    put(LastBagCell, Potion, 100, 2);
    put(Equipment_Weapon, Sword, 1, 0);
    put(LastBeltCell, Potion, 50, 2);
    EXPECT_EQ(player.GetItemCountById(Potion), 300u);
    EXPECT_EQ(player.GetInventoryItemCount(Potion), 350u);
    EXPECT_EQ(player.GetItemById(Potion).first, 3);
    EXPECT_EQ(player.GetItemByIdAndSocket0(Potion, 2).first, LastBagCell);
    EXPECT_EQ(player.GetCountItemByIdAndSocket0(Potion, 2), 1u);
    EXPECT_FALSE(player.IsAnyItemById(Sword)) << "worn items aren't in the bag";
    EXPECT_TRUE(player.IsEquipItemInSlot(ItemPos(EQUIPMENT, Equipment_Weapon)));
    EXPECT_FALSE(player.IsEquipItemInSlot(ItemPos(3)));
    EXPECT_FALSE(player.IsEquipItemInSlot(ItemPos(Equipment_Head))) << "the cell is empty";
    EXPECT_EQ(player.GetItemData(SAFEBOX, 3), nullptr) << "the safebox isn't part of the player's items";
    EXPECT_EQ(player.GetItemData(EQUIPMENT, DragonSoul_Equip_End), nullptr);

    for (int32_t cell = 0; cell < Inventory_Count; ++cell)
        put(cell, Potion, 1, 0);
    EXPECT_FALSE(player.HasEmptyInventorySlot());
    put(Equipment_Head, 0, 0, 0);
    EXPECT_TRUE(player.HasEmptyInventorySlot()) << "an empty equipment cell should count, too";
}

TEST_F(Player, UpdatesQuickSlots)
{
    player.AddQuickSlot(3, SLOT_TYPE_SKILL, 5);
    player.AddQuickSlot(35, SLOT_TYPE_EMOTION, 6);
    player.AddQuickSlot(QuickSlotCount, SLOT_TYPE_SKILL, 5); // there is no such slot
    player.MoveQuickSlot(3, 4);
    player.MoveQuickSlot(4, QuickSlotCount);
    player.DeleteQuickSlot(35);
    EXPECT_EQ(TakeEvents(), "quick:3 quick:35 quick:3 quick:4 quick:35");
    EXPECT_EQ(player.GetGlobalQuickSlotData(4), (QuickSlot{SLOT_TYPE_SKILL, 5}));
    for (const int32_t empty : {3, 35, 36, -1})
        EXPECT_EQ(player.GetGlobalQuickSlotData(empty), QuickSlot{}) << empty;

    player.RefLocalQuickSlot(5) = {SLOT_TYPE_EMOTION, 6};
    EXPECT_EQ(player.GetGlobalQuickSlotData(5), (QuickSlot{SLOT_TYPE_EMOTION, 6}));
    for (const int32_t outOfRange : {QuickSlotCount, -1})
    {
        player.RefGlobalQuickSlot(outOfRange) = {SLOT_TYPE_EMOTION, 6};
        EXPECT_EQ(player.RefGlobalQuickSlot(outOfRange), QuickSlot{}) << outOfRange;
    }
}

TEST_F(Player, LearnsSkills)
{
    constexpr int32_t Skill = 5, SkillWithoutSlot = 6;
    player.SetSkill(Skill, Skill);
    player.AddQuickSlot(2, SLOT_TYPE_SKILL, Skill);
    player.AddQuickSlot(UsableQuickSlotCount, SLOT_TYPE_SKILL, Skill); // isn't redrawn
    TakeEvents();
    player.SetSkillLevel(Skill, SKILL_NORMAL, 7);
    EXPECT_EQ(TakeEvents(), "skill:5 quick:2");

    struct Row
    {
        uint8_t grade, totalLevel; // as from the server
        int32_t shownGrade, shownLevel;
        float power, nextPower;
    };
    for (const Row& row : {Row{SKILL_NORMAL, 7, 0, 7, 0.16f, 0.18f}, Row{SKILL_MASTER, 20, 1, 1, 0.50f, 0.52f},
                           Row{SKILL_PERFECT_MASTER, 40, 3, 1, 1.25f, 1.25f},
                           // Wrong data: a level too low for its grade wraps around (10 - 19 = 247), an unknown grade
                           // leaves the last grade and level, and level 41 doesn't exist.
                           Row{SKILL_MASTER, 10, 1, 247, 0.22f, 0.24f}, Row{5, 12, 1, 247, 0.26f, 0.28f},
                           Row{SKILL_PERFECT_MASTER, 41, 3, 2, 0, 0}})
    {
        player.SetSkillLevel(Skill, row.grade, row.totalLevel);
        const std::string input = fmt::format("grade {} level {}", row.grade, row.totalLevel);
        const SkillInstance& skill = player.GetSkill(Skill);
        EXPECT_EQ(skill.Grade, row.shownGrade) << input;
        EXPECT_EQ(skill.Level, row.shownLevel) << input;
        EXPECT_FLOAT_EQ(skill.CurEfficientPercentage, row.power) << input;
        EXPECT_FLOAT_EQ(skill.NextEfficientPercentage, row.nextPower) << input;
    }
    TakeEvents();
    player.SetSkillLevel(SkillWithoutSlot, SKILL_MASTER, 20);
    EXPECT_EQ(TakeEvents(), "") << "a skill without a slot should change nothing";
    EXPECT_EQ(GamePlayer::GetSkillPower(41), 125) << "the highest level, 40, should show its own power as the next one";
    EXPECT_EQ(GamePlayer::GetSkillPower(42), 0);
    EXPECT_EQ(GamePlayer::GetSkillPowerByLevel(41), 0);
}

TEST_F(Player, WaitsForSkillsToCoolDown)
{
    const GameTables tables{
        {{"SkillData", "Id,FormulaCooltime,Attribute\n5,10,\n11,1,SKILL_ATTRIBUTE_TOGGLE\n19,1,\n"}}};
    SteppedClock clock;
    ElapsedTimer::Init();
    clock.Step(100);
    player.SetSkill(5, 5);
    // The cooldown is 10 seconds at speed 100, see TimeAtSpeed().
    for (const auto& [castingSpeed, seconds] : {std::pair(90, "11"), {125, "8"}, {0, "20"}, {100, "10"}, {101, "9.9"}})
    {
        player.SetStatus(POINT_CASTING_SPEED, castingSpeed);
        player.RunCoolTime(5);
        EXPECT_EQ(TakeEvents(), std::string("use:5:") + seconds);
    }
    clock.Step(9.8);
    EXPECT_TRUE(player.IsSkillCoolTime(5));
    clock.Step(0.2);
    EXPECT_FALSE(player.IsSkillCoolTime(5) || player.IsSkillCoolTime(255));
    log.Take();
    player.RunCoolTime(6);
    EXPECT_THAT(log.Take(), ElementsAre(HasSubstr("GamePlayer..SendUseSkill(skillSlotIndex=6) - NOT CHECK")));

    {
        const GameTables tablesWithSkill0{{{"SkillData", "Id,FormulaCooltime\n0,10\n"}}}; // empty slots have skill 0
        log.Take();
        player.RunCoolTime(300);
        EXPECT_THAT(log.Take(), ElementsAre(HasSubstr("GamePlayer..SendUseSkill(skillSlotIndex=300) - NOT CHECK")));
    }
}

TEST_F(Player, AffectsSwitchToggleSkills)
{
    const GameTables tables{{{"SkillData", "Id,Attribute\n11,SKILL_ATTRIBUTE_TOGGLE\n19,\n"}}};
    player.SetSkill(11, 11); // gives AFFECT_KWAESOK and AFFECT_JEUNGRYEOK, see AffectsOfSkills
    player.SetSkill(19, 19); // gives AFFECT_CHEONGEUN, but is no toggle skill
    player.SetAffect(AFFECT_JEUNGRYEOK);
    EXPECT_TRUE(player.GetSkill(11).IsActive);
    player.SetAffect(AFFECT_CHEONGEUN);
    player.ResetAffect(AFFECT_KWAESOK);
    EXPECT_EQ(TakeEvents(), "on:11 off:11");
    player.SetAffect(AFFECT_JEUNGRYEOK);
    player.ClearAffects();
    EXPECT_EQ(TakeEvents(), "on:11 off:11") << "clearing all affects should switch the skill off";

    world.Add(hero);
    player.SetMainCharacterIndex(HeroVid);
    player.SetSkill(SkillIndex_Combo, SkillIndex_Combo);
    player.SetComboSkillFlag(true);
    player.SetSkillLevel(SkillIndex_Combo, 0, 3); // the highest combo type is still 2
    player.SetComboSkillFlag(true);
    player.SetComboSkillFlag(false);
    EXPECT_EQ(TakeEvents(),
              "Hero.SetEventHandler(none) skill:122 Hero.SetComboType(2) on:122 Hero.SetComboType(0) off:122");
}

TEST_F(Player, TracksPartyMembers)
{
    constexpr uint32_t AnnPid = 5;
    world.Add(ann);
    player.AppendPartyMember(AnnPid, "Ann");
    player.AppendPartyMember(AnnPid, "Bob"); // the ID is taken
    player.LinkPartyMember(AnnPid, AnnVid);
    player.UpdatePartyMemberInfo(AnnPid, PARTY_ROLE_LEADER, 90);
    player.UpdatePartyMemberAffect(AnnPid, 6, -3);
    const PartyMemberInfo& member = *player.GetPartyMember(AnnPid);
    EXPECT_EQ(member.Name, "Ann");
    EXPECT_EQ(member.State, PARTY_ROLE_LEADER);
    EXPECT_EQ(member.HPPercentage, 90);
    EXPECT_EQ(member.Affects[6], -3);
    EXPECT_EQ(player.PartyMemberVIDToPID(AnnVid), AnnPid);
    EXPECT_TRUE(player.IsPartyMemberByName("Ann"));
    EXPECT_FALSE(player.IsPartyMemberByName("An"));
    EXPECT_FALSE(player.IsSamePartyMember(HeroVid, AnnVid));
    player.UnlinkPartyMember(AnnPid);
    EXPECT_EQ(player.PartyMemberPIDToVID(AnnPid), 0u);
    player.LinkPartyMember(AnnPid, AnnVid);
    player.RemovePartyMember(AnnPid);
    player.ExitParty();
    EXPECT_EQ(TakeEvents(), "Ann.RefreshTextTail() Ann.RefreshTextTail() Ann.RefreshTextTail() RefreshAllPCTextTail()")
        << "names should change their colour with the party";

    log.Take();
    player.LinkPartyMember(AnnPid, AnnVid);
    player.UpdatePartyMemberAffect(AnnPid, 6, 1);
    player.UpdatePartyMemberAffect(AnnPid, 7, 1);
    EXPECT_THAT(log.Take(), ElementsAre(HasSubstr("LinkPartyMember(PID=5, VID=8) - Failed to find party member"),
                                        HasSubstr("Failed to find character"), HasSubstr("Strange affect slot index")));
}

TEST_F(Player, RemembersDuelsAndRevenge)
{
    const auto relation = [this] {
        std::string names;
        if (player.IsChallengeEntity(AnnVid)) names += "challenge ";
        if (player.IsRevengeEntity(AnnVid)) names += "revenge ";
        if (player.IsCantFightEntity(AnnVid)) names += "can't fight";
        return names;
    };
    player.RememberRevengeEntity(AnnVid);
    player.RememberChallengeEntity(AnnVid);
    player.RememberCantFightEntity(AnnVid);
    EXPECT_EQ(relation(), "challenge can't fight");
    player.RememberRevengeEntity(AnnVid);
    EXPECT_EQ(relation(), "revenge can't fight");
    player.ForgetEntity(AnnVid);
    EXPECT_EQ(relation(), "");
}

TEST_F(Player, ReadsRelationsFromMainCharacter)
{
    constexpr uint32_t GuildId = 12;
    GameGuild guild;
    GameGuild::Create(guild);
    guild.RegisterGuildName(GuildId, "Ravens");
    EXPECT_FALSE(player.IsPVPEntity(AnnVid));
    EXPECT_EQ(player.GetCharacterDistance(AnnVid), -1);
    EXPECT_EQ(player.GetPkMode(), PK_MODE_PEACE);
    EXPECT_EQ(player.GetAlignmentData().first, TITLE_NONE);
    EXPECT_EQ(player.GetGuildId(), UINT32_MAX);
    EXPECT_EQ(player.GetGuildName(), "");

    hero.AnswerIsPVPEntity = true;
    hero.AnswerGetDistance = 2.5;
    hero.AnswerGetPKMode = PK_MODE_FREE;
    hero.AnswerGetAlignmentGrade = 2;
    hero.AnswerGetGuildID = GuildId;
    world.Add(hero);
    world.Add(ann);
    player.SetMainCharacterIndex(HeroVid);
    EXPECT_TRUE(player.IsPVPEntity(AnnVid));
    EXPECT_EQ(player.GetCharacterDistance(AnnVid), 2.5);
    EXPECT_EQ(player.GetPkMode(), PK_MODE_FREE);
    EXPECT_EQ(player.GetAlignmentData().first, 2);
    EXPECT_EQ(player.GetGuildId(), GuildId);
    EXPECT_EQ(player.GetGuildName(), "Ravens");
    player.NotifyDeletingCharacterInstance(HeroVid);
    EXPECT_EQ(player.GetMainCharacterIndex(), 0u);
}

TEST_F(Player, EachCharacterHasItsOwnSettings)
{
    constexpr int32_t Water = 50802;
    const TemporaryFolder folder;
    {
        PreferenceStore preferences(folder / "preferences");
        Preferences::Use(preferences);
        GamePet::SaveSetting(false); // no character yet: saves nothing
        player.SetName(" Ann ");
        GamePet::LoadSetting();
        EXPECT_TRUE(GamePet::Setting.IsEnable && GamePet::Setting.IsOther);
        GamePet::SaveSetting({.AccessType = 5, .IsGold = false}); // 5 is invalid and becomes 0
        GameAutoPotion::SaveSetting(
            {.IsAutoPotionHP = true, .AutoPotionItemWaterDict = {{Water, true}}, .AutoPotionWaterHPPercent = 30});
        player.SetName("Bob");
        GamePet::SaveSetting(false);
        Preferences::Set("AutoPotionSetting_Bob_AutoPotionHP", 2); // only 1 is true
        preferences.WriteChanges();
    }
    PreferenceStore preferences(folder / "preferences"); // after a restart
    Preferences::Use(preferences);
    const auto load = [this](const char* name) {
        player.SetName(name);
        GamePet::LoadSetting();
        GameAutoPotion::LoadSetting();
    };
    const GamePetSetting& pet = GamePet::Setting;
    GameAutoPotionSetting& potions = GameAutoPotion::Setting;
    for (const char* name : {"Ann", " "}) // an empty name keeps the settings
    {
        load(name);
        EXPECT_TRUE(pet.IsEnable && !pet.IsGold && pet.IsFish) << name;
        EXPECT_EQ(pet.AccessType, 0) << name;
        EXPECT_TRUE(potions.IsAutoPotionHP && potions.AutoPotionItemWaterDict[Water]) << name;
        EXPECT_EQ(potions.AutoPotionHPPercent, 50) << name; // the default
        EXPECT_EQ(potions.AutoPotionWaterHPPercent, 30) << name;
        EXPECT_EQ(potions.AutoPotionWaterMPTimePercent, 5) << name; // the default
    }
    load("Bob");
    EXPECT_TRUE(!pet.IsEnable && pet.IsGold && pet.IsFish);
    EXPECT_FALSE(potions.IsAutoPotionHP || potions.AutoPotionItemWaterDict[Water]);
    EXPECT_EQ(potions.AutoPotionWaterHPPercent, 50);
    Preferences::UseMemory();
    GamePet::ResetSetting();
}
