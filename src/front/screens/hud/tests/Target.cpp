#include "TargetTest.h"
#include "controls/TouchInputController.h"
#include "drawing/Camera.h"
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
    static void ShowCard(const FakeEntity& character) // as after a tap on the character
    {
        TargetEvents::Instance().SetPCTargetBoard(character.VID, character.Name);
    }
    Ref<Object> GetActionList() const { return Part(*board, "Centre/Info/Actions"); }
    std::string GetActions() const // the names of the buttons in the list
    {
        return board->Host()->ActiveInTree() ? GetActiveChildren(GetActionList()) : "closed";
    }
    bool HasAction(std::string_view button) const { return GetActionList()->Find(button)->Active(); }
    void ToggleActionList() const { Press(*board, "Centre/Info/Head/Open"); }
    static void SetHP(uint32_t vid, int percent) { TargetEvents::Instance().SetHPTargetBoard(vid, uint8_t(percent)); }

    void AddPartyMember(uint32_t pid, uint32_t vid, EnumPartyRole role = PARTY_ROLE_NORMAL)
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
        const char* description; // of the other player's character
        std::function<void()> setUp;
        const char* actions;
    } rows[] = {
        {"a stranger", [] {}, "Whisper Exchange Fight Friend InviteParty EmotionAllow Report"},
        {"without a guild", [&] { other.AnswerGetGuildID = 0; },
         "Whisper Exchange Fight Friend InviteParty InviteGuild EmotionAllow Report"},
        {"far away", [&] { hero.AnswerGetDistance = 30.01f; }, "Whisper Fight Friend InviteParty EmotionAllow Report"},
        {"equipment can be seen",
         [] { API::RemoteConfig::Instance().GetCurrentServer().IsViewEquipmentEnabled = true; },
         "Whisper Exchange Fight Friend InviteParty ViewEquipment EmotionAllow Report"},
        {"in a party, while the player is in none", [&] { other.AnswerIsPartyMember = true; },
         "Whisper Exchange Fight Friend RequestEnterParty EmotionAllow Report"},
        {"in another party than the player",
         [&] {
             other.AnswerIsPartyMember = true;
             AddPartyMember(1, hero.VID);
             AddPartyMember(2, 77, PARTY_ROLE_LEADER);
         },
         "Whisper Exchange Fight Friend EmotionAllow Report"},
        {"a stranger, while the player leads a party",
         [&] {
             AddPartyMember(1, hero.VID, PARTY_ROLE_LEADER);
             AddPartyMember(2, 77);
         },
         "Whisper Exchange Fight Friend InviteParty EmotionAllow Report"},
        {"member of the party that the player leads",
         [&] {
             AddPartyMember(1, hero.VID, PARTY_ROLE_LEADER);
             AddPartyMember(2, Other);
         },
         "Whisper Exchange Friend Exclude EmotionAllow Report"},
        {"leader of the player's party",
         [&] {
             AddPartyMember(1, hero.VID);
             AddPartyMember(2, Other, PARTY_ROLE_LEADER);
         },
         "Whisper Exchange Friend LeaveParty EmotionAllow Report"},
        {"member of the same party",
         [&] {
             AddPartyMember(1, hero.VID);
             AddPartyMember(2, Other);
         },
         "Whisper Exchange Friend EmotionAllow Report"},
        {"the player may take revenge", [&] { player.RememberRevengeEntity(Other); },
         "Whisper Exchange Avenge Friend InviteParty EmotionAllow Report"},
        {"has challenged the player", [&] { player.RememberChallengeEntity(Other); },
         "Whisper Exchange AcceptFight Friend InviteParty EmotionAllow Report"},
        {"can't be challenged", [&] { player.RememberCantFightEntity(Other); },
         "Whisper Exchange Friend InviteParty EmotionAllow Report"},
        {"of another empire", [&] { hero.AnswerIsSameEmpire = false; }, "Whisper Exchange EmotionAllow Report"},
        {"of another empire, and the player may take revenge",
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
        {"in a fight with the player", [&] { hero.AnswerIsPVPEntity = true; }, ""},
    };
    for (const auto& row : rows)
    {
        row.setUp();
        ShowCard(other);
        EXPECT_EQ(GetActions(), row.actions) << row.description;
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
    ToggleActionList();
    EXPECT_FALSE(GetActionList()->Active());
}

TEST_F(Targets, TapOpensCardAgainUnlessPlayerIsFarAway)
{
    constexpr float Near = 10, Far = 120;
    Object::Create("Camera")->Add<Camera>();
    const auto tap = [this](const FakeEntity& character, float distance) {
        hero.AnswerGetDistance = distance;
        // Not FakeWorld::Pick(), which only records the call.
        world.CharacterManager::Pick({}, world.GetEntity(character.VID));
        character.AnswerIsPC ? ShowCard(character) : SetHP(character.VID, 50);
        Frames(1, 0.01);
    };
    tap(other, Near);
    ASSERT_EQ(world.GetPickedEntityVID(), Other);
    hero.AnswerGetDistance = Far;
    Frames(1, 0.01);
    EXPECT_FALSE(board->Host()->Active());
    EXPECT_EQ(world.GetPickedEntityVID(), 0u) << "the player has gone away";

    tap(other, Near);
    EXPECT_FALSE(board->CanOpenCard(Other)) << "it is open";
    SetHP(Monster, 50);
    EXPECT_TRUE(board->CanOpenCard(Other)) << "an enemy's health has replaced the card";
    EXPECT_EQ(world.GetPickedEntityVID(), Other) << "skills for friends still mean the selected player";

    board->Hide();
    tap(other, Far);
    EXPECT_FALSE(board->Host()->Active());
    EXPECT_FALSE(board->CanOpenCard(Other)) << "a second tap should run there";
    EXPECT_EQ(board->GetVID(), 0u) << "in the next land, another character may have this VID";
    hero.AnswerGetDistance = Near;
    EXPECT_TRUE(board->CanOpenCard(Other)) << "the player's character has run there";
    tap(monster, Far);
    EXPECT_EQ(world.GetPickedEntityVID(), Monster) << "enemies have no card";
}

TEST_F(Targets, TapOnSelectedPlayerOpensClosedCard)
{
    const Ref<Object> host = Object::Create("Controls", windows->Host());
    host->SetActive(false);
    for (const char* name : {"TouchPad", "TouchRegion", "Joystick"})
        Rectangle::GetOrAdd(*Object::Create(name, host)).Read("fill");
    host->Find("TouchPad")->Add<TouchPad>();
    host->Find("TouchRegion")->Add<TouchRegion>();
    host->Find("Joystick")->Add<Joystick>();
    Object::Create("Turning", host->Find("Joystick"))->Add<RotateAroundAxis>();
    const Ref<TouchInputController> controls = host->Add<TouchInputController>();
    host->SetActive(true);
    world.PickedVID = Other;
    world.AnswerPickFromPosition = other;
    controls->OnSelected({10, 10});
    EXPECT_NE(GetActions(), "closed");
}

TEST_F(Targets, CardFollowsChanges)
{
    ShowCard(other);
    // At exactly 30 units the button stays as it is.
    for (const auto& [distance, canTrade] : {std::pair{30.0f, true}, {30.01f, false}, {30.0f, false}, {29.9f, true}})
    {
        hero.AnswerGetDistance = distance;
        Frames(1, 0.01);
        EXPECT_EQ(HasAction("Exchange"), canTrade) << distance;
    }
    other.Level = 31;
    Frames(1, 0.01);
    EXPECT_EQ(Text(*board, "Centre/Info/Head/Level"), "Lv. 31");
    player.RememberChallengeEntity(Other);
    TargetEvents::Instance().RefreshTargetBoardByVID(Other);
    EXPECT_TRUE(HasAction("AcceptFight") && !HasAction("Fight"));
    messenger.FriendLogin("Odrin");
    EXPECT_FALSE(HasAction("Friend"));
    AddPartyMember(2, Other);
    PartyEvents::Instance().OnPartyLinkMember(2u, Other);
    Frames(1, 0.01);
    EXPECT_FALSE(HasAction("InviteParty"));
    PartyEvents::Instance().OnPartyRemoveMember(2u);
    player.RemovePartyMember(2); // the party's screen does this
    Frames(1, 0.01);
    EXPECT_TRUE(HasAction("InviteParty"));
    const float bottom = board->GetBottom();
    ToggleActionList();
    EXPECT_TRUE(GetActionList()->Active());
    Frames(1, 0.01);
    constexpr float ButtonHeight = 56;
    EXPECT_GT(board->GetBottom(), bottom + ButtonHeight) << "other panels leave room for the list";
    hero.AnswerIsPVPEntity = true;
    TargetEvents::Instance().RefreshTargetBoardByVID(Other);
    EXPECT_EQ(GetActions(), "");
    ToggleActionList();
    EXPECT_FALSE(GetActionList()->Active()) << "nothing is offered in a fight";
    hero.AnswerIsPVPEntity = false;
    ToggleActionList();
    EXPECT_TRUE(HasAction("Whisper")) << "all actions return after the fight";
    Press(*board, "Centre/Info/Head/Close");
    EXPECT_EQ(GetActions(), "closed") << "the card closes even if it doesn't show the target";
    hero.AnswerCanChangeTarget = hero.AnswerIsTargetableInstance = true;
    player.SetTarget(Monster, true);
    ShowCard(other);
    Press(*board, "Centre/Info/Head/Close");
    EXPECT_EQ(GetActions(), "closed");
    EXPECT_TRUE(player.IsSameTargetVID(Monster)) << "the target stays when the card of another player closes";
}

TEST_F(Targets, TapIgnoresButtonThatJustChanged)
{
    ShowCard(other);
    ToggleActionList();
    Frames(2, 0.01);
    Finger finger;
    const auto tap = [&finger, position = CentreOf(Part(*board, "Centre/Info/Actions/Fight"))] {
        finger.Down(position);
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
    EXPECT_EQ(TakeRequests(), "/pvp 4000;") << "a second later the button works";
}

// The other player joins the party while the list is open.
TEST_F(Targets, ActionsKeepTheirPositionsWhileListIsOpen)
{
    ShowCard(other);
    ToggleActionList();
    Frames(2, 0.01);
    const auto tap = [](glm::vec2 position) {
        Finger finger;
        finger.Down(position);
        finger.Up();
    };
    const glm::vec2 fight = CentreOf(Part(*board, "Centre/Info/Actions/Fight"));
    const glm::vec2 emotions = CentreOf(Part(*board, "Centre/Info/Actions/EmotionAllow"));
    const glm::vec2 party = CentreOf(Part(*board, "Centre/Info/Actions/InviteParty"));
    other.AnswerIsPartyMember = true; // arrives a moment before the party's members
    TargetEvents::Instance().RefreshTargetBoardByVID(Other);
    EXPECT_EQ(GetActions(), "Whisper Exchange Fight Friend InviteParty EmotionAllow Report");
    AddPartyMember(1, hero.VID, PARTY_ROLE_LEADER);
    AddPartyMember(2, Other);
    PartyEvents::Instance().OnPartyLinkMember(2u, Other);
    Frames(2, 0.01);
    EXPECT_EQ(GetActions(), "Whisper Exchange Fight Friend Exclude EmotionAllow Report");
    tap(fight);
    tap(party);
    EXPECT_EQ(TakeRequests(), "") << "one button is disabled, the other has just changed";
    tap(emotions);
    EXPECT_EQ(TakeRequests(), "/emotion_allow 4000;");
    const auto reopenList = [&] {
        ToggleActionList();
        ToggleActionList();
    };
    reopenList();
    EXPECT_EQ(GetActions(), "Whisper Exchange Friend Exclude EmotionAllow Report");
    other.AnswerIsPartyMember = false;
    player.ExitParty();
    TargetEvents::Instance().RefreshTargetBoardByVID(Other);
    EXPECT_EQ(GetActions(), "Whisper Exchange Friend InviteParty EmotionAllow Report")
        << "a new button to fight would move all others";
    other.AnswerGetGuildID = 0; // the board gets no event for this
    reopenList();
    EXPECT_EQ(GetActions(), "Whisper Exchange Fight Friend InviteParty InviteGuild EmotionAllow Report");
}

TEST_F(Targets, ActionsSendRequests)
{
    ShowCard(other);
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
              "/pvp 4000;/pvp 4000;/view_equip 4000;/party_request 4000;/emotion_allow 4000;/dismount;/observer_exit;")
        << "BuildingDestroy is never offered, and does nothing";
}

TEST_F(Targets, OwnCardOnlyOffersDismount)
{
    hero.AnswerIsMain = hero.AnswerIsPC = true;
    ShowCard(hero);
    EXPECT_EQ(GetActions(), "closed");
    hero.AnswerIsMountingHorse = true;
    ShowCard(hero);
    EXPECT_EQ(GetActions(), "Dismount");
    EXPECT_TRUE(GetActionList()->ActiveInTree());
    SetHP(Monster, 50);
    EXPECT_TRUE(board->CanOpenCard(hero.VID)) << "an enemy's health has replaced the card";
    ShowCard(hero);
    hero.AnswerIsMountingHorse = false;
    Frames(1, 0.01);
    EXPECT_EQ(GetActions(), "closed") << "the player has dismounted";
    EXPECT_FALSE(board->CanOpenCard(hero.VID));
}

TEST_F(Targets, EnemyShowsRankLevelAndKinds)
{
    const struct
    {
        uint32_t race;
        const char *rank, *level;
        std::vector<std::string> traits; // the description of each icon; the larger one for an unknown kind has none
    } rows[] = {{107, "Rank5", "Lv. 9", {"Ice", "Animal"}}, // Whitemane, a boss
                {8001, "Rank1", "Lv. 5", {""}},             // Star of Sorrow, a pawn
                {999999, "", "Lv. 3", {""}}};               // an unknown race
    monster.Level = 3;                                      // only counts for an unknown race
    for (const auto& row : rows)
    {
        monster.AnswerGetRace = row.race;
        TargetEvents::Instance().CloseTargetBoard();
        SetHP(Monster, 100);
        EXPECT_EQ(GetActiveChildren(Part(*board, "Top/Head/Ranks")), row.rank);
        EXPECT_EQ(Text(*board, "Top/Head/Level"), row.level);
        std::vector<std::string> traits;
        for (const auto& icon : Part(*board, "Top/Signs/Kinds")->Children())
        {
            if (!icon->Active()) continue;
            const Ref<MessageBubble> bubble = Part(*board, "Top/Signs/Description")->Get<MessageBubble>();
            bubble->Reset();
            icon->Get<Button>()->Click();
            traits.push_back(bubble->IsShown() ? Text(*board, "Top/Signs/Description/Text") : "");
            EXPECT_TRUE(icon->Find("Icon")->Get<Image>()->Picture());
            EXPECT_EQ(Rectangle::GetOrAdd(*icon->Find("Icon")).Size().x, traits.back().empty() ? 64 : 32);
        }
        EXPECT_EQ(traits, row.traits) << row.race;
    }
    constexpr uint32_t UnknownVid = 5555;
    SetHP(UnknownVid, 40);
    EXPECT_FALSE(board->Host()->Active()) << "the target doesn't exist";
    SetHP(Monster, 40);
    hero.AnswerGetDistance = 120;
    Frames(1, 0.01);
    EXPECT_FALSE(board->Host()->Active()) << "the target is too far away";
}

// Lost health stays visible behind the bar for a moment. Changes slow down: half the time is 75% of the way.
TEST_F(Targets, HealthChangesInTwoSteps)
{
    const Ref<ProgressBar> bar = Part(*board, "Top/Hp/Bar")->Get<ProgressBar>();
    const auto getBar = [&] { return fmt::format("{:.0f}/{:.0f}", bar->Value() * 100, bar->Behind * 100); };
    const struct
    {
        int newPercent;
        std::vector<std::pair<double, const char*>> steps; // seconds since the last step; "HEALTH/LOST HEALTH" then
    } rows[] = {{100, {{0.1, "100/0"}, {0.1, "100/100"}}},
                {50, {{0.15, "50/100"}, {0.15, "50/100"}, {0.15, "50/63"}, {0.15, "50/50"}}},
                {80, {{0.05, "72/50"}, {0.05, "80/50"}, {0.1, "80/80"}}},
                {0, {{0.15, "0/80"}, {0.15, "0/20"}, {0.15, "0/0"}}}};
    for (const auto& row : rows)
    {
        SetHP(Monster, row.newPercent);
        double time = 0;
        for (const auto& [seconds, expected] : row.steps)
        {
            for (double step = 0; step < seconds - 0.001; step += 0.01)
                Frames(1, 0.01);
            time += seconds;
            EXPECT_EQ(getBar(), expected) << row.newPercent << "% after " << time << " s";
        }
    }
    EXPECT_EQ(Text(*board, "Top/Hp/Bar/Percent"), "0%");
}
