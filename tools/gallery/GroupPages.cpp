#include "GroupSamples.h"
#include "inspector/PlayedSession.h"
#include "model/events/ChatWindowEvents.h"
#include "net/packets/GCChat.h"
#include "net/packets/GCGuild.h"
#include "scenes/MainWindows.h"
#include "screens/groups/GuildWarBoards.h"
#include "screens/groups/PanelParty.h"
#include "screens/groups/PopupGuild.h"
#include "server/connections/GameConnection.h"
#include "ui/Panel.h"

using namespace GameMain;

namespace
{
constexpr uint32_t Lanternguard = 71, IronHounds = 72, OldHarbour = 73, MillRoad = 74; // guild IDs
constexpr uint32_t FirstMember = 3001;                                                 // PID; the others follow

// The party or guild windows for a player on a local server.
class GroupPage final : public PlayedSession
{
public:
    std::function<void(DevServer::GameConnection&)> SendData;
    std::function<void(MainWindows&)> OpenWindows; // called once that data has arrived; null = none
    std::function<void()> Finish;                  // called once the windows are open; null = nothing more to do

private:
    Routine RunPage() override
    {
        const Ref<MainWindows> windows = MainWindows::OpenOnly(Host(), {&AddGroupWindows});
        // Leadership at its highest grade and level, so that the leader can give all roles.
        Connection().CurrentCharacter()->skills[SkillIndex_Tongsol] = {3, 40};
        Connection().training.SendSkills();
        SendData(Connection());
        co_await WaitFrames();
        if (OpenWindows) OpenWindows(*windows);
        co_await WaitFrames();
        if (Finish) Finish();
    }
    static Routine WaitFrames() // until the sent packets have arrived, or the opened windows are ready
    {
        for (int i = 0; i < 20; ++i)
            co_await NextFrame{};
    }
};

void OpenSession(const Ref<Object>& page, std::function<void(DevServer::GameConnection&)> sendData,
                 std::function<void(MainWindows&)> openWindows = {}, std::function<void()> finish = {})
{
    page->Add<Panel>()->Style = "screen";
    const auto session = page->Add<GroupPage>();
    session->SendData = std::move(sendData);
    session->OpenWindows = std::move(openWindows);
    session->Finish = std::move(finish);
}
}

void SendParty(DevServer::GameConnection& player)
{
    const struct
    {
        const char* name; // null = the player
        EnumPartyRole role;
        uint8_t health;                 // percent; 0 = out of view
        std::array<int16_t, 7> bonuses; // from the party, by DevServer::PartyBonus
    } members[] = {{nullptr, PARTY_ROLE_LEADER, 74, {12, 180, 0, 9}},
                   {"Quickthorn", PARTY_ROLE_ATTACKER, 88, {12, 180, 0, 0, 4}},
                   {"Maroun", PARTY_ROLE_BUFFER, 61, {12, 180, 90, 0, 0, 240}},
                   {"Odrin", PARTY_ROLE_TANKER, 42, {12, 180, 0, 9}},
                   {"Brakka", PARTY_ROLE_BERSERKER, 95, {12, 0, 0, 0, 4}},
                   {"Sennet", PARTY_ROLE_NORMAL, 100, {12, 180}},
                   {"Tolvar", PARTY_ROLE_DEFENDER, 79, {12, 180, 0, 9, 0, 0, 5}},
                   {"Wren", PARTY_ROLE_NORMAL, 0, {}}};
    uint32_t nextPid = FirstMember;
    for (const auto& member : members)
    {
        const bool isPlayer = !member.name;
        const uint32_t pid = isPlayer ? player.Id() : nextPid++;
        const uint32_t vid = isPlayer ? player.CurrentCharacter()->Vid() : pid;
        player.Send(PacketGCPartyAdd{pid, isPlayer ? player.Name() : member.name});
        if (!member.health) continue;
        player.Send(PacketGCPartyLink{pid, vid});
        player.Send(PacketGCPartyUpdate{pid, member.role, member.health, member.bonuses});
    }
    player.Send(PacketGCPartyParameter{PARTY_EXP_DISTRIBUTION_PARITY});
}

void SendGuild(DevServer::GameConnection& player)
{
    constexpr const char* grades[] = {"Master", "Captain", "Warden", "Scout",  "Smith",  "Singer",  "Squire", "Rider",
                                      "Healer", "Archer",  "Herald", "Keeper", "Hunter", "Recruit", "Member"};
    constexpr uint8_t authorities[std::size(grades)] = {15, 7, 5, 1, 8, 4}; // bits: EnumGuildAuth
    PacketGCGuild gradeList{.Subheader = GUILD_SUBHEADER_GC_GRADE};
    for (uint8_t i = 0; i < std::size(grades); ++i)
        gradeList.GuildGrade.push_back({uint8_t(i + 1), grades[i], authorities[i]});
    player.Send(PacketGCGuild{
        .Subheader = GUILD_SUBHEADER_GC_GUILD_NAME,
        .GuildName = {{Lanternguard, "Lanternguard"}, {IronHounds, "Iron Hounds"}, {OldHarbour, "Old Harbour"}}});
    player.Send(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_INFO,
                              .GuildInfo = {{.MemberCount = 14,
                                             .MaxMemberCount = 32,
                                             .GuildID = Lanternguard,
                                             .MasterPID = player.Id(),
                                             .Exp = 21000,
                                             .Level = 3,
                                             .Name = "Lanternguard",
                                             .Gold = 40000}}});
    player.Send(gradeList);

    const struct
    {
        const char* name; // null = the player
        uint8_t grade;
        EnumRace race;
        uint8_t level;
        bool isGeneral = false;
    } members[] = {{nullptr, 1, MAIN_RACE_WARRIOR_M, 42, true}, {"Maroun", 2, MAIN_RACE_SHAMAN_M, 10, true},
                   {"Odrin", 2, MAIN_RACE_WARRIOR_M, 12},       {"Brakka", 3, MAIN_RACE_WOLFMAN_M, 11},
                   {"Tolvar", 3, MAIN_RACE_SURA_M, 9},          {"Sennet", 15, MAIN_RACE_ASSASSIN_W, 8},
                   {"Wren", 15, MAIN_RACE_SHAMAN_W, 7},         {"Hask", 15, MAIN_RACE_ASSASSIN_M, 5},
                   {"Quickthorn", 15, MAIN_RACE_ASSASSIN_W, 11}};
    PacketGCGuild memberList{.Subheader = GUILD_SUBHEADER_GC_LIST};
    for (uint32_t i = 0; i < std::size(members); ++i)
    {
        const auto& member = members[i];
        memberList.GuildList.push_back({.PID = member.name ? FirstMember + i : player.Id(),
                                        .Grade = member.grade,
                                        .IsGeneral = member.isGeneral,
                                        .Job = uint8_t(member.race),
                                        .Level = member.level,
                                        .NameFlag = true,
                                        .Name = member.name ? member.name : player.Name()});
    }
    player.Send(memberList);

    player.Send(PacketGCGuild{
        .Subheader = GUILD_SUBHEADER_GC_SKILL_INFO,
        .GuildSkillInfo = {{.SkillPoint = 2, .SkillLevel = {3, 1, 0}, .GuildPoint = 800, .MaxGuildPoint = 1000}}});
    player.Send(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_COMMENTS,
                              .GuildComment = {{1, player.Name(), "We meet at the old mill at eight."},
                                               {2, "Maroun", "The smithy is short of oak beams. Think of us."},
                                               {3, "Brakka", "Found: one boot, left. Smells of carp."},
                                               {4, "Odrin", "Who has lost a boot?"}}});
}

void SendWars(DevServer::GameConnection& player)
{
    for (const uint32_t enemy : {OldHarbour, IronHounds})
        player.Send(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_WAR,
                                  .GuildWar = {{Lanternguard, enemy, /*Type=*/0, GUILD_WAR_ON_WAR}}});
    const auto setScore = [&](uint32_t guild, uint32_t opponent, int32_t points) {
        player.Send(
            PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_WAR_POINT, .GuildWarPoint = {{guild, opponent, points}}});
    };
    setScore(Lanternguard, IronHounds, 6);
    setScore(IronHounds, Lanternguard, 4);
    setScore(Lanternguard, OldHarbour, 0);
    setScore(OldHarbour, Lanternguard, 2);
    // Two guilds with their numbers of members in the war, and the number of observers.
    player.SendCommand(fmt::format("WarUC {} 8 {} 7 0", Lanternguard, IronHounds));
}

void SendThirdWar(DevServer::GameConnection& player)
{
    player.Send(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_GUILD_NAME, .GuildName = {{MillRoad, "Mill Road"}}});
    player.Send(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_WAR,
                              .GuildWar = {{Lanternguard, MillRoad, /*Type=*/0, GUILD_WAR_ON_WAR}}});
    for (const auto& [guild, opponent] : {std::pair(Lanternguard, MillRoad), {MillRoad, Lanternguard}})
        player.Send(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_WAR_POINT, .GuildWarPoint = {{guild, opponent, 1}}});
}

void BuildParty(Ref<Object> page)
{
    OpenSession(page, &SendParty, [](MainWindows& windows) {
        if (PageArguments == "plain") return;
        const Ref<Object> party = windows.Get<PanelParty>().Host();
        party->Find("Buttons/ToggleSetting")->Get<Toggle>()->Set(true);
        party->Find("Cards/Setting/ButtonDistribution")->Get<Button>()->Click();
        const auto members = party->Find("Canvas/Members/List")->AllInChildren<PartyRowCellView>();
        for (const Ref<PartyRowCellView>& member : members)
            if (member->Data() && member->Data()->CharacterName == "Odrin") member->OnSelected();
    });
}

void BuildGuild(Ref<Object> page)
{
    OpenSession(
        page,
        [](DevServer::GameConnection& player) {
            SendGuild(player);
            SendWars(player);
        },
        [](MainWindows& windows) {
            windows.Close<GuildWarBoards>();
            windows.OpenPopup(EnumMainMenu::Guild, EnumSubMenu::Guild);
        },
        [page] {
            const Ref<Object> guild = page->FindInChildren<PopupGuild>(true)->Host();
            for (const char* tab : {"Members", "Skills", "Grades", "Enemies"})
                if (PageArguments == tab) guild->Find("Tabs")->Find(tab)->Get<Button>()->Click();
            for (const char* button : {"ButtonDeclareWar", "News/ButtonWrite", "Header/ButtonOffer"})
                if (PageArguments == button) guild->Find(button)->Get<Button>()->Click();
        });
}

void BuildGuildWar(Ref<Object> page)
{
    OpenSession(page, [](DevServer::GameConnection& player) {
        SendGuild(player);
        SendWars(player);
    });
}
