#include "GroupTest.h"
#include "server/world/Leveling.h"
#include "testing/Fingers.h"
#include <random>

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
constexpr uint32_t Odrin = 7, Wren = 8;

struct PartyPanel : GroupTest
{
    void Join(uint32_t pid, std::string name, uint32_t vid, EnumPartyRole role = PARTY_ROLE_NORMAL)
    {
        QueuePacket(PacketGCPartyAdd{pid, std::move(name)});
        if (vid) QueuePacket(PacketGCPartyLink{pid, vid});
        if (vid) QueuePacket(PacketGCPartyUpdate{pid, role, 50, {0, 3}});
        game.Update();
    }
    void FormParty()
    {
        Join(connection->Id(), player.GetName(), hero.VID, PARTY_ROLE_LEADER);
        Join(Odrin, "Odrin", 70, PARTY_ROLE_BUFFER);
        Join(Wren, " ", 0);
        Frames(1, 0.01);
        OnlyNote();
    }
    // Each row with its members. A star marks the selected member, a dash members who aren't linked.
    std::string Shown() const
    {
        std::string all;
        for (const Ref<PartyRowCellView>& member :
             party->Find("Canvas/Members/List")->AllInChildren<PartyRowCellView>())
            if (const PartyData* data = member->Data())
                all +=
                    fmt::format("{}{}{} ", data->CharacterName, data->Selected() ? "*" : "", data->IsLinked ? "" : "-");
            else
                all += "nobody ";
        return party->Find("Canvas")->Get<Canvas>()->Enabled() ? all : "none";
    }
    std::string Offered() const
    {
        std::string all;
        for (int role = 0; role < PARTY_ROLE_MAX_NUM; ++role)
            if (party->Find(fmt::format("Cards/Place/Card/Roles/Choice/State{}", role))->Active())
                all += std::to_string(role);
        return all;
    }
    void Choose(std::string_view name) const
    {
        for (const Ref<PartyRowCellView>& member :
             party->Find("Canvas/Members/List")->AllInChildren<PartyRowCellView>())
            if (member->Data() && member->Data()->CharacterName == name) member->OnSelected();
    }
    bool IsCardOpen() const { return party->Find("Cards/Place/Card")->Active(); }
};
}

TEST_F(PartyPanel, ListShowsPartyMembers)
{
    EXPECT_EQ(Shown(), "none");
    FormParty();
    EXPECT_EQ(Shown(), "Arven Odrin " + TR::LocalizeGame("PARTY_MEMBER_OFFLINE") + "- nobody ");
    EXPECT_FALSE(party->Find("Cards/Setting")->Active());

    Receive(PacketGCPartyUnlink{{Odrin, 70}});
    EXPECT_THAT(Shown(), testing::HasSubstr("Odrin- "));
    Join(Odrin, "Odrin", 71, PARTY_ROLE_BUFFER);
    EXPECT_THAT(Shown(), testing::HasSubstr("Odrin "));
    Receive(PacketGCPartyRemove{Wren});
    EXPECT_EQ(Shown(), "Arven Odrin ");
    EXPECT_FALSE(player.GetPartyMember(Wren));
    Receive(PacketGCPartyRemove{99});
    Join(Wren, "Wren", 72);
    Frames(1, 0.01);
    Choose("Wren");
    EXPECT_TRUE(IsCardOpen());
    Receive(PacketGCPartyRemove{Wren});
    EXPECT_FALSE(IsCardOpen()) << "the member has left the party";

    Receive(PacketGCPartyUnlink{{connection->Id(), hero.VID}}); // while the player changes lands
    EXPECT_EQ(Shown(), "Arven- Odrin- ");
    Receive(PacketGCPartyRemove{connection->Id()});
    EXPECT_EQ(Shown(), "none");
    EXPECT_TRUE(player.GetPartyMembers().empty());
    EXPECT_FALSE(party->Find("Buttons/ToggleHide")->Active() || party->Find("Buttons/ToggleSetting")->Active());
}

TEST_F(PartyPanel, SelectingMemberDoesntStopJoystickRun)
{
    FormParty();
    FakeEntity odrin{70, "Odrin"};
    world.Add(odrin);
    for (const bool runs : {true, false})
    {
        player.JoystickDragging = runs;
        TakeEvents();
        Choose("Odrin");
        EXPECT_EQ(TakeEvents().find("Hero.Stop()") == std::string::npos, runs);
    }
}

TEST_F(PartyPanel, RolesFollowLeadership)
{
    FormParty();
    for (const auto& [level, offered] :
         {std::pair<uint8_t, const char*>{9, ""}, {10, "2"}, {15, "26"}, {19, "26"}, {24, "2346"}, {30, "234567"}})
    {
        player.SetSkillLevel(SkillIndex_Tongsol, DevServer::SkillGradeOf(level), level);
        Choose("Odrin");
        EXPECT_EQ(Offered(), offered) << "level " << int(level);
        ChatWindowEvents::Instance().OnPartyUnSelectMember();
    }
    Choose("Arven");
    EXPECT_EQ(Offered(), "") << "the leader's role can't be changed";
    EXPECT_FALSE(party->Find("Cards/Place/Card/Roles/StateKick")->Active());
}

TEST_F(PartyPanel, RoleIsRequestedOnce)
{
    FormParty();
    player.SetSkillLevel(SkillIndex_Tongsol, 2, 30);
    Choose("Odrin");
    const auto role = [this](int number) {
        return ToggleAt(party, fmt::format("Cards/Place/Card/Roles/Choice/State{}", number));
    };
    EXPECT_TRUE(role(PARTY_ROLE_BUFFER)->On() && IsCardOpen());
    Touch(role(PARTY_ROLE_TANKER));
    EXPECT_EQ(TakeRequests(), "role 7 4 false;role 7 3 true;");
    Receive(PacketGCPartyUpdate{Odrin, PARTY_ROLE_NORMAL, 50, {}});
    Receive(PacketGCPartyUpdate{Odrin, PARTY_ROLE_TANKER, 50, {}});
    EXPECT_EQ(TakeRequests(), "");
    EXPECT_TRUE(role(PARTY_ROLE_TANKER)->On());
    Touch(role(PARTY_ROLE_TANKER));
    EXPECT_EQ(TakeRequests(), "role 7 3 false;");

    Touch(ToggleAt(party, "Cards/Place/Card/Roles/StateKick"));
    EXPECT_EQ(TakeRequests(), "remove 7;");
    EXPECT_FALSE(IsCardOpen());
    Receive(PacketGCPartyUpdate{connection->Id(), PARTY_ROLE_NORMAL, 50, {}});
    Choose("Arven");
    Choose("Odrin");
    EXPECT_FALSE(role(PARTY_ROLE_TANKER)->Interactable) << "only the leader gives roles";
}

TEST_F(PartyPanel, CardMakesRoomForEnemyHealth)
{
    FormParty();
    bool isFoeShown = true;
    windows->Get<PanelParty>().IsEnemyShown = [&] { return isFoeShown; };
    const auto top = [&] {
        Frames(1, 0.01);
        return -Rectangle::Of(*party->Find("Cards"))->Position().y;
    };
    const float alone = top();
    Choose("Odrin");
    const float beside = top();
    EXPECT_GT(beside, alone);
    isFoeShown = false;
    EXPECT_EQ(top(), beside) << "the buttons stay below the finger";
    Press(party, "Cards/Place/Card/Header/ButtonClose");
    EXPECT_EQ(top(), alone);
}

// The late answers of a slow server cause no new requests.
TEST_F(PartyPanel, SharingIsRequestedOnce)
{
    FormParty();
    const Ref<Toggle> level = ToggleAt(party, "Cards/Setting/Distribution/Choice/Level"),
                      parity = ToggleAt(party, "Cards/Setting/Distribution/Choice/Parity");
    Receive(PacketGCPartyParameter{PARTY_EXP_DISTRIBUTION_NON_PARITY});
    for (const Ref<Toggle>& toggle : {parity, level, parity})
        Touch(toggle);
    EXPECT_EQ(TakeRequests(), "share 1;share 0;share 1;");
    for (const auto type :
         {PARTY_EXP_DISTRIBUTION_PARITY, PARTY_EXP_DISTRIBUTION_NON_PARITY, PARTY_EXP_DISTRIBUTION_PARITY})
        Receive(PacketGCPartyParameter{type});
    EXPECT_EQ(TakeRequests(), "");
    EXPECT_TRUE(parity->On() && !level->On());
}

TEST_F(PartyPanel, SettingsCloseOnTapInWorld)
{
    FormParty();
    const Ref<Object> settings = party->Find("Cards/Setting"), share = settings->Find("ButtonDistribution");
    Tap(party->Find("Buttons/ToggleSetting"));
    Frames(5);
    Tap(share);
    EXPECT_TRUE(settings->Active() && !share->Active());
    Finger finger;
    finger.Down({5, 5}); // in the world
    finger.Up();
    EXPECT_FALSE(settings->Active());
}

// List and model agree after packets in any order.
TEST_F(PartyPanel, ListAcceptsAnyOrderAndName)
{
    OpenGuild();
    OnlyNote();
    constexpr const char* Names[] = {
        "", " ", "<b>Odrin</b>", "a\nb", "\u0645\u0631\u062d\u0628\u0627", "WWWWWWWWWWWWWWWWWWWWWWWW"};
    std::mt19937 random{8};
    const auto below = [&](uint32_t limit) { return uint32_t(random() % limit); };
    for (int i = 0; i < 3000; ++i)
    {
        const uint32_t pid = below(12), vid = below(8) ? 60 + pid : hero.VID;
        switch (below(7))
        {
        case 0: QueuePacket(PacketGCPartyAdd{pid, Names[below(uint32_t(std::size(Names)))]}); break;
        case 1: QueuePacket(PacketGCPartyLink{pid, vid}); break;
        case 2: QueuePacket(PacketGCPartyUnlink{{pid, vid}}); break;
        case 3:
            QueuePacket(
                PacketGCPartyUpdate{pid, EnumPartyRole(below(10)), uint8_t(below(256)), {int16_t(below(65536)), 1}});
            break;
        case 4: QueuePacket(PacketGCPartyRemove{pid}); break;
        case 5:
            QueuePacket(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_WAR,
                                      .GuildWar = {{below(3), below(3), 0, EnumGuildWarState(below(7))}}});
            break;
        default:
            Choose(Names[2]);
            windows->DispatchCommand(
                fmt::format("WarUC {} {} {} {}", below(3), below(9), below(3), below(2) ? "1 0" : "x"));
        }
        if (below(20)) continue;
        Frames(1, 0.01);
        ASSERT_EQ(party->Get<PanelPartyController>()->Count(), player.GetPartyMembers().size());
    }
    TakeRequests();
    log.Take(); // warnings about unknown members
}
