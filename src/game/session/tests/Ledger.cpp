#include "SecondProgram.h"
#include "Trader.h"
#include "model/GameOfflineShop.h"
#include "runtime/Find.h"
#include "server/Console.h"
#include <random>

using namespace GameMain;
using namespace GameMain::Testing;

// Two players trade, use, move and lose items at random. After each step both must have what they had, plus what was
// promised, minus what was taken, and their windows must show what the server stores.
namespace
{
// The client of either program. It follows orders and reports what it shows.
struct TradingClient : WorldClientTest
{
    void Begin(const std::string& name, uint16_t gamePort, uint16_t accountPort)
    {
        account = name;
        ports = {gamePort, accountPort};
        StartClient();
        GameNetworkStream::Instance().SetCharacterSlot(0);
        EnterGame(account, gamePort, accountPort);
    }
    Deal Do(const std::string& order)
    {
        const VuriZaz::CommandWords words(order);
        if (words[0] == "know")
            trader.emplace(uint32_t(std::stoul(words[1])));
        else if (words[0] == "return")
            Return();
        else if (words[0] != "arrive")
            return trader->Do(order);
        else
            EXPECT_TRUE(Patiently([&] { return CurrentMap() == words[1] && IsInGame(); })) << words[1];
        return {};
    }
    static bool Patiently(auto test) // loading takes long on a busy machine
    {
        for (int i = 0; i < 12; ++i)
            if (FramesUntil(test)) return true;
        return false;
    }
    void Return() // disconnects and logs in again
    {
        GameNetworkStream& game = GameNetworkStream::Instance();
        game.Disconnect();
        game.SetPhaseOffline();
        GameOfflineShop::Instance().Clear();
        GamePlayer::Instance().ClearPlayerStatus();
        CharacterManager::Instance().DestroyAll();
        game.ClearNetworkActorManager();
        EnterGame(account, ports.first, ports.second);
    }
    std::string account;
    std::pair<uint16_t, uint16_t> ports;
    std::optional<Trader> trader;
};

struct SecondLedger : TradingClient
{
};

// Scenes of orders. Within a scene, order and player are drawn at random.
const std::vector<std::vector<const char*>> Scenes{
    {"keep", "look", "bargain", "keep", "look", "bargain", "split", "lay-on", "clear", "look-away"},
    {"set-up", "look", "bargain", "reprice", "look", "bargain", "own", "take-back", "put-out", "earnings", "collect",
     "clear", "look-away"},
    {"meet", "put-up", "pay-in", "agree", "agree", "put-up", "agree", "split", "withdraw", "drop"},
    {"use", "undress", "store", "fetch", "drop", "pick", "give", "split", "lay-on"},
    {"travel", "return", "return", "use", "use", "undress", "improve", "improve", "die", "rise"},
    {"quest", "cards", "mail", "chest", "craft", "trader", "buy", "sell", "refine", "hammer", "drop", "pick"},
};

struct Ledger : TradingClient
{
    struct Side
    {
        const char* account;
        DevServer::Character* character = nullptr;
        std::function<Deal(const std::string&)> act;
        std::function<View()> look;
        uint32_t Vid() const { return character->Vid(); }
    };
    struct Plan
    {
        std::vector<std::string> lines; // orders for the player, or server commands behind an "@"
        std::optional<Deal> deal = {};  // null = the result that the player's windows promise
    };
    struct Holdings
    {
        Things own, others, rest; // of the acting player, of the other player, and on the ground
    };

    void SetUp() override
    {
        DevServer::World& lands = server.Data;
        lands.monsters.spawns.clear();
        DevServer::Account &first = *lands.FindAccount("corvane"), &other = *lands.FindAccount("newcomer");
        std::swap(other.characters[0], first.characters[1]);
        other.empire = first.empire;
        sides[0] = {"corvane", &first.characters[0], [this](const std::string& order) { return Do(order); },
                    [this] { return trader->Shown(); }};
        sides[1] = {"newcomer", &other.characters[0], [this](const std::string& order) { return ReadDeal(Ask(order)); },
                    [this] { return ReadView(Ask("show")); }};
        second.Start("SecondLedger.*", server);
        ASSERT_NO_FATAL_FAILURE(Begin("corvane", server.GamePort(), server.AccountPort()));
        ASSERT_TRUE(FramesUntil([&] { return lands.players.size() == 2; })) << second.Output();
        for (const DevServer::Companion& one : lands.companions)
            lands.FindEntity(one.Id)->ai->range = 0;
        for (const int who : {0, 1})
            sides[who].act(fmt::format("know {}", sides[!who].Vid()));
    }
    std::string Ask(const std::string& order)
    {
        second.Send(order);
        return RunFramesWhile([this] { return second.WaitForReply(); });
    }
    DevServer::GameConnection& Connection(const Side& side) const
    {
        return *server.Data.Find(&DevServer::Person::vid, side.Vid()).player;
    }

    // ---- what the server stores

    Things Wealth(const Side& side)
    {
        DevServer::Account& account = *server.Data.FindAccount(side.account);
        Things things;
        for (const DevServer::ItemContainer* box :
             {&side.character->items, &side.character->dragonSouls, &account.safebox, &account.mall})
            for (const auto& [cell, item] : box->Items)
                Add(things, item);
        const DevServer::OfflineShop& stand = server.Data.offlineShops[side.character->info.Id];
        for (const OfflineshopItemInfo& one : stand.Items)
            Add(things, one.Item.ToGameItemData());
        for (const OfflineshopSafeboxItem& one : stand.Returned)
            Add(things, one.Item.ToGameItemData());
        Add(things, Gold, side.character->points[POINT_GOLD] + int64_t(account.storedGold) + int64_t(stand.Earned));
        return things;
    }
    Holdings Count(int who)
    {
        Holdings now{Wealth(sides[who]), Wealth(sides[!who]), {}};
        // Must not expire, however slow the machine is.
        for (auto& [vid, lying] : server.Data.ground)
        {
            Add(now.rest, lying.item);
            lying.end = INT64_MAX;
        }
        return now;
    }
    View Held(const Side& side, const View& shown) // `shown` tells which shop windows are open
    {
        const DevServer::Character& character = *side.character;
        View view;
        for (int32_t point = 0; point < POINT_MAX_NUM; ++point)
            if (!IsReckoned(point)) Show(view, "point", point, std::to_string(character.points[size_t(point)]));
        for (const auto& [cell, item] : character.items.Items)
            Show(view, "bag", cell, Written(item));
        for (const auto& [cell, item] : character.dragonSouls.Items)
            Show(view, "souls", cell, Written(item));
        for (size_t i = 0; i < character.quickSlots.size(); ++i)
            Show(view, "quick", int32_t(i), Written(character.quickSlots[i]));
        if (const DevServer::ItemContainer* storage = Connection(side).ContainerOf(SAFEBOX))
            for (const auto& [cell, item] : storage->Items)
                Show(view, "stored", cell, Written(item));
        for (const auto& [owner, stand] : server.Data.offlineShops)
            if (shown.contains(fmt::format("stand {}", owner)))
                Show(view, "stand", int32_t(owner), Written(stand.Items));
        return view;
    }

    // ---- orders that need preparation on the server

    void Pack(const Side& side, uint32_t luck)
    {
        constexpr uint32_t Filler = 27803;
        DevServer::GameConnection& connection = Connection(side);
        const auto items = side.character->items.Items;
        for (const auto& [cell, item] : items)
            if (cell < ItemSlot_Count) connection.Take(ItemPos(cell));
        const GameItemData all[] = {{.Vnum = 27001, .Count = 200},
                                    {.Vnum = 8000, .Count = 200},
                                    {.Vnum = 27004, .Count = 30},
                                    {.Vnum = 14, .Count = 1, .Attr = {{{APPLY_STR, 12}, {APPLY_MAX_HP, 500}}}},
                                    {.Vnum = 11210, .Count = 1, .Sockets = {28430, 1}},
                                    {.Vnum = 50821, .Count = 3, .Sockets = {APPLY_STR, 5, 600}},
                                    {.Vnum = 50821, .Count = 3, .Sockets = {APPLY_STR, 9, 600}},
                                    {.Vnum = 50300, .Count = 1, .Sockets = {3}},
                                    {.Vnum = 25040, .Count = 5},
                                    {.Vnum = 71085, .Count = 20},
                                    {.Vnum = 3000, .Count = 1}};
        for (const GameItemData& item : all)
            connection.Give({item});
        const uint32_t free = luck / 2 % 3;
        std::vector<int32_t> cells;
        for (int32_t cell = 0; luck % 2 && cell < ItemSlot_Count; ++cell)
            if (side.character->items.HasRoom(cell, Filler)) cells.push_back(cell);
        for (size_t i = free; i < cells.size(); ++i)
            connection.Put(ItemPos(cells[i]), DevServer::MakeItem(Filler, 1));
        connection.SetPoint(POINT_GOLD, int32_t(luck % 5 ? 200'000 : INT32_MAX - luck % 1000));
    }
    std::string Click(uint32_t race) const { return fmt::format("click {}", server.Data.FindNpc(race)->Vid()); }
    // Gives the player what an order needs.
    void Stage(const Side& side, const std::vector<DevServer::GivenItem>& needed)
    {
        for (const DevServer::GivenItem& one : needed)
            Connection(side).Give(one.Vnum, one.Count);
    }
    int32_t CellOf(const Side& side, uint32_t vnum) const // -1 = none
    {
        for (const auto& [cell, item] : side.character->items.Items)
            if (cell < ItemSlot_Count && item.Vnum == vnum) return cell;
        return -1;
    }
    static Deal From(const std::vector<DevServer::GivenItem>& gives, int64_t gold,
                     const std::vector<DevServer::GivenItem>& takes, bool isSure = false)
    {
        Deal deal{Deal::World, isSure, {{}}};
        for (const DevServer::GivenItem& one : gives)
            Add(deal.outcomes[0], std::to_string(one.Vnum), one.Count);
        for (const DevServer::GivenItem& one : takes)
            Add(deal.outcomes[0], std::to_string(one.Vnum), -int64_t(one.Count));
        Add(deal.outcomes[0], Gold, gold);
        return deal;
    }
    Plan EndQuest(const Side& side, uint32_t luck)
    {
        std::vector<const DevServer::Quest*> quests;
        for (const DevServer::Quest& quest : server.Data.quests)
            if (quest.Level) quests.push_back(&quest);
        const DevServer::Quest& quest = *quests[luck % quests.size()];
        const DevServer::DialogPage& page = quest.Pages.back();
        Connection(side).RestartQuest(quest.Index);
        for (const DevServer::Kills& wanted : page.Kills)
            side.character->kills[{quest.Index, wanted.Race}] = wanted.Count;
        side.character->objectives.insert(page.Did);
        Stage(side, page.Needs);
        return {{Click(quest.Race), "answer 0"}, From(page.Items, page.Gold, page.Needs)};
    }
    Plan PlayCards(const Side& side)
    {
        constexpr uint32_t Deck = 79505, Consolation = 27001;
        constexpr int32_t Price = 30'000;
        Stage(side, {{Deck, 2}}); // one more than is used, so that the cell stays filled
        if (CellOf(side, Deck) < 0 || side.character->points[POINT_GOLD] < Price) return {};
        return {{"say /cards o", "say /cards e"}, From({{Consolation, 10}}, -Price, {{Deck}}, true)};
    }
    Plan OpenChest(const Side& side)
    {
        constexpr uint32_t Gift = 50010;
        Stage(side, {{Gift}});
        if (CellOf(side, Gift) < 0) return {};
        std::vector<DevServer::GivenItem> contents;
        for (Json& item : DevServer::Entries(server.Data.web["chests"][std::to_string(Gift)]))
            contents.push_back(
                {uint32_t(DevServer::Number(item, "itemId")), uint32_t(DevServer::Number(item, "quantity"))});
        return {{fmt::format("open {}", CellOf(side, Gift))}, From(contents, 0, {{Gift}})};
    }
    Plan Craft(const Side& side, uint32_t luck)
    {
        constexpr uint32_t Smith = 20016;
        const DevServer::Npc& smith = *FindBy(server.Data.npcs, Smith, &DevServer::Npc::Race);
        const DevServer::Recipe& recipe = smith.Recipes[luck % smith.Recipes.size()];
        std::vector<DevServer::GivenItem> materials = recipe.Materials;
        if (!recipe.OneOf.empty()) materials.push_back(recipe.OneOf.front());
        Stage(side, materials);
        Plan plan{{Click(Smith), "answer 0"}, From({{recipe.Vnum, recipe.Count}}, -int64_t(recipe.Gold), materials)};
        for (const DevServer::GivenItem& one : materials)
        {
            const int32_t cell = CellOf(side, one.Vnum);
            if (cell < 0) return {}; // the bag was full, and the other materials may be enough for another recipe
            plan.lines.push_back(fmt::format("say /cube add {} {}", plan.lines.size(), cell));
        }
        plan.lines.push_back("say /cube make");
        plan.lines.push_back("say /cube close");
        return plan;
    }
    Plan PlanFor(const Side& side, const std::string& order)
    {
        const VuriZaz::CommandWords words(order);
        uint32_t luck = 0;
        words.Read(1, luck);
        for (const DevServer::Quest& quest : server.Data.quests)
            side.character->doneQuests.insert(quest.Index); // or NPCs would open their quest dialogs
        if (words[0] == "pack")
        {
            Pack(side, luck);
            return Plan();
        }
        if (words[0] == "quest") return EndQuest(side, luck);
        if (words[0] == "cards") return PlayCards(side);
        if (words[0] == "chest") return OpenChest(side);
        if (words[0] == "craft") return Craft(side, luck);
        if (words[0] == "trader") return {{Click(9001 + luck % 3)}};
        if (words[0] == "mail")
        {
            Connection(side).SendMail({.Title = "Pay", .Rewards = {{27001, 150}, {3000, 1}}});
            return Plan{{"read"}};
        }
        if (words[0] == "travel" && side.character->points[POINT_HP] <= 0)
            return {}; // a dead player would rise in their village
        if (words[0] == "travel")
            return {{"@warp map_b1/square", "arrive map_b1", "@warp map_a1/square", "arrive map_a1"}};
        if (words[0] == "die") return {{fmt::format("@kill {}", side.Vid())}};
        if (words[0] == "rise") return {{"say /restart_here"}};
        return {{order}};
    }

    // ---- steps

    bool Settle() // waits until all requests are answered; false = a player has left the game
    {
        const auto& players = server.Data.players;
        for (int way = 0; way < 2; ++way)
        {
            size_t answers = 0;
            for (DevServer::GameConnection* player : players)
            {
                player->On<PacketCGPong>([&answers](const PacketCGPong&) { ++answers; });
                player->Ping();
            }
            Patiently([&] { return answers >= std::size(sides) || players.size() < std::size(sides); });
            for (DevServer::GameConnection* player : players)
                player->On<PacketCGPong>([](const PacketCGPong&) {});
        }
        return players.size() == std::size(sides);
    }
    static Things Plain(const Things& things) // without sockets and bonuses, which new items get at random
    {
        Things plain;
        for (const auto& [name, count] : things)
            Add(plain, name.substr(0, name.find_first_of("[+")), count);
        return plain;
    }
    static Things Change(const Things& before, const Things& now)
    {
        Things change = now;
        Add(change, before, -1);
        return change;
    }
    static std::string Judge(const Deal& deal, const Holdings& before, const Holdings& now)
    {
        const Things own = Change(before.own, now.own), others = Change(before.others, now.others),
                     rest = Change(before.rest, now.rest);
        Things all = own;
        Add(all, rest);
        const Things gains = deal.with == Deal::World ? Plain(all) : own;
        if (deal.with != Deal::World) Add(all, others);
        const auto isThat = [&](const Things& outcome) {
            return gains == (deal.with == Deal::World ? Plain(outcome) : outcome);
        };
        const bool isPromised = std::ranges::any_of(deal.outcomes, isThat) || (gains.empty() && !deal.isSure) ||
                                (deal.with == Deal::People && deal.outcomes.empty());
        if (isPromised && (deal.with == Deal::World ? others : all).empty()) return "";
        std::string text = fmt::format("the player gains [{}], the other player [{}], the ground [{}]; promised was",
                                       Written(own), Written(others), Written(rest));
        for (const Things& outcome : deal.outcomes)
            text += fmt::format(" [{}]", Written(outcome));
        return text;
    }
    std::string Compare(const Side& side) // returns what the player's client keeps showing wrongly
    {
        View shown, held;
        const auto isSame = [&] {
            shown = side.look();
            held = Held(side, shown);
            return shown == held;
        };
        for (int i = 0; i < 200; ++i)
            if (isSame())
                return "";
            else
            {
                Frames(1, 0.01);
                std::this_thread::sleep_for(std::chrono::milliseconds(5));
            }
        std::string text = fmt::format("the client of {} shows", side.character->info.Name);
        held.insert(shown.begin(), shown.end());
        for (const auto& [place, what] : held)
            if (const std::string seen = shown[place], is = Held(side, shown)[place]; seen != is)
                text += fmt::format(" {}: [{}] instead of [{}],", place, seen, is);
        return text;
    }
    std::string Step(int who, const std::string& order)
    {
        const Side& side = sides[who];
        const Plan plan = PlanFor(side, order);
        if (!Settle()) return "somebody has left the game\n" + second.Output();
        const Holdings before = Count(who);
        Deal deal;
        for (const std::string& line : plan.lines)
            if (line.starts_with('@'))
                DevServer::RunCommand(server, fmt::format("as {} {}", side.character->info.Name, line.substr(1)));
            else
                deal = side.act(line);
        if (!Settle()) return "somebody has left the game\n" + second.Output();
        if (plan.deal) deal = *plan.deal;
        const Holdings now = Count(who);
        deals += now.own != before.own;
        std::string fault = Judge(deal, before, now);
        for (const Side& one : sides)
            if (fault.empty()) fault = Compare(one);
        return fault;
    }
    void Play(uint32_t seed, int steps)
    {
        constexpr int SceneLength = 20;
        std::mt19937 dice(seed);
        uint32_t thing = 0;
        std::string done, fault;
        const std::vector<const char*>* scene = nullptr;
        const auto step = [&](int who, const std::string& order) {
            done += fmt::format("\n{} {}", sides[who].character->info.Name, order);
            if (fault.empty()) fault = Step(who, order);
        };
        for (const Side& one : sides)
            one.act("return"); // closes all windows
        server.Data.ground.clear();
        for (const Side& one : sides)
        {
            server.Data.offlineShops.erase(one.character->info.Id);
            server.Data.FindAccount(one.account)->safebox.Items.clear();
        }
        for (int i = 0; i < steps && fault.empty(); ++i)
        {
            if (i % SceneLength == 0)
            {
                scene = &Scenes[dice() % Scenes.size()];
                done.clear();
                for (const int who : {0, 1})
                {
                    step(who, "rise");
                    step(who, fmt::format("pack {}", dice() % 1000));
                }
            }
            const int who = int(dice() % 2);
            const char* what = (*scene)[dice() % scene->size()];
            if (dice() % 3 == 0) thing = dice() % 1000; // so that several orders in a row use the same item
            step(who, fmt::format("{} {} {}", what, thing, dice() % 1000));
        }
        if (!fault.empty()) ADD_FAILURE() << "seed " << seed << ", after" << done << "\n" << fault;
    }

    DevServer::Server server{DevServer::World::Load("devserver/world.json")};
    SecondProgram second;
    Side sides[2];
    int deals = 0;
};
}

TEST_F(SecondLedger, DISABLED_Trades)
{
    FirstProgram first;
    ASSERT_NO_FATAL_FAILURE(Begin("newcomer", first.gamePort, first.accountPort));
    for (std::string line; RunFramesWhile([&] { return first.WaitForRequest(line); });)
        first.Reply(line == "show" ? Written(trader->Shown()) : Written(Do(line)));
}

// CORVANE_TRADES=7,100 plays games 7 to 100, each for longer.
TEST_F(Ledger, ItemsAndWindowsMatchServerAfterEachStep)
{
    int first = 1, last = 1, steps = 150;
    if (const char* given = std::getenv("CORVANE_TRADES"))
    {
        std::sscanf(given, "%d,%d", &first, &last);
        steps = 500;
    }
    for (int seed = first; seed <= last; ++seed)
        Play(uint32_t(seed), steps);
    EXPECT_GT(deals, 0) << "some orders should have changed something";
}
