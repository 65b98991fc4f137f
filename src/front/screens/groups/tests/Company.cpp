#include "GroupTest.h"
#include "core/GuildLevels.h"
#include "net/packets/GCChat.h"
#include "screens/items/tests/SecondPlayer.h"
#include "server/world/Fights.h"
#include "testing/Fingers.h"
#include "ui/PopupDialogs.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
constexpr uint32_t Brakka = 502;

// Arven with the group windows, and Selka, who plays on the same server.
struct Company : GroupTest
{
    void SetUp() override
    {
        GroupTest::SetUp();
        selka.emplace(*this);
        selkasId = selka->connection->Id();
        WaitForReplies();
    }
    uint32_t SelkasId() const { return selkasId; } // valid also while she is away
    const PartyMemberInfo& Member(uint32_t pid) const { return *player.GetPartyMember(pid); }
    bool Waits(const std::function<bool()>& until) const { return FramesUntil(until); }
    void Fell(DevServer::WorldEntity& victim)
    {
        DevServer::Fights::ApplyDamage(server.GameWorld, victim, 1'000'000, DAMAGE_NORMAL, &connection->Body());
    }
    std::string Score() const
    {
        const Ref<PanelGuildWarScoreBoard> board =
            windows->Get<GuildWarBoards>().Host()->FindInChildren<PanelGuildWarScoreBoard>();
        return board ? fmt::format("{} {}, {} {}", Text(board->Host(), "Ally/Name"), Text(board->Host(), "Ally/Score"),
                                   Text(board->Host(), "Enemy/Name"), Text(board->Host(), "Enemy/Score"))
                     : "peace";
    }
    void InviteSelka()
    {
        game.SendPartyInvitePacket(selka->Vid());
        selka->Send(PacketCGPartyInviteAnswer{selka->WaitFor<PacketGCPartyInvite>().LeaderPID, true});
        EXPECT_TRUE(Waits([&] { return player.GetPartyMember(SelkasId()) && Member(SelkasId()).VID; }));
    }

    std::optional<SecondPlayer> selka;
    uint32_t selkasId = 0;
};
}

// A press on "OK" that began before an invitation is for the dialog shown then. The invitation waits.
TEST_F(Company, InvitationIsntAcceptedByAccident)
{
    const Ref<UI::Dialogs::PopupDialogInfo> dialog = windows->Get<UI::Dialogs::PopupDialogInfo>();
    const Ref<Object> ok = dialog->Host()->Find("Dialog/Buttons/ButtonOk");
    hero.AnswerGetDistance = 1;
    dialog->ShowDialog("", "Drop Blue Potion?", "OK", [] { RecordEvent("dropped"); }, "CANCEL", nullptr);
    Frames(2);
    Finger finger;
    finger.Down(ok);
    for (int i = 0; i < 2; ++i)
        selka->Send(PacketCGPartyInvite{hero.VID});
    WaitForReplies();
    finger.Up();
    EXPECT_EQ(TakeEvents(), "dropped");
    EXPECT_TRUE(dialog->Host()->Active());
    Tap(ok); // ignored: nobody reads that fast
    WaitForReplies();
    EXPECT_TRUE(player.GetPartyMembers().empty());

    dialog->ShowDialog("", "Something else?", "OK", nullptr, "", nullptr);
    for (int answer = 0; answer < 2; ++answer)
    {
        Frames(11);
        Tap(ok);
    }
    EXPECT_TRUE(Waits([&] { return !player.GetPartyMembers().empty(); }));
    EXPECT_FALSE(dialog->Host()->Active());
}

TEST_F(Company, PartyMembersGetRoles)
{
    selka->Send(PacketCGPartyInvite{hero.VID});
    const Ref<UI::Dialogs::PopupDialogInfo> question = windows->Get<UI::Dialogs::PopupDialogInfo>();
    ASSERT_TRUE(Waits([&] { return question->Host()->ActiveInTree(); }));
    EXPECT_EQ(Text(question->Host(), "Dialog/Message"), "Selka " + TR::LocalizeGame("PARTY_DO_YOU_JOIN"));
    hero.AnswerGetDistance = 60;
    Press(question->Host(), "Dialog/Buttons/ButtonOk");
    WaitForReplies();
    EXPECT_TRUE(player.GetPartyMembers().empty()) << "she is too far away";

    const int32_t alone = selka->connection->Point(POINT_MAX_HP);
    InviteSelka();
    EXPECT_TRUE(selka->connection->Body().visibleState.StateFlag & ADD_CHARACTER_STATE_PARTY);
    const auto members = party->Find("Canvas/Members/List")->AllInChildren<PartyRowCellView>();
    members.at(1)->OnSelected();
    Touch(ToggleAt(party, "Cards/Place/Card/Roles/Choice/State3"));
    EXPECT_TRUE(
        Waits([&] { return Member(SelkasId()).State == PARTY_ROLE_TANKER && Member(SelkasId()).Affects[1] > 0; }));
    selka->WaitFor<PacketGCPartyUpdate>(
        [&](const auto& told) { return told.PID == SelkasId() && told.State == PARTY_ROLE_TANKER; });
    EXPECT_EQ(selka->connection->Point(POINT_MAX_HP), alone + Member(SelkasId()).Affects[1]);

    selka->connection->SetPoint(POINT_HP, selka->connection->Point(POINT_MAX_HP) / 2);
    EXPECT_TRUE(Waits([&] { return Member(SelkasId()).HPPercentage == 50; }));
    selka->Disconnect();
    EXPECT_TRUE(Waits([&] { return !Member(SelkasId()).VID; }));
    Frames(1, 0.01);
    EXPECT_FALSE(members.at(1)->Host()->Find("Container/Button/Texts/Health")->Active());
    EXPECT_EQ(Text(members.at(1)->Host(), "Container/Button/Texts/MemberName"), "Selka");
    selka.emplace(*this);
    EXPECT_TRUE(Waits([&] { return Member(SelkasId()).VID && Member(SelkasId()).HPPercentage == 50; }));

    Touch(ToggleAt(party, "Buttons/ToggleSetting"));
    Press(party, "Cards/Setting/ButtonDisband");
    EXPECT_TRUE(Waits([&] { return player.GetPartyMembers().empty(); }));
    EXPECT_EQ(selka->WaitFor<PacketGCPartyRemove>().PID, SelkasId());
    EXPECT_EQ(selka->connection->Point(POINT_MAX_HP), alone);
}

TEST_F(Company, BuildingsAppearAndDisappear)
{
    constexpr uint16_t Smithy = 14043;
    const glm::vec2 land = server.GameWorld.atlas.Find("map_a1/guild-1")->position,
                    onMap = land - server.GameWorld.atlas.MapOriginAt(land);
    connection->Body().SetPosition(land);
    selka->connection->Body().SetPosition(land + glm::vec2(6));
    const std::string build =
        fmt::format("/build c {} {} {} 0 0 90", Smithy, int32_t(onMap.x) * 100, int32_t(onMap.y) * 100);
    game.SendChatPacket(build, CHAT_TYPE_TALKING);
    const auto built = selka->WaitFor<PacketGCCharacterAdd>([](const auto& one) { return one.Type == TYPE_BUILDING; });
    EXPECT_EQ(built.Race, Smithy);
    game.SendChatPacket(build, CHAT_TYPE_TALKING);
    EXPECT_THAT(WaitForEvent("info"), testing::HasSubstr("Another building stands there."));
    // Refused: she isn't the master.
    selka->Send(PacketCGChat{CHAT_TYPE_TALKING, fmt::format("/build d {}", built.VID)});
    selka->WaitFor<PacketGCChat>([](const auto& told) { return told.Message.find("MASTER") != std::string::npos; });
    game.SendChatPacket(fmt::format("/build d {}", built.VID), CHAT_TYPE_TALKING);
    selka->WaitFor<PacketGCCharacterDelete>([&](const auto& gone) { return gone.VID == built.VID; });
}

TEST_F(Company, InvitedApplicantJoinsAtOnce)
{
    game.SendPartyInvitePacket(Brakka);
    WaitForReplies();
    selka->Send(PacketCGChat{CHAT_TYPE_TALKING, fmt::format("/party_request {}", hero.VID)});
    EXPECT_THAT(WaitForEvent("info"), testing::HasSubstr("Selka would like to join your party."));
    game.SendPartyInvitePacket(selka->Vid());
    EXPECT_TRUE(Waits([&] { return player.GetPartyMember(SelkasId()) != nullptr; }));
}

TEST_F(Company, NewGuildFightsWar)
{
    server.GameWorld.guilds.RemoveMember(server.GameWorld, *server.GameWorld.guilds.Of(connection->Id()),
                                         connection->Id());
    WaitForReplies();
    connection->Send(PacketGCRequestMakeGuild{});
    const auto prompt = [this] {
        const Ref<Object> prompts = canvas->FindDeep("GuildPrompts");
        return prompts ? prompts->Find("GuildName") : prompts;
    };
    ASSERT_TRUE(Waits([&] { return prompt() && prompt()->ActiveInTree(); }));
    prompt()->Find("Dialog/InputPassword")->Get<InputField>()->Set(" Iron Hounds ");
    Press(prompt(), "Dialog/Buttons/ButtonOk");
    ASSERT_TRUE(Waits([&] { return guild.GetGuildName() == "Iron Hounds" && guild.GetGuildMasterName() == "Arven"; }));
    WaitForReplies(); // the remaining packets of a new guild
    EXPECT_EQ(guild.GetGradeData().size(), 15u);
    game.SendGuildAddMemberPacket(selka->Vid());
    selka->WaitFor<PacketGCGuild>([](const auto& told) { return told.Subheader == GUILD_SUBHEADER_GC_GUILD_INVITE; });
    selka->Send(PacketCGGuild::InviteAnswer(guild.GetGuildId(), true));
    ASSERT_TRUE(Waits([&] { return guild.IsMemberByName("Selka"); }));
    connection->SetPoint(POINT_EXP, 600'000);
    WaitForReplies();
    game.SendGuildOfferPacket(600'000); // a guild counts in hundreds
    WaitForReplies();
    EXPECT_EQ(guild.GetGuildLevel(), 2u);
    EXPECT_EQ(guild.GetGuildNextExperience(), GuildExperience(2) - 6000);

    game.SendChatPacket("/war Amberfall 0", CHAT_TYPE_TALKING);
    WaitForReplies();
    EXPECT_TRUE(Waits([&] { return Score() == "Iron Hounds(2) 0, Amberfall(1) 0"; }));
    DevServer::WorldEntity& brakka = *server.GameWorld.FindEntity(Brakka);
    EXPECT_TRUE(DevServer::Fights::CanAttack(server.GameWorld, selka->connection->Body(), brakka) ||
                server.GameWorld.atlas.HasAttribute(brakka.Destination(), AttrFlags::BanPK));
    Fell(brakka);
    WaitForReplies();
    EXPECT_EQ(Score(), "Iron Hounds(2) 1, Amberfall(1) 0");
    selka->Disconnect();
    EXPECT_TRUE(Waits([&] { return Score() == "Iron Hounds(1) 1, Amberfall(1) 0"; }));
    Platform::Clock::Skip(DevServer::Wars::Duration / 1000 + 1);
    EXPECT_TRUE(Waits([&] { return Score() == "peace"; }));
    WaitForReplies();
    EXPECT_TRUE(guild.GetEnemyGuildIds().empty());
}

// Only the leader of the challenged guild is asked, and may refuse.
TEST_F(Company, LeaderIsAskedBeforeWar)
{
    selka->connection->SetPoint(POINT_GOLD, 300'000);
    selka->Send(PacketCGGuildAnswerMake{"Old Harbour"});
    selka->WaitFor<PacketGCGuild>([](const auto& told) { return told.Subheader == GUILD_SUBHEADER_GC_INFO; });
    const auto declare = [&] {
        selka->Send(PacketCGChat{CHAT_TYPE_TALKING, "/war " + guild.GetGuildName() + " 0"});
        const auto asked = [this] { return canvas->FindDeep("AcceptWar"); };
        EXPECT_TRUE(Waits([&] { return asked() && asked()->ActiveInTree(); }));
        EXPECT_EQ(asked()->Find("Dialog/GuildName")->Get<InputField>()->Value(), "Old Harbour");
        EXPECT_TRUE(ToggleAt(asked(), "Dialog/Types/Toggle0")->On());
        return asked();
    };
    Press(declare(), "Dialog/Buttons/ButtonCancel");
    WaitForReplies();
    EXPECT_EQ(Score(), "peace");
    Press(declare(), "Dialog/Buttons/ButtonOk");
    EXPECT_TRUE(Waits([&] { return Score() == "Ravenmoor(2) 0, Old Harbour(1) 0"; })) << Score();
}
