#include "ServerRecords.h"
#include "SociablePlayer.h"
#include "TwoPlayersTest.h"
#include "server/Console.h"
#include "server/world/Fights.h"
#include <fmt/ranges.h>

using namespace GameMain;
using namespace GameMain::Testing;

// Two players fight, trade, and join and leave each other's groups at random. When both rest, their windows must show
// what the server stores, nothing may have been lost or doubled, and both must be able to act.
namespace
{
struct PlayersTogether : TwoPlayersTest
{
    struct Player
    {
        DevServer::Account* account = nullptr;
        DevServer::Character* character = nullptr;
        uint32_t Vid() const { return character->Vid(); }
    };

    void SetUp() override;
    int Random(int end) { return int(_random() % uint32_t(end)); } // 0 to end - 1
    bool IsFirst(const Player& player) const { return player.Vid() == ownVid; }
    DevServer::GameConnection* Connection(const Player& player) const
    {
        return server.GameWorld.FindByVid(player.Vid()).player;
    }
    void Do(const Player& player, const std::string& action); // see DoPlayerAction()
    void Ask(const Player& player, const std::string& order); // see SociablePlayer
    void RunOnServer(const Player& player, const std::string& command);
    void Reconnect(const Player& player);
    // These return a description for the log.
    std::string RunFar(const Player& player, const Player& other);
    std::string ShareEmotion(const Player& player, const Player& other);
    std::string DoSomething(const Player& player, const Player& other);
    void WaitUntilBothAreInGame();
    void BringTogether();

    WindowContents ReadWindows(const Player& player);
    ItemAmounts CountEverything(); // that belongs to the two, or lies on the ground
    std::string CompareLooks(const Player& player);
    std::string FindDifferences();
    void Settle();
    void CheckThatBothCanTrade();
    void Play(int actionCount);

    std::array<Player, 2> players;
    std::optional<SociablePlayer> host; // of the first program
    ItemAmounts everything;

private:
    std::mt19937 _random;
    int _topic = 0, _actionCount = 0;
};

constexpr float RunningSpeed = 12; // units per second

void PlayersTogether::SetUp()
{
    _random.seed(GetSeed());
    server.GameWorld.monsters.spawns.clear();
    ASSERT_NO_FATAL_FAILURE(TwoPlayersTest::SetUp());
    StartClocks();
    RunBoth("rest", [this] { game->player.Rest(); });
    for (size_t i = 0; i < players.size(); ++i)
    {
        DevServer::Account& account = *server.GameWorld.FindAccount(i ? "newcomer" : "corvane");
        players[i] = {&account, &account.characters[0]};
        DevServer::GameConnection& connection = *Connection(players[i]);
        connection.SetPoint(POINT_GOLD, 10'000'000);
        connection.SetPoint(POINT_EXP, 1000);
        connection.SetPoint(POINT_MOV_SPEED, 250); // percent; so that they are out of sight soon
        connection.appearance.Update();
        // With this grade and level of Leadership, the leader of a party may give all roles.
        connection.CurrentCharacter()->skills[SkillIndex_Tongsol] = {3, 40};
        connection.training.SendSkills();
    }
    RunBoth(fmt::format("meet {}", ownVid), [this] { host.emplace(otherVid); });
    WaitForPackets();
    everything = CountEverything();
}

// ---- actions

void PlayersTogether::Do(const Player& player, const std::string& action)
{
    if (IsFirst(player))
        DoPlayerAction(action);
    else
        RunBoth("do " + action, [] {});
}

void PlayersTogether::Ask(const Player& player, const std::string& order)
{
    if (IsFirst(player))
        host->Do(order);
    else
        RunBoth("ask " + order, [] {});
}

void PlayersTogether::RunOnServer(const Player& player, const std::string& command)
{
    EXPECT_EQ(DevServer::RunCommand(server, fmt::format("as {} {}", player.character->info.Name, command)), "");
}

void PlayersTogether::Reconnect(const Player& player)
{
    if (!IsFirst(player))
    {
        RunBoth("reconnect", [] {});
        return;
    }
    LeaveGame();
    Connect("corvane", server.GamePort(), server.AccountPort());
}

void PlayersTogether::WaitUntilBothAreInGame()
{
    constexpr double Timeout = 60; // seconds
    double waited = 0;
    const auto isReady = [this] {
        const auto [first, second] = Step();
        const auto isLeaving = [](const DevServer::GameConnection* player) { return player->travel.IsLeaving(); };
        return server.GameWorld.players.size() == 2 && std::ranges::none_of(server.GameWorld.players, isLeaving) &&
               first.contains(ownVid) && second.contains(otherVid);
    };
    while (!isReady() && waited < Timeout && !HasFailure())
    {
        std::this_thread::sleep_for(std::chrono::milliseconds(2)); // other threads load the map
        waited += FrameTime;
    }
    if (waited >= Timeout) ADD_FAILURE() << "a player should have come back into the game";
}

// Orders that belong together, see SociablePlayer. Those listed twice come more often.
const std::vector<std::vector<const char*>> Topics{
    {"invite-to-party", "answer", "answer", "ask-to-join-party", "leave-party", "remove-from-party", "set-party-mode",
     "set-party-role", "invite-to-party"},
    {"add-friend", "answer", "answer", "remove-friend", "whisper"},
    {"found-guild", "invite-to-guild", "answer", "answer", "leave-guild", "expel-from-guild", "hand-over-guild",
     "end-guild", "set-guild-grade", "offer-experience", "invite-to-guild"},
    {"found-guild", "declare-war", "declare-war", "answer", "answer", "answer", "declare-war"},
    {"start-exchange", "offer-item", "offer-gold", "accept-exchange", "accept-exchange", "cancel-exchange",
     "start-exchange", "offer-item", "accept-exchange"},
    {"create-offline-shop", "visit-offline-shop", "buy-offline", "open-own-shop", "end-own-shop", "leave-offline-shop",
     "give", "drop", "pick-up", "unequip", "start-exchange"}};

void PlayersTogether::BringTogether() // if they don't see each other
{
    if (Connection(players[0])->view.Sees(Connection(players[1])->Body())) return;
    for (const Player& player : players)
    {
        Do(player, "command /restart_here");
        PlayFor(0.5);
        WaitUntilBothAreInGame(); // in a war, players revive on another map
        RunOnServer(player, "warp map_a1/field-1");
    }
    WaitUntilBothAreInGame();
}

// Lets the player run out of the other one's sight, or back.
std::string PlayersTogether::RunFar(const Player& player, const Player& other)
{
    constexpr float Near = 50, OutOfSight = 220; // units
    const DevServer::Milliseconds now = DevServer::Now();
    glm::vec2 path = Connection(other)->Body().PositionAt(now) - Connection(player)->Body().PositionAt(now);
    const bool isBack = glm::length(path) > Near;
    if (!isBack)
    {
        const float direction = glm::radians(float(Random(360)));
        path = OutOfSight * glm::vec2(std::cos(direction), std::sin(direction));
    }
    Do(player, "stop");
    Do(player, fmt::format("run {} {}", int(-path.x), int(path.y))); // the x axis of the scene is mirrored
    PlayFor(std::min(glm::length(path), OutOfSight) / RunningSpeed + 1);
    return isBack ? "run back" : "run away";
}

std::string PlayersTogether::ShareEmotion(const Player& player, const Player& other)
{
    std::string emotion = fmt::format("command /{} {}", Random(2) ? "kiss" : "slap", other.character->info.Name);
    Do(player, emotion);
    return emotion;
}

std::string PlayersTogether::DoSomething(const Player& player, const Player& other)
{
    constexpr int TopicLength = 15; // actions
    if (_actionCount++ % TopicLength == 0)
    {
        _topic = Random(int(Topics.size()));
        BringTogether();
    }
    const auto& topic = Topics[size_t(_topic)];
    const bool isDead = DevServer::Fights::IsDead(Connection(player)->Body());
    if (isDead && Random(2))
    {
        Do(player, Random(2) ? "command /restart_here" : "command /restart_town");
        return "revive";
    }
    switch (Random(35))
    {
    case 0: RunOnServer(player, fmt::format("kill {}", player.Vid())); return "die";
    case 1: RunOnServer(player, fmt::format("kill {}", other.Vid())); return "kill";
    case 2:
        if (!isDead) RunOnServer(player, Random(2) ? "warp map_b1/field-1" : "warp map_a1/field-1");
        return "travel";
    case 3: Reconnect(player); return "reconnect";
    case 4:
        Do(player, fmt::format("command /pvp {}", other.Vid()));
        if (Random(2)) Do(other, fmt::format("command /pvp {}", player.Vid()));
        return "duel";
    case 5:
    {
        std::string mode = fmt::format("command /PKMode {}", Random(PK_MODE_MAX_NUM));
        Do(player, mode);
        return mode;
    }
    case 6:
    case 7: Do(player, fmt::format("attack {}", other.Vid())); return "attack";
    case 8: Do(player, fmt::format("run {} {}", Random(40) - 20, Random(40) - 20)); return "run";
    case 9:
    case 10:
    case 11: return RunFar(player, other);
    case 12: Do(player, fmt::format("target {}", other.Vid())); return "target";
    case 13: return ShareEmotion(player, other);
    default:
        std::string order =
            fmt::format("{} {} {}", topic[size_t(Random(int(topic.size())))], Random(1000), Random(1000));
        Ask(player, order);
        return order;
    }
}

// ---- checks

WindowContents PlayersTogether::ReadWindows(const Player& player)
{
    return IsFirst(player) ? host->ReadWindows() : ParseContents(RunBoth("read-windows", [] {}));
}

ItemAmounts PlayersTogether::CountEverything()
{
    ItemAmounts amounts;
    for (const Player& player : players)
        Add(amounts, CountOwnedItems(server.GameWorld, *player.account, *player.character));
    for (auto& [vid, item] : server.GameWorld.ground)
    {
        Add(amounts, item.item);
        item.vanishesAt = INT64_MAX; // otherwise it would be missing at a later count
    }
    for (const char* prize : {"27003", "27006"}) // for a victory on the battlefield
        amounts.erase(prize);
    return amounts;
}

// Returns the texts of a window, and removes them.
std::string TakeCells(WindowContents& contents, const std::string& window)
{
    std::string text;
    std::erase_if(contents, [&](const auto& entry) {
        if (!entry.first.starts_with(window)) return false;
        text += entry.first.substr(window.size()) + ": " + entry.second + ", ";
        return true;
    });
    return text;
}

// Returns how the two clients show this player; empty = both alike.
std::string PlayersTogether::CompareLooks(const Player& player)
{
    constexpr double AnyTurn = 180;
    if (!Connection(players[0])->view.Sees(Connection(players[1])->Body())) return "";
    std::string difference = CompareAppearance(player.Vid());
    if (!difference.empty()) return difference;
    const WorldStates worlds = Step();
    const auto shown = worlds.first.find(player.Vid());
    const bool isDead = shown != worlds.first.end() && shown->second.isDead;
    return isDead ? "" : ComparePositions(player.Vid(), worlds, AnyTurn);
}

std::string PlayersTogether::FindDifferences()
{
    DevServer::World& world = server.GameWorld;
    std::string differences;
    std::vector<std::string> wars;   // as each of the two sees them
    std::vector<std::string> offers; // the first player's and the second one's, as each of the two sees them
    for (const Player& player : players)
    {
        const Player& other = players[IsFirst(player) ? 1 : 0];
        WindowContents shown = ReadWindows(player);
        WindowContents expected = ExpectedWindows(world, *player.character, shown);
        expected.merge(ExpectedRelations(world, *Connection(player), *Connection(other)));
        for (const char* side : {"own offer", "other offer"})
            offers.push_back(TakeCells(shown, side));
        wars.push_back(TakeCells(shown, "war "));
        if (world.duels.Has(player.Vid(), other.Vid())) // the challenge that led to it doesn't matter any more
            for (const char* cell : {"may accept duel 0", "awaits duel 0"})
            {
                shown.erase(cell);
                expected.erase(cell);
            }
        // While the fighters gather for a war, nobody is an enemy yet.
        if (expected.contains("may have enemies 0")) shown.insert({"may have enemies 0", "true"});
        const std::string difference = DescribeDifferences(shown, expected);
        if (!difference.empty()) differences += "\n" + player.character->info.Name + " sees" + difference;
    }
    for (const Player& player : players)
        differences += CompareLooks(player);
    if (wars[0] != wars[1]) differences += fmt::format("\nthe war boards show {}", fmt::join(wars, " | "));
    if (offers[0] != offers[3] || offers[1] != offers[2])
        differences += fmt::format("\nthe exchange windows show {}", fmt::join(offers, " | "));
    return differences;
}

void PlayersTogether::Settle()
{
    constexpr double SettlingTime = 10; // seconds
    for (const Player& player : players)
        Do(player, "stop");
    std::string differences = FindDifferences();
    for (double waited = 0; waited < SettlingTime && !differences.empty(); waited += 0.5)
    {
        PlayFor(0.5);
        differences = FindDifferences();
    }
    EXPECT_EQ(differences, "");
    if (!HasFailure() && Random(3) == 0) CheckThatBothCanTrade();
}

// The server must not believe that a player still has a window open which has closed.
void PlayersTogether::CheckThatBothCanTrade()
{
    PlayFor(1); // a hit that has begun could kill a revived player again
    for (const Player& player : players)
    {
        Do(player, "command /restart_here");
        Ask(player, "cancel-exchange");
        Ask(player, "leave-offline-shop");
    }
    PlayFor(1);
    WaitUntilBothAreInGame(); // in a war, players revive on another map
    if (!Connection(players[0])->view.Sees(Connection(players[1])->Body())) return;
    Ask(players[size_t(Random(2))], "start-exchange");
    PlayFor(0.5);
    for (const Player& player : players) // "own offer -1" is there while the exchange window is open
        EXPECT_TRUE(ReadWindows(player).contains("own offer -1")) << player.character->info.Name << " can't trade";
}

void PlayersTogether::Play(int actionCount)
{
    constexpr double MaxPause = 0.5, AttackTime = 3; // seconds
    std::string history;
    bool hasFoundedGuild = false;
    for (int i = 0; i < actionCount && !HasFailure(); ++i)
    {
        const auto acting = size_t(Random(2));
        const bool isSomebodyAway = server.GameWorld.players.size() < players.size(); // wars move players
        if (isSomebodyAway) WaitUntilBothAreInGame();
        const std::string action = DoSomething(players[acting], players[1 - acting]);
        history += fmt::format("\n{} {}", players[acting].character->info.Name, action);
        hasFoundedGuild |= action.starts_with("found-guild"); // which costs gold
        const bool isAway = action == "travel" || action == "reconnect";
        if (!isAway && Random(3) == 0) continue; // the next action follows at once
        WaitUntilBothAreInGame();
        PlayFor(action == "attack" ? AttackTime : MaxPause * Random(10) / 10);
        const ItemAmounts now = CountEverything();
        if (!std::exchange(hasFoundedGuild, false)) EXPECT_EQ(ToText(now), ToText(everything));
        everything = now;
        if (Random(3) == 0) Settle();
        if (HasFailure()) ADD_FAILURE() << "seed " << GetSeed() << ", after" << history;
    }
}
}

// Takes long, so only scripts/soak runs it. CORVANE_SEED=7 plays another sequence.
TEST_F(PlayersTogether, DISABLED_AfterRandomActions)
{
    constexpr int ActionCount = 1000;
    Play(ActionCount);
}

// The kiss begins while one of the partners runs. Other clients learn later where that run has ended.
TEST_F(PlayersTogether, PartnersOfKissStandWhereBothSeeThem)
{
    constexpr double TimeToKiss = 10; // seconds
    for (const double runningTime : {0.2, 0.7, 1.0})
    {
        Do(players[0], "run 100 0");
        PlayFor(runningTime);
        Do(players[1], "command /kiss " + players[0].character->info.Name);
        PlayFor(TimeToKiss);
        EXPECT_EQ(CompareLooks(players[0]) + CompareLooks(players[1]), "") << runningTime;
    }
}
