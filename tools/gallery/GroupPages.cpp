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
constexpr uint32_t Lanternguard = 71, IronHounds = 72, OldHarbour = 73, MillRoad = 74, FirstMember = 3001;

// Party and guild of a player on a local server.
class GroupPage final : public PlayedSession
{
public:
    std::function<void(DevServer::GameConnection&)> Tell;
    std::function<void(MainWindows&)> Show; // called once the data of Tell has arrived
    std::function<void()> Finish;           // called once the window is there

private:
    Routine RunPage() override
    {
        const Ref<MainWindows> windows = MainWindows::OpenOnly(Host(), {&AddGroupWindows});
        Connection().CurrentCharacter()->skills[SkillIndex_Tongsol] = {3, 40};
        Connection().training.SendSkills();
        Tell(Connection());
        for (int i = 0; i < 20; ++i)
            co_await NextFrame{};
        if (Show) Show(*windows);
        for (int i = 0; i < 20; ++i)
            co_await NextFrame{};
        if (Finish) Finish();
    }
};

void OpenSession(const Ref<Object>& page, std::function<void(DevServer::GameConnection&)> tell,
                 std::function<void(MainWindows&)> show = {}, std::function<void()> later = {})
{
    page->Add<Panel>()->Style = "screen";
    const auto session = page->Add<GroupPage>();
    session->Tell = std::move(tell);
    session->Show = std::move(show);
    session->Finish = std::move(later);
}
}

void SendParty(DevServer::GameConnection& player)
{
    const struct
    {
        const char* name;
        EnumPartyRole role;
        uint8_t health; // 0 = isn't here
        std::array<int16_t, 7> affects;
    } members[] = {{nullptr, PARTY_ROLE_LEADER, 74, {12, 180, 0, 9}},
                   {"Quickthorn", PARTY_ROLE_ATTACKER, 88, {12, 180, 0, 0, 4}},
                   {"Maroun", PARTY_ROLE_BUFFER, 61, {12, 180, 90, 0, 0, 240}},
                   {"Odrin", PARTY_ROLE_TANKER, 42, {12, 180, 0, 9}},
                   {"Brakka", PARTY_ROLE_BERSERKER, 95, {12, 0, 0, 0, 4}},
                   {"Sennet", PARTY_ROLE_NORMAL, 100, {12, 180}},
                   {"Tolvar", PARTY_ROLE_DEFENDER, 79, {12, 180, 0, 9, 0, 0, 5}},
                   {"Wren", PARTY_ROLE_NORMAL, 0, {}}};
    uint32_t pid = FirstMember;
    for (const auto& member : members)
    {
        const uint32_t id = member.name ? pid++ : player.Id(),
                       vid = member.name ? id : player.CurrentCharacter()->Vid();
        player.Send(PacketGCPartyAdd{id, member.name ? member.name : player.Name()});
        if (!member.health) continue;
        player.Send(PacketGCPartyLink{id, vid});
        player.Send(PacketGCPartyUpdate{id, member.role, member.health, member.affects});
    }
    player.Send(PacketGCPartyParameter{PARTY_EXP_DISTRIBUTION_PARITY});
}

void SendGuild(DevServer::GameConnection& player)
{
    constexpr const char* grades[] = {"Master", "Captain", "Warden", "Scout",  "Smith",  "Singer",  "Squire", "Rider",
                                      "Healer", "Archer",  "Herald", "Keeper", "Hunter", "Recruit", "Member"};
    constexpr uint8_t rights[15] = {15, 7, 5, 1, 8, 4};
    PacketGCGuild told{.Subheader = GUILD_SUBHEADER_GC_GRADE};
    for (uint8_t i = 0; i < std::size(grades); ++i)
        told.GuildGrade.push_back({uint8_t(i + 1), grades[i], rights[i]});
    player.Send(PacketGCGuild{
        .Subheader = GUILD_SUBHEADER_GC_GUILD_NAME,
        .GuildName = {{Lanternguard, "Lanternguard"}, {IronHounds, "Iron Hounds"}, {OldHarbour, "Old Harbour"}}});
    player.Send(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_INFO,
                              .GuildInfo = {{14, 32, Lanternguard, player.Id(), 21000, 3, "Lanternguard", 40000}}});
    player.Send(told);
    const auto member = [&](const char* name, uint8_t grade, uint8_t race, uint8_t level, bool isGeneral = false) {
        const uint32_t id = name ? FirstMember + uint32_t(told.GuildList.size()) : player.Id();
        told.GuildList.push_back({id, grade, isGeneral, race, level, 0, true, name ? name : player.Name()});
    };
    member(nullptr, 1, MAIN_RACE_WARRIOR_M, 42, true);
    member("Maroun", 2, MAIN_RACE_SHAMAN_M, 10, true);
    member("Odrin", 2, MAIN_RACE_WARRIOR_M, 12);
    member("Brakka", 3, MAIN_RACE_WOLFMAN_M, 11);
    member("Tolvar", 3, MAIN_RACE_SURA_M, 9);
    member("Sennet", 15, MAIN_RACE_ASSASSIN_W, 8);
    member("Wren", 15, MAIN_RACE_SHAMAN_W, 7);
    member("Hask", 15, MAIN_RACE_ASSASSIN_M, 5);
    member("Quickthorn", 15, MAIN_RACE_ASSASSIN_W, 11);
    told.Subheader = GUILD_SUBHEADER_GC_LIST;
    player.Send(told);
    player.Send(
        PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_SKILL_INFO, .GuildSkillInfo = {{2, {3, 1, 0}, 800, 1000}}});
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
                                  .GuildWar = {{Lanternguard, enemy, 0, GUILD_WAR_ON_WAR}}});
    const auto score = [&](uint32_t gains, uint32_t other, int32_t points) {
        player.Send(
            PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_WAR_POINT, .GuildWarPoint = {{gains, other, points}}});
    };
    score(Lanternguard, IronHounds, 6);
    score(IronHounds, Lanternguard, 4);
    score(Lanternguard, OldHarbour, 0);
    score(OldHarbour, Lanternguard, 2);
    player.SendCommand(fmt::format("WarUC {} 8 {} 7 0", Lanternguard, IronHounds));
}

void SendThirdWar(DevServer::GameConnection& player)
{
    player.Send(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_GUILD_NAME, .GuildName = {{MillRoad, "Mill Road"}}});
    player.Send(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_WAR,
                              .GuildWar = {{Lanternguard, MillRoad, 0, GUILD_WAR_ON_WAR}}});
    for (const auto& [gains, other] : {std::pair(Lanternguard, MillRoad), {MillRoad, Lanternguard}})
        player.Send(PacketGCGuild{.Subheader = GUILD_SUBHEADER_GC_WAR_POINT, .GuildWarPoint = {{gains, other, 1}}});
}

void BuildParty(Ref<Object> page)
{
    OpenSession(page, &SendParty, [](MainWindows& windows) {
        const Ref<Object> party = windows.Get<PanelParty>().Host();
        if (PageArguments != "plain") party->Find("Buttons/ToggleSetting")->Get<Toggle>()->Set(true);
        if (PageArguments != "plain") party->Find("Cards/Setting/ButtonDistribution")->Get<Button>()->Click();
        const auto members = party->Find("Canvas/Members/List")->AllInChildren<PartyRowCellView>();
        for (const Ref<PartyRowCellView>& member : members)
            if (PageArguments != "plain" && member->Data() && member->Data()->CharacterName == "Odrin")
                member->OnSelected();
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
