#include "ControlTest.h"
#include "actors/Actor.h"
#include "drawing/Camera.h"
#include "entities/Emotion.h"
#include "model/GameEventToInGame.h"
#include "model/GameItem.h"
#include "model/GamePet.h"
#include "model/GamePlayerEventHandler.h"
#include "model/GameSkill.h"
#include "ui/Input.h"
#include "ui/controls/ActionButtons.h"
#include <numbers>

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
struct Control : ControlTest
{
    std::string AfterUpdate()
    {
        player.Update();
        return TakeEvents();
    }
};
}

TEST_F(Control, TapSelectsAndDoubleTapAttacks)
{
    world.PickedVID = 8;
    player.SetTouchState(TS_CLICK, false);
    EXPECT_EQ(AfterUpdate(), "") << "a single tap must not attack";
    player.SetTouchState(TS_DOUBLE_CLICK, false);
    EXPECT_EQ(TakeEvents(), "Wolf.OnTargeted() Hero.SetFlyTargetInstance(8)");
    EXPECT_EQ(AfterUpdate(), "Hero.MoveToDestEntityDirection(8)");
    hero.AnswerIsClickableDistanceDestEntity = true;
    EXPECT_EQ(AfterUpdate(), "Hero.AttackToDestEntityDirection(8,none)");
    EXPECT_EQ(Sent(), "TARGET{_vid: 8}");
    EXPECT_EQ(AfterUpdate(), "Hero.AttackToDestEntityDirection(8,none)");
    wolf.AnswerIsDead = true;
    AfterUpdate();
    EXPECT_EQ(AfterUpdate(), "");
    EXPECT_EQ(player.GetReservedMode(), TM_NONE);
}

TEST_F(Control, GivesUpUnreachableTarget)
{
    world.PickedVID = 8;
    wolf.AnswerGetPixelPosition = {0, 0, -30};
    player.SetTouchState(TS_DOUBLE_CLICK, false);
    const auto run = [this](double seconds, float speed) {
        constexpr float Step = 0.1f;
        for (const double end = Clock::Time() + seconds; Clock::Time() < end;)
        {
            Clock::SetTime(Clock::Time() + Step);
            hero.AnswerGetPixelPosition.z -= speed * Step;
            player.Update();
        }
        return TakeEvents();
    };
    run(20, 1);
    run(11, 0); // a house is in the way
    EXPECT_EQ(player.GetReservedMode(), TM_ACTOR);
    EXPECT_THAT(run(3, 0), testing::HasSubstr("CANNOT_SKILL_APPROACH"));
    EXPECT_EQ(player.GetReservedMode(), TM_NONE);
}

TEST_F(Control, PicksUpPermittedItemsWithinReach)
{
    GameTables tables{{{"ItemData", "Id,Type,AntiFlags\n11,ITEM_TYPE_WEAPON,0\n12,ITEM_TYPE_WEAPON,ANTI_DROP\n"}}};
    tables.Use();
    GameItem ground;
    GameItem::Create(ground);
    for (const uint32_t vid : {1, 2, 3, 4, 5})
        ground.CreateItem(vid, vid == 5 ? 12 : 11, {0, 0, 0});
    player.AppendPartyMember(70, "Ann");
    ground.SetOwnership(2, 0, " ");
    ground.SetOwnership(3, 9, "Bob");
    ground.SetOwnership(4, 8, "Ann");
    ground.SetOwnership(5, 8, "Ann");
    RecordOn(screens.EventErrorMessage, "error");
    for (const uint32_t vid : {2, 3, 4, 5})
        player.SendClickItemPacket(vid);
    EXPECT_EQ(TakeEvents(), "error:OnCannotPickItem error:OnCannotPickItem");
    EXPECT_EQ(Sent(), "ITEM_PICKUP{_vid: 2} ITEM_PICKUP{_vid: 4}");

    player.OnDoubleClickItem(hero, 1); // out of reach
    hero.AnswerIsMoving = true;
    hero.AnswerGetDistanceFromDestPixelPosition = 0.5f;
    EXPECT_EQ(AfterUpdate(), "Hero.MoveToDestPixelPositionDirection(0,0.1,0)");
    hero.AnswerIsMoving = false;
    hero.AnswerIsClickableDistanceDestPixelPosition = true;
    EXPECT_EQ(AfterUpdate(), "Hero.Stop()") << "an item that the player has run past should be picked up";
    EXPECT_EQ(Sent(), "ITEM_PICKUP{_vid: 1}");
    EXPECT_EQ(player.GetReservedMode(), TM_NONE);
}

TEST_F(Control, PickUpButtonReportsLootOfOthers)
{
    GameTables tables{{{"ItemData", "Id,Type,AntiFlags\n11,ITEM_TYPE_WEAPON,0\n"}}};
    tables.Use();
    GameItem ground;
    GameItem::Create(ground);
    RecordOn(screens.EventErrorMessage, "error");
    player.AppendPartyMember(70, "Ann");
    const auto ask = [this] {
        ButtonPickCloseItem().Act();
        return TakeEvents() + Sent();
    };
    EXPECT_EQ(ask(), "");
    ground.CreateItem(3, 11, {0, 0, 0});
    ground.SetOwnership(3, 9, "Bob");
    EXPECT_EQ(ask(), "error:OnCannotPickItem");
    ground.SetOwnership(3, 8, "Ann");
    EXPECT_EQ(ask(), "ITEM_PICKUP{_vid: 3}");
}

TEST_F(Control, AutoTargetReportsMissingEnemy)
{
    ButtonAutoTarget().Act();
    EXPECT_THAT(TakeEvents(), testing::HasSubstr("TARGET_NOBODY"));
}

TEST_F(Control, PetStopsPickingWhenBagIsFull)
{
    constexpr uint32_t Sword = 11, Key = 12;
    GameTables tables{{{"ItemData", "Id,Type,Size\n11,ITEM_TYPE_WEAPON,2\n12,ITEM_TYPE_NONE,1\n"}}};
    tables.Use();
    GameItem ground;
    GameItem::Create(ground);
    ground.CreateItem(5, Sword, {0, 0, 0});
    ground.CreateItem(6, Key, {2, 0, 0});
    FakeEntity fox{9, "Fox"};
    world.Add(fox);
    player.AddPet({9, 34001, "Fox", EPetOption::Picking});
    GamePet::ResetSetting();
    const auto afterSecond = [this] {
        for (int i = 0; i < 11; ++i)
        {
            clock.Step(0.1);
            Frames(1);
        }
        return AfterUpdate();
    };
    afterSecond();
    EXPECT_THAT(Sent(), testing::HasSubstr("Arg1: 5"));
    for (int32_t cell = 0; cell < ItemSlot_Count; ++cell)
        if (cell / 6 % 2 == 0) player.SetItemData(ItemPos(cell), {Sword, 1, 0, 0, {}, {}});
    player.SetItemData(ItemPos(40), {});
    player.SetItemData(ItemPos(46), {Key, 1, 0, 0, {}, {}});
    afterSecond();
    EXPECT_THAT(Sent(), testing::HasSubstr("Arg1: 6")) << "there is no room for a sword";
    player.SetItemData(ItemPos(40), {Key, 1, 0, 0, {}, {}});
    EXPECT_THAT(afterSecond(), testing::StartsWith("CANNOT_PICK_ITEM_INVENTORY_FULL"));
    EXPECT_EQ(afterSecond() + Sent(), "") << "the message should come only once";
    GamePet::ResetSetting();
}

TEST_F(Control, ForcedTargetStaysForTwoSeconds)
{
    FakeEntity ann{9, "Ann"};
    world.Add(ann);
    player.SetTarget(8, true);
    clock.Step(1.9);
    player.SetTarget(9, false);
    EXPECT_EQ(player.GetTargetVID(), 8u);
    clock.Step(0.2);
    player.SetTarget(9, false);
    clock.Step(0.9);
    player.SetTarget(8, false);
    EXPECT_EQ(player.GetTargetVID(), 9u);
    player.SetTarget(8, true);
    player.SetTarget(7, true);
    player.SetTarget(7, true);
    EXPECT_EQ(player.GetTargetVID(), 0u) << "selecting the own character again should clear the target";
    EXPECT_EQ(Sent(), "TARGET{_vid: 8} TARGET{_vid: 9} TARGET{_vid: 8} TARGET{_vid: 7} TARGET{_vid: 0}");
}

TEST_F(Control, TargetsReservedCharacterExceptDuringDash)
{
    const auto chosen = [&](uint32_t vid) {
        player.ReserveClickActor(vid);
        player.ReserveProcess_DoubleClickActor();
        return fmt::format("{} {}", player.GetTargetVID(), player.GetReservedVID());
    };
    hero.AnswerIsAffect = true;
    EXPECT_EQ(chosen(8), "0 8");
    hero.AnswerIsAffect = false;
    EXPECT_EQ(chosen(8), "8 8");
    EXPECT_EQ(chosen(9), "8 0") << "there is no character 9";
    wolf.AnswerIsDead = true;
    EXPECT_EQ(chosen(8), "8 0");
}

TEST_F(Control, ResetsStateForEachLandAndLogin)
{
    GameSkill skills;
    GameSkill::Create(skills);
    RecordOn(model.EventGuildAreaEnter, "land");
    guild.AddLand({.X = -10, .Y = -10, .Width = 20, .Height = 20, .GuildId = 12});
    player.SetTarget(8, true);
    player.SetAutoAttackTargetActorID(8);
    player.StartStaminaConsume(10, 100);
    clock.Step(1.1);
    EXPECT_THAT(AfterUpdate(), testing::HasSubstr("land:12"));

    player.Clear();
    const int32_t stamina = player.GetStatus(POINT_STAMINA);
    clock.Step(1.1);
    AfterUpdate();
    EXPECT_EQ(player.GetStatus(POINT_STAMINA), stamina) << "stamina must not fall in the new land";
    player.ClearPlayerStatus();
    clock.Step(1.1);
    EXPECT_EQ(AfterUpdate(), "land:12") << "the fight must not go on";
    EXPECT_EQ(player.GetStatus(POINT_STAMINA), 0);
    player.SetTarget(8, true);
    EXPECT_EQ(Sent(), "TARGET{_vid: 8} TARGET{_vid: 8}") << "the new server must be told the target again";
}

TEST_F(Control, SendsOneClickPerSecond)
{
    FakeEntity smith{9, "Smith"}, shop{10, "Hero@Swords"}, other{11, "Ann@Herbs"}, ann{12, "Ann"};
    ann.AnswerIsPC = smith.AnswerIsNPC = shop.AnswerIsShop = other.AnswerIsShop =
        hero.AnswerIsClickableDistanceDestEntity = true;
    hero.AnswerIsAttackable = false;
    world.Add(smith);
    world.Add(ann);
    world.Shops = {{10, shop}, {11, other}};
    const auto click = [&](uint32_t vid, uint32_t shopVid) {
        world.PickedVID = vid;
        world.PickedShopVID = shopVid;
        player.SetTouchState(TS_DOUBLE_CLICK, true);
    };
    click(9, 0);
    click(9, 0);
    for (const uint32_t vid : {10u, 11u})
    {
        clock.Step(1);
        click(0, vid);
    }
    clock.Step(1);
    // Ann's shop, from beside her.
    for (int visit = 0; visit < 2; ++visit)
    {
        click(12, 0);
        AfterUpdate();
        clock.Step(1);
    }
    player.SetNextInteractionTime(3);
    click(9, 0);
    EXPECT_EQ(Sent(), "TARGET{_vid: 9} ON_CLICK{_vid: 9} NEW_OFFLINESHOP{_subHeader: SUBHEADER_CG_SHOP_OPEN_OWNER} "
                      "NEW_OFFLINESHOP{_subHeader: SUBHEADER_CG_CLICK_ENTITY, OwnerId: 11} TARGET{_vid: 12} "
                      "ON_CLICK{_vid: 12} ON_CLICK{_vid: 12} TARGET{_vid: 9}");
}

TEST_F(Control, TellsWhyPlayerDoesNotAttack)
{
    hero.AnswerIsClickableDistanceDestEntity = true;
    world.PickedVID = 8;
    const auto attacks = [this] {
        player.ReserveClickActor(8);
        return AfterUpdate();
    };
    player.SetTouchState(TS_DOUBLE_CLICK, false);
    TakeEvents();
    wolf.AnswerIsInSafe = true;
    player.SetAutoAttackTargetActorID(8);
    EXPECT_EQ(attacks(), "CANNOT_ATTACK_DEST_IN_SAFE Hero.Stop()");
    EXPECT_EQ(AfterUpdate(), "") << "the player should be told once, and stay";
    hero.AnswerIsInSafe = true;
    EXPECT_EQ(attacks(), "CANNOT_ATTACK_SELF_IN_SAFE Hero.Stop()");
    wolf.AnswerIsInSafe = hero.AnswerIsInSafe = false;
    hero.AnswerIsHoldingFishingRod = true;
    EXPECT_EQ(attacks(), "Hero.ChatMessage(HUNT_WITH_PICKAXE) Hero.Stop()");
    hero.AnswerIsHoldingFishingRod = false;
    hero.AnswerIsBowMode = true;
    EXPECT_EQ(attacks(), "Hero.ChatMessage(CANNOT_SHOOT_EMPTY_ARROW) CANNOT_SHOOT_EMPTY_ARROW Hero.Stop()");
    player.ClearTarget();
    world.PickedVID = 0;
    TakeEvents();
    player.Attack();
    EXPECT_EQ(TakeEvents(), "CANNOT_SKILL_NEED_TARGET");
    hero.AnswerIsBowMode = false;
    hero.AnswerIsInSafe = true;
    player.SetAttackKeyState(true);
    EXPECT_EQ(AfterUpdate(), "CANNOT_ATTACK_SELF_IN_SAFE Hero.Attack(0)") << "the attack should hit nothing";
    hero.AnswerIsMountingHorse = true; // without the skill to fight on horseback
    EXPECT_EQ(AfterUpdate(), "CANNOT_ATTACK_ON_HORSE");
    hero.AnswerIsUsingSkill = true;
    EXPECT_EQ(AfterUpdate(), "");
}

TEST_F(Control, RiderIsToldThatEmotionsAreImpossible)
{
    const QuickSlot clap{SLOT_TYPE_EMOTION, EMOTION_CLAP};
    player.HandleQuickSlot(clap);
    EXPECT_THAT(Sent(), testing::HasSubstr("/clap"));
    TakeEvents();
    hero.AnswerIsMountingHorse = true;
    player.HandleQuickSlot(clap);
    EXPECT_EQ(Sent() + TakeEvents(), "Hero.ChatMessage(HUNT_ON_HORSEBACK)");
}

TEST_F(Control, KeysAndStickSetDirections)
{
    Canvas::SetScreen({1920, 1080});
    const auto angle = [](bool left, bool right, bool up, bool down) {
        return GamePlayer::GetMultiKeyDirRotation(left, right, up, down);
    };
    EXPECT_NEAR(angle(false, true, true, false), 60.6, 0.1);
    EXPECT_EQ(fmt::format("{} {} {} {}", angle(0, 0, 1, 1), angle(0, 1, 0, 0), angle(0, 0, 0, 1), angle(1, 1, 0, 0)),
              "0 90 180 270");
    std::string onMap;
    for (const auto upDown : {KEYBOARD_UD_NONE, KEYBOARD_UD_UP, KEYBOARD_UD_DOWN})
        for (const auto leftRight : {KEYBOARD_LR_NONE, KEYBOARD_LR_LEFT, KEYBOARD_LR_RIGHT})
            onMap += fmt::format("{} ", GamePlayer::GetDegreeFromDirection(upDown, leftRight));
    EXPECT_EQ(onMap, "0 90 -90 0 45 -45 180 135 -135 ");

    const Ref<Object> camera = Object::Create("Camera");
    camera->Add<Camera>();
    camera->SetPosition({0, 5, -10}); // it looks along +z
    player.SetSingleDIKKeyState(Key::W, true);
    EXPECT_EQ(TakeEvents(), "Hero.MoveToDirection(180)") << "away from the camera";
    player.SetSingleDIKKeyState(Key::W, false);
    player.JoystickAngle = std::numbers::pi_v<float> / 2; // up
    player.SetJoystickDragging(true);
    EXPECT_EQ(TakeEvents(), "Hero.Stop() Hero.MoveToCameraDirection(0,camera)");
    GamePlayerEventHandler().OnChangeShape(); // changes armour while running
    player.Update();
    EXPECT_EQ(TakeEvents(), "Hero.MoveToCameraDirection(0,camera)");
    player.JoystickAngle = 0;
    player.SetJoystickDragging(true);
    EXPECT_EQ(TakeEvents(), "") << "no direction";
    player.JoystickAngle = std::numbers::pi_v<float> / 2;
    player.JoystickDown = true;
    player.SetAttackKeyState(true);
    player.Attack();
    EXPECT_EQ(TakeEvents(), "Hero.Attack(180)") << "should attack where the stick points";
    player.JoystickDown = false;
    hero.AnswerGetClosestEntity = Ref<IGameEntity>(wolf);
    hero.AnswerIsClickableDistanceDestEntity = true;
    player.Attack();
    EXPECT_EQ(TakeEvents(), "Hero.AttackToDestEntityDirection(8,none)") << "should attack the enemy behind the player";
    hero.AnswerIsClickableDistanceDestEntity = false;
    player.Attack();
    EXPECT_EQ(TakeEvents(), "");
    EXPECT_EQ(player.GetReservedVID(), 8u) << "an enemy out of reach should be reserved";
    Destroy(camera);
}

TEST_F(Control, ReportsPositionWhileStuck)
{
    GamePlayerEventHandler handler;
    GamePlayerEventHandler::Create(handler);
    for (int frame = 0; frame < 100; ++frame)
    {
        Clock::SetTime(100 + frame * 0.02);
        hero.AnswerGetPixelPosition = {frame % 2 ? -5.1f : -5, 0, 2};
        handler.OnMoving({{-15, 0, 2}, 0});
    }
    EXPECT_EQ(Sent(), "CHARACTER_MOVE{Func: 1, Arg: 0, Rotation: 36, X: 15, Y: 2, Time: 0, CastId: 0} "
                      "CHARACTER_MOVE{Func: 0, Arg: 0, Rotation: 36, X: 5, Y: 2, Time: 0, CastId: 0}");
}

TEST_F(Control, ReportsActorMovement)
{
    GamePlayerEventHandler handler;
    GamePlayerEventHandler::Create(handler);
    const auto at = [this](double time, float x) {
        Clock::SetTime(time);
        hero.AnswerGetPixelPosition = {-x, 0, 2};
        return IActorEvent::State{{-x, 0, 2}, 0};
    };
    handler.OnMoving(at(100, 1));
    handler.OnMoving(at(100.2, 2)); // too early
    handler.OnMove(at(100.4, 3));
    handler.OnMoving(at(100.6, 4));
    handler.OnWaiting(at(100.6, 4));
    handler.OnWaiting(at(101, 5));
    handler.OnWaiting(at(102, 5.9f)); // not far enough
    handler.OnMoving(at(102, 16));
    handler.OnWaiting(at(102.3, 5)); // the same place as before, but others see a run
    handler.OnStop(at(103, 6));
    handler.OnUseSkill(at(102, 7), 5, 2);
    std::string expected;
    for (const auto& [func, x] : {std::pair(1, 1), {1, 3}, {0, 5}, {1, 16}, {0, 5}, {0, 6}, {133, 7}})
        expected += fmt::format("{}CHARACTER_MOVE{{Func: {}, Arg: {}, Rotation: 36, X: {}, Y: 2, Time: 0, CastId: 0}}",
                                expected.empty() ? "" : " ", func, func == 133 ? 2 : 0, x);
    EXPECT_EQ(Sent(), expected);
}

namespace
{
struct SkillUse : Control
{
    SkillUse()
    {
        tables.Use();
        GameSkill::Create(skills.emplace());
        for (int32_t skill = 1; skill < 20; ++skill)
        {
            player.SetSkill(skill, skill);
            player.SetSkillLevel(skill, 0, 1);
        }
        player.SetStatus(POINT_SP, 100);
        player.SetStatus(POINT_HP, 100);
        clock.Step(1000);
        TakeEvents();
    }
    std::string Uses(uint32_t slot)
    {
        const bool used = player.UseSkill(slot);
        return TakeEvents() + (used ? " used" : "");
    }

    GameTables tables{
        {{"ItemData", "Id,Type,SubType\n27801,,\n8000,ITEM_TYPE_WEAPON,WEAPON_ARROW\n"},
         {"SkillData",
          "Id,Type,IsNoMotion,FormulaCooltime,FormulaTargetCount,FormulaNeedSP,Attribute,NeedWeapon,TargetRange,"
          "MotionIndex\n"
          "1,SKILL_TYPE_ACTIVE,0,10,,10,SKILL_ATTRIBUTE_ATTACK_SKILL|SKILL_ATTRIBUTE_NEED_TARGET,,300,4\n"
          "2,SKILL_TYPE_ACTIVE,0,10,,10,SKILL_ATTRIBUTE_CHARGE_ATTACK|SKILL_ATTRIBUTE_NEED_TARGET,,0,5\n"
          "3,SKILL_TYPE_ACTIVE,0,10,,10,SKILL_ATTRIBUTE_TOGGLE|SKILL_ATTRIBUTE_STANDING_SKILL,,0,5\n"
          "4,SKILL_TYPE_ACTIVE,0,10,,10,,,0,5\n"
          "5,SKILL_TYPE_ACTIVE,0,10,,10,,,0,5\n"
          "15,SKILL_TYPE_HORSE,0,10,,10,SKILL_ATTRIBUTE_HORSE_SKILL,,0,5\n"
          "16,SKILL_TYPE_ACTIVE,0,10,,10,SKILL_ATTRIBUTE_NEED_EMPTY_BOTTLE,,0,5\n"
          "17,SKILL_TYPE_ACTIVE,0,10,,10,SKILL_ATTRIBUTE_NEED_POISON_BOTTLE,,0,5\n"
          "7,SKILL_TYPE_ACTIVE,0,10,,10,SKILL_ATTRIBUTE_WEAPON_LIMITATION,SKILL_NEED_WEAPON_SWORD,0,5\n"
          "8,SKILL_TYPE_ACTIVE,0,10,,10,SKILL_ATTRIBUTE_WEAPON_LIMITATION,SKILL_NEED_WEAPON_BOW,0,5\n"
          "9,SKILL_TYPE_ACTIVE,0,10,,101,SKILL_ATTRIBUTE_USE_HP,,0,5\n"
          "10,SKILL_TYPE_ACTIVE,0,10,,101,,,0,5\n"
          "11,SKILL_TYPE_ACTIVE,0,10,,0,,,0,5\n"
          "12,SKILL_TYPE_ACTIVE,0,10,,10,SKILL_ATTRIBUTE_NEED_TARGET|SKILL_ATTRIBUTE_NEED_CORPSE,,0,5\n"
          "13,SKILL_TYPE_ACTIVE,0,10,,10,SKILL_ATTRIBUTE_NEED_TARGET|SKILL_ATTRIBUTE_ONLY_FOR_ALLIANCE,,300,5\n"
          "14,SKILL_TYPE_ACTIVE,0,10,5,10,SKILL_ATTRIBUTE_NEED_TARGET,,900,5\n"
          "18,SKILL_TYPE_ACTIVE,0,10,5,10,SKILL_ATTRIBUTE_NEED_TARGET|SKILL_ATTRIBUTE_FAN_RANGE,,900,5\n"}}};
    std::optional<GameSkill> skills;
};
}

TEST_F(SkillUse, RunsToTargetOutOfRange)
{
    player.SetTarget(8, true);
    hero.AnswerGetDistance = 3.5;
    TakeEvents();
    EXPECT_EQ(Uses(1), "");
    EXPECT_TRUE(player.IsReservedUseSkill(1));
    hero.AnswerGetDistance = 3.41f;
    EXPECT_EQ(AfterUpdate(), "Hero.MoveToDestEntityDirection(8)");
    hero.AnswerGetDistance = 3.39f;
    EXPECT_EQ(AfterUpdate(), "Hero.SetFlyTargetInstance(8) Hero.LookAtDestEntity(8) Hero.UseSkill(1,4,0,false)");
    EXPECT_EQ(player.GetReservedMode(), TM_NONE);
    EXPECT_EQ(Sent(), "TARGET{_vid: 8} USE_SKILL{_skillIndex: 1, _targetVid: 8}");

    for (int i = 0; i < 2; ++i)
        Uses(2); // a charge: the run to the target is part of the skill
    EXPECT_EQ(Sent(), "USE_SKILL{_skillIndex: 2, _targetVid: 0}");

    // Auto-hunt may have used a reserved skill before the player arrives.
    hero.AnswerGetDistance = 3.5f;
    player.ClearReservedAction();
    player.ReserveUseSkill(8, 1, 3.5f);
    player.RunCoolTime(1);
    player.SetAutoPlay(true);
    hero.AnswerGetDistance = 3;
    EXPECT_THAT(AfterUpdate(), testing::Not(testing::HasSubstr("COOLTIME")));
    EXPECT_EQ(player.GetReservedMode(), TM_NONE);
}

// Players tap faster than motions end.
TEST_F(SkillUse, QueuesOneSkillBehindCurrentOne)
{
    hero.AnswerIsUsingSkill = true;
    for (int i = 0; i < 2; ++i)
        EXPECT_EQ(Uses(4), "");
    EXPECT_EQ(Uses(5), "Hero.ChatMessage(CANNOT_SKILL_WAIT_COOLTIME)") << "a third skill should be refused";
    EXPECT_EQ(AfterUpdate(), "");
    hero.AnswerIsUsingSkill = false;
    EXPECT_THAT(AfterUpdate(), testing::HasSubstr("Hero.UseSkill(4,"));
}

TEST_F(SkillUse, TellsWhySkillIsRefused)
{
    const auto refused = [&](uint32_t slot, bool& answer, bool value = true) {
        const bool before = std::exchange(answer, value);
        const std::string heard = Uses(slot);
        answer = before;
        return heard;
    };
    const auto chat = [](std::string_view key) { return fmt::format("Hero.ChatMessage(CANNOT_{})", key); };
    bool none = false;
    EXPECT_EQ(refused(1, hero.AnswerIsMountingHorse), chat("SKILL_NOT_HORSE_SKILL")) << "the riding skill is too low";
    EXPECT_EQ(refused(15, hero.AnswerIsMountingHorse), chat("SKILL_NOT_YET_LEARN"));
    player.SetSkill(SkillIndex_Riding, SkillIndex_Riding);
    player.SetSkillLevel(SkillIndex_Riding, 1, 20);
    TakeEvents();
    EXPECT_EQ(refused(1, hero.AnswerIsMountingHorse), chat("SKILL_NOT_HORSE_SKILL"));
    EXPECT_EQ(refused(15, none), chat("SKILL_HAVE_TO_RIDE"));
    EXPECT_EQ(refused(1, hero.AnswerIsInSafe), chat("SKILL_SELF_IN_SAFE"));
    EXPECT_EQ(refused(16, none), chat("SKILL_NEED_EMPTY_BOTTLE"));
    EXPECT_EQ(refused(17, none), chat("SKILL_NEED_POISON_BOTTLE"));
    EXPECT_EQ(refused(1, hero.AnswerIsFishingMode), chat("SKILL_REMOVE_FISHING_ROD"));
    hero.AnswerGetWeaponType = WEAPON_BOW;
    EXPECT_EQ(refused(7, none), chat("SKILL_NOT_MATCHABLE_WEAPON"));
    EXPECT_EQ(refused(8, none), chat("SHOOT_EMPTY_ARROW"));
    EXPECT_EQ(refused(9, none), "CANNOT_SKILL_NOT_ENOUGH_HP");
    EXPECT_EQ(refused(10, none), "CANNOT_SKILL_NOT_ENOUGH_SP");
    log.Take();
    EXPECT_EQ(refused(11, none), "CANNOT_SKILL_NOT_ENOUGH_SP");
    EXPECT_THAT(log.Take(), testing::ElementsAre(testing::HasSubstr("!!! Find strange game data. !!!")));
    EXPECT_EQ(refused(1, none), chat("SKILL_NEED_TARGET"));
    EXPECT_EQ(refused(12, none), chat("SKILL_ONLY_FOR_CORPSE"));

    player.SetTarget(8, true);
    TakeEvents();
    EXPECT_EQ(refused(1, wolf.AnswerIsInSafe), chat("SKILL_DEST_IN_SAFE"));
    EXPECT_EQ(refused(1, hero.AnswerIsAttackable, false), chat("SKILL_ATTACK"));
    EXPECT_EQ(refused(13, none), chat("SKILL_ONLY_FOR_ALLIANCE"));
    hero.AnswerIsAttackable = false;
    wolf.AnswerIsPC = true;
    hero.AnswerGetDistance = 4;
    EXPECT_EQ(refused(13, none), "");
    EXPECT_TRUE(player.IsReservedUseSkill(13)) << "the player should run to a friend, too";
    player.SetTarget(7, true);
    TakeEvents();
    EXPECT_EQ(refused(13, none), chat("SKILL_USE_SELF"));
    player.SetSkill(1, 1);
    player.RunCoolTime(1);
    TakeEvents();
    EXPECT_EQ(refused(1, none), chat("SKILL_WAIT_COOLTIME"));
    player.SetSkillLevel(1, 0, 0);
    TakeEvents();
    EXPECT_EQ(refused(1, none), chat("SKILL_NOT_YET_LEARN"));
    EXPECT_FALSE(player.UseSkill(255) || player.ClickSkillSlot(255));
}

TEST_F(SkillUse, SwitchesToggleOffAndAddsTargets)
{
    player.ActivateSkillSlot(3);
    EXPECT_FALSE(player.UseSkill(3));
    EXPECT_TRUE(player.ClickSkillSlot(3));
    player.SetTarget(8, true);
    EXPECT_TRUE(player.UseSkill(14));
    const std::string place = " ADD_FLY_TARGETING{_vid: 0, _x: 0, _y: 0}";
    EXPECT_EQ(Sent(),
              "USE_SKILL{_skillIndex: 3, _targetVid: 3} USE_SKILL{_skillIndex: 3, _targetVid: 0} TARGET{_vid: 8}" +
                  place + place + place + place + " USE_SKILL{_skillIndex: 14, _targetVid: 8}");
}

namespace
{
struct Standing final : FakeEntity // placed `degrees` to the right of -z, with a sphere as its body
{
    Standing(uint32_t vid, float degrees, float distance, std::string name = "Wolf") : FakeEntity(vid, std::move(name))
    {
        const float angle = glm::radians(degrees);
        AnswerGetPixelPosition = glm::vec3(std::sin(angle), 0, -std::cos(angle)) * distance;
        const Ref<GameMain::Actor> body = Object::Create("Body")->Add<GameMain::Actor>();
        body->SetVID(vid);
        body->Host()
            ->FindDeep("Defending")
            ->Get<PointInstance>()
            ->GetSpheres()
            .push_back({.Position = AnswerGetPixelPosition, .Radius = 0.5f});
        Actor = body;
        AnswerIsPC = AnswerIsAttackable = AnswerCanUseSkill = AnswerCanChangeTarget = AnswerIsTargetableInstance =
            AnswerUseSkill = true;
    }
    float GetDistance(const IGameEntity& other) const override
    {
        return glm::distance(GetPixelPosition(), other.GetPixelPosition());
    }
};
}

TEST_F(SkillUse, FanHitsEnemiesAhead)
{
    Standing self(7, 0, 0, "Hero"), first(8, 0, 5), far(9, 10, 6), near(10, -15, 3), beside(11, 25, 4),
        behind(12, 180, 2), beyond(13, 0, 10.1f), dead(14, 0, 4);
    static_cast<Actor&>(*dead.Actor).DieEnd();
    for (Standing* one : {&self, &first, &far, &near, &beside, &behind, &beyond, &dead})
        world.Add(*one);
    world.Main = self;
    player.SetTarget(8, true);
    TakeEvents();
    EXPECT_EQ(Uses(18),
              "Hero.SetFlyTargetInstance(8) Hero.LookAtDestEntity(8) Hero.AddFlyTarget(10) Hero.AddFlyTarget(9) "
              "Hero.AddFlyTargetPosition(0,0,0) Hero.AddFlyTargetPosition(0,0,0) Hero.UseSkill(18,5,0,false) used")
        << "should list the nearest enemies first, then positions for the missing ones";
}

namespace
{
struct AutoHunt : SkillUse
{
    AutoHunt()
    {
        GameEventToInGame::Create(world3d);
        Plays(0, 1);
        hero.Level = 10;
        hero.AnswerIsAffect = false;
        player.SetAutoPlay(true);
        TakeEvents();
    }
    void Plays(uint16_t race, uint8_t skillGroup)
    {
        game.SetPhase(Phase_Loading);
        Receive(PacketGCMainCharacter{7, race, "Hero", 0, 0, 0, skillGroup});
        world.Main = hero;
        game.SetPhase(Phase_Game);
        player.SetAutoPlay(true);
        Sent();
        TakeEvents();
    }
    GameEventToInGame world3d;
};
}

TEST_F(AutoHunt, AttacksNearestEnemy)
{
    FakeEntity bear{9, "Bear"}, stone{10, "Stone"};
    bear.AnswerIsEnemy = stone.AnswerIsEnemy = stone.AnswerIsStone = true;
    world.Add(bear);
    world.Add(stone);
    hero.AnswerGetDistance = 41;
    EXPECT_EQ(AfterUpdate(), "Hero.UseSkill(3,5,0,false) Hero.UseSkill(4,5,0,false)")
        << "should only use buffs while no enemy is in range";
    hero.AnswerGetDistance = 40.9f;
    EXPECT_THAT(AfterUpdate(), testing::StartsWith("Pick(8)")) << "should pick the first of equally near enemies";
    EXPECT_EQ(player.GetReservedVID(), 8u);

    hero.AnswerIsBowMode = true;
    player.SetItemData(ItemPos(Equipment_Arrow), {8000, 1});
    wolf.AnswerGetPixelPosition = {-40, 0, 0};
    bear.AnswerGetPixelPosition = {-39, 0, 39};
    EXPECT_THAT(AfterUpdate(), testing::StartsWith("Pick(9)"));

    hero.AnswerGetDistance = 3;
    world.PickedVID = 9;
    EXPECT_THAT(AfterUpdate(), testing::HasSubstr("Hero.LookAtDestEntity(9) Hero.UseSkill(5,5,0,false)"));

    Sent();
    hero.AnswerIsMountingHorse = true;
    for (int i = 0; i < 2; ++i)
        player.Update();
    EXPECT_EQ(Sent(), R"(CHAT{Type: CHAT_TYPE_TALKING, Message: "/autoplay_off"})");
}

TEST_F(AutoHunt, IgnoresPreviouslyTappedCharacter)
{
    FakeEntity smith{9, "Smith"};
    smith.AnswerIsNPC = wolf.AnswerIsEnemy = hero.AnswerIsClickableDistanceDestEntity = true;
    world.Add(smith);
    world.PickedVID = 9;
    AfterUpdate();
    player.PickCloseMine(true, 5);
    hero.AnswerGetClosestMine = wolf;
    player.PickCloseMine(true, 5);
    EXPECT_THAT(Sent(), testing::Not(testing::HasSubstr("ON_CLICK")));
}

TEST_F(AutoHunt, GoesAroundObstacles)
{
    wolf.AnswerIsEnemy = hero.AnswerIsMoving = true;
    wolf.AnswerGetPixelPosition = {0, 0, -10};
    hero.AnswerGetDistance = 10;
    const auto after = [this](double seconds) {
        Clock::SetTime(Clock::Time() + seconds);
        return AfterUpdate();
    };
    EXPECT_THAT(after(0), testing::StartsWith("Pick(8)"));
    EXPECT_THAT(after(1), testing::StartsWith("Hero.MoveToDirection(-100)"));
    EXPECT_THAT(after(0.5), testing::StartsWith("Hero.MoveToDirection(-100)"));
    EXPECT_THAT(after(0.5), testing::StartsWith("Pick(8)")) << "should try the direct way again";
    EXPECT_THAT(after(1), testing::StartsWith("Hero.MoveToDirection(100)")) << "should try the other side";
    hero.AnswerIsMoving = false;
    EXPECT_THAT(after(2), testing::StartsWith("Pick(8)"));
    EXPECT_THAT(after(2), testing::StartsWith("Pick(8)")) << "should make no detour while standing and fighting";

    FakeEntity bear{9, "Bear"};
    bear.AnswerIsEnemy = hero.AnswerIsMoving = true;
    bear.AnswerGetPixelPosition = {0, 0, 20};
    world.Add(bear);
    std::string seen;
    for (int i = 0; i < 40 && !seen.starts_with("Pick(9)"); ++i)
        seen = after(1);
    EXPECT_THAT(seen, testing::StartsWith("Pick(9)")) << "should give up the wolf behind a long wall";
}

// An attack can hit nobody in a safe zone, and nobody from inside it.
TEST_F(AutoHunt, AttacksNobodyInSafeZone)
{
    wolf.AnswerIsEnemy = hero.AnswerIsInSafe = true;
    wolf.AnswerGetPixelPosition = {0, 0, -2};
    hero.AnswerGetDistance = 2;
    EXPECT_THAT(AfterUpdate(), testing::StartsWith("Hero.MoveToDirection(0)"))
        << "should leave the safe zone towards the wolf";
    hero.AnswerIsInSafe = false;
    EXPECT_THAT(AfterUpdate(), testing::StartsWith("Pick(8)"));
    wolf.AnswerIsInSafe = true;
    player.ClearReservedAction();
    EXPECT_THAT(AfterUpdate(), testing::Not(testing::HasSubstr("Pick(8)")));
}

TEST_F(AutoHunt, StopsRunningWhenSwitchedOff)
{
    wolf.AnswerIsEnemy = hero.AnswerIsMoving = true;
    wolf.AnswerGetPixelPosition = {0, 0, -10};
    hero.AnswerGetDistance = 10;
    AfterUpdate();
    Clock::SetTime(Clock::Time() + 1);
    EXPECT_THAT(AfterUpdate(), testing::StartsWith("Hero.MoveToDirection"));
    player.SetAutoPlay(false);
    EXPECT_EQ(TakeEvents(), "Hero.Stop()");
}

TEST_F(AutoHunt, EndsWithoutArrows)
{
    hero.AnswerIsBowMode = true;
    EXPECT_THAT(AfterUpdate(), testing::StartsWith("Hero.ChatMessage(CANNOT_SHOOT_EMPTY_ARROW)"));
    EXPECT_FALSE(player.IsAutoPlay());
}

TEST_F(AutoHunt, StopsUntilAllSkillsAreLearned)
{
    const auto after = [this](uint32_t level) {
        TakeEvents();
        Sent();
        hero.Level = level;
        return AfterUpdate() + " " + Sent();
    };
    const std::string off = R"(CHAT{Type: CHAT_TYPE_TALKING, Message: "/autoplay_off"})";
    hero.AnswerGetDistance = 50;
    Plays(0, 0);
    EXPECT_EQ(after(4), " ");
    EXPECT_EQ(after(5), "Hero.ChatMessage(NEED_LEARN_SKILL_GROUP) " + off);
    Plays(1, 1);
    hero.AnswerGetWeaponType = WEAPON_BOW;
    EXPECT_EQ(after(6),
              "Hero.ChatMessage(WRONG_WEAPON_TYPE) Hero.ChatMessage(NEED_LEARN_ALL_SKILLS) " + off + " " + off)
        << "this skill group needs blades";
    hero.AnswerGetWeaponType = WEAPON_SWORD;
    Plays(0, 1);
    player.SetSkillLevel(5, 0, 0);
    EXPECT_EQ(after(6), "Hero.ChatMessage(NEED_LEARN_ALL_SKILLS) " + off);
    player.SetAutoPlay(true);
    player.SetStatus(POINT_SKILL, 1);
    EXPECT_EQ(after(6),
              R"(Hero.ChatMessage(LEARNED_SKILL) CHAT{Type: CHAT_TYPE_TALKING, Message: "/skillup 5"} )" + off);
}

TEST_F(AutoHunt, Fishes)
{
    hero.AnswerIsFishingMode = hero.AnswerCanFishing = true;
    hero.AnswerGetFishingRot = 90;
    player.SetItemData(ItemPos(4), {27801, 1});
    TakeEvents();
    Sent();
    Clock::SetTime(1000);
    for (int i = 0; i < 3; ++i)
        player.Update();
    EXPECT_EQ(Sent(), "ITEM_USE{_pos: {WindowType: INVENTORY, Cell: 4}} FISHING{_rotation: 18}")
        << "should cast once in three seconds";
    EXPECT_TRUE(player.IsAutoPlay());
    hero.AnswerIsFishing = true;
    for (int i = 0; i < 2; ++i)
        player.CancelFishing();
    EXPECT_EQ(Sent(), "FISHING{_rotation: 0}");
    hero.AnswerIsFishing = false;
    hero.AnswerGetFishingRot = {};
    Clock::SetTime(1004);
    player.Update();
    EXPECT_FALSE(player.IsAutoPlay());
}

TEST_F(Control, ReportsPositionsOfPushedVictims)
{
    GamePlayerEventHandler handler;
    GamePlayerEventHandler::Create(handler);
    const Ref<Actor> victim = Object::Create("Victim")->Add<Actor>();
    victim->SetVID(9);
    for (int i = 0; i < 20; ++i)
    {
        victim->SetBlendingPosition({-1234.7f, 0, 567.2f}, 1);
        handler.OnHit(3, *victim, i == 0);
    }
    handler.FlushVictimList();
    handler.FlushVictimList();
    std::string places;
    for (int i = 0; i < 16; ++i)
        places += (i ? " " : "") + std::string("{VID: 9, X: 123400, Y: 56700}");
    EXPECT_EQ(Sent(),
              "TARGET{_vid: 0} ATTACK{_type: 3, _vid: 9, _castid: 0} SYNC_POSITION{_positions: [" + places + "]}");
    Destroy(victim->Host());
}
