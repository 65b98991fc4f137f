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
// Entities that the server announces. The player stands at 0, 0. The view range is 200 units.
struct NetworkActors : testing::Test
{
    static constexpr uint32_t MainVid = 7;

    NetworkActors()
    {
        Timer::Create(timer);
        GamePlayer::Create(player);
        actors.SetMainActorVID(MainVid);
        actors.AppendActor(MakeActor(MainVid, 0));
        TakeEvents();
    }
    static NetworkActorData MakeActor(uint32_t vid, float x)
    {
        NetworkActorData actor;
        actor.VID = vid;
        actor.SetPosition({x, 0});
        return actor;
    }
    // These return the calls that follow.
    std::string Append(const NetworkActorData& actor)
    {
        actors.AppendActor(actor);
        return TakeEvents();
    }
    std::string Update()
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
    EXPECT_EQ(Append(MakeActor(1, 199.9f)), "CreateEntity(1)");
    EXPECT_EQ(Append(MakeActor(2, 200)), "");
    NetworkActorData alwaysShown = MakeActor(3, 900), guildWall = MakeActor(4, 900);
    alwaysShown.AffectFlags.Set(AFFECT_SHOW_ALWAYS, true);
    guildWall.Race = 14204;
    EXPECT_EQ(Append(alwaysShown), "CreateEntity(3)");
    EXPECT_EQ(Append(guildWall), "CreateEntity(4)");

    world.Main = world.Entities[MainVid];
    auto& main = static_cast<FakeEntity&>(*world.Main);
    main.AnswerGetPixelPosition = {5.9f, 0, 0}; // counts as 5
    EXPECT_EQ(Append(MakeActor(5, 205)), "");
    EXPECT_EQ(Update(), "CreateEntity(2)") << "should create one per frame";
    EXPECT_EQ(Update(), "");
    main.AnswerGetPixelPosition = {6, 0, 0};
    EXPECT_EQ(Update(), "CreateEntity(5)");
}

TEST_F(NetworkActors, MovementContinuesOutOfView)
{
    actors.AppendActor(MakeActor(1, 500));
    actors.MoveActor(
        {.VID = 1, .Time = 9000, .Pos = {100, 0}, .Rotation = 90, .Func = FUNC_MOVE, .Arg = 0, .Duration = 1000});
    EXPECT_EQ(TakeEvents(), "CreateEntity(1) Somebody.PushTCPState(9000,100,0,0,90,1,0)")
        << "should be created at once, because it moves into view";
    clock.Step(0.25);
    world.Entities.erase(1);
    EXPECT_EQ(Update(), "") << "at 400, it should be out of view";
    clock.Step(0.55);
    EXPECT_EQ(Update(), "CreateEntity(1) Somebody.PushTCPState(9800,100,0,0,90,1,0)")
        << "at 180, it should be in view and still moving";
    EXPECT_EQ(world.Entities[1]->GetPixelPosition(), glm::vec3(180, 0, 0));
}

TEST_F(NetworkActors, RecreatesMainCharacter)
{
    EXPECT_EQ(Append(MakeActor(MainVid, 50)), "DestroyDeadEntities() DestroyEntity(7) CreateEntity(7) "
                                              "Somebody.SetEventHandler(none) Somebody.SetIsMain(true) Somebody.Stop()")
        << "should report the new position";
    NetworkActorData rider = MakeActor(MainVid, 60);
    rider.MountVnum = 20106; // a horse
    const auto old = world.Entities[MainVid];
    EXPECT_EQ(
        Append(rider),
        "DestroyEntity(7) CreateEntity(7) Somebody.SetEventHandler(none) Somebody.SetIsMain(true) Somebody.Stop()")
        << "mounting should keep everything else";
    EXPECT_EQ(world.Entities[MainVid]->GetPixelPosition(), old->GetPixelPosition())
        << "should stay in place when mounting";
}

TEST_F(NetworkActors, ForwardsServerUpdates)
{
    actors.AppendActor(MakeActor(1, 10));
    actors.AppendActor(MakeActor(2, 900));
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
    actors.SetActorOwner(MainVid, 1);
    EXPECT_EQ(TakeEvents(), "Somebody.SyncPixelPosition(3,4) Somebody.SetOwner(7)");

    update.VID = 2; // out of view
    actors.UpdateActor(update);
    actors.SyncActor(2, {3, 4});
    EXPECT_EQ(TakeEvents(), "");
    actors.RemoveActor(1);
    actors.RemoveActor(MainVid);
    EXPECT_EQ(TakeEvents(), "DestroyEntityFade(1) DestroyEntity(7)");
    EXPECT_EQ(actors.Count(), 1u);
    log.Take();

    constexpr uint32_t Unknown = 9;
    actors.MoveActor({.VID = Unknown});
    actors.UpdateActor({.VID = Unknown});
    actors.SetActorOwner(MainVid, Unknown);
    actors.SyncActor(Unknown, {});
    actors.RemoveActor(Unknown);
    EXPECT_THAT(log.Take(), testing::ElementsAre(
                                HasSubstr("NetworkActorManager.MoveActor(VID = 9) - Not Exists VID"),
                                HasSubstr("NetworkActorManager.UpdateActor(VID=9) - NOT EXIST VID"),
                                HasSubstr("NetworkActorManager.SetActorOwner(OwnerVID=7, VictimVID=9) - NOT EXIST VID"),
                                HasSubstr("NetworkActorManager.SyncActor(vid=9) - NOT EXISTS VID"),
                                HasSubstr("NetworkActorManager.RemoveActor(VID=9) - NOT EXIST VID")));
}
