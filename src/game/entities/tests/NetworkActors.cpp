#include "core/Timer.h"
#include "entities/NetworkActorManager.h"
#include "model/GamePlayer.h"
#include "testing/FakeWorld.h"
#include "testing/Fakes.h"

using namespace GameMain;
using namespace GameMain::Testing;
using testing::HasSubstr;

namespace
{
// The player has VID 7 and stands at 0, 0.
struct NetworkActors : testing::Test
{
    NetworkActors()
    {
        Timer::Create(timer);
        GamePlayer::Create(player);
        actors.SetMainActorVID(7);
        actors.AppendActor(Actor(7, 0));
        TakeEvents();
    }
    static NetworkActorData Actor(uint32_t vid, float x)
    {
        NetworkActorData actor;
        actor.VID = vid;
        actor.SetPosition({x, 0});
        return actor;
    }
    std::string After(const NetworkActorData& actor)
    {
        actors.AppendActor(actor);
        return TakeEvents();
    }
    std::string AfterUpdate()
    {
        actors.Update();
        return TakeEvents();
    }

    RecordedPreferences preferences;
    SteppedClock clock;
    Timer timer;
    FakeCharacters world;
    FakeMap map;
    GamePlayer player;
    CapturedLog log;
    NetworkActorManager actors;
};
}

TEST_F(NetworkActors, CreatesEntitiesInView)
{
    EXPECT_EQ(After(Actor(1, 199.9f)), "CreateEntity(1)");
    EXPECT_EQ(After(Actor(2, 200)), "");
    NetworkActorData shown = Actor(3, 900), wall = Actor(4, 900);
    shown.AffectFlags.Set(AFFECT_SHOW_ALWAYS, true);
    wall.Race = 14204;
    EXPECT_EQ(After(shown) + After(wall), "CreateEntity(3)CreateEntity(4)");

    world.Main = world.Entities[7];
    static_cast<FakeEntity&>(*world.Main).AnswerGetPixelPosition = {5.9f, 0, 0}; // counts as 5
    EXPECT_EQ(After(Actor(5, 205)), "");
    EXPECT_EQ(AfterUpdate(), "CreateEntity(2)") << "should create one per frame";
    EXPECT_EQ(AfterUpdate(), "");
    static_cast<FakeEntity&>(*world.Main).AnswerGetPixelPosition = {6, 0, 0};
    EXPECT_EQ(AfterUpdate(), "CreateEntity(5)");
}

TEST_F(NetworkActors, MovementContinuesOutOfView)
{
    actors.AppendActor(Actor(1, 500));
    actors.MoveActor({1, 9000, {100, 0}, 90, FUNC_MOVE, 0, 1000}); // created at once, because it moves into view
    EXPECT_EQ(TakeEvents(), "CreateEntity(1) Somebody.PushTCPState(9000,100,0,0,90,1,0)");
    clock.Step(0.25);
    world.Entities.erase(1);
    actors.Update(); // at 400
    EXPECT_EQ(TakeEvents(), "");
    clock.Step(0.55);
    EXPECT_EQ(AfterUpdate(), "CreateEntity(1) Somebody.PushTCPState(9800,100,0,0,90,1,0)")
        << "should be at 180 and still moving";
    EXPECT_EQ(world.Entities[1]->GetPixelPosition(), glm::vec3(180, 0, 0));
}

TEST_F(NetworkActors, RecreatesMainCharacter)
{
    EXPECT_EQ(After(Actor(7, 50)), "DestroyDeadEntities() DestroyEntity(7) CreateEntity(7) "
                                   "Somebody.SetEventHandler(none) Somebody.SetIsMain(true)");
    NetworkActorData rider = Actor(7, 60);
    rider.MountVnum = 20106;
    const auto old = world.Entities[7];
    EXPECT_EQ(
        After(rider),
        "DestroyEntity(7) CreateEntity(7) Somebody.SetEventHandler(none) Somebody.SetIsMain(true) Somebody.Stop()")
        << "mounting should keep everything else";
    EXPECT_EQ(world.Entities[7]->GetPixelPosition(), old->GetPixelPosition()) << "should stay in place when mounting";
}

TEST_F(NetworkActors, ForwardsServerUpdates)
{
    actors.AppendActor(Actor(1, 10));
    actors.AppendActor(Actor(2, 900));
    TakeEvents();
    NetworkUpdateActorData update{.VID = 1,
                                  .GuildId = 5,
                                  .Armor = 11,
                                  .Weapon = 12,
                                  .Hair = 13,
                                  .Acce = 14,
                                  .MovSpd = 110,
                                  .AtkSpd = 120,
                                  .Alignment = -5};
    actors.UpdateActor(update);
    EXPECT_EQ(TakeEvents(), "Somebody.ChangeArmor(11) Somebody.ChangeWeapon(12) Somebody.ChangeHair(13) "
                            "Somebody.ChangeAcce(14) Somebody.ChangeGuild(5) "
                            "Somebody.SetAffectFlagContainer(affects) Somebody.SetMoveSpeed(110) "
                            "Somebody.SetAttackSpeed(120) Somebody.SetAlignment(-5) "
                            "Somebody.SetPKMode(0) Somebody.SetStateFlags(0) Somebody.TryEscapeBlockedArea()");
    actors.SyncActor(1, {3, 4});
    actors.SetActorOwner(7, 1);
    EXPECT_EQ(TakeEvents(), "Somebody.SyncPixelPosition(3,4) Somebody.SetOwner(7)");

    update.VID = 2; // out of view
    actors.UpdateActor(update);
    actors.SyncActor(2, {3, 4});
    EXPECT_EQ(TakeEvents(), "");
    actors.RemoveActor(1);
    actors.RemoveActor(7);
    EXPECT_EQ(TakeEvents(), "DestroyEntityFade(1) DestroyEntity(7)");
    EXPECT_EQ(actors.Count(), 1u);
    log.Take();

    actors.MoveActor({.VID = 9});
    actors.UpdateActor({.VID = 9});
    actors.SetActorOwner(7, 9);
    actors.SyncActor(9, {});
    actors.RemoveActor(9);
    EXPECT_THAT(log.Take(), testing::ElementsAre(
                                HasSubstr("NetworkActorManager.MoveActor(VID = 9) - Not Exists VID"),
                                HasSubstr("NetworkActorManager.UpdateActor(VID=9) - NOT EXIST VID"),
                                HasSubstr("NetworkActorManager.SetActorOwner(OwnerVID=7, VictimVID=9) - NOT EXIST VID"),
                                HasSubstr("NetworkActorManager.SyncActor(vid=9) - NOT EXISTS VID"),
                                HasSubstr("NetworkActorManager.RemoveActor(VID=9) - NOT EXIST VID")));
}
