#include "SessionTest.h"
#include "actors/Actor.h"
#include "model/GameItem.h"
#include "net/packets/GCCharacters.h"
#include "net/packets/GCCombat.h"
#include "net/packets/GCWorld.h"
#include "testing/GameTables.h"

using namespace GameMain;
using namespace GameMain::Testing;
using testing::ElementsAre;
using testing::HasSubstr;

// Characters in view: their packets call the entities, which record the calls with the arguments of IGameEntity.
namespace
{
constexpr uint32_t HeroVid = 7, WolfVid = 8, UnknownVid = 99;
constexpr uint32_t Sword = 10, SwordCostume = 40101;

struct CharacterPackets : SessionTest
{
    CharacterPackets()
    {
        tables.Use();
        world.Add(hero);
        world.Add(wolf);
        world.Main = hero;
        player.SetMainCharacterIndex(HeroVid);
        game.SetMainActorVID(HeroVid);
        game.SetPhase(Phase_Game);
        RecordOn(screens.EventShowMapName, "map");
        RecordOn(model.EventGameOver, "over");
        RecordOn(model.EventCloseTargetBoard, "close");
        RecordOn(model.EventCloseTargetBoardIfDifferent, "close-other");
        RecordOn(model.EventSetHPTargetBoard, "health");
        RecordOn(model.EventRefreshTargetBoardByVID, "board");
        RecordOn(model.EventOnUpdateStatus, "status");
        RecordOn(model.EventOnUpdateAlignment, "alignment");
        TakeEvents();
        log.Take();
    }

    // Type 28 and subtype 4 are a costume for a weapon.
    GameTables tables{{{"ItemData", "Id,Type,SubType\n10,ITEM_TYPE_WEAPON,0\n40101,28,4\n"},
                       {"ItemValue", "ItemId,Value4,Value5,Value6\n10,13,15,3\n"}}};
    FakeMap map{{2000, 100}}; // the map's corner on the server, whose x runs against the scene's
    FakeEntity hero{HeroVid}, wolf{WolfVid, "Wolf"};
};
}

// ---- appearing and moving

TEST_F(CharacterPackets, NpcsAppearWhenTheirNamesArrive)
{
    constexpr uint32_t Dog = 101, InvisibleRace = 20038;
    PacketGCCharacterAdd add{.VID = 20, .Angle = 90, .X = 1990, .Y = 130, .Type = TYPE_ENEMY, .Race = Dog};
    EXPECT_EQ(Receive(add), "CreateEntity(20)") << "enemies have no name";
    EXPECT_EQ(world.Entities[20]->GetPixelPosition(), glm::vec3(10, 0, 30));
    add.VID = 21;
    add.Type = TYPE_NPC;
    EXPECT_EQ(Receive(add), "");
    EXPECT_EQ(Receive(PacketGCCharacterAdditionalInfo{.VID = 22, .Name = "Ann"}), "");
    // The race is that of 21, whose name is still awaited.
    EXPECT_THAT(log.Take(), ElementsAre(HasSubstr("PacketGCCharacterAdditionalInfo name=Ann vid=22 race=101 Error")));
    EXPECT_EQ(Receive(PacketGCCharacterAdditionalInfo{.VID = 21, .Name = "Ann"}), "CreateEntity(21)");
    add.VID = 23;
    add.Race = InvisibleRace;
    EXPECT_EQ(Receive(add), "");
    EXPECT_EQ(Receive(PacketGCCharacterAdditionalInfo{.VID = 23}), "");
}

TEST_F(CharacterPackets, CharactersMoveAndDisappear)
{
    Receive(PacketGCCharacterAdd{.VID = 20, .X = 1990, .Y = 130, .Type = TYPE_ENEMY});
    // Rot counts steps of 5 degrees. 180 degrees on the server are 0 in the scene.
    EXPECT_EQ(
        Receive(PacketGCMove{
            .Func = FUNC_MOVE, .Arg = 3, .Rot = 36, .VID = 20, .X = 1980, .Y = 130, .Time = 5000, .Duration = 100}),
        "Somebody.PushTCPState(5000,20,0,30,0,1,3)");
    EXPECT_EQ(Receive(PacketGCSyncPosition{{{.VID = 20, .X = 1985, .Y = 130}, {.VID = UnknownVid}}}),
              "Somebody.SyncPixelPosition(15,30)");
    EXPECT_EQ(Receive(PacketGCOwnership{.OwnerVID = HeroVid, .VictimVID = 20}), "Somebody.SetOwner(7)");
    EXPECT_EQ(Receive(PacketGCCharacterDelete{20}), "DestroyEntityFade(20)");
}

TEST_F(CharacterPackets, MainCharacterClearsAffectsAndShowsMapName)
{
    constexpr uint32_t Race = 3, Armour = 11;
    constexpr int32_t SwordAttack = 13 + 3; // Value4 + Value6 of its row
    world.Entities.erase(HeroVid);
    Receive(PacketGCCharacterAdd{.VID = HeroVid, .X = 1990, .Y = 130, .Type = TYPE_PC, .Race = Race});
    game.SetMainActorVID(HeroVid);
    RecordOn(model.EventClearAffects, "clear-affects");
    EXPECT_THAT(Receive(PacketGCCharacterAdditionalInfo{.VID = HeroVid, .Name = "Ilveth", .Parts = {Armour, Sword}}),
                HasSubstr("clear-affects map:map_a1:10:30"));
    EXPECT_EQ(player.GetRace(), Race);
    EXPECT_EQ(player.GetStatus(POINT_MIN_WEP), SwordAttack);

    EXPECT_THAT(Receive(PacketGCCharacterUpdate2{{.VID = HeroVid, .Part = {0, SwordCostume}}}),
                HasSubstr("status alignment"));
    EXPECT_EQ(player.GetStatus(POINT_MIN_WEP), 0) << "only the weapon below the costume counts, and there is none";
}

// ---- combat

TEST_F(CharacterPackets, StunAndDeathPacketsReachCharacters)
{
    EXPECT_EQ(Receive(PacketGCStun{WolfVid}), "Wolf.Stun()");
    EXPECT_EQ(Receive(PacketGCStun{HeroVid}), "Hero.Die()"); // at once, without waiting for the PacketGCDead
    EXPECT_EQ(Receive(PacketGCStun{UnknownVid}), "");
    EXPECT_EQ(Receive(PacketGCDead{WolfVid}), "Wolf.Die()");
    EXPECT_EQ(Receive(PacketGCDead{UnknownVid}), "");
    EXPECT_EQ(Receive(PacketGCDead{HeroVid}), "over Hero.Die()");
    hero.AnswerGetDuelMode = DUEL_START;
    EXPECT_EQ(Receive(PacketGCDead{HeroVid}), "Hero.Die()") << "the game isn't over after a duel";
}

TEST_F(CharacterPackets, PvpPacketsUpdateMarksAndOpponents)
{
    const auto pvp = [this](uint32_t challenger, uint32_t opponent, EnumPVPMode mode) {
        return Receive(PacketGCPVP{.SrcVID = challenger, .DstVID = opponent, .Mode = uint8_t(mode)});
    };
    static_assert(EFFECT_PVP == 289); // in the texts below
    EXPECT_EQ(pvp(WolfVid, HeroVid, PVP_MODE_AGREE), "RemovePVPKey(8,7) Wolf.AttachEffect(289) board:8 board:7");
    EXPECT_TRUE(player.IsChallengeEntity(WolfVid));
    EXPECT_EQ(pvp(WolfVid, HeroVid, PVP_MODE_FIGHT),
              "InsertPVPKey(8,7) Wolf.DetachEffect(289) Hero.DetachEffect(289) board:8 board:7");
    EXPECT_TRUE(player.IsChallengeEntity(WolfVid));
    EXPECT_EQ(pvp(HeroVid, WolfVid, PVP_MODE_REVENGE),
              "RemovePVPKey(7,8) Hero.DetachEffect(289) Wolf.DetachEffect(289) board:7 board:8");
    EXPECT_TRUE(player.IsCantFightEntity(WolfVid));
    EXPECT_EQ(pvp(HeroVid, WolfVid, PVP_MODE_NONE), "RemovePVPKey(7,8) board:7 board:8");
    EXPECT_FALSE(player.IsChallengeEntity(WolfVid));
    EXPECT_FALSE(player.IsCantFightEntity(WolfVid));
    EXPECT_EQ(pvp(HeroVid, WolfVid, EnumPVPMode(9)), "board:7 board:8") << "there is no such mode";

    pvp(WolfVid, HeroVid, PVP_MODE_AGREE);
    pvp(WolfVid, HeroVid, PVP_MODE_NONE);
    EXPECT_FALSE(player.IsChallengeEntity(WolfVid)) << "the challenge should be over";
}

TEST_F(CharacterPackets, DuelClosesTargetBoard)
{
    EXPECT_EQ(Receive(PacketGCDuelStart{}), "Hero.SetDuelMode(1) close RefreshAllPCTextTail()");
    world.Main = {};
    EXPECT_EQ(Receive(PacketGCDuelStart{}), "");
    EXPECT_THAT(log.Take(), ElementsAre(HasSubstr("GameNetworkStream.RecvDuelStartPacket - MainCharacter is NULL")));
}

TEST_F(CharacterPackets, TargetBoardShowsHealth)
{
    const PacketGCTarget wolfTarget{.VID = WolfVid, .HpPercent = 40};
    EXPECT_EQ(Receive(wolfTarget), "close") << "the player can't see the wolf's health";
    EXPECT_EQ(Receive(PacketGCTarget{.VID = UnknownVid, .HpPercent = 40}), "close");
    hero.AnswerCanViewTargetHP = true;
    player.SetTargetVID(9);
    EXPECT_EQ(Receive(wolfTarget), "") << "the player has selected another target since";
    player.SetTargetVID(WolfVid);
    EXPECT_EQ(Receive(wolfTarget), "health:8:40");

    const PacketGCDamageInfo wolfDamage{.VID = WolfVid, .Flag = DAMAGE_NORMAL, .Damage = 12};
    EXPECT_EQ(Receive(wolfDamage), "Wolf.AddDamageEffect(12,1,false,true)");
    EXPECT_EQ(Receive(PacketGCDamageInfo{.VID = HeroVid, .Flag = DAMAGE_NORMAL, .Damage = 3}),
              "Hero.AddDamageEffect(3,1,true,false)");
    hero.AnswerIsDead = true;
    EXPECT_EQ(Receive(PacketGCTarget{.VID = HeroVid}), "") << "dead targets should be ignored";
    EXPECT_EQ(Receive(wolfDamage), "Wolf.AddDamageEffect(12,1,false,true)") << "the wolf should still be the target";

    wolf.AnswerIsPC = true;
    EXPECT_EQ(Receive(wolfTarget), "close-other:8") << "players don't show their health";
    hero.AnswerIsTargetableInstance = true;
    EXPECT_THAT(Receive(PacketGCCharacterAdd{.VID = WolfVid, .X = 1990, .Y = 130, .Type = TYPE_ENEMY}),
                HasSubstr("CreateEntity(8) Wolf.OnTargeted() Hero.SetFlyTargetInstance(8)"))
        << "a target that is created anew should be aimed at again";
}

TEST_F(CharacterPackets, ArrowTargetsAreReadInHundredths)
{
    const Ref<Actor> bow = Object::Create("Bow")->Add<Actor>();
    hero.Actor = Ref<IActor>(bow);
    EXPECT_EQ(Receive(PacketGCFlyTargeting{.ShooterVID = HeroVid, .TargetVID = 0, .X = 199000, .Y = 13000}), "");
    EXPECT_FALSE(bow->IsFlyTargetObject());
    EXPECT_NEAR(bow->GetFlyTargetDistance(), std::hypot(10, 30), 0.1);
    EXPECT_EQ(Receive(PacketGCFlyTargeting{.ShooterVID = HeroVid, .TargetVID = WolfVid}),
              "Hero.SetFlyTargetInstance(8)");
    Destroy(bow->Host());
    Frames(1, 0);
}

// ---- effects and marks on the map

TEST_F(CharacterPackets, SpecialEffectsFollowCharactersOrStay)
{
    constexpr uint8_t HealthPotion = 1, Success = 11, SashWorn = 26;
    const auto show = [this](uint8_t type, uint32_t vid) {
        return Receive(PacketGCSpecialEffect{.Type = type, .VID = vid});
    };
    EXPECT_EQ(show(HealthPotion, WolfVid), fmt::format("Wolf.AttachSpecialEffect({})", int(EFFECT_HPUP_RED)));
    EXPECT_EQ(show(SashWorn, WolfVid), fmt::format("Wolf.AttachSpecialEffect({})", int(EFFECT_ACCE_EQUIP)));
    EXPECT_EQ(show(Success, WolfVid), fmt::format("Wolf.CreateSpecialEffect({})", int(EFFECT_SUCCESS)));
    EXPECT_EQ(show(Success, UnknownVid), "");
    EXPECT_EQ(show(HealthPotion - 1, WolfVid), "");
    EXPECT_EQ(show(SashWorn + 1, WolfVid), "");
    EXPECT_THAT(log.Take(), ElementsAre(HasSubstr("0 is not a special effect number"),
                                        HasSubstr("27 is not a special effect number")));
}

TEST_F(CharacterPackets, CharacterDigsSeveralTimes)
{
    EXPECT_EQ(Receive(PacketGCDigMotion{.VID = HeroVid, .TargetVID = WolfVid, .Count = 2}),
              fmt::format("Hero.LookAtDestEntity(8) Hero.PushOnceMotion({0},0.1,1) Hero.PushOnceMotion({0},0.1,1)",
                          int(NAME_DIG)));
}

TEST_F(CharacterPackets, MapMarksAreShown)
{
    using enum Network::EnumCreateTargetType;
    RecordOn(model.EventAtlasMarkClear, "clear");
    RecordOn(model.EventAtlasMarkRegister, "mark");
    RecordOn(model.EventNPCListReceived, "marks");
    EXPECT_EQ(Receive(PacketGCNPCPosition{{{.Type = 1, .NpcId = 9001, .X = 320, .Y = 640}}}),
              "clear mark:1:9001:320:640 marks");
    EXPECT_EQ(world.GetNPCPositions().size(), 1u);

    RecordOn(model.EventOnMinimapTargetCreate, "target");
    RecordOn(model.EventOnMinimapTargetDelete, "no-target");
    EXPECT_EQ(Receive(PacketGCTargetCreateNew{
                  .Id = 5, .Name = "Smith", .Arg1 = WolfVid, .Type = CREATE_TARGET_TYPE_CHARACTER}),
              "target:5:Smith:8 CreateTargetEffect(5,8)");
    EXPECT_EQ(
        Receive(PacketGCTargetCreateNew{.Id = 6, .Name = "Mill", .Arg1 = WolfVid, .Type = CREATE_TARGET_TYPE_LOCATION}),
        "target:6:Mill:0");
    EXPECT_EQ(Receive(PacketGCTargetUpdate{.Id = 6, .X = 30, .Y = 40}), "CreateTargetEffect(6,30,40)");
    EXPECT_EQ(Receive(PacketGCTargetDelete{6}), "no-target:6 DeleteTargetEffect(6)");
}
