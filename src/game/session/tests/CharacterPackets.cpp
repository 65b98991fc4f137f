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

namespace
{
// The main character has VID 7, a wolf has VID 8.
struct CharacterPackets : SessionTest
{
    CharacterPackets()
    {
        tables.Use();
        world.Add(hero);
        world.Add(wolf);
        world.Main = hero;
        player.SetMainCharacterIndex(7);
        game.SetMainActorVID(7);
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
    std::string Pvp(uint32_t from, uint32_t to, EnumPVPMode mode) { return Receive(PacketGCPVP{from, to, mode}); }

    GameTables tables{{{"ItemData", "Id,Type,SubType\n10,ITEM_TYPE_WEAPON,0\n40101,28,4\n"},
                       {"ItemValue", "ItemId,Value4,Value5,Value6\n10,13,15,3\n"}}};
    FakeMap map{{2000, 100}};
    FakeEntity hero{7}, wolf{8, "Wolf"};
};
}

TEST_F(CharacterPackets, PeopleAppearWhenTheirNamesArrive)
{
    PacketGCCharacterAdd add{.VID = 20, .Angle = 90, .X = 1990, .Y = 130, .Type = TYPE_ENEMY, .Race = 101};
    EXPECT_EQ(Receive(add), "CreateEntity(20)");
    EXPECT_EQ(world.Entities[20]->GetPixelPosition(), glm::vec3(10, 0, 30));
    add.VID = 21;
    add.Type = TYPE_NPC;
    EXPECT_EQ(Receive(add), "");
    EXPECT_EQ(Receive(PacketGCCharacterAdditionalInfo{.VID = 22, .Name = "Ann"}), "");
    EXPECT_THAT(log.Take(), ElementsAre(HasSubstr("PacketGCCharacterAdditionalInfo name=Ann vid=22 race=101 Error")));
    EXPECT_EQ(Receive(PacketGCCharacterAdditionalInfo{.VID = 21, .Name = "Ann"}), "CreateEntity(21)");
    add.VID = 23;
    add.Race = 20038;
    EXPECT_EQ(Receive(add) + Receive(PacketGCCharacterAdditionalInfo{.VID = 23}), "")
        << "invisible races should not be created";

    EXPECT_EQ(Receive(PacketGCMove{FUNC_MOVE, 3, 36, 20, 1980, 130, 5000, 100}),
              "Somebody.PushTCPState(5000,20,0,30,0,1,3)");
    EXPECT_EQ(Receive(PacketGCSyncPosition{{{20, 1985, 130}, {99, 1, 1}}}), "Somebody.SyncPixelPosition(15,30)");
    EXPECT_EQ(Receive(PacketGCOwnership{7, 20}), "Somebody.SetOwner(7)");
    EXPECT_EQ(Receive(PacketGCCharacterDelete{20}), "DestroyEntityFade(20)");
}

TEST_F(CharacterPackets, MainCharacterClearsAffectsAndShowsMapName)
{
    world.Entities.erase(7);
    Receive(PacketGCCharacterAdd{.VID = 7, .X = 1990, .Y = 130, .Type = TYPE_PC, .Race = 3});
    game.SetMainActorVID(7);
    PacketGCCharacterAdditionalInfo info{.VID = 7, .Name = "Ilveth", .Parts = {11, 10}};
    RecordOn(model.EventClearAffects, "unaffected");
    EXPECT_THAT(Receive(info), HasSubstr("unaffected map:map_a1:10:30"));
    EXPECT_EQ(player.GetRace(), 3u);
    EXPECT_EQ(player.GetStatus(POINT_MIN_WEP), 13 + 3);

    hero.AnswerGetGuildID = 5;
    EXPECT_THAT(Receive(PacketGCCharacterUpdate2{{.VID = 7, .Part = {0, 40101}}}), HasSubstr("status alignment"));
    EXPECT_EQ(player.GetStatus(POINT_MIN_WEP), 0) << "the weapon below a costume should count";
}

TEST_F(CharacterPackets, StunAndDeathPacketsReachCharacters)
{
    EXPECT_EQ(Receive(PacketGCStun{8}) + Receive(PacketGCStun{7}) + Receive(PacketGCStun{99}), "Wolf.Stun()Hero.Die()");
    EXPECT_EQ(Receive(PacketGCDead{8}) + Receive(PacketGCDead{99}), "Wolf.Die()");
    EXPECT_EQ(Receive(PacketGCDead{7}), "over Hero.Die()");
    hero.AnswerGetDuelMode = DUEL_START;
    EXPECT_EQ(Receive(PacketGCDead{7}), "Hero.Die()");
}

TEST_F(CharacterPackets, PvpPacketsUpdateMarksAndOpponents)
{
    EXPECT_EQ(Pvp(8, 7, PVP_MODE_AGREE), "RemovePVPKey(8,7) Wolf.AttachEffect(289) board:8 board:7");
    EXPECT_TRUE(player.IsChallengeEntity(8));
    EXPECT_EQ(Pvp(8, 7, PVP_MODE_FIGHT),
              "InsertPVPKey(8,7) Wolf.DetachEffect(289) Hero.DetachEffect(289) board:8 board:7");
    EXPECT_TRUE(player.IsChallengeEntity(8));
    EXPECT_EQ(Pvp(7, 8, PVP_MODE_REVENGE),
              "RemovePVPKey(7,8) Hero.DetachEffect(289) Wolf.DetachEffect(289) board:7 board:8");
    EXPECT_TRUE(player.IsCantFightEntity(8));
    EXPECT_EQ(Pvp(7, 8, PVP_MODE_NONE), "RemovePVPKey(7,8) board:7 board:8");
    EXPECT_FALSE(player.IsChallengeEntity(8) || player.IsCantFightEntity(8));
    EXPECT_EQ(Pvp(7, 8, EnumPVPMode(9)), "board:7 board:8");
    Pvp(8, 7, PVP_MODE_AGREE);
    Pvp(8, 7, PVP_MODE_NONE);
    EXPECT_FALSE(player.IsChallengeEntity(8)) << "the challenge should be over";

    EXPECT_EQ(Receive(PacketGCDuelStart{}), "Hero.SetDuelMode(1) close RefreshAllPCTextTail()");
    world.Main = {};
    EXPECT_EQ(Receive(PacketGCDuelStart{}), "");
    EXPECT_THAT(log.Take(), ElementsAre(HasSubstr("GameNetworkStream.RecvDuelStartPacket - MainCharacter is NULL")));
}

TEST_F(CharacterPackets, TargetBoardShowsHealth)
{
    EXPECT_EQ(Receive(PacketGCTarget{8, 40}) + Receive(PacketGCTarget{99, 40}), "closeclose");
    hero.AnswerCanViewTargetHP = true;
    player.SetTargetVID(9);
    EXPECT_EQ(Receive(PacketGCTarget{8, 40}), "") << "the player has selected another target since";
    player.SetTargetVID(8);
    EXPECT_EQ(Receive(PacketGCTarget{8, 40}), "health:8:40");
    EXPECT_EQ(Receive(PacketGCDamageInfo{8, DAMAGE_NORMAL, 12}), "Wolf.AddDamageEffect(12,1,false,true)");
    EXPECT_EQ(Receive(PacketGCDamageInfo{7, DAMAGE_NORMAL, 3}), "Hero.AddDamageEffect(3,1,true,false)");
    hero.AnswerIsDead = true;
    EXPECT_EQ(Receive(PacketGCTarget{7, 0}), "") << "dead targets should be ignored";
    EXPECT_EQ(Receive(PacketGCDamageInfo{8, DAMAGE_NORMAL, 12}), "Wolf.AddDamageEffect(12,1,false,true)");
    wolf.AnswerIsPC = true;
    EXPECT_EQ(Receive(PacketGCTarget{8, 40}), "close-other:8");
    hero.AnswerIsTargetableInstance = true;
    EXPECT_THAT(Receive(PacketGCCharacterAdd{.VID = 8, .X = 1990, .Y = 130, .Type = TYPE_ENEMY}),
                HasSubstr("CreateEntity(8) Wolf.OnTargeted() Hero.SetFlyTargetInstance(8)"))
        << "a target that is created anew should be aimed at again";
}

TEST_F(CharacterPackets, ArrowTargetsAreReadInHundredths)
{
    const Ref<Actor> bow = Object::Create("Bow")->Add<Actor>();
    hero.Actor = Ref<IActor>(bow);
    EXPECT_EQ(Receive(PacketGCFlyTargeting{7, 0, 199000, 13000}), "");
    EXPECT_FALSE(bow->IsFlyTargetObject());
    EXPECT_NEAR(bow->GetFlyTargetDistance(), std::hypot(10, 30), 0.1);
    EXPECT_EQ(Receive(PacketGCFlyTargeting{7, 8}), "Hero.SetFlyTargetInstance(8)");
    Destroy(bow->Host());
    Frames(1, 0);
}

TEST_F(CharacterPackets, EffectsAndMapMarksAreShown)
{
    EXPECT_EQ(Receive(PacketGCSpecialEffect{1, 8}) + Receive(PacketGCSpecialEffect{26, 8}),
              "Wolf.AttachSpecialEffect(13)Wolf.AttachSpecialEffect(277)");
    EXPECT_EQ(Receive(PacketGCSpecialEffect{11, 8}) + Receive(PacketGCSpecialEffect{11, 99}),
              "Wolf.CreateSpecialEffect(261)");
    EXPECT_EQ(Receive(PacketGCSpecialEffect{0, 8}) + Receive(PacketGCSpecialEffect{27, 8}), "");
    EXPECT_THAT(log.Take(), ElementsAre(HasSubstr("0 is not a special effect number"),
                                        HasSubstr("27 is not a special effect number")));
    EXPECT_EQ(Receive(PacketGCDigMotion{7, 8, 2}),
              "Hero.LookAtDestEntity(8) Hero.PushOnceMotion(333,0.1,1) Hero.PushOnceMotion(333,0.1,1)");

    RecordOn(model.EventAtlasMarkClear, "clear");
    RecordOn(model.EventAtlasMarkRegister, "mark");
    RecordOn(model.EventNPCListReceived, "marks");
    EXPECT_EQ(Receive(PacketGCNPCPosition{{{1, 9001, 320, 640}}}), "clear mark:1:9001:320:640 marks");
    EXPECT_EQ(world.GetNPCPositions().size(), 1u);

    RecordOn(model.EventOnMinimapTargetCreate, "target");
    RecordOn(model.EventOnMinimapTargetDelete, "no-target");
    using Network::EnumCreateTargetType;
    EXPECT_EQ(Receive(PacketGCTargetCreateNew{5, "Smith", 8, 0, EnumCreateTargetType::CREATE_TARGET_TYPE_CHARACTER}),
              "target:5:Smith:8 CreateTargetEffect(5,8)");
    EXPECT_EQ(Receive(PacketGCTargetCreateNew{6, "Mill", 8, 0, EnumCreateTargetType::CREATE_TARGET_TYPE_LOCATION}),
              "target:6:Mill:0");
    EXPECT_EQ(Receive(PacketGCTargetUpdate{6, 30, 40}), "CreateTargetEffect(6,30,40)");
    EXPECT_EQ(Receive(PacketGCTargetDelete{6}), "no-target:6 DeleteTargetEffect(6)");
}
