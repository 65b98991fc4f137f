#include "ControlTest.h"
#include "entities/Emotion.h"
#include "model/GameItem.h"
#include "model/GamePet.h"
#include "model/GameSkill.h"
#include "ui/controls/ActionButtons.h"

using namespace GameMain;
using namespace GameMain::Testing;
using testing::HasSubstr;

using Control = ControlTest;

TEST_F(Control, TapSelectsAndDoubleTapAttacks)
{
    world.PickedVID = WolfVid;
    player.SetTouchState(TS_CLICK, false);
    EXPECT_EQ(UpdatePlayer(), "") << "a single tap must not attack";
    player.SetTouchState(TS_DOUBLE_CLICK, false);
    EXPECT_EQ(TakeEvents(), "Wolf.OnTargeted() Hero.SetFlyTargetInstance(8)");
    EXPECT_EQ(UpdatePlayer(), "Hero.MoveToDestEntityDirection(8)");
    hero.AnswerIsClickableDistanceDestEntity = true;
    EXPECT_EQ(UpdatePlayer(), "Hero.AttackToDestEntityDirection(8,none)");
    EXPECT_EQ(TakeRequests(), "TARGET{_vid: 8}");
    EXPECT_EQ(UpdatePlayer(), "Hero.AttackToDestEntityDirection(8,none)");
    wolf.AnswerIsDead = true;
    UpdatePlayer();
    EXPECT_EQ(UpdatePlayer(), "") << "the fight should end with the wolf's death";
    EXPECT_EQ(player.GetReservedMode(), TM_NONE);
}

TEST_F(Control, GivesUpUnreachableTarget)
{
    world.PickedVID = WolfVid;
    wolf.AnswerGetPixelPosition = {0, 0, -30};
    player.SetTouchState(TS_DOUBLE_CLICK, false);
    const auto runTowardsWolf = [this](double seconds, float unitsPerSecond) {
        constexpr float Step = 0.1f; // seconds
        for (const double end = Clock::Time() + seconds; Clock::Time() < end;)
        {
            Clock::SetTime(Clock::Time() + Step);
            hero.AnswerGetPixelPosition.z -= unitsPerSecond * Step;
            player.Update();
        }
        return TakeEvents();
    };
    runTowardsWolf(20, 1);
    runTowardsWolf(11, 0); // a house is in the way; the player gives up after 12 s
    EXPECT_EQ(player.GetReservedMode(), TM_ACTOR);
    EXPECT_THAT(runTowardsWolf(3, 0), HasSubstr("CANNOT_SKILL_APPROACH"));
    EXPECT_EQ(player.GetReservedMode(), TM_NONE);
}

TEST_F(Control, PicksUpPermittedItemsWithinReach)
{
    constexpr uint32_t Sword = 11, UndroppableSword = 12;
    constexpr uint32_t Unowned = 1, BlankOwner = 2, Strangers = 3, PartyMembers = 4,
                       PartyMembersUndroppable = 5; // VIDs
    GameTables tables{{{"ItemData", "Id,Type,AntiFlags\n11,ITEM_TYPE_WEAPON,0\n12,ITEM_TYPE_WEAPON,ANTI_DROP\n"}}};
    tables.Use();
    GameItem ground;
    GameItem::Create(ground);
    for (const uint32_t vid : {Unowned, BlankOwner, Strangers, PartyMembers})
        ground.CreateItem(vid, Sword, {0, 0, 0});
    ground.CreateItem(PartyMembersUndroppable, UndroppableSword, {0, 0, 0});
    player.AppendPartyMember(70, "Ann");
    ground.SetOwnership(BlankOwner, 0, " ");
    ground.SetOwnership(Strangers, 9, "Bob");
    ground.SetOwnership(PartyMembers, 8, "Ann");
    ground.SetOwnership(PartyMembersUndroppable, 8, "Ann");
    RecordOn(screens.EventErrorMessage, "error");
    for (const uint32_t vid : {BlankOwner, Strangers, PartyMembers, PartyMembersUndroppable})
        player.SendClickItemPacket(vid);
    // Party members may take each other's items, except those that can't be dropped.
    EXPECT_EQ(TakeEvents(), "error:OnCannotPickItem error:OnCannotPickItem");
    EXPECT_EQ(TakeRequests(), "ITEM_PICKUP{_vid: 2} ITEM_PICKUP{_vid: 4}");

    player.OnDoubleClickItem(hero, Unowned); // out of reach
    hero.AnswerIsMoving = true;
    hero.AnswerGetDistanceFromDestPixelPosition = 0.5f;
    EXPECT_EQ(UpdatePlayer(), "Hero.MoveToDestPixelPositionDirection(0,0.1,0)"); // items lie 0.1 above the ground
    hero.AnswerIsMoving = false;
    hero.AnswerIsClickableDistanceDestPixelPosition = true;
    EXPECT_EQ(UpdatePlayer(), "Hero.Stop()") << "an item that the character has run past should be picked up";
    EXPECT_EQ(TakeRequests(), "ITEM_PICKUP{_vid: 1}");
    EXPECT_EQ(player.GetReservedMode(), TM_NONE);
}

TEST_F(Control, PickUpButtonReportsLootOfOthers)
{
    constexpr uint32_t Sword = 11, GroundItem = 3;
    GameTables tables{{{"ItemData", "Id,Type,AntiFlags\n11,ITEM_TYPE_WEAPON,0\n"}}};
    tables.Use();
    GameItem ground;
    GameItem::Create(ground);
    RecordOn(screens.EventErrorMessage, "error");
    player.AppendPartyMember(70, "Ann");
    const auto pressButton = [this] {
        ButtonPickCloseItem().Act();
        return TakeEvents() + TakeRequests();
    };
    EXPECT_EQ(pressButton(), "");
    ground.CreateItem(GroundItem, Sword, {0, 0, 0});
    ground.SetOwnership(GroundItem, 9, "Bob");
    EXPECT_EQ(pressButton(), "error:OnCannotPickItem");
    ground.SetOwnership(GroundItem, 8, "Ann");
    EXPECT_EQ(pressButton(), "ITEM_PICKUP{_vid: 3}");
}

TEST_F(Control, AutoTargetReportsMissingEnemy)
{
    ButtonAutoTarget().Act();
    EXPECT_THAT(TakeEvents(), HasSubstr("TARGET_NOBODY"));
}

TEST_F(Control, PetStopsPickingWhenBagIsFull)
{
    constexpr uint32_t Sword = 11, Key = 12; // two cells and one cell high
    constexpr uint32_t GroundSword = 5, GroundKey = 6, GroundMoney = 7, FoxVid = 9;
    GameTables tables{{{"ItemData", "Id,Type,Size\n1,ITEM_TYPE_ELK,1\n11,ITEM_TYPE_WEAPON,2\n12,ITEM_TYPE_NONE,1\n"}}};
    tables.Use();
    GameItem ground;
    GameItem::Create(ground);
    ground.CreateItem(GroundSword, Sword, {0, 0, 0});
    ground.CreateItem(GroundKey, Key, {2, 0, 0});
    FakeEntity fox{FoxVid, "Fox"};
    world.Add(fox);
    player.AddPet({.VID = FoxVid, .Vnum = 34001, .Name = "Fox", .Options = EPetOption::Picking});
    GamePet::ResetSetting();
    const auto updateAfterSecond = [this] { // the pet looks for items once a second
        for (int i = 0; i < 11; ++i)
        {
            clock.Step(0.1);
            Frames(1);
        }
        return UpdatePlayer();
    };
    const auto putIntoBag = [this](int32_t cell, uint32_t item) {
        player.SetItemData(ItemPos(cell), {.Vnum = item, .Count = uint8_t(item ? 1 : 0)});
    };
    updateAfterSecond();
    EXPECT_THAT(TakeRequests(), HasSubstr("Arg1: 5"));

    // Swords fill the whole bag except for the cell 40.
    constexpr int32_t FreeCell = 40, CellBelow = FreeCell + Inventory_Page_Column;
    for (int32_t cell = 0; cell < ItemSlot_Count; ++cell)
        if (cell / Inventory_Page_Column % 2 == 0) putIntoBag(cell, Sword);
    putIntoBag(FreeCell, 0);
    putIntoBag(CellBelow, Key);
    updateAfterSecond();
    EXPECT_THAT(TakeRequests(), HasSubstr("Arg1: 6")) << "there is only room for the key";
    putIntoBag(FreeCell, Key);
    ground.CreateItem(GroundMoney, VNUM_MONEY, {3, 0, 0});
    updateAfterSecond();
    EXPECT_THAT(TakeRequests(), HasSubstr("Arg1: 7")) << "money needs no room";
    ground.DeleteItem(GroundMoney);
    EXPECT_THAT(updateAfterSecond(), testing::StartsWith("CANNOT_PICK_ITEM_INVENTORY_FULL"));
    EXPECT_EQ(updateAfterSecond() + TakeRequests(), "") << "the message should come only once";
    GamePet::ResetSetting();
}

TEST_F(Control, ForcedTargetStaysForTwoSeconds)
{
    constexpr uint32_t AnnVid = 9;
    FakeEntity ann{AnnVid, "Ann"};
    world.Add(ann);
    player.SetTarget(WolfVid, true);
    clock.Step(1.9);
    player.SetTarget(AnnVid, false);
    EXPECT_EQ(player.GetTargetVID(), WolfVid);
    clock.Step(0.2);
    player.SetTarget(AnnVid, false);
    clock.Step(0.9);
    player.SetTarget(WolfVid, false);
    EXPECT_EQ(player.GetTargetVID(), AnnVid) << "any other target should stay for one second";
    player.SetTarget(WolfVid, true);
    player.SetTarget(HeroVid, true);
    player.SetTarget(HeroVid, true);
    EXPECT_EQ(player.GetTargetVID(), 0u) << "selecting the own character again should clear the target";
    EXPECT_EQ(TakeRequests(), "TARGET{_vid: 8} TARGET{_vid: 9} TARGET{_vid: 8} TARGET{_vid: 7} TARGET{_vid: 0}");
}

TEST_F(Control, TargetsReservedCharacterExceptDuringDash)
{
    const auto reserveAndSelect = [&](uint32_t vid) {
        player.ReserveClickActor(vid);
        player.ReserveProcess_DoubleClickActor();
        return fmt::format("target {} reserved {}", player.GetTargetVID(), player.GetReservedVID());
    };
    hero.AnswerIsAffect = true; // a dash
    EXPECT_EQ(reserveAndSelect(WolfVid), "target 0 reserved 8");
    hero.AnswerIsAffect = false;
    EXPECT_EQ(reserveAndSelect(WolfVid), "target 8 reserved 8");
    EXPECT_EQ(reserveAndSelect(9), "target 8 reserved 0") << "there is no character 9";
    wolf.AnswerIsDead = true;
    EXPECT_EQ(reserveAndSelect(WolfVid), "target 8 reserved 0");
}

TEST_F(Control, ResetsStateForEachMapAndLogin)
{
    GameSkill skills;
    GameSkill::Create(skills);
    RecordOn(model.EventGuildAreaEnter, "land");
    guild.AddLand({.X = -10, .Y = -10, .Width = 20, .Height = 20, .GuildId = 12});
    player.SetTarget(WolfVid, true);
    player.SetAutoAttackTargetActorID(WolfVid);
    player.StartStaminaConsume(10, 100);
    clock.Step(1.1);
    EXPECT_THAT(UpdatePlayer(), HasSubstr("land:12"));

    player.Clear();
    const int32_t stamina = player.GetStatus(POINT_STAMINA);
    clock.Step(1.1);
    UpdatePlayer();
    EXPECT_EQ(player.GetStatus(POINT_STAMINA), stamina) << "stamina must not fall on the new map";
    player.ClearPlayerStatus();
    clock.Step(1.1);
    EXPECT_EQ(UpdatePlayer(), "land:12") << "the fight must not go on";
    EXPECT_EQ(player.GetStatus(POINT_STAMINA), 0);
    player.SetTarget(WolfVid, true);
    EXPECT_EQ(TakeRequests(), "TARGET{_vid: 8} TARGET{_vid: 8}") << "the new server should learn the target, too";
}

TEST_F(Control, SendsOneClickPerSecond)
{
    constexpr uint32_t SmithVid = 9, OwnShopVid = 10, OtherShopVid = 11, AnnVid = 12;
    FakeEntity smith{SmithVid, "Smith"}, ownShop{OwnShopVid, "Hero@Swords"}, otherShop{OtherShopVid, "Ann@Herbs"},
        ann{AnnVid, "Ann"};
    ann.AnswerIsPC = smith.AnswerIsNPC = ownShop.AnswerIsShop = otherShop.AnswerIsShop =
        hero.AnswerIsClickableDistanceDestEntity = true;
    hero.AnswerIsAttackable = false;
    world.Add(smith);
    world.Add(ann);
    world.Shops = {{OwnShopVid, ownShop}, {OtherShopVid, otherShop}};
    const auto doubleTap = [&](uint32_t characterVid, uint32_t shopVid) {
        world.PickedVID = characterVid;
        world.PickedShopVID = shopVid;
        player.SetTouchState(TS_DOUBLE_CLICK, true);
    };
    doubleTap(SmithVid, 0);
    doubleTap(SmithVid, 0); // too early
    for (const uint32_t shop : {OwnShopVid, OtherShopVid})
    {
        clock.Step(1);
        doubleTap(0, shop);
    }
    clock.Step(1);
    for (int visit = 0; visit < 2; ++visit) // Ann herself, who may have a shop
    {
        doubleTap(AnnVid, 0);
        UpdatePlayer();
        clock.Step(1);
    }
    player.SetNextInteractionTime(3);
    doubleTap(SmithVid, 0); // selects the smith, but sends no click
    EXPECT_EQ(TakeRequests(),
              "TARGET{_vid: 9} ON_CLICK{_vid: 9} NEW_OFFLINESHOP{_subHeader: SUBHEADER_CG_SHOP_OPEN_OWNER} "
              "NEW_OFFLINESHOP{_subHeader: SUBHEADER_CG_CLICK_ENTITY, OwnerId: 11} TARGET{_vid: 12} "
              "ON_CLICK{_vid: 12} ON_CLICK{_vid: 12} TARGET{_vid: 9}");
}

TEST_F(Control, TellsWhyPlayerDoesNotAttack)
{
    hero.AnswerIsClickableDistanceDestEntity = true;
    world.PickedVID = WolfVid;
    const auto attackWolf = [this] {
        player.ReserveClickActor(WolfVid);
        return UpdatePlayer();
    };
    player.SetTouchState(TS_DOUBLE_CLICK, false);
    TakeEvents();
    wolf.AnswerIsInSafe = true;
    player.SetAutoAttackTargetActorID(WolfVid);
    EXPECT_EQ(attackWolf(), "CANNOT_ATTACK_DEST_IN_SAFE Hero.Stop()");
    EXPECT_EQ(UpdatePlayer(), "") << "the player should be told only once";
    hero.AnswerIsInSafe = true;
    EXPECT_EQ(attackWolf(), "CANNOT_ATTACK_SELF_IN_SAFE Hero.Stop()");
    wolf.AnswerIsInSafe = hero.AnswerIsInSafe = false;
    hero.AnswerIsHoldingFishingRod = true;
    EXPECT_EQ(attackWolf(), "Hero.ChatMessage(HUNT_WITH_PICKAXE) Hero.Stop()"); // "I should take a weapon first."
    hero.AnswerIsHoldingFishingRod = false;
    hero.AnswerGetActorType = TYPE_PC;
    hero.AnswerIsMountingHorse = hero.AnswerIsHandMode = true;
    EXPECT_EQ(attackWolf(), "Hero.ChatMessage(HUNT_WITH_PICKAXE) Hero.Stop()") << "riders need a weapon";
    hero.AnswerIsMountingHorse = hero.AnswerIsHandMode = false;
    hero.AnswerIsBowMode = true;
    EXPECT_EQ(attackWolf(), "Hero.ChatMessage(CANNOT_SHOOT_EMPTY_ARROW) CANNOT_SHOOT_EMPTY_ARROW Hero.Stop()");

    player.ClearTarget();
    world.PickedVID = 0;
    TakeEvents();
    player.Attack();
    EXPECT_EQ(TakeEvents(), "CANNOT_SKILL_NEED_TARGET") << "a bow needs a target";
    hero.AnswerIsBowMode = false;
    hero.AnswerIsInSafe = true;
    player.SetAttackKeyState(true);
    EXPECT_EQ(UpdatePlayer(), "CANNOT_ATTACK_SELF_IN_SAFE Hero.Attack(0)") << "the attack should hit nothing";
    hero.AnswerIsMountingHorse = true; // without the skill to fight on horseback
    EXPECT_EQ(UpdatePlayer(), "CANNOT_ATTACK_ON_HORSE");
    hero.AnswerIsUsingSkill = true;
    EXPECT_EQ(UpdatePlayer(), "") << "a character that is busy should wait silently";
}

TEST_F(Control, RiderIsToldThatEmotionsAreImpossible)
{
    const QuickSlot clap{SLOT_TYPE_EMOTION, EMOTION_CLAP};
    player.HandleQuickSlot(clap);
    EXPECT_THAT(TakeRequests(), HasSubstr("/clap"));
    TakeEvents();
    hero.AnswerIsMountingHorse = true;
    player.HandleQuickSlot(clap);
    EXPECT_EQ(TakeRequests() + TakeEvents(), "Hero.ChatMessage(HUNT_ON_HORSEBACK)"); // "I should dismount first."
}
