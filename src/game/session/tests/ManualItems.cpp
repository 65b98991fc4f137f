#include "ManualCombatTest.h"
#include "TerrainSearch.h"
#include "model/GameItem.h"
#include "server/world/Fights.h"
#include "ui/controls/ButtonAutoAttack.h"

using namespace GameMain;
using namespace GameMain::Testing;

// Picking up items by tapping them, and fights while items are picked up or changed.
namespace
{
struct ManualItems : ManualCombatTest
{
    static constexpr uint32_t Gate = 13000; // race

    static void Tap(uint32_t itemVid) { GamePlayer::Instance().OnDoubleClickItem(*Character(), itemVid); }
    static bool IsOnGround(uint32_t itemVid) { return GameItem::Instance().GetGroundItemPosition(itemVid).has_value(); }
    bool IsPickedUpWithin(double seconds, uint32_t itemVid)
    {
        return WaitUntil(seconds, [=] { return !IsOnGround(itemVid); });
    }
};
}

TEST_P(ManualItems, ItemBehindStoneIsPickedUp)
{
    constexpr glm::vec3 PastStone(0, 0, 10);
    const glm::vec3 start = FindStone(Character()->GetPixelPosition());
    MoveCharacterTo(start + PastStone);
    const uint32_t potion = DropPotion();
    MoveCharacterTo(start);
    Tap(potion);
    EXPECT_TRUE(WaitUntil(12, [&] { return GamePlayer::Instance().IsAnyItemById(Potion); }));
}

// In one slow frame the horse passes the item.
TEST_P(ManualItems, RiderPicksUpItemInSlowFrames)
{
    const glm::vec3 field = Character()->GetPixelPosition();
    ASSERT_NO_FATAL_FAILURE(MountHorse());
    for (const float distance : {4.0f, 4.8f, 5.6f, 6.4f, 7.2f})
    {
        frameTime = NormalFrameTime;
        MoveCharacterTo(field);
        const uint32_t potion = DropPotion();
        MoveCharacterTo(field + glm::vec3(1.3f, 0, -distance));
        frameTime = 0.15;
        Tap(potion);
        EXPECT_TRUE(IsPickedUpWithin(4, potion)) << distance;
    }
}

TEST_P(ManualItems, RiderPicksUpItemBehindGateInSlowFrames)
{
    const glm::vec3 gate = glm::floor(Character()->GetPixelPosition()), behindGate = gate + glm::vec3(0, 0, 1.5f);
    ASSERT_NO_FATAL_FAILURE(MountHorse());
    MoveCharacterTo(behindGate);
    SpawnMonster(Gate, {0, -1.5f});
    for (const float aside : {4.9f, 0.0f, -4.9f})
    {
        frameTime = NormalFrameTime;
        MoveCharacterTo(behindGate);
        const uint32_t potion = DropPotion();
        MoveCharacterTo(gate + glm::vec3(aside, 0, -6.7f));
        frameTime = 0.25;
        Tap(potion);
        EXPECT_TRUE(IsPickedUpWithin(8, potion)) << aside;
    }
}

TEST_P(ManualItems, ItemAtGateIsPickedUp)
{
    // Positions from which the player once ran to and fro, or gave up.
    const struct
    {
        const char* name;
        glm::vec3 item, start; // relative to the gate
    } rows[] = {{"at its end", {1.33f, 0, -1.19f}, {-1.39f, 0, 1.66f}},
                {"beside its middle", {-1.04f, 0, 0.6f}, {1.91f, 0, -1.1f}},
                {"approached at an angle", {1.2f, 0, 0}, {-3, 0, 5.2f}}};
    const glm::vec3 gatePosition = glm::floor(Character()->GetPixelPosition()) + glm::vec3(0.19f, 0, 0.64f);
    const auto toServer = [](glm::vec3 position) {
        return MapManager::Instance().LocalToGlobalPosition({position.x, position.z});
    };
    MoveCharacterTo(gatePosition + glm::vec3(0, 0, 5));
    DevServer::WorldEntity& gate =
        server.GameWorld.Add(TYPE_DOOR, Gate, toServer(gatePosition), server.GameWorld.NewVid());
    gate.fixedAngle = 215;
    server.GameWorld.RefreshViews();
    ASSERT_TRUE(WaitUntil([&] { return IsShown(gate); }));
    for (const bool isMounted : {false, true})
    {
        if (isMounted) ASSERT_NO_FATAL_FAILURE(MountHorse());
        for (const double seconds : {0.02, 0.14})
            for (const auto& row : rows)
            {
                SCOPED_TRACE(
                    fmt::format("item {}, {}, frames of {} s", row.name, isMounted ? "mounted" : "on foot", seconds));
                frameTime = NormalFrameTime;
                MoveCharacterTo(gatePosition + row.start);
                server.GameWorld.DropOnGround({.Vnum = Potion, .Count = 1}, toServer(gatePosition + row.item),
                                              ServerPlayer().Body());
                server.GameWorld.RefreshViews();
                const uint32_t potion = server.GameWorld.ground.rbegin()->first;
                ASSERT_TRUE(WaitUntil(5, [&] { return IsOnGround(potion); }));
                frameTime = seconds;
                Tap(potion);
                EXPECT_TRUE(IsPickedUpWithin(5, potion));
            }
    }
}

TEST_P(ManualItems, FightGoesOnAfterPickingUpLoot)
{
    const glm::vec3 field = Character()->GetPixelPosition();
    const uint32_t potion = DropPotion();
    MoveCharacterTo(field + glm::vec3(0, 0, 7));
    const auto& dog = SpawnDog({0, 2});
    DoubleTap(dog);
    ASSERT_TRUE(IsHurtWithin(3, dog));
    Tap(potion);
    EXPECT_TRUE(WaitUntil(5, [&] { return GamePlayer::Instance().IsAnyItemById(Potion); }));
    EXPECT_TRUE(LosesHealthWithin(5, dog));
}

TEST_P(ManualItems, StunnedPlayerPicksUpItemAfterwards)
{
    API::RemoteConfig::Instance().GetCurrentServer().AutoHuntPick = true;
    const glm::vec3 field = Character()->GetPixelPosition();
    for (const bool isAutoHunt : {false, true})
    {
        MoveCharacterTo(field);
        const uint32_t potion = DropPotion();
        if (!isAutoHunt)
        {
            MoveCharacterTo(field + glm::vec3(0, 0, 6));
            Tap(potion);
            PlayUntil(3, [&] { return Character()->GetDistanceFromDestPixelPosition(field) < 2; }); // in reach
        }
        DevServer::Fights::Stun(server.GameWorld, ServerPlayer().Body());
        ASSERT_TRUE(WaitUntil(1, [] { return Character()->IsSleep(); }));
        if (isAutoHunt) GamePlayer::Instance().SetAutoPlay(true);
        EXPECT_TRUE(IsPickedUpWithin(6, potion)) << (isAutoHunt ? "by auto-hunt" : "by a tap");
    }
    GamePlayer::Instance().SetAutoPlay(false);
}

TEST_P(ManualItems, AutoHuntGoesOnWithFullBag)
{
    constexpr int MoreThanBagHolds = 150;
    API::RemoteConfig::Instance().GetCurrentServer().AutoHuntPick = true;
    for (int i = 0; i < MoreThanBagHolds; ++i)
        ServerPlayer().inventory.Put(ItemIds::Sword);
    server.GameWorld.DropOnGround({.Vnum = ItemIds::Sword, .Count = 1}, ServerPosition({6, 0}), ServerPlayer().Body());
    server.GameWorld.RefreshViews();
    PlayFor(1);
    const auto& dog = SpawnDog({0, 12});
    GamePlayer::Instance().SetAutoPlay(true);
    EXPECT_TRUE(IsHurtWithin(10, dog));
    GamePlayer::Instance().SetAutoPlay(false);
}

// The player has swapped a pickaxe for a sword, but the attack button is still in mining mode.
TEST_P(ManualItems, AttackWaitsForWeaponChange)
{
    constexpr uint32_t Pickaxe = 29101;
    ASSERT_NO_FATAL_FAILURE(GiveItem(Pickaxe));
    UseItem(Pickaxe);
    ASSERT_TRUE(WaitUntil(5, [] { return Character()->IsHoldingPickAxe(); }));
    const auto& dog = SpawnDog({0, 2});
    frameTime = 0.00002; // almost no game time passes while the server answers
    UseItem(GetParam().weapon);
    ButtonAutoAttack::Press(GameMain::EnumAttackType::Mining, true);
    ButtonAutoAttack::Press(GameMain::EnumAttackType::Mining, false);
    ASSERT_TRUE(WaitUntil(2, [] { return !Character()->IsHoldingPickAxe(); }));
    frameTime = NormalFrameTime;
    EXPECT_TRUE(IsHurtWithin(2, dog));
}

INSTANTIATE_TEST_SUITE_P(Warrior, ManualItems, testing::Values(Warrior));
