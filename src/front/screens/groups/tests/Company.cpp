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
constexpr uint32_t Brakka = 502; // PID and VID of a companion, the only member of the guild Amberfall

// Arven with the group windows, and Selka, who plays on the same server.
struct TwoPlayers : GroupTest
{
    void SetUp() override
    {
        GroupTest::SetUp();
        selka.emplace(*this);
        selkasId = selka->connection->Id();
        WaitForReplies();
    }
    const PartyMemberInfo* SelkaInParty() const { return player.GetPartyMember(selkasId); } // or null
    bool IsSelkaLinked() const { return SelkaInParty() && SelkaInParty()->VID; }
    void InviteSelka()
    {
        game.SendPartyInvitePacket(selka->Vid());
        const uint32_t leaderId = selka->WaitFor<PacketGCPartyInvite>().LeaderPID; // a VID, despite its name
        selka->Send(PacketCGPartyInviteAnswer{leaderId, true});
        ASSERT_TRUE(FramesUntil([&] { return IsSelkaLinked(); }));
    }
    // Lets Arven leave the old guild and found another, which Selka joins.
    void FoundGuild(const std::string& name)
    {
        auto& guilds = server.GameWorld.guilds;
        guilds.RemoveMember(server.GameWorld, *guilds.Of(connection->Id()), connection->Id());
        WaitForReplies();
        connection->Send(PacketGCRequestMakeGuild{});
        const auto nameDialog = [this] {
            const Ref<Object> prompts = canvas->FindDeep("GuildPrompts");
            return prompts ? prompts->Find("GuildName") : prompts;
        };
        ASSERT_TRUE(FramesUntil([&] { return nameDialog() && nameDialog()->ActiveInTree(); }));
        nameDialog()->Find("Dialog/InputPassword")->Get<InputField>()->Set(" " + name + " ");
        Press(nameDialog(), "Dialog/Buttons/ButtonOk");
        ASSERT_TRUE(FramesUntil([&] { return guild.GetGuildName() == name && guild.GetGuildMasterName() == "Arven"; }));
        WaitForReplies(); // the remaining packets of a new guild
        game.SendGuildAddMemberPacket(selka->Vid());
        selka->WaitFor<PacketGCGuild>(
            [](const auto& packet) { return packet.Subheader == GUILD_SUBHEADER_GC_GUILD_INVITE; });
        selka->Send(PacketCGGuild::InviteAnswer(guild.GetGuildId(), true));
        ASSERT_TRUE(FramesUntil([&] { return guild.IsMemberByName("Selka"); }));
    }
    // The guilds with the number of members who are online, and their points: "Ravenmoor(2) 0, Amberfall(1) 0".
    std::string WarScore() const
    {
        const Ref<PanelGuildWarScoreBoard> board =
            windows->Get<GuildWarBoards>().Host()->FindInChildren<PanelGuildWarScoreBoard>();
        if (!board) return "no war";
        return fmt::format("{} {}, {} {}", Text(*board, "Ally/Name"), Text(*board, "Ally/Score"),
                           Text(*board, "Enemy/Name"), Text(*board, "Enemy/Score"));
    }

    std::optional<SecondPlayer> selka;
    uint32_t selkasId = 0; // PID, valid also while she is offline
};
}

TEST_F(TwoPlayers, InvitationIsntAcceptedByAccident)
{
    const Ref<UI::Dialogs::PopupDialogInfo> dialog = windows->Get<UI::Dialogs::PopupDialogInfo>();
    const Ref<Object> ok = dialog->Host()->Find("Dialog/Buttons/ButtonOk");
    hero.AnswerGetDistance = 1;
    dialog->ShowDialog("", "Drop Blue Potion?", "OK", [] { RecordEvent("dropped"); }, "CANCEL", nullptr);
    RunFor(0.2);
    Finger finger;
    finger.Down(ok);
    for (int invitations = 0; invitations < 2; ++invitations) // the dialog drops the second, equal one
        selka->Send(PacketCGPartyInvite{hero.VID});
    WaitForReplies();
    finger.Up();
    EXPECT_EQ(TakeEvents(), "dropped") << "the press should count for the dialog shown when it began";
    EXPECT_TRUE(dialog->Host()->Active()) << "the invitation should be shown now";
    Tap(ok); // ignored: nobody reads that fast
    WaitForReplies();
    EXPECT_TRUE(player.GetPartyMembers().empty());

    dialog->ShowDialog("", "Something else?", "OK", nullptr, "", nullptr);
    for (int questions = 0; questions < 2; ++questions) // this one, then the invitation again
    {
        RunFor(1.1); // until the dialog accepts taps
        Tap(ok);
    }
    EXPECT_TRUE(FramesUntil([&] { return !player.GetPartyMembers().empty(); }));
    EXPECT_FALSE(dialog->Host()->Active());
}

TEST_F(TwoPlayers, InvitationNeedsPlayerNearby)
{
    selka->Send(PacketCGPartyInvite{hero.VID});
    const Ref<UI::Dialogs::PopupDialogInfo> invitation = windows->Get<UI::Dialogs::PopupDialogInfo>();
    ASSERT_TRUE(FramesUntil([&] { return invitation->Host()->ActiveInTree(); }));
    EXPECT_EQ(Text(*invitation, "Dialog/Message"), "Selka " + TR::LocalizeGame("PARTY_DO_YOU_JOIN"));
    hero.AnswerGetDistance = 60; // units; at most 50 are allowed
    Press(*invitation, "Dialog/Buttons/ButtonOk");
    WaitForReplies();
    EXPECT_TRUE(player.GetPartyMembers().empty());
}

TEST_F(TwoPlayers, RoleRaisesHealthUntilPartyEnds)
{
    const auto maxHealth = [&] { return selka->connection->Point(POINT_MAX_HP); };
    const int32_t healthAlone = maxHealth();
    InviteSelka();
    EXPECT_TRUE(selka->connection->Body().visibleState.StateFlag & ADD_CHARACTER_STATE_PARTY);
    party->Find("Canvas/Members/List")->AllInChildren<PartyRowCellView>().at(1)->OnSelected();
    Click(ToggleAt(party, "Cards/Place/Card/Roles/Choice/State3"));
    const auto healthBonus = [&] { return SelkaInParty()->Affects[1]; };
    EXPECT_TRUE(FramesUntil([&] { return SelkaInParty()->State == PARTY_ROLE_TANKER && healthBonus() > 0; }));
    selka->WaitFor<PacketGCPartyUpdate>(
        [&](const auto& update) { return update.PID == selkasId && update.State == PARTY_ROLE_TANKER; });
    EXPECT_EQ(maxHealth(), healthAlone + healthBonus());

    Click(ToggleAt(party, "Buttons/ToggleSetting"));
    Press(party, "Cards/Setting/ButtonDisband");
    EXPECT_TRUE(FramesUntil([&] { return player.GetPartyMembers().empty(); }));
    EXPECT_EQ(selka->WaitFor<PacketGCPartyRemove>().PID, selkasId);
    EXPECT_EQ(maxHealth(), healthAlone);
}

TEST_F(TwoPlayers, MemberStaysInPartyWhileOffline)
{
    InviteSelka();
    selka->connection->SetPoint(POINT_HP, (selka->connection->Point(POINT_MAX_HP) + 1) / 2);
    EXPECT_TRUE(FramesUntil([&] { return SelkaInParty()->HPPercentage == 50; }));
    selka->Disconnect();
    EXPECT_TRUE(FramesUntil([&] { return !IsSelkaLinked(); }));
    Frames(1, 0.01);
    const auto row = party->Find("Canvas/Members/List")->AllInChildren<PartyRowCellView>().at(1);
    EXPECT_FALSE(Part(*row, "Container/Button/Texts/Health")->Active());
    EXPECT_EQ(Text(*row, "Container/Button/Texts/MemberName"), "Selka");
    selka.emplace(*this);
    EXPECT_TRUE(FramesUntil([&] { return IsSelkaLinked() && SelkaInParty()->HPPercentage == 50; }));
}

TEST_F(TwoPlayers, BuildingsAppearAndDisappear)
{
    constexpr uint16_t Smithy = 14043;
    const auto& atlas = server.GameWorld.atlas;
    const glm::vec2 guildLand = atlas.Find("map_a1/guild-1")->position;
    const glm::ivec2 positionOnMap = guildLand - atlas.MapOriginAt(guildLand);
    connection->Body().SetPosition(guildLand);
    selka->connection->Body().SetPosition(guildLand + glm::vec2(6));
    const std::string build = // in centimetres; then the rotation
        fmt::format("/build c {} {} {} 0 0 90", Smithy, positionOnMap.x * 100, positionOnMap.y * 100);
    game.SendChatPacket(build, CHAT_TYPE_TALKING);
    const auto building =
        selka->WaitFor<PacketGCCharacterAdd>([](const auto& entity) { return entity.Type == TYPE_BUILDING; });
    EXPECT_EQ(building.Race, Smithy);
    game.SendChatPacket(build, CHAT_TYPE_TALKING);
    EXPECT_THAT(WaitForEvent("info"), testing::HasSubstr("Another building stands there."));

    const std::string destroy = fmt::format("/build d {}", building.VID);
    selka->Say(destroy);
    selka->WaitForLine("MASTER"); // refused: she isn't the guild's master
    game.SendChatPacket(destroy, CHAT_TYPE_TALKING);
    selka->WaitFor<PacketGCCharacterDelete>([&](const auto& removed) { return removed.VID == building.VID; });
}

TEST_F(TwoPlayers, InvitedApplicantJoinsAtOnce)
{
    game.SendPartyInvitePacket(Brakka); // joins at once, so that there is a party
    WaitForReplies();
    selka->Say(fmt::format("/party_request {}", hero.VID));
    EXPECT_THAT(WaitForEvent("info"), testing::HasSubstr("Selka would like to join your party."));
    game.SendPartyInvitePacket(selka->Vid());
    EXPECT_TRUE(FramesUntil([&] { return SelkaInParty() != nullptr; }));
}

TEST_F(TwoPlayers, MembersRaiseLevelOfNewGuild)
{
    FoundGuild("Iron Hounds");
    EXPECT_EQ(guild.GetGradeData().size(), size_t(GUILD_GRADE_COUNT));
    constexpr int32_t Experience = 600'000;
    connection->SetPoint(POINT_EXP, Experience);
    WaitForReplies();
    game.SendGuildOfferPacket(Experience);
    WaitForReplies();
    EXPECT_EQ(guild.GetGuildLevel(), 2u);
    EXPECT_EQ(guild.GetGuildNextExperience(), GuildExperience(2) - Experience / 100) << "guilds count in hundreds";
}

TEST_F(TwoPlayers, GuildsFightWar)
{
    FoundGuild("Iron Hounds");
    game.SendChatPacket("/war Amberfall 0", CHAT_TYPE_TALKING);
    WaitForReplies();
    EXPECT_TRUE(FramesUntil([&] { return WarScore() == "Iron Hounds(2) 0, Amberfall(1) 0"; })) << WarScore();
    DevServer::WorldEntity& brakka = *server.GameWorld.FindEntity(Brakka);
    const bool isInSafeZone = server.GameWorld.atlas.HasAttribute(brakka.Destination(), AttrFlags::BanPK);
    EXPECT_TRUE(isInSafeZone || DevServer::Fights::CanAttack(server.GameWorld, selka->connection->Body(), brakka));
    DevServer::Fights::ApplyDamage(server.GameWorld, brakka, 1'000'000, DAMAGE_NORMAL, &connection->Body());
    WaitForReplies();
    EXPECT_EQ(WarScore(), "Iron Hounds(2) 1, Amberfall(1) 0");
    selka->Disconnect();
    EXPECT_TRUE(FramesUntil([&] { return WarScore() == "Iron Hounds(1) 1, Amberfall(1) 0"; })) << WarScore();
    Platform::Clock::Skip(DevServer::Wars::Duration / 1000 + 1);
    EXPECT_TRUE(FramesUntil([&] { return WarScore() == "no war"; })) << WarScore();
    WaitForReplies();
    EXPECT_TRUE(guild.GetEnemyGuildIds().empty());
}

TEST_F(TwoPlayers, LeaderMayRefuseWar)
{
    selka->connection->SetPoint(POINT_GOLD, 300'000); // a guild costs 200,000
    selka->Send(PacketCGGuildAnswerMake{"Old Harbour"});
    selka->WaitFor<PacketGCGuild>([](const auto& packet) { return packet.Subheader == GUILD_SUBHEADER_GC_INFO; });
    const auto declareWar = [&] { // returns the dialog in which Arven accepts or refuses
        selka->Say("/war " + guild.GetGuildName() + " 0");
        const auto dialog = [this] { return canvas->FindDeep("AcceptWar"); };
        EXPECT_TRUE(FramesUntil([&] { return dialog() && dialog()->ActiveInTree(); }));
        EXPECT_EQ(dialog()->Find("Dialog/GuildName")->Get<InputField>()->Value(), "Old Harbour");
        EXPECT_TRUE(ToggleAt(dialog(), "Dialog/Types/Toggle0")->On());
        return dialog();
    };
    Press(declareWar(), "Dialog/Buttons/ButtonCancel");
    WaitForReplies();
    EXPECT_EQ(WarScore(), "no war");
    Press(declareWar(), "Dialog/Buttons/ButtonOk");
    EXPECT_TRUE(FramesUntil([&] { return WarScore() == "Ravenmoor(2) 0, Old Harbour(1) 0"; })) << WarScore();
}
