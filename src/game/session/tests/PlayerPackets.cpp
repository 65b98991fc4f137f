#include "SessionTest.h"
#include "core/Timer.h"
#include "model/GameItem.h"
#include "model/GamePlayer.h"
#include "model/GameSkill.h"
#include "net/packets/GCCombat.h"
#include "net/packets/GCCommunity.h"
#include "net/packets/GCItems.h"
#include "net/packets/GCPlayer.h"
#include "testing/FakeWorld.h"
#include "testing/GameTables.h"

using namespace GameMain;
using namespace GameMain::Testing;
using testing::HasSubstr;

namespace
{
constexpr uint32_t HeroVid = 7, AnnVid = 8, UnknownVid = 99; // Ann is another player
constexpr uint32_t Boot = 11, Carp = 12, UnknownItem = 99;

// Packets about the player: points, items, skills, pets, affects and fishing.
struct PlayerPackets : SessionTest
{
    PlayerPackets()
    {
        tables.Use();
        GameSkill::Create(skills.emplace());
        GameItem::Create(ground);
        world.Add(hero);
        world.Add(ann);
        world.Main = hero;
        player.SetMainCharacterIndex(HeroVid);
        game.SetMainActorVID(HeroVid);
        game.SetPhase(Phase_Game);

        RecordOn(model.EventRefreshLevel, "level");
        RecordOn(model.EventRefreshHp, "hp");
        RecordOn(model.EventRefreshSp, "sp");
        RecordOn(model.EventRefreshStamina, "stamina");
        RecordOn(model.EventRefreshStatus, "points");
        RecordOn(model.EventOnUpdateStatus, "status");
        RecordOn(model.EventRefreshInventory, "bag");
        RecordOn(model.EventHighlightItem, "new");
        RecordOn(model.EventOnPointChange, "point");
        RecordOn(screens.EventServerInfo_ReceivedItem, "received");
        TakeEvents();
    }

    GameTables tables{{{"ItemData", "Id,Type\n11,ITEM_TYPE_WEAPON\n12,ITEM_TYPE_FISH\n"},
                       {"LocaleItem", "name,en\n11,Old Boot\n12,Carp\n"}}};
    FakeMap map{{2000, 100}};
    FakeEntity hero{HeroVid}, ann{AnnVid, "Ann"};
    std::optional<GameSkill> skills;
    GameItem ground;
};
}

TEST_F(PlayerPackets, PointPacketsUpdatePlayer)
{
    player.SetStatus(POINT_GOLD, 1000);
    player.SetStatus(POINT_ENERGY_END_TIME, 5);
    const std::pair<PacketGCPointChange, std::string_view> rows[] = {
        {{.VID = HeroVid, .Type = POINT_LEVEL, .Amount = 1, .Value = 30},
         "ShowPointEffect(1,7) Hero.SetLevel(30) Hero.UpdateTextTailLevel(30) level point:7:1:30:1"},
        {{.VID = HeroVid, .Type = POINT_MAX_HP, .Value = 500}, "ShowPointEffect(6,7) hp point:7:6:500:0"},
        {{.VID = HeroVid, .Type = POINT_SP, .Value = 500}, "ShowPointEffect(7,7) sp point:7:7:500:0"},
        {{.VID = HeroVid, .Type = POINT_SKILL, .Value = 3}, "ShowPointEffect(28,7) point:7:28:3:0"},
        // The stamina event also stands for the energy.
        {{.VID = HeroVid, .Type = POINT_ENERGY, .Value = 0}, "ShowPointEffect(128,7) status stamina point:7:128:0:0"},
        {{.VID = HeroVid, .IsBaseStat = true, .Type = POINT_ST, .Value = 50},
         "ShowPointEffect(12,7) status point:7:12:50:0"},
        {{.VID = HeroVid, .Type = POINT_GOLD, .Value = 1500},
         "ShowPointEffect(11,7) status received:0:500:0 point:7:11:1500:0"},
        {{.VID = HeroVid, .Type = POINT_GOLD, .Value = 1400}, "ShowPointEffect(11,7) status point:7:11:1400:0"},
        {{.VID = AnnVid, .Type = POINT_LEVEL, .Value = 9},
         "ShowPointEffect(1,8) Ann.SetLevel(9) Ann.UpdateTextTailLevel(9)"},
        {{.VID = AnnVid, .Type = POINT_HP, .Value = 9}, "ShowPointEffect(5,8)"},
        {{.VID = UnknownVid, .Type = POINT_LEVEL, .Value = 9}, "ShowPointEffect(1,99)"},
    };
    for (const auto& [packet, events] : rows)
        EXPECT_EQ(Receive(packet), events);
    EXPECT_EQ(player.GetStatus(POINT_REAL_ST), 50);
    EXPECT_EQ(player.GetStatus(POINT_ST), 0) << "only the base value has changed";
    EXPECT_EQ(player.GetStatus(POINT_ENERGY_END_TIME), 0);
}

// A buff may run out while the player is dead, for example.
TEST_F(PlayerPackets, PointsOfDeadPlayerChange)
{
    FakeEntity soul{0, "Soul"};
    world.Add(soul);
    world.Main = soul;
    player.SetMainCharacterIndex(soul.GetVID());
    TakeEvents();
    EXPECT_EQ(Receive(PacketGCPointChange{.VID = HeroVid, .Type = POINT_MAX_HP, .Value = 500}),
              "ShowPointEffect(6,7) hp point:7:6:500:0");
    EXPECT_EQ(player.GetStatus(POINT_MAX_HP), 500);
}

TEST_F(PlayerPackets, PointsStayUnchangedDuringCharacterSelection)
{
    game.SetPhase(Phase_Select);
    TakeEvents();
    EXPECT_EQ(Receive(PacketGCPointChange{.VID = HeroVid, .Type = POINT_HP, .Value = 1}), "point:7:5:1:0");
    EXPECT_EQ(player.GetStatus(POINT_HP), 0);
}

TEST_F(PlayerPackets, AllPointsArriveWhileMapLoads)
{
    PacketGCPoints packet;
    packet.Points[POINT_REAL_IQ] = 254;
    game.SetPhase(Phase_Loading);
    TakeEvents();
    EXPECT_EQ(Receive(packet), "Hero.SetLevel(0) Hero.UpdateTextTailLevel(0) points status");
    EXPECT_EQ(player.GetStatus(POINT_REAL_IQ), 254);
}

TEST_F(PlayerPackets, ItemPacketsUpdateBag)
{
    constexpr int32_t Cell = 230;
    const ItemPos cell(EQUIPMENT, Cell);
    EXPECT_EQ(Receive(PacketGCItemSet2{
                  .Cell = cell, .Vnum = Boot, .Count = 3, .Flags = 4, .AntiFlags = 8, .Highlight = true}),
              "bag new:2:230");
    EXPECT_EQ(Receive(PacketGCItemUpdate{.Cell = cell, .Count = 2, .Sockets = {1, -1, 0}, .Attributes = {{{5, -7}}}}),
              "bag");
    const GameItemData& item = *player.GetItemData(ItemPos(Cell)); // the bag's numbers include the equipment
    EXPECT_EQ(item.Vnum, Boot);
    EXPECT_EQ(item.Count, 2);
    EXPECT_EQ(item.Flags, 4u);
    EXPECT_EQ(item.AntiFlags, 8u);
    EXPECT_EQ(item.Sockets[1], 0xFFFFFFFF);
    EXPECT_EQ(item.Attr[0].Value, -7);
    Receive(PacketGCItemSet{.Cell = cell, .Vnum = Boot, .Count = 1});
    EXPECT_EQ(item.Flags + item.AntiFlags + item.Sockets[0], 0u);

    log.Take();
    Receive(PacketGCItemSet{.Cell = cell, .Vnum = UnknownItem});
    EXPECT_EQ(item.Vnum, Boot);
    EXPECT_THAT(log.Take(),
                testing::ElementsAre(HasSubstr(
                    "GamePlayer.SetItemData(WindowType: 2, SlotIndex=230, ItemIndex=99) - Failed to item data")));
    EXPECT_EQ(Receive(PacketGCItemSet{.Cell = cell}), "bag");
    EXPECT_EQ(item.Vnum, 0u);
}

TEST_F(PlayerPackets, ItemsLieOnTheGround)
{
    RecordOn(model.EventOnRemoveGroundItem, "gone");
    RecordOn(model.EventOnChangeOwnershipGroundItem, "owner");
    constexpr uint32_t BootVid = 5, UnknownItemVid = 6;
    Receive(PacketGCItemGroundAdd{.X = 1990, .Y = 130, .Z = 4, .VID = BootVid, .Vnum = Boot});
    Receive(PacketGCItemGroundAdd{.VID = BootVid, .Vnum = Carp}); // ignored: there is an item with this VID
    Receive(PacketGCItemGroundAdd{.VID = UnknownItemVid, .Vnum = UnknownItem});
    EXPECT_EQ(Receive(PacketGCItemOwnership{.VID = BootVid, .OwnerVID = AnnVid, .Name = "Ann"}), "owner:5:Ann");
    EXPECT_EQ(ground.GetGroundItemPosition(BootVid), glm::vec3(10, 0.1f, 30)); // just above the ground, whatever Z is
    EXPECT_EQ(ground.GetVirtualNumberOfGroundItem(BootVid), Boot);
    EXPECT_EQ(ground.GetOwnership(BootVid), "Ann");
    EXPECT_FALSE(ground.GetGroundItemPosition(UnknownItemVid));
    EXPECT_FALSE(ground.GetOwnership(UnknownItemVid));
    EXPECT_EQ(Receive(PacketGCItemGroundDel{BootVid}), "gone:5");
    EXPECT_EQ(Receive(PacketGCItemGroundDel{UnknownItemVid}), "gone:6");
    EXPECT_FALSE(ground.GetGroundItemPosition(BootVid));
}

TEST_F(PlayerPackets, SkillsAreLearned)
{
    // The slots 7 and 8 show the highest skill learned of 112 to 115 and of 116 to 119.
    PacketGCSkillLevelNew packet;
    packet.Skills[112] = {.MasterType = 1, .Level = 20};
    packet.Skills[114] = {.MasterType = 1, .Level = 22};
    packet.Skills[119] = {.MasterType = 1, .Level = 27};
    Receive(packet);
    EXPECT_EQ(player.GetSkillIndex(7), 114);
    EXPECT_EQ(player.GetSkillLevel(7), 3) << "masters count anew from level 20";
    EXPECT_EQ(player.GetSkillIndex(8), 119);

    constexpr int32_t WarriorSkill = 1;
    EXPECT_EQ(player.GetSkillSlotIndex(WarriorSkill), std::nullopt);
    Receive(PacketGCChangeSkillGroup{1});
    EXPECT_EQ(player.GetSkillSlotIndex(WarriorSkill), 1);
    EXPECT_EQ(player.GetSkillIndex(7), 0); // the change of the group has cleared all slots
}

TEST_F(PlayerPackets, DisconnectClearsAllButRelations)
{
    player.SetName("Ilveth");
    player.SetStatus(POINT_HP, 5);
    player.SetItemData(ItemPos(3), {.Vnum = Boot, .Count = 1});
    player.AddPet({8, 34001, "Fox", {}});
    player.SetHorseCalled(true);
    player.AppendPartyMember(5, "Ann");
    player.RememberRevengeEntity(AnnVid);
    Preferences::Set("EnableMiniChat", 2); // only 1 is on
    player.ClearPlayerStatus();
    EXPECT_EQ(player.GetStatus(POINT_HP), 0);
    EXPECT_EQ(player.GetItemIndex(3), 0u);
    EXPECT_FALSE(player.HasPet());
    EXPECT_FALSE(player.IsHorseCalled());

    EXPECT_TRUE(player.GetSkillSlotIndex(SkillIndex_Riding)) << "skills that everybody can learn should be registered";
    EXPECT_TRUE(player.EnableQuickItemCompass);
    EXPECT_FALSE(player.EnableMiniChat) << "preferences should be read again";
    EXPECT_EQ(player.GetName(), "Ilveth");
    EXPECT_TRUE(player.GetPartyMember(5));
    EXPECT_TRUE(player.IsRevengeEntity(AnnVid));
    EXPECT_TRUE(player.GetMainActor());
}

TEST_F(PlayerPackets, PetCanBeReadDuringRemoval)
{
    const auto recordPet = [this] { RecordEvent(player.HasPickPet() ? "pet" : "none"); };
    model.EventAddPet.Add(*this, recordPet);
    model.EventRemovePet.Add(*this, recordPet);
    constexpr uint32_t PetVid = AnnVid, PicksUpItems = 16;
    EXPECT_EQ(Receive(PacketGCPetInfo{.VID = PetVid, .Vnum = 34001, .Name = "Fox", .Options = PicksUpItems}), "pet");
    EXPECT_EQ(player.FindPickPetActor()->GetVID(), PetVid);
    EXPECT_EQ(Receive(PacketGCPetInfo{.VID = PetVid}), "pet");
    EXPECT_FALSE(player.HasPet());
}

TEST_F(PlayerPackets, AffectsAreAddedAndRemoved)
{
    RecordOn(screens.EventAddAffect, "affect");
    RecordOn(model.EventRemoveAffect, "end");
    constexpr int32_t Now = 1000, Duration = 60; // seconds
    Receive(PacketGCTime{Now});
    EXPECT_EQ(
        Receive(PacketGCAffectAdd{{.Type = 5, .PointIdxApplyOn = POINT_ENERGY, .ApplyValue = 3, .Duration = Duration}}),
        "affect:5:128:3:60");
    EXPECT_EQ(player.GetStatus(POINT_ENERGY_END_TIME), Now + Duration);
    EXPECT_EQ(Receive(PacketGCAffectRemove{.Type = 5, .ApplyOn = POINT_ENERGY}), "end:5:128");
    Timer::SetServerTime(0);
}

TEST_F(PlayerPackets, FishingPacketsReachAnglers)
{
    RecordOn(model.EventFishingStart, "start");
    RecordOn(model.EventFishingFailure, "failure");
    RecordOn(model.EventFishingNotifyUnknown, "unknown");
    RecordOn(model.EventFishingNotify, "bites");
    RecordOn(model.EventFishingSuccess, "caught");
    // `info` is a VID, or the item that bites.
    const auto fishing = [this](EnumFishingSubheader subheader, uint32_t info) {
        constexpr uint8_t Direction = 40; // in steps of 5 degrees; models face backwards, so 200 becomes 20
        return Receive(PacketGCFishing{.Subheader = subheader, .Info = info, .Direction = Direction});
    };
    EXPECT_EQ(fishing(FISHING_SUBHEADER_GC_START, HeroVid), "Hero.StartFishing(20) start");
    EXPECT_EQ(fishing(FISHING_SUBHEADER_GC_START, AnnVid), "Ann.StartFishing(20)");
    EXPECT_EQ(fishing(FISHING_SUBHEADER_GC_STOP, HeroVid), "") << "the character isn't fishing";
    EXPECT_EQ(fishing(FISHING_SUBHEADER_GC_REACT, HeroVid), "");
    EXPECT_EQ(fishing(FISHING_SUBHEADER_GC_FAIL, UnknownVid), "");
    // The player isn't fishing, so the item counts as caught. "false" means that it is no fish.
    EXPECT_EQ(fishing(FISHING_SUBHEADER_GC_FISH, Boot), "caught:false:Old Boot");
    hero.AnswerIsFishing = true;
    EXPECT_EQ(fishing(FISHING_SUBHEADER_GC_REACT, HeroVid), "Hero.SetFishEmoticon() Hero.ReactFishing()");
    EXPECT_EQ(fishing(FISHING_SUBHEADER_GC_FISH, Carp), "bites:true:Carp");
    EXPECT_EQ(fishing(FISHING_SUBHEADER_GC_STOP, HeroVid), "Hero.StopFishing()");
    EXPECT_EQ(fishing(FISHING_SUBHEADER_GC_SUCCESS, AnnVid), "Ann.CatchSuccess()");
    EXPECT_EQ(fishing(FISHING_SUBHEADER_GC_FAIL, AnnVid), "Ann.CatchFail()");
    EXPECT_EQ(fishing(FISHING_SUBHEADER_GC_FAIL, HeroVid), "Hero.CatchFail() failure");
    world.Main = {};
    EXPECT_EQ(fishing(FISHING_SUBHEADER_GC_FISH, 0), "unknown");
    EXPECT_EQ(fishing(FISHING_SUBHEADER_GC_FISH, Carp), "");
}

TEST_F(PlayerPackets, CharactersWalkOrRun)
{
    EXPECT_EQ(Receive(PacketGCWalkMode{.VID = AnnVid, .Mode = 1}), "Ann.SetWalkMode()");
    EXPECT_EQ(Receive(PacketGCWalkMode{.VID = AnnVid, .Mode = 0}), "Ann.SetRunMode()");
    EXPECT_EQ(Receive(PacketGCWalkMode{.VID = UnknownVid, .Mode = 0}), "");
}
