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
// The main character has VID 7, another player has VID 8.
struct PlayerPackets : SessionTest
{
    PlayerPackets()
    {
        tables.Use();
        GameSkill::Create(skills.emplace());
        GameItem::Create(ground);
        world.Add(hero);
        world.Add(other);
        world.Main = hero;
        player.SetMainCharacterIndex(7);
        game.SetMainActorVID(7);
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
        RecordOn(screens.EventServerInfo_ReceivedItem, "got");
        TakeEvents();
    }

    GameTables tables{{{"ItemData", "Id,Type\n11,ITEM_TYPE_WEAPON\n12,ITEM_TYPE_FISH\n"},
                       {"LocaleItem", "name,en\n11,Old Boot\n12,Carp\n"}}};
    FakeMap map{{2000, 100}};
    FakeEntity hero{7}, other{8, "Ann"};
    std::optional<GameSkill> skills;
    GameItem ground;
};
}

TEST_F(PlayerPackets, PointPacketsUpdatePlayer)
{
    const auto change = [this](EnumPointTypes type, int32_t value, bool isBase = false, uint32_t who = 7) {
        return Receive(PacketGCPointChange{who, isBase, type, 1, value});
    };
    player.SetStatus(POINT_GOLD, 1000);
    player.SetStatus(POINT_ENERGY_END_TIME, 5);
    const std::pair<std::string, std::string_view> told[] = {
        {change(POINT_LEVEL, 30),
         "ShowPointEffect(1,7) Hero.SetLevel(30) Hero.UpdateTextTailLevel(30) level point:7:1:30:1"},
        {change(POINT_MAX_HP, 500), "ShowPointEffect(6,7) hp point:7:6:500:1"},
        {change(POINT_SP, 500), "ShowPointEffect(7,7) sp point:7:7:500:1"},
        {change(POINT_SKILL, 3), "ShowPointEffect(28,7) point:7:28:3:1"},
        {change(POINT_ENERGY, 0), "ShowPointEffect(128,7) status stamina point:7:128:0:1"},
        {change(POINT_ST, 50, true), "ShowPointEffect(12,7) status point:7:12:50:1"},
        {change(POINT_GOLD, 1500), "ShowPointEffect(11,7) status got:0:500:0 point:7:11:1500:1"},
        {change(POINT_GOLD, 1400), "ShowPointEffect(11,7) status point:7:11:1400:1"},
        {change(POINT_LEVEL, 9, false, 8), "ShowPointEffect(1,8) Ann.SetLevel(9) Ann.UpdateTextTailLevel(9)"},
        {change(POINT_HP, 9, false, 8), "ShowPointEffect(5,8)"},
        {change(POINT_LEVEL, 9, false, 99), "ShowPointEffect(1,99)"},
    };
    for (const auto& [heard, expected] : told)
        EXPECT_EQ(heard, expected);
    EXPECT_EQ(player.GetStatus(POINT_REAL_ST), 50);
    EXPECT_EQ(player.GetStatus(POINT_ST) + player.GetStatus(POINT_ENERGY_END_TIME), 0);

    game.SetPhase(Phase_Select);
    TakeEvents();
    EXPECT_EQ(change(POINT_HP, 1), "point:7:5:1:1");
    EXPECT_EQ(player.GetStatus(POINT_HP), 0);

    PacketGCPoints all;
    all.Points[POINT_MAX_MAGIC_WEP] = 9;
    all.Points[POINT_REAL_IQ] = 254;
    game.SetPhase(Phase_Loading);
    TakeEvents();
    EXPECT_EQ(Receive(all), "Hero.SetLevel(0) Hero.UpdateTextTailLevel(0) points status");
    EXPECT_EQ(player.GetStatus(POINT_REAL_IQ), 254);
}

TEST_F(PlayerPackets, ItemPacketsUpdateBag)
{
    const ItemPos cell(EQUIPMENT, 230);
    EXPECT_EQ(
        Receive(PacketGCItemSet2{.Cell = cell, .Vnum = 11, .Count = 3, .Flags = 4, .AntiFlags = 8, .Highlight = true}),
        "bag new:2:230");
    EXPECT_EQ(Receive(PacketGCItemUpdate{.Cell = cell, .Count = 2, .Sockets = {1, -1, 0}, .Attributes = {{{5, -7}}}}),
              "bag");
    const GameItemData& item = *player.GetItemData(ItemPos(230)); // the same cell
    EXPECT_EQ(fmt::format("{} {} {} {}", item.Vnum, item.Count, item.Flags, item.AntiFlags), "11 2 4 8");
    EXPECT_EQ(item.Sockets[1], 0xFFFFFFFF);
    EXPECT_EQ(item.Attr[0].Value, -7);
    Receive(PacketGCItemSet{.Cell = cell, .Vnum = 11, .Count = 1});
    EXPECT_EQ(item.Flags + item.AntiFlags + item.Sockets[0], 0u);

    log.Take();
    Receive(PacketGCItemSet{.Cell = cell, .Vnum = 99});
    EXPECT_EQ(item.Vnum, 11u);
    EXPECT_THAT(log.Take(),
                testing::ElementsAre(HasSubstr(
                    "GamePlayer.SetItemData(WindowType: 2, SlotIndex=230, ItemIndex=99) - Failed to item data")));
    EXPECT_EQ(Receive(PacketGCItemSet{.Cell = cell}), "bag");
    EXPECT_EQ(item.Vnum, 0u);
}

TEST_F(PlayerPackets, ItemsLieOnTheGround)
{
    RecordOn(model.EventOnRemoveGroundItem, "gone");
    Receive(PacketGCItemGroundAdd{.X = 1990, .Y = 130, .Z = 4, .VID = 5, .Vnum = 11});
    Receive(PacketGCItemGroundAdd{.VID = 5, .Vnum = 12}); // the VID is taken
    Receive(PacketGCItemGroundAdd{.VID = 6, .Vnum = 99}); // unknown
    Receive(PacketGCItemOwnership{5, 8, "Ann"});
    EXPECT_EQ(ground.GetGroundItemPosition(5), glm::vec3(10, 0.1f, 30));
    EXPECT_EQ(ground.GetVirtualNumberOfGroundItem(5), 11u);
    EXPECT_EQ(ground.GetOwnership(5), "Ann");
    EXPECT_FALSE(ground.GetGroundItemPosition(6) || ground.GetOwnership(6));
    EXPECT_EQ(Receive(PacketGCItemGroundDel{5}) + Receive(PacketGCItemGroundDel{6}), "gone:5gone:6");
    EXPECT_FALSE(ground.GetGroundItemPosition(5));
}

TEST_F(PlayerPackets, SkillsAreLearned)
{
    PacketGCSkillLevelNew levels;
    for (const size_t learned : {112, 114, 119})
        levels.Skills[learned] = {1, uint8_t(20 + learned - 112), 0};
    Receive(levels);
    EXPECT_EQ(player.GetSkillIndex(7), 114);
    EXPECT_EQ(player.GetSkillLevel(7), 3);
    EXPECT_EQ(player.GetSkillIndex(8), 119);

    EXPECT_EQ(player.GetSkillSlotIndex(1), std::nullopt);
    Receive(PacketGCChangeSkillGroup{1}); // a warrior's
    EXPECT_EQ(player.GetSkillSlotIndex(1), 1);
    EXPECT_EQ(player.GetSkillIndex(7), 0);
}

TEST_F(PlayerPackets, DisconnectClearsAllButPeople)
{
    player.SetName("Ilveth");
    player.SetStatus(POINT_HP, 5);
    player.SetItemData(ItemPos(3), {11, 1, 0, 0, {}, {}});
    player.AddPet({8, 34001, "Fox", {}});
    player.SetHorseCalled(true);
    player.AppendPartyMember(5, "Ann");
    player.RememberRevengeEntity(8);
    Preferences::Set("EnableMiniChat", 2); // only 1 is on
    player.ClearPlayerStatus();
    EXPECT_TRUE(player.GetStatus(POINT_HP) == 0 && player.GetItemIndex(3) == 0 && !player.HasPet() &&
                !player.IsHorseCalled());
    EXPECT_TRUE(player.GetSkillSlotIndex(SkillIndex_Riding) && player.EnableQuickItemCompass && !player.EnableMiniChat);
    EXPECT_TRUE(player.GetName() == "Ilveth" && player.GetPartyMember(5) && player.IsRevengeEntity(8) &&
                player.GetMainActor());
}

TEST_F(PlayerPackets, PetCanBeReadDuringRemoval)
{
    const auto say = [this] { RecordEvent(player.HasPickPet() ? "pet" : "none"); };
    model.EventAddPet.Add(*this, say);
    model.EventRemovePet.Add(*this, say);
    EXPECT_EQ(Receive(PacketGCPetInfo{8, 34001, "Fox", 16}), "pet");
    EXPECT_EQ(player.FindPickPetActor()->GetVID(), 8u);
    EXPECT_EQ(Receive(PacketGCPetInfo{8}), "pet");
    EXPECT_FALSE(player.HasPet());
}

TEST_F(PlayerPackets, AffectsAreAddedAndRemoved)
{
    RecordOn(screens.EventAddAffect, "affect");
    RecordOn(model.EventRemoveAffect, "end");
    Receive(PacketGCTime{1000});
    EXPECT_EQ(Receive(PacketGCAffectAdd{{.Type = 5, .PointIdxApplyOn = POINT_ENERGY, .ApplyValue = 3, .Duration = 60}}),
              "affect:5:128:3:60");
    EXPECT_EQ(player.GetStatus(POINT_ENERGY_END_TIME), 1060);
    EXPECT_EQ(Receive(PacketGCAffectRemove{5, 128}), "end:5:128");
    Timer::SetServerTime(0);
}

TEST_F(PlayerPackets, FishingPacketsReachAnglers)
{
    RecordOn(model.EventFishingStart, "start");
    RecordOn(model.EventFishingFailure, "failure");
    RecordOn(model.EventFishingNotifyUnknown, "unknown");
    RecordOn(model.EventFishingNotify, "bites");
    RecordOn(model.EventFishingSuccess, "caught");
    const auto fishing = [this](EnumFishingSubheader what, uint32_t info) {
        return Receive(PacketGCFishing{what, info, 40});
    };
    EXPECT_EQ(fishing(FISHING_SUBHEADER_GC_START, 7), "Hero.StartFishing(20) start");
    EXPECT_EQ(fishing(FISHING_SUBHEADER_GC_START, 8), "Ann.StartFishing(20)");
    EXPECT_EQ(fishing(FISHING_SUBHEADER_GC_STOP, 7) + fishing(FISHING_SUBHEADER_GC_REACT, 7) +
                  fishing(FISHING_SUBHEADER_GC_FAIL, 99),
              "");
    EXPECT_EQ(fishing(FISHING_SUBHEADER_GC_FISH, 11), "caught:false:Old Boot");
    hero.AnswerIsFishing = true;
    EXPECT_EQ(fishing(FISHING_SUBHEADER_GC_REACT, 7), "Hero.SetFishEmoticon() Hero.ReactFishing()");
    EXPECT_EQ(fishing(FISHING_SUBHEADER_GC_FISH, 12), "bites:true:Carp");
    EXPECT_EQ(fishing(FISHING_SUBHEADER_GC_STOP, 7), "Hero.StopFishing()");
    EXPECT_EQ(fishing(FISHING_SUBHEADER_GC_SUCCESS, 8), "Ann.CatchSuccess()");
    EXPECT_EQ(fishing(FISHING_SUBHEADER_GC_FAIL, 8), "Ann.CatchFail()");
    EXPECT_EQ(fishing(FISHING_SUBHEADER_GC_FAIL, 7), "Hero.CatchFail() failure");
    world.Main = {};
    EXPECT_EQ(fishing(FISHING_SUBHEADER_GC_FISH, 0), "unknown");
    EXPECT_EQ(fishing(FISHING_SUBHEADER_GC_FISH, 12), "");
    EXPECT_EQ(Receive(PacketGCWalkMode{8, 1}) + Receive(PacketGCWalkMode{8, 0}) + Receive(PacketGCWalkMode{99, 0}),
              "Ann.SetWalkMode()Ann.SetRunMode()");
}
