#include "GroupTest.h"
#include "server/world/Leveling.h"
#include "testing/Fingers.h"
#include <random>

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
constexpr uint32_t Odrin = 7, Wren = 8; // PIDs

struct PartyPanel : GroupTest
{
    // Adds a member. One without a VID is offline.
    void Join(uint32_t pid, std::string name, uint32_t vid, EnumPartyRole role = PARTY_ROLE_NORMAL)
    {
        QueuePacket(PacketGCPartyAdd{pid, std::move(name)});
        if (vid)
        {
            constexpr uint8_t HealthPercentage = 50;
            QueuePacket(PacketGCPartyLink{pid, vid});
            QueuePacket(PacketGCPartyUpdate{pid, role, HealthPercentage, {0, 3}}); // 3: a bonus from the party
        }
        game.Update();
    }
    void FormParty() // of Arven, who leads it, Odrin, and Wren, who is offline
    {
        Join(connection->Id(), player.GetName(), hero.VID, PARTY_ROLE_LEADER);
        Join(Odrin, "Odrin", 70, PARTY_ROLE_BUFFER);
        Join(Wren, " ", 0); // the list replaces a blank name by "offline"
        Frames(1, 0.01);
        RecordRequests();
    }
    // The names in the list. A star marks the selected member, a dash members who aren't linked, "(empty)" a free cell.
    std::string ShownMembers() const
    {
        if (!party->Find("Canvas")->Get<Canvas>()->Enabled()) return "(hidden)";
        std::string all;
        for (const Ref<PartyRowCellView>& member :
             party->Find("Canvas/Members/List")->AllInChildren<PartyRowCellView>())
        {
            const PartyData* data = member->Data();
            if (!data)
            {
                all += "(empty) ";
                continue;
            }
            all += data->CharacterName;
            if (data->Selected()) all += "*";
            if (!data->IsLinked) all += "-";
            all += " ";
        }
        return all;
    }
    std::string AvailableRoles() const // those offered on the selected member's card, as numbers: "26"
    {
        std::string all;
        for (int role = 0; role < PARTY_ROLE_MAX_NUM; ++role)
            if (party->Find(fmt::format("Cards/Place/Card/Roles/Choice/State{}", role))->Active())
                all += std::to_string(role);
        return all;
    }
    void SelectMember(std::string_view name) const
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
    EXPECT_EQ(ShownMembers(), "(hidden)");
    FormParty();
    EXPECT_EQ(ShownMembers(), "Arven Odrin " + TR::LocalizeGame("PARTY_MEMBER_OFFLINE") + "- (empty) ");
    EXPECT_FALSE(party->Find("Cards/Setting")->Active());

    Receive(PacketGCPartyUnlink{{Odrin, 70}});
    EXPECT_THAT(ShownMembers(), testing::HasSubstr("Odrin- "));
    Join(Odrin, "Odrin", 71, PARTY_ROLE_BUFFER);
    EXPECT_THAT(ShownMembers(), testing::HasSubstr("Odrin "));
    Receive(PacketGCPartyRemove{Wren});
    EXPECT_EQ(ShownMembers(), "Arven Odrin ");
    EXPECT_FALSE(player.GetPartyMember(Wren));
    Receive(PacketGCPartyRemove{99}); // not a member
    Join(Wren, "Wren", 72);
    Frames(1, 0.01);
    SelectMember("Wren");
    EXPECT_TRUE(IsCardOpen());
    Receive(PacketGCPartyRemove{Wren});
    EXPECT_FALSE(IsCardOpen()) << "the member has left the party";

    Receive(PacketGCPartyUnlink{{connection->Id(), hero.VID}}); // a land change unlinks all members
    EXPECT_EQ(ShownMembers(), "Arven- Odrin- ");
    Receive(PacketGCPartyRemove{connection->Id()});
    EXPECT_EQ(ShownMembers(), "(hidden)");
    EXPECT_TRUE(player.GetPartyMembers().empty());
    EXPECT_FALSE(party->Find("Buttons/ToggleHide")->Active() || party->Find("Buttons/ToggleSetting")->Active());
}

TEST_F(PartyPanel, SelectingMemberDoesntStopJoystickRun)
{
    FormParty();
    FakeEntity odrin{70, "Odrin"};
    world.Add(odrin);
    player.JoystickDragging = true;
    TakeEvents();
    SelectMember("Odrin");
    EXPECT_THAT(TakeEvents(), testing::Not(testing::HasSubstr("Hero.Stop()")));
    player.JoystickDragging = false;
    SelectMember("Odrin");
    EXPECT_THAT(TakeEvents(), testing::HasSubstr("Hero.Stop()"));
}

TEST_F(PartyPanel, TapIsIgnoredWhenMembersMove)
{
    FormParty();
    Frames(1, 0.1);
    const auto cells = party->Find("Canvas/Members/List")->AllInChildren<PartyRowCellView>();
    Finger finger;
    finger.Down(cells.at(1)->Host()->Find("Container/Button"));
    Receive(PacketGCPartyUpdate{Odrin, PARTY_ROLE_BUFFER, /*HealthPercentage=*/20, {}});
    finger.Up();
    EXPECT_THAT(ShownMembers(), testing::HasSubstr("Odrin*"));
    finger.Down(cells.at(0)->Host()->Find("Container/Button"));
    Receive(PacketGCPartyRemove{Odrin}); // the next member moves up
    finger.Up();
    EXPECT_THAT(ShownMembers(), testing::HasSubstr("Arven*"));
    finger.Down(cells.at(1)->Host()->Find("Container/Button"));
    Receive(PacketGCPartyRemove{Wren});
    Join(Odrin, "Odrin", 70);
    finger.Up();
    EXPECT_THAT(ShownMembers(), testing::HasSubstr("Arven* Odrin "));
}

TEST_F(PartyPanel, AvailableRolesDependOnLeadership)
{
    FormParty();
    const struct
    {
        uint8_t level; // 24 counts as 25, and 30 as 41: see LeadershipLevel()
        const char* roles;
    } rows[] = {{9, ""}, {10, "2"}, {15, "26"}, {19, "26"}, {24, "2346"}, {30, "234567"}};
    for (const auto& [level, roles] : rows)
    {
        player.SetSkillLevel(SkillIndex_Tongsol, DevServer::SkillGradeOf(level), level);
        SelectMember("Odrin");
        EXPECT_EQ(AvailableRoles(), roles) << "level " << int(level);
        ChatWindowEvents::Instance().OnPartyUnSelectMember();
    }
    SelectMember("Arven");
    EXPECT_EQ(AvailableRoles(), "") << "the leader's role can't be changed";
    EXPECT_FALSE(party->Find("Cards/Place/Card/Roles/StateKick")->Active());
}

TEST_F(PartyPanel, RoleIsRequestedOnce)
{
    FormParty();
    player.SetSkillLevel(SkillIndex_Tongsol, 2, 30);
    SelectMember("Odrin");
    const auto role = [this](int number) {
        return ToggleAt(party, fmt::format("Cards/Place/Card/Roles/Choice/State{}", number));
    };
    EXPECT_TRUE(role(PARTY_ROLE_BUFFER)->On() && IsCardOpen());
    Click(role(PARTY_ROLE_TANKER));
    EXPECT_EQ(TakeRequests(), "role 7 4 false;role 7 3 true;");
    Receive(PacketGCPartyUpdate{Odrin, PARTY_ROLE_NORMAL, 50, {}});
    Receive(PacketGCPartyUpdate{Odrin, PARTY_ROLE_TANKER, 50, {}});
    EXPECT_EQ(TakeRequests(), "");
    EXPECT_TRUE(role(PARTY_ROLE_TANKER)->On());
    Click(role(PARTY_ROLE_TANKER));
    EXPECT_EQ(TakeRequests(), "role 7 3 false;");

    Click(ToggleAt(party, "Cards/Place/Card/Roles/StateKick"));
    EXPECT_EQ(TakeRequests(), "remove 7;");
    EXPECT_FALSE(IsCardOpen());
    Receive(PacketGCPartyUpdate{connection->Id(), PARTY_ROLE_NORMAL, 50, {}});
    SelectMember("Arven");
    SelectMember("Odrin");
    EXPECT_FALSE(role(PARTY_ROLE_TANKER)->Interactable) << "only the leader gives roles";
}

TEST_F(PartyPanel, CardMakesRoomForEnemyHealth)
{
    FormParty();
    bool isEnemyShown = true;
    windows->Get<PanelParty>().IsEnemyShown = [&] { return isEnemyShown; };
    const auto top = [&] {
        Frames(1, 0.01);
        return -Rectangle::Of(*party->Find("Cards"))->Position().y;
    };
    const float defaultTop = top();
    SelectMember("Odrin");
    const float topBelowEnemy = top();
    EXPECT_GT(topBelowEnemy, defaultTop);
    isEnemyShown = false;
    EXPECT_EQ(top(), topBelowEnemy) << "the buttons should stay below the finger";
    Press(party, "Cards/Place/Card/Header/ButtonClose");
    EXPECT_EQ(top(), defaultTop);
}

// The late replies of a slow server shouldn't cause new requests.
TEST_F(PartyPanel, ExperienceSharingIsRequestedOnce)
{
    FormParty();
    const Ref<Toggle> level = ToggleAt(party, "Cards/Setting/Distribution/Choice/Level");
    const Ref<Toggle> parity = ToggleAt(party, "Cards/Setting/Distribution/Choice/Parity");
    Receive(PacketGCPartyParameter{PARTY_EXP_DISTRIBUTION_NON_PARITY});
    for (const Ref<Toggle>& toggle : {parity, level, parity})
        Click(toggle);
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
    const Ref<Object> settings = party->Find("Cards/Setting");
    const Ref<Object> distributionButton = settings->Find("ButtonDistribution");
    Tap(party->Find("Buttons/ToggleSetting"));
    RunFor(0.5);
    Tap(distributionButton);
    EXPECT_TRUE(settings->Active());
    EXPECT_FALSE(distributionButton->Active()) << "the choice should have replaced the button";
    Finger finger;
    finger.Down({5, 5}); // in the world
    finger.Up();
    EXPECT_FALSE(settings->Active());
}

TEST_F(PartyPanel, ListMatchesModelAfterRandomPackets)
{
    OpenGuildWindow();
    RecordRequests();
    constexpr const char* Names[] = {
        "", " ", "<b>Odrin</b>", "a\nb", "\u0645\u0631\u062d\u0628\u0627", "WWWWWWWWWWWWWWWWWWWWWWWW"};
    std::mt19937 random{8};
    const auto below = [&](uint32_t limit) { return uint32_t(random() % limit); }; // from 0 to limit - 1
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
            SelectMember(Names[2]);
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
