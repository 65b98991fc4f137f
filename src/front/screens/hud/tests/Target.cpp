#include "TargetTest.h"
#include "model/events/ChatWindowEvents.h"
#include "model/events/PartyEvents.h"
#include "testing/Fingers.h"
#include "webapi/RemoteConfig.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
struct Targets : TargetTest
{
    static constexpr uint32_t Other = 4000, Monster = 4001;
    Targets()
    {
        API::RemoteConfig::Create(config);
        other.AnswerIsPC = true;
        other.AnswerGetGuildID = 77;
        hero.AnswerIsSameEmpire = true;
    }
    void SetUp() override
    {
        TargetTest::SetUp();
        world.Add(other);
        world.Add(monster);
        board = windows->Get<PanelTargetGUI>();
    }
    void Tap(const FakeEntity& somebody) const
    {
        TargetEvents::Instance().SetPCTargetBoard(somebody.VID, somebody.Name);
    }
    void Tap() const { Tap(other); }
    std::string Actions() const
    {
        return board->Host()->ActiveInTree() ? Active(Below(*board, "Centre/Info/Actions")) : "closed";
    }
    static void SetHP(uint32_t vid, int percent) { TargetEvents::Instance().SetHPTargetBoard(vid, uint8_t(percent)); }

    void Join(uint32_t pid, uint32_t vid, EnumPartyRole role = PARTY_ROLE_NORMAL)
    {
        player.AppendPartyMember(pid, "");
        player.LinkPartyMember(pid, vid);
        player.UpdatePartyMemberInfo(pid, role, 100);
    }

    FakeEntity other{Other, "Odrin"}, monster{Monster, "Whitemane"};
    API::RemoteConfig config;
    Ref<PanelTargetGUI> board;
};
}

TEST_F(Targets, CardOffersPossibleActions)
{
    const struct
    {
        const char* name;
        std::function<void()> is;
        const char* shown;
    } rows[] = {
        {"a stranger", [] {}, "Whisper Exchange Fight Friend InviteParty EmotionAllow Report"},
        {"without a guild", [&] { other.AnswerGetGuildID = 0; },
         "Whisper Exchange Fight Friend InviteParty InviteGuild EmotionAllow Report"},
        {"far away", [&] { hero.AnswerGetDistance = 30.01f; }, "Whisper Fight Friend InviteParty EmotionAllow Report"},
        {"equipment can be seen",
         [] { API::RemoteConfig::Instance().GetCurrentServer().IsViewEquipmentEnabled = true; },
         "Whisper Exchange Fight Friend InviteParty ViewEquipment EmotionAllow Report"},
        {"in another one's party", [&] { other.AnswerIsPartyMember = true; },
         "Whisper Exchange Fight Friend RequestEnterParty EmotionAllow Report"},
        {"in another one's party, while the player is in his own",
         [&] {
             other.AnswerIsPartyMember = true;
             Join(1, hero.VID);
             Join(2, 77, PARTY_ROLE_LEADER);
         },
         "Whisper Exchange Fight Friend EmotionAllow Report"},
        {"the player leads",
         [&] {
             Join(1, hero.VID, PARTY_ROLE_LEADER);
             Join(2, 77);
         },
         "Whisper Exchange Fight Friend InviteParty EmotionAllow Report"},
        {"in the party that the player leads",
         [&] {
             Join(1, hero.VID, PARTY_ROLE_LEADER);
             Join(2, Other);
         },
         "Whisper Exchange Friend Exclude EmotionAllow Report"},
        {"leads the player",
         [&] {
             Join(1, hero.VID);
             Join(2, Other, PARTY_ROLE_LEADER);
         },
         "Whisper Exchange Friend LeaveParty EmotionAllow Report"},
        {"follows the same leader",
         [&] {
             Join(1, hero.VID);
             Join(2, Other);
         },
         "Whisper Exchange Friend EmotionAllow Report"},
        {"to be avenged", [&] { player.RememberRevengeEntity(Other); },
         "Whisper Exchange Avenge Friend InviteParty EmotionAllow Report"},
        {"has challenged", [&] { player.RememberChallengeEntity(Other); },
         "Whisper Exchange AcceptFight Friend InviteParty EmotionAllow Report"},
        {"can't be fought", [&] { player.RememberCantFightEntity(Other); },
         "Whisper Exchange Friend InviteParty EmotionAllow Report"},
        {"of another empire", [&] { hero.AnswerIsSameEmpire = false; }, "Whisper Exchange EmotionAllow Report"},
        {"of another empire, to be avenged",
         [&] {
             hero.AnswerIsSameEmpire = false;
             player.RememberRevengeEntity(Other);
         },
         "Whisper Exchange Avenge EmotionAllow Report"},
        {"of another empire and party",
         [&] {
             hero.AnswerIsSameEmpire = false;
             other.AnswerIsPartyMember = true;
         },
         "Whisper Exchange EmotionAllow Report"},
        {"fought", [&] { hero.AnswerIsPVPEntity = true; }, ""},
    };
    for (const auto& row : rows)
    {
        row.is();
        Tap();
        EXPECT_EQ(Actions(), row.shown) << row.name;
        hero.AnswerGetDistance = 0;
        hero.AnswerIsPVPEntity = false;
        hero.AnswerIsSameEmpire = true;
        other.AnswerIsPartyMember = false;
        other.AnswerGetGuildID = 77;
        API::RemoteConfig::Instance().GetCurrentServer().IsViewEquipmentEnabled = false;
        player.ForgetEntity(Other);
        player.ExitParty();
    }
    hero.AnswerIsPVPEntity = true; // the fight begins while the card is shown
    Press(*board, "Centre/Info/Head/Open");
    EXPECT_FALSE(Below(*board, "Centre/Info/Actions")->Active());
}

TEST_F(Targets, CardFollowsChanges)
{
    Tap();
    for (const auto& [distance, canTrade] : {std::pair{30.0f, true}, {30.01f, false}, {30.0f, false}, {29.9f, true}})
    {
        hero.AnswerGetDistance = distance;
        Frames(1, 0.01);
        EXPECT_EQ(Below(*board, "Centre/Info/Actions/Exchange")->Active(), canTrade) << distance;
    }
    other.Level = 31;
    Frames(1, 0.01);
    EXPECT_EQ(Text(*board, "Centre/Info/Head/Level"), "Lv. 31");
    const auto shows = [&](const char* button) {
        return Below(*board, fmt::format("Centre/Info/Actions/{}", button))->Active();
    };
    player.RememberChallengeEntity(Other);
    TargetEvents::Instance().RefreshTargetBoardByVID(Other);
    EXPECT_TRUE(shows("AcceptFight") && !shows("Fight"));
    messenger.FriendLogin("Odrin");
    EXPECT_FALSE(shows("Friend"));
    Join(2, Other);
    PartyEvents::Instance().OnPartyLinkMember(2u, Other);
    Frames(1, 0.01);
    EXPECT_FALSE(shows("InviteParty"));
    PartyEvents::Instance().OnPartyRemoveMember(2u);
    player.RemovePartyMember(2); // done by another screen
    Frames(1, 0.01);
    EXPECT_TRUE(shows("InviteParty"));
    const float below = board->GetBottom();
    Press(*board, "Centre/Info/Head/Open");
    EXPECT_TRUE(Below(*board, "Centre/Info/Actions")->Active());
    Frames(1, 0.01);
    EXPECT_GT(board->GetBottom(), below + 56) << "other panels leave room for the list";
    hero.AnswerIsPVPEntity = true;
    TargetEvents::Instance().RefreshTargetBoardByVID(Other);
    EXPECT_EQ(Actions(), "");
    Press(*board, "Centre/Info/Head/Open");
    EXPECT_FALSE(Below(*board, "Centre/Info/Actions")->Active()) << "nothing is offered in a fight";
    hero.AnswerIsPVPEntity = false;
    Press(*board, "Centre/Info/Head/Open");
    EXPECT_TRUE(shows("Whisper")) << "all actions return after the fight";
    Press(*board, "Centre/Info/Head/Close");
    EXPECT_EQ(Actions(), "closed") << "the card closes even if it doesn't show the target";
    hero.AnswerCanChangeTarget = hero.AnswerIsTargetableInstance = true;
    player.SetTarget(Monster, true);
    Tap();
    Press(*board, "Centre/Info/Head/Close");
    EXPECT_EQ(Actions(), "closed");
    EXPECT_TRUE(player.IsSameTargetVID(Monster)) << "the target stays when the card of another player closes";
}

TEST_F(Targets, TapIgnoresButtonThatJustChanged)
{
    Tap();
    Press(*board, "Centre/Info/Head/Open");
    Frames(2, 0.01);
    Finger finger;
    const auto tap = [&finger, place = MiddleOf(Below(*board, "Centre/Info/Actions/Fight"))] {
        finger.Down(place);
        finger.Up();
    };
    tap();
    tap();
    EXPECT_EQ(TakeRequests(), "/pvp 4000;") << "a double tap sends one request";
    player.RememberChallengeEntity(Other);
    TargetEvents::Instance().RefreshTargetBoardByVID(Other);
    tap();
    EXPECT_EQ(TakeRequests(), "") << "a button that just changed ignores taps";
    Frames(110, 0.01);
    tap();
    EXPECT_EQ(TakeRequests(), "/pvp 4000;");
}

// The other player joins the party while the list is open.
TEST_F(Targets, ActionsKeepTheirPlacesWhileListIsOpen)
{
    Tap();
    Press(*board, "Centre/Info/Head/Open");
    Frames(2, 0.01);
    const auto tap = [](glm::vec2 place) {
        Finger finger;
        finger.Down(place);
        finger.Up();
    };
    const glm::vec2 fight = MiddleOf(Below(*board, "Centre/Info/Actions/Fight")),
                    emotions = MiddleOf(Below(*board, "Centre/Info/Actions/EmotionAllow")),
                    party = MiddleOf(Below(*board, "Centre/Info/Actions/InviteParty"));
    other.AnswerIsPartyMember = true; // arrives a moment before the party's members
    TargetEvents::Instance().RefreshTargetBoardByVID(Other);
    EXPECT_EQ(Actions(), "Whisper Exchange Fight Friend InviteParty EmotionAllow Report");
    Join(1, hero.VID, PARTY_ROLE_LEADER);
    Join(2, Other);
    PartyEvents::Instance().OnPartyLinkMember(2u, Other);
    Frames(2, 0.01);
    EXPECT_EQ(Actions(), "Whisper Exchange Fight Friend Exclude EmotionAllow Report");
    tap(fight);
    tap(party);
    EXPECT_EQ(TakeRequests(), "") << "one button is disabled, the other has just changed";
    tap(emotions);
    EXPECT_EQ(TakeRequests(), "/emotion_allow 4000;");
    const auto openAnew = [&] {
        for (int i = 0; i < 2; ++i)
            Press(*board, "Centre/Info/Head/Open");
    };
    openAnew();
    EXPECT_EQ(Actions(), "Whisper Exchange Friend Exclude EmotionAllow Report");
    other.AnswerIsPartyMember = false;
    player.ExitParty();
    TargetEvents::Instance().RefreshTargetBoardByVID(Other);
    EXPECT_EQ(Actions(), "Whisper Exchange Friend InviteParty EmotionAllow Report")
        << "a new button to fight would move all others";
    other.AnswerGetGuildID = 0; // the board gets no event for this
    openAnew();
    EXPECT_EQ(Actions(), "Whisper Exchange Fight Friend InviteParty InviteGuild EmotionAllow Report");
}

TEST_F(Targets, ActionsSendRequests)
{
    Tap();
    RecordOn(const_cast<Delegate<std::string>&>(model.EventWhisperRequest), "whisper");
    ChatWindowEvents::Instance().EventReportRequestGeneral.Add(
        *this, [](const std::string& name, const auto&...) { RecordEvent("report:" + name); });
    for (const char* button : {"Whisper", "Report"})
        Press(*board, fmt::format("Centre/Info/Actions/{}", button));
    EXPECT_EQ(TakeEvents(), "whisper:Odrin report:Odrin");
    for (const char* button : {"Fight", "Avenge", "ViewEquipment", "RequestEnterParty", "EmotionAllow", "Dismount",
                               "ExitObserver", "BuildingDestroy"})
        Press(*board, fmt::format("Centre/Info/Actions/{}", button));
    EXPECT_EQ(TakeRequests(),
              "/pvp 4000;/pvp 4000;/view_equip 4000;/party_request 4000;/emotion_allow 4000;/dismount;/observer_exit;");
}

TEST_F(Targets, OwnCardOnlyOffersDismount)
{
    Tap(hero);
    EXPECT_EQ(Actions(), "closed");
    hero.AnswerIsMountingHorse = true;
    Tap(hero);
    EXPECT_EQ(Actions(), "Dismount");
    EXPECT_TRUE(Below(*board, "Centre/Info/Actions")->ActiveInTree());
}

TEST_F(Targets, EnemyShowsRankLevelAndKinds)
{
    const struct
    {
        uint32_t race;
        const char *rank, *level;
        std::vector<std::string> says; // the description of each sign
    } rows[] = {
        {107, "Rank5", "Lv. 9", {"Ice", "Animal"}}, {8001, "Rank1", "Lv. 5", {""}}, {999999, "", "Lv. 3", {""}}};
    monster.Level = 3;
    for (const auto& row : rows)
    {
        monster.AnswerGetRace = row.race;
        TargetEvents::Instance().CloseTargetBoard();
        SetHP(Monster, 100);
        EXPECT_EQ(Active(Below(*board, "Top/Head/Ranks")), row.rank);
        EXPECT_EQ(Text(*board, "Top/Head/Level"), row.level);
        std::vector<std::string> says;
        for (const auto& sign : Below(*board, "Top/Signs/Kinds")->Children())
        {
            if (!sign->Active()) continue;
            const Ref<MessageBubble> bubble = Below(*board, "Top/Signs/Description")->Get<MessageBubble>();
            bubble->Reset();
            sign->Get<Button>()->Click();
            says.push_back(bubble->Host()->Get<Canvas>()->Enabled() ? Text(*board, "Top/Signs/Description/Text") : "");
            EXPECT_TRUE(sign->Find("Icon")->Get<Image>()->Picture());
            EXPECT_EQ(Rectangle::GetOrAdd(*sign->Find("Icon")).Size().x, says.back().empty() ? 64 : 32);
        }
        EXPECT_EQ(says, row.says) << row.race;
    }
    SetHP(5555, 40);
    EXPECT_FALSE(board->Host()->Active()) << "the target doesn't exist";
    SetHP(Monster, 40);
    hero.AnswerGetDistance = 120;
    Frames(1, 0.01);
    EXPECT_FALSE(board->Host()->Active()) << "the target is too far away";
}

// Lost health stays visible behind the bar for a moment.
TEST_F(Targets, HealthChangesInTwoSteps)
{
    const Ref<ProgressBar> bar = Below(*board, "Top/Hp/Bar")->Get<ProgressBar>();
    const auto shown = [&] { return fmt::format("{:.0f}/{:.0f}", bar->Value() * 100, bar->Behind * 100); };
    const struct
    {
        int percent;
        std::vector<std::pair<double, const char*>> after; // seconds
    } rows[] = {{100, {{0.1, "100/0"}, {0.1, "100/100"}}},
                {50, {{0.15, "50/100"}, {0.15, "50/100"}, {0.15, "50/63"}, {0.15, "50/50"}}},
                {80, {{0.05, "72/50"}, {0.05, "80/50"}, {0.1, "80/80"}}},
                {0, {{0.15, "0/80"}, {0.15, "0/20"}, {0.15, "0/0"}}}};
    for (const auto& row : rows)
    {
        SetHP(Monster, row.percent);
        double time = 0;
        for (const auto& [seconds, bars] : row.after)
        {
            for (double step = 0; step < seconds - 0.001; step += 0.01)
                Frames(1, 0.01);
            time += seconds;
            EXPECT_EQ(shown(), bars) << row.percent << " after " << time;
        }
    }
    EXPECT_EQ(Text(*board, "Top/Hp/Bar/Percent"), "0%");
}
