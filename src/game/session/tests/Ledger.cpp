#include "PreparedOrders.h"
#include "SecondProgram.h"
#include "ServerRecords.h"
#include "TradingPlayer.h"
#include "WorldTest.h"
#include "core/CommandWords.h"
#include "server/Console.h"
#include <random>

using namespace GameMain;
using namespace GameMain::Testing;

// Two players trade, use, move and lose items at random. After each order both must own what they owned before, plus
// what their windows promised, minus what they paid; and the windows must show what the server stores.
namespace
{
// The client of either program.
struct TradingClientTest : WorldClientTest
{
    void LogIn(const std::string& accountName, uint16_t gamePort, uint16_t accountPort)
    {
        _account = accountName;
        _gamePort = gamePort;
        _accountPort = accountPort;
        StartClient();
        GameNetworkStream::Instance().SetCharacterSlot(0);
        EnterGame(_account, _gamePort, _accountPort);
    }
    void LogInAgain() // closes all windows
    {
        LeaveGame();
        EnterGame(_account, _gamePort, _accountPort);
    }
    ExpectedChange Do(const std::string& order)
    {
        const VuriZaz::CommandWords words(order);
        if (words[0] == "trade-with")
            tradingPlayer.emplace(uint32_t(std::stoul(words[1])));
        else if (words[0] == "log-in-again")
            LogInAgain();
        else if (words[0] == "wait-for-map")
            EXPECT_TRUE(WaitPatiently([&] { return CurrentMap() == words[1] && IsInGame(); })) << words[1];
        else
            return tradingPlayer->Do(order);
        return {};
    }
    static bool WaitPatiently(auto condition) // loading takes long on a busy machine
    {
        for (int i = 0; i < 12; ++i)
            if (FramesUntil(condition)) return true;
        return false;
    }

    std::optional<TradingPlayer> tradingPlayer;

private:
    std::string _account;
    uint16_t _gamePort = 0, _accountPort = 0;
};

struct SecondLedger : TradingClientTest // its test runs only in the second program, which the test of Ledger starts
{
};

// Orders that belong together, in the order in which players often give them.
const std::vector<std::vector<const char*>> Scenes{
    {"open-private-shop", "visit-offline-shop", "buy-offline", "split", "stack", "visit-offline-shop", "buy-offline",
     "open-own-shop", "end-own-shop", "leave-offline-shop"},
    {"create-offline-shop", "visit-offline-shop", "buy-offline", "open-own-shop", "change-price", "visit-offline-shop",
     "buy-offline", "open-own-shop", "remove-offer", "add-offer", "open-earnings", "take-earnings", "end-own-shop",
     "leave-offline-shop"},
    {"start-exchange", "offer-item", "offer-item", "offer-gold", "accept-exchange", "accept-exchange",
     "accept-exchange", "split", "drop", "pick-up", "cancel-exchange"},
    {"start-exchange", "offer-item", "create-offline-shop", "visit-offline-shop", "buy-offline", "offer-gold",
     "accept-exchange", "accept-exchange", "store", "stack", "give", "accept-exchange", "log-in-again",
     "close-windows"},
    {"use", "unequip", "store", "take-from-storage", "drop", "pick-up", "give", "split", "stack"},
    // Some of these orders need preparations, so the players give them one after the other.
    {"travel", "store", "log-in-again", "take-from-storage", "log-in-again", "use", "use", "unequip", "upgrade",
     "upgrade", "receive-missed-mail", "die", "drop", "pick-up", "revive"},
    {"end-quest", "play-cards", "receive-mail", "open-chest", "craft", "visit-trader", "buy", "sell", "refine",
     "confirm-refining", "drop", "pick-up"},
};
constexpr size_t FirstSceneWithPreparations = 5;

// The first program, with the server.
struct Ledger : TradingClientTest
{
    struct Player
    {
        const char* account;
        DevServer::Character* character = nullptr; // on the server
        std::function<ExpectedChange(const std::string& order)> execute;
        std::function<WindowContents()> readWindows;
    };
    struct Holdings
    {
        ItemAmounts own, others, ground; // of the acting and the other player, and what lies on the ground
    };

    void SetUp() override;
    std::string SendToSecondProgram(const std::string& request)
    {
        secondProgram.Send(request);
        return RunFramesWhile([this] { return secondProgram.WaitForReply(); });
    }
    const Player& OtherOf(const Player& player) const { return players[&player == &players[0] ? 1 : 0]; }

    // ---- what the server stores
    ItemAmounts CountItems(const Player& player)
    {
        return CountOwnedItems(server.GameWorld, *server.GameWorld.FindAccount(player.account), *player.character);
    }
    Holdings CountHoldings(const Player& acting);

    // ---- steps. They return what is wrong; empty = nothing.
    std::string Execute(const Player& acting, const std::string& order);
    std::string ExecuteBoth(const std::string& firstOrder, const std::string& secondOrder); // at the same time
    std::string CheckChange(const ExpectedChange& expected, const Holdings& before, const Holdings& after) const;
    std::string CheckWindows(const Player& player);
    bool WaitForReplies();
    void Play(uint32_t seed, int orderCount);

    DevServer::Server server{DevServer::World::Load("devserver/world.json")};
    SecondProgram secondProgram;
    Player players[2];
    int effectiveOrders = 0; // orders that have changed what a player owns
};

void Ledger::SetUp()
{
    DevServer::World& world = server.GameWorld;
    world.monsters.spawns.clear();
    DevServer::Account &first = *world.FindAccount("corvane"), &second = *world.FindAccount("newcomer");
    // The account "newcomer" has no character: it gets the second one of the other account.
    std::swap(second.characters[0], first.characters[1]);
    second.empire = first.empire;
    players[0] = {.account = "corvane",
                  .character = &first.characters[0],
                  .execute = [this](const std::string& order) { return Do(order); },
                  .readWindows = [this] { return tradingPlayer->ReadWindows(); }};
    players[1] = {.account = "newcomer",
                  .character = &second.characters[0],
                  .execute = [this](const std::string& order) { return ParseChange(SendToSecondProgram(order)); },
                  .readWindows = [this] { return ParseContents(SendToSecondProgram("read-windows")); }};

    secondProgram.Start("SecondLedger.*", server);
    ASSERT_NO_FATAL_FAILURE(LogIn("corvane", server.GamePort(), server.AccountPort()));
    ASSERT_TRUE(FramesUntil([&] { return world.players.size() == 2; })) << secondProgram.Output();
    for (const DevServer::Companion& companion : world.companions)
        world.FindEntity(companion.Id)->ai->range = 0; // they stand still
    for (const Player& player : players)
        player.execute(fmt::format("trade-with {}", OtherOf(player).character->Vid()));
}

// ---- what the server stores

Ledger::Holdings Ledger::CountHoldings(const Player& acting)
{
    Holdings holdings{.own = CountItems(acting), .others = CountItems(OtherOf(acting)), .ground = {}};
    for (auto& [vid, item] : server.GameWorld.ground)
    {
        Add(holdings.ground, item.item);
        item.vanishesAt = INT64_MAX; // must not expire, however slow the machine is
    }
    return holdings;
}

// ---- steps

bool Ledger::WaitForReplies() // to all earlier requests; false = a player has left the game
{
    const auto& connections = server.GameWorld.players;
    for (int i = 0; i < 2; ++i) // the first pongs follow the requests, the second ones the replies to them
    {
        size_t pongs = 0;
        for (DevServer::GameConnection* connection : connections)
        {
            connection->On<PacketCGPong>([&pongs](const PacketCGPong&) { ++pongs; });
            connection->Ping();
        }
        WaitPatiently([&] { return pongs >= std::size(players) || connections.size() < std::size(players); });
        for (DevServer::GameConnection* connection : connections)
            connection->On<PacketCGPong>([](const PacketCGPong&) {});
    }
    return connections.size() == std::size(players);
}

ItemAmounts Difference(const ItemAmounts& after, const ItemAmounts& before)
{
    ItemAmounts difference = after;
    Add(difference, before, -1);
    return difference;
}
ItemAmounts WithoutBonuses(const ItemAmounts& amounts) // nor sockets: new items get both at random
{
    ItemAmounts plain;
    for (const auto& [item, count] : amounts)
        Add(plain, item.substr(0, item.find_first_of("[+")), count);
    return plain;
}

std::string Ledger::CheckChange(const ExpectedChange& expected, const Holdings& before, const Holdings& after) const
{
    const ItemAmounts own = Difference(after.own, before.own), others = Difference(after.others, before.others),
                      ground = Difference(after.ground, before.ground);
    ItemAmounts ownAndGround = own; // NPCs drop what doesn't fit into the bag
    Add(ownAndGround, ground);
    ItemAmounts sum = ownAndGround;
    Add(sum, others);

    const bool isWithGame = expected.partner == ExpectedChange::Game;
    const ItemAmounts gains = isWithGame ? WithoutBonuses(ownAndGround) : own;
    const bool isExpectedOutcome = std::ranges::any_of(expected.outcomes, [&](const ItemAmounts& outcome) {
        return gains == (isWithGame ? WithoutBonuses(outcome) : outcome);
    });
    const bool isWithoutEffect = gains.empty() && !expected.isCertain;
    const bool isAnyOutcomeAllowed = expected.partner == ExpectedChange::OtherPlayer && expected.outcomes.empty();
    const bool isBalanced = isWithGame ? others.empty() : sum.empty(); // nothing else has appeared or vanished
    if (isBalanced && (isExpectedOutcome || isWithoutEffect || isAnyOutcomeAllowed)) return "";

    std::string text = fmt::format("the player gains [{}], the other player [{}], the ground [{}]; expected was",
                                   ToText(own), ToText(others), ToText(ground));
    for (const ItemAmounts& outcome : expected.outcomes)
        text += fmt::format(" [{}]", ToText(outcome));
    return text;
}

std::string Ledger::CheckWindows(const Player& player)
{
    WindowContents shown, expected;
    for (int i = 0; i < 200; ++i) // updates may still be on their way
    {
        shown = player.readWindows();
        expected = ExpectedWindows(server.GameWorld, *player.character, shown);
        if (shown == expected) return "";
        Frames(1, 0.01);
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    return fmt::format("the client of {} shows{}", player.character->info.Name, DescribeDifferences(shown, expected));
}

std::string Ledger::Execute(const Player& acting, const std::string& order)
{
    const PreparedOrder prepared = OrderPreparation(server.GameWorld, *acting.character).Prepare(order);
    if (!WaitForReplies()) return "a player has left the game\n" + secondProgram.Output();
    const Holdings before = CountHoldings(acting);
    ExpectedChange expected;
    for (const std::string& step : prepared.steps)
        if (step.starts_with('@'))
            DevServer::RunCommand(server, fmt::format("as {} {}", acting.character->info.Name, step.substr(1)));
        else
            expected = acting.execute(step);
    if (!WaitForReplies()) return "a player has left the game\n" + secondProgram.Output();
    const Holdings after = CountHoldings(acting);
    effectiveOrders += after.own != before.own;

    std::string error = CheckChange(prepared.expected.value_or(expected), before, after);
    for (const Player& player : players)
        if (error.empty()) error = CheckWindows(player);
    return error;
}

// Returns by how much an order may change the sum of what both own and what lies on the ground.
std::vector<ItemAmounts> PossibleSums(const ExpectedChange& change)
{
    std::vector<ItemAmounts> sums{{}};
    if (change.partner == ExpectedChange::Game)
        for (const ItemAmounts& outcome : change.outcomes)
            sums.push_back(WithoutBonuses(outcome));
    return sums;
}

std::string Ledger::ExecuteBoth(const std::string& firstOrder, const std::string& secondOrder)
{
    if (!WaitForReplies()) return "a player has left the game\n" + secondProgram.Output();
    const Holdings before = CountHoldings(players[0]);
    secondProgram.Send(secondOrder);
    const ExpectedChange first = Do(firstOrder);
    const ExpectedChange second = ParseChange(RunFramesWhile([this] { return secondProgram.WaitForReply(); }));
    if (!WaitForReplies()) return "a player has left the game\n" + secondProgram.Output();
    const Holdings after = CountHoldings(players[0]);

    ItemAmounts sum = Difference(after.own, before.own);
    Add(sum, Difference(after.others, before.others));
    Add(sum, Difference(after.ground, before.ground));
    bool isPossible = false;
    for (const ItemAmounts& firstSum : PossibleSums(first))
        for (ItemAmounts expected : PossibleSums(second))
        {
            Add(expected, firstSum);
            isPossible |= WithoutBonuses(sum) == expected;
        }
    std::string error = isPossible ? "" : fmt::format("[{}] has appeared or vanished", ToText(sum));
    for (const Player& player : players)
        if (error.empty()) error = CheckWindows(player);
    return error;
}

void Ledger::Play(uint32_t seed, int orderCount)
{
    constexpr int SceneLength = 20; // orders
    std::mt19937 random(seed);
    std::string history, error;
    const auto execute = [&](const Player& player, const std::string& order) {
        history += fmt::format("\n{} {}", player.character->info.Name, order);
        if (error.empty()) error = Execute(player, order);
    };
    for (const Player& player : players)
        player.execute("log-in-again");
    server.GameWorld.ground.clear();
    for (const Player& player : players)
    {
        server.GameWorld.offlineShops.erase(player.character->info.Id);
        server.GameWorld.FindAccount(player.account)->safebox.Items.clear();
    }

    const std::vector<const char*>* scene = nullptr;
    size_t step = 0;
    uint32_t itemNumber = 0;
    const auto nextOrder = [&] { // mostly the next one of the scene
        step = (random() % 4 ? step + 1 : random()) % scene->size();
        if (random() % 3 == 0) itemNumber = random() % 1000; // so that several orders in a row use the same item
        return fmt::format("{} {} {}", (*scene)[step], itemNumber, random() % 1000);
    };
    for (int i = 0; i < orderCount && error.empty(); ++i)
    {
        if (i % SceneLength == 0)
        {
            scene = &Scenes[random() % Scenes.size()];
            step = scene->size() - 1;
            history.clear();
            for (const Player& player : players)
            {
                execute(player, "revive");
                execute(player, "close-windows");
                execute(player, fmt::format("refill-bag {}", random() % 1000));
            }
        }
        const std::string order = nextOrder();
        const bool mayActTogether = scene < &Scenes[FirstSceneWithPreparations];
        if (random() % 4 || !mayActTogether)
        {
            execute(players[random() % 2], order);
            continue;
        }
        const std::string otherOrder = nextOrder();
        history += fmt::format("\nat the same time {} and {}", order, otherOrder);
        error = ExecuteBoth(order, otherOrder);
    }
    if (!error.empty()) ADD_FAILURE() << "seed " << seed << ", after" << history << "\n" << error;
}
}

TEST_F(SecondLedger, DISABLED_Trades)
{
    FirstProgram firstProgram;
    ASSERT_NO_FATAL_FAILURE(LogIn("newcomer", firstProgram.gamePort, firstProgram.accountPort));
    for (std::string request; RunFramesWhile([&] { return firstProgram.WaitForRequest(request); });)
        firstProgram.Reply(request == "read-windows" ? ToText(tradingPlayer->ReadWindows()) : ToText(Do(request)));
}

// CORVANE_TRADES=7,100 plays with the seeds 7 to 100, each for longer.
TEST_F(Ledger, ItemsAndWindowsMatchServerAfterEachOrder)
{
    int firstSeed = 1, lastSeed = 1, orderCount = 150;
    if (const char* seeds = std::getenv("CORVANE_TRADES"))
    {
        std::sscanf(seeds, "%d,%d", &firstSeed, &lastSeed);
        orderCount = 500;
    }
    for (int seed = firstSeed; seed <= lastSeed; ++seed)
        Play(uint32_t(seed), orderCount);
    EXPECT_GT(effectiveOrders, 0) << "some orders should have changed something";
}
