/*
 * Drives two connected players through seeded random actions and checks that both game clients end
 * up showing the same thing. Play() repeatedly picks one of the two, lets DoSomething() or Fight()
 * act for it, and now and then stops both and compares the clients. Actions reach the game by
 * three routes: as client input through Do(), as console commands through RunOnServer(), or by
 * changing the server's objects directly. Every choice draws from the one generator that SetUp()
 * seeds, so adding or removing a Random() call changes all that follows for a given seed.
 */
#include "PlayersLookAlike.h"
#include "data/ItemData.h"
#include "server/Console.h"
#include "server/world/Fights.h"
#include "server/world/Leveling.h"
#include "server/world/StatusEffects.h"

namespace GameMain::Testing
{
void PlayersLookAlike::SetUp()
{
    // Each seed has other classes and skills.
    auto& characters = server.GameWorld.FindAccount("corvane")->characters; // the second one will be the other player
    _random.seed(GetSeed());
    for (DevServer::Character* character : {&characters[0], &characters[1]})
    {
        // Race and skill group (1 or 2) are set before AddPathSkills() receives the character, and
        // all of this before the base SetUp() runs.
        character->info.Job = EnumRace(Random(MAIN_RACE_MAX_NUM));
        character->info.SkillGroup = uint8_t(1 + Random(2));
        DevServer::AddPathSkills(*character);
    }
    server.GameWorld.monsters.spawns = spawns;
    // A fatal failure in the base set-up returns here, so the lines below don't work with players
    // who never connected.
    ASSERT_NO_FATAL_FAILURE(TwoPlayersTest::SetUp());
    StartClocks();
    RunBoth("rest", [this] { game->player.Rest(); });
    for (DevServer::GameConnection* player : server.GameWorld.players)
    {
        RunOnServer(*player, "point LEVEL 60");
        player->appearance.Update();
        AppearAgain(*player);
    }
}

// ---- actions

std::string PlayersLookAlike::Do(const DevServer::GameConnection& player, const std::string& action)
{
    // The player with ownVid is controlled by this program. For the other one, RunBoth() passes
    // the order on, and the empty function means that this side does nothing meanwhile.
    if (player.CurrentCharacter()->Vid() == ownVid)
        DoPlayerAction(action);
    else
        RunBoth("do " + action, [] {});
    return action;
}

std::string PlayersLookAlike::RunOnServer(const DevServer::GameConnection& player, const std::string& command)
{
    const std::string& name = player.CurrentCharacter()->info.Name;
    // A command that succeeds returns an empty text. Anything else is a non-fatal failure, which
    // ends the loop in Play() before its next action.
    EXPECT_EQ(DevServer::RunCommand(server, fmt::format("as {} {}", name, command)), "") << command;
    return command;
}

std::string PlayersLookAlike::WearRandomItem(DevServer::GameConnection& player)
{
    // Built once, at the first call, from all item data.
    static const std::vector<uint32_t> wearableItems = [] {
        std::vector<uint32_t> ids;
        for (const ItemData& item : ItemData::All())
            if (item.WearFlags && (item.IsEquipment() || item.Type == ITEM_TYPE_COSTUME))
                ids.push_back(uint32_t(item.Id));
        return ids;
    }();
    const uint32_t item = wearableItems[size_t(Random(int(wearableItems.size())))];
    player.inventory.Take(ItemPos(0));
    player.inventory.Put(ItemPos(0), DevServer::MakeItem(item, 1));
    // The client must know about the new item before it is told to use cell 0.
    WaitForPackets();
    Do(player, "use-cell 0");
    return fmt::format("wear {}", item);
}

std::string PlayersLookAlike::TakeOffRandomItem(DevServer::GameConnection& player)
{
    for (int32_t cell = 0; cell < ItemSlot_Count; ++cell)
        player.inventory.Take(ItemPos(cell)); // makes room for it
    WaitForPackets();
    // Picks a cell from Equipment_Start to Inventory_Count - 1.
    return Do(player, fmt::format("use-cell {}", Equipment_Start + Random(Inventory_Count - Equipment_Start)));
}

std::string PlayersLookAlike::StartDuel(const DevServer::GameConnection& player, const DevServer::GameConnection& other)
{
    // Each player challenges the other, since one challenge alone doesn't start the duel.
    Do(player, fmt::format("command /pvp {}", other.CurrentCharacter()->Vid()));
    Do(other, fmt::format("command /pvp {}", player.CurrentCharacter()->Vid()));
    return "duel";
}

std::string PlayersLookAlike::UseRandomSkill(const DevServer::GameConnection& player)
{
    const auto [first, end] = DevServer::PathSkillsOf(player.CurrentCharacter()->info);
    // The end is exclusive: with first = 1 and end = 7, Random(6) gives 0 to 5 and so the skills 1
    // to 6.
    return Do(player, fmt::format("skill {}", first + Random(end - first)));
}

std::string PlayersLookAlike::WearMask(DevServer::GameConnection& player) const
{
    constexpr int32_t Dog = 101, Duration = 5000; // milliseconds
    // The end is a point in time, not a duration, hence the addition to Now().
    DevServer::StatusEffects::Add(
        player.GameWorld(), player.Body(),
        {.type = NEW_AFFECT_POLYMORPH, .value = Dog, .flag = AFFECT_POLYMORPH, .end = DevServer::Now() + Duration});
    return "wear a mask";
}

std::string PlayersLookAlike::AppearAgain(DevServer::GameConnection& player) // as after a journey
{
    // The position has to be fixed before the player is announced again, so that the announcement
    // starts from where the run has brought them by now.
    player.Body().SetPosition(player.Body().PositionAt(DevServer::Now())); // ends a run
    player.view.AnnounceAgain();
    return "appear again";
}

std::string PlayersLookAlike::DoSomething(DevServer::GameConnection& player, DevServer::GameConnection& other)
{
    constexpr const char* Commands[] = {"ride", "user_horse_ride", "restart_here", "dance1",  "clap", "sad",
                                        "kiss", "PKMode 0",        "PKMode 1",     "PKMode 2"};
    constexpr const char* Affects[] = {"POISON",          "STUN", "SLOW", "INVISIBILITY", "JEONGWI", "GEOMGYEONG",
                                       "MOV_SPEED_POTION"};
    // Draws 0 to 13. Wearing an item and the chat commands have two cases each, so they come twice
    // as often as the others; 13 falls to the default.
    switch (Random(14))
    {
    case 0:
    case 1: return WearRandomItem(player);
    case 2: return TakeOffRandomItem(player);
    case 3:
    case 4:
    {
        std::string command = Commands[Random(std::size(Commands))];
        // This command needs the name of a partner.
        if (command == "kiss") command += " " + other.CurrentCharacter()->info.Name;
        return Do(player, "command /" + command);
    }
    case 5:
        return RunOnServer(player, fmt::format("affect {} {}", Affects[Random(std::size(Affects))], 2 + Random(20)));
    case 6: return RunOnServer(player, fmt::format("kill {}", player.CurrentCharacter()->Vid()));
    case 7: return UseRandomSkill(player);
    case 8: player.experience.Gain(100'000 * Random(10)); return "gain experience";
    case 9: return WearMask(player);
    case 10: return StartDuel(player, other);
    case 11: return Do(player, fmt::format("attack {}", other.CurrentCharacter()->Vid()));
    case 12: return Do(player, fmt::format("run {} {}", Random(20) - 10, Random(20) - 10));
    default: return AppearAgain(player);
    }
}

// Keeps both players healthy, near each other and in a duel.
std::string PlayersLookAlike::Fight(DevServer::GameConnection& player, DevServer::GameConnection& other)
{
    constexpr float NearEnough = 2.5f, Speed = 5; // units; units per second
    for (DevServer::GameConnection* fighter : {&player, &other})
    {
        // Reviving comes before the points are refilled, with half a second of play in between.
        if (DevServer::Fights::IsDead(fighter->Body())) Do(*fighter, "command /restart_here");
        PlayFor(0.5);
        for (const char* point : {"point HP 3000", "point SP 3000"})
            RunOnServer(*fighter, point);
    }
    const uint32_t vid = player.CurrentCharacter()->Vid(), otherVid = other.CurrentCharacter()->Vid();
    if (!server.GameWorld.duels.Has(vid, otherVid)) StartDuel(player, other);
    constexpr float MaxDistance = 15; // farther apart, an obstacle has separated them
    const glm::vec2 rivalPosition = other.Body().PositionAt(DevServer::Now());
    if (glm::distance(player.Body().PositionAt(DevServer::Now()), rivalPosition) > MaxDistance)
    {
        player.Body().SetPosition(rivalPosition);
        AppearAgain(player);
        PlayFor(1);
    }
    // Measured anew, because the player may just have been moved.
    const glm::vec2 path = other.Body().PositionAt(DevServer::Now()) - player.Body().PositionAt(DevServer::Now());
    if (glm::length(path) > NearEnough)
    {
        Do(player, "stop");
        // The x axis of the scene is mirrored, hence the minus. A path of (-6.4, 8) becomes "run 6
        // 8" and, being 10.2 units long, gets about 2 seconds.
        Do(player, fmt::format("run {} {}", int(-path.x), int(path.y)));
        PlayFor(glm::length(path) / Speed);
    }
    Do(player, fmt::format("attack {}", otherVid));
    PlayFor(Random(2));
    // Of six equally likely results, 3 to 5 use a skill, so half of the rounds do.
    switch (Random(6))
    {
    case 0: return "attack";
    case 1: return Do(player, "command /user_horse_ride");
    case 2: return Do(player, fmt::format("run {} {}", Random(8) - 4, Random(8) - 4));
    default: return UseRandomSkill(player);
    }
}

// ---- comparison

std::string PlayersLookAlike::FindDifferences()
{
    // Closer together, a small error of position turns players far who face each other.
    constexpr double TouchDistance = 3;
    const WorldStates worlds = Step();
    const WorldState& first = worlds.first;
    std::string differences;
    for (const uint32_t vid : {ownVid, otherVid})
    {
        differences += CompareAppearance(vid);
        // Position and direction are compared only for a living player whom the first client
        // shows; the appearance is compared in any case.
        if (!first.contains(vid) || first.at(vid).isDead) continue;
        const bool isTouching = Distance(first.at(ownVid), first.at(otherVid)) < TouchDistance;
        // 180 degrees accepts every direction.
        differences += ComparePositions(vid, worlds, isTouching ? 180 : MaxTurn);
    }
    return differences;
}

void PlayersLookAlike::Rest()
{
    for (const DevServer::GameConnection* player : server.GameWorld.players)
        Do(*player, "stop");
}

// Stops at the first failure, because later differences could be mere consequences of it.
void PlayersLookAlike::Play(int actionCount, Action act)
{
    constexpr double MaxPause = 3, SettlingTime = 10; // seconds
    std::string history;
    const auto& players = server.GameWorld.players;
    for (int i = 0; i < actionCount && !HasFailure(); ++i)
    {
        const auto acting = size_t(Random(2));
        const std::string action = (this->*act)(*players[acting], *players[1 - acting]);
        history += fmt::format("\n{} {}", players[acting]->CurrentCharacter()->Vid(), action);
        // Pauses 0 to 2.7 seconds: a draw of 7 gives 3 * 7 / 10 = 2.1.
        PlayFor(MaxPause * Random(10) / 10);
        // Only a draw of 0 goes on to the comparison, so about every third action is checked and
        // several can overlap before that.
        if (Random(3)) continue;

        Rest();
        std::string differences = FindDifferences();
        // Differences may be packets or movements still under way, so they count only if they
        // last. The comparison is repeated every half second, up to 20 times.
        for (double waited = 0; waited < SettlingTime && !differences.empty(); waited += 0.5)
        {
            PlayFor(0.5);
            differences = FindDifferences();
        }
        if (!differences.empty()) ADD_FAILURE() << "seed " << GetSeed() << ", after" << history << differences;
    }
}
}

using namespace GameMain::Testing;

// Takes long, so only scripts/soak runs it. CORVANE_SEED=7 plays another sequence.
TEST_F(PlayersLookAlike, DISABLED_AfterRandomActions)
{
    constexpr int ActionCount = 1000;
    Play(ActionCount, &PlayersLookAlike::DoSomething);
}
TEST_F(PlayersLookAlike, DISABLED_AfterRandomFights)
{
    constexpr int ActionCount = 600;
    // Each round plays for at least a second before its attack, so a full run covers more than ten
    // minutes of game time.
    Play(ActionCount, &PlayersLookAlike::Fight);
}
