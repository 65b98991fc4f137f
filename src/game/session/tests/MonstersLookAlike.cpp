#include "PlayersLookAlike.h"
#include "runtime/Find.h"
#include "server/world/Fights.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
// Two players hunt monsters side by side. When both rest, each client must show the monsters and their loot as the
// other one does.
struct MonstersLookAlike : PlayersLookAlike
{
    MonstersLookAlike()
    {
        constexpr uint32_t StrayDog = 101, GreyWolf = 102, Boar = 103, Spider = 104, BlackWolf = 106, Archer = 302,
                           BarrowWalker = 601, King = 602, StarOfSorrow = 8001, SecondsToReturn = 8;
        constexpr std::pair<uint32_t, uint32_t> Counts[] = {{StrayDog, 3},     {GreyWolf, 3},  {Boar, 2},
                                                            {Spider, 2},       {BlackWolf, 2}, {Archer, 3},
                                                            {BarrowWalker, 2}, {King, 1},      {StarOfSorrow, 1}};
        for (const auto& [race, count] : Counts)
        {
            spawns.push_back({"map_a1/field-1", race, count, SecondsToReturn});
            FindBy(server.GameWorld.monsters.drops, race, &DevServer::Drop::Race)->Health = 4000;
        }
    }
    std::string Hunt(DevServer::GameConnection& player, DevServer::GameConnection& other);
    std::string HarmMonster(DevServer::WorldEntity& monster);
    std::string ComeBack(DevServer::GameConnection& player);
    DevServer::WorldEntity& ChooseMonster(DevServer::GameConnection& player);
    void CompareTargetBoards();
    std::set<uint32_t> FindShownMonsters(const WorldStates& worlds) const;
    void Rest() override;
    std::string FindDifferences() override;
};

bool IsMonster(const DevServer::WorldEntity& entity) { return entity.type == TYPE_ENEMY || entity.type == TYPE_STONE; }

DevServer::WorldEntity& MonstersLookAlike::ChooseMonster(DevServer::GameConnection& player)
{
    constexpr float Range = 30; // units
    const glm::vec2 position = player.Body().PositionAt(DevServer::Now());
    std::vector<DevServer::WorldEntity*> monsters, near;
    for (const auto& [vid, entity] : server.GameWorld.entities)
    {
        if (!IsMonster(*entity) || DevServer::Fights::IsDead(*entity)) continue;
        monsters.push_back(entity.get());
        if (glm::distance(entity->PositionAt(DevServer::Now()), position) < Range) near.push_back(entity.get());
    }
    const auto& choice = near.empty() ? monsters : near;
    return *choice[size_t(Random(int(choice.size())))];
}

std::string MonstersLookAlike::HarmMonster(DevServer::WorldEntity& monster)
{
    using namespace DevServer::Fights;
    DevServer::World& world = server.GameWorld;
    switch (Random(5))
    {
    case 0: Poison(world, monster); return "poison";
    case 1: Burn(world, monster); return "burn";
    case 2: Bleed(world, monster); return "bleed";
    case 3: Stun(world, monster); return "stun";
    default: Slow(world, monster); return "slow";
    }
}

std::string MonstersLookAlike::ComeBack(DevServer::GameConnection& player)
{
    const glm::vec2 field = server.GameWorld.atlas.Find("map_a1/field-1")->position;
    player.Body().SetPosition(field + glm::vec2(Random(20), Random(20)));
    AppearAgain(player);
    return "come back";
}

// While both have the same target, both must see its health.
void MonstersLookAlike::CompareTargetBoards()
{
    constexpr int MaxDelay = 5; // frames
    const auto& players = server.GameWorld.players;
    const auto target = [&](size_t i) { return players[i]->combat.Target(); };
    std::string first, second;
    for (int i = 0; i < MaxDelay; ++i)
    {
        const DevServer::WorldEntity* monster = server.GameWorld.FindEntity(target(0));
        if (!monster || !IsMonster(*monster) || DevServer::Fights::IsDead(*monster) || target(0) != target(1)) return;
        first = game->targetBoard;
        second = RunBoth("describe-target-board", [] {});
        if (first == second && !first.empty()) return;
        Step();
    }
    ADD_FAILURE() << "seed " << GetSeed() << ": the target boards show " << first << " and " << second;
}

std::string MonstersLookAlike::Hunt(DevServer::GameConnection& player, DevServer::GameConnection& other)
{
    CompareTargetBoards();
    if (DevServer::Fights::IsDead(player.Body()) && Random(2)) return Do(player, "command /restart_here");
    for (const char* point : {"point HP 3000", "point SP 3000"})
        if (!DevServer::Fights::IsDead(player.Body())) RunOnServer(player, point);
    DevServer::WorldEntity& monster = ChooseMonster(player);
    const uint32_t vid = monster.Vid(), othersTarget = other.combat.Target();
    switch (Random(16))
    {
    case 0:
    case 1:
    case 2: return Do(player, fmt::format("hunt {}", vid));
    case 3:
    case 4:
    case 5: return Do(player, fmt::format("hunt {}", othersTarget ? othersTarget : vid));
    case 6:
    case 7: return UseRandomSkill(player);
    case 8: return Do(player, fmt::format("run {} {}", Random(100) - 50, Random(100) - 50));
    case 9: return Do(player, "command /user_horse_ride");
    case 10: return RunOnServer(player, fmt::format("kill {}", Random(3) ? vid : player.CurrentCharacter()->Vid()));
    case 11:
    case 12: return Do(player, "pick-up");
    case 13: return fmt::format("{} {}", HarmMonster(monster), vid);
    case 14:
        player.Body().SetPosition(player.Body().PositionAt(DevServer::Now()) + glm::vec2(-190, 0));
        AppearAgain(player);
        PlayFor(Random(4));
        [[fallthrough]];
    default: return ComeBack(player);
    }
}

void MonstersLookAlike::Rest()
{
    constexpr double PushDuration = 2,
                     AttackInterval = 4; // seconds; the next attack corrects the position after a push
    PlayersLookAlike::Rest();
    PlayFor(PushDuration + AttackInterval);
}

// Returns the VIDs of the monsters that both clients should show, and of all that don't exist any more.
std::set<uint32_t> MonstersLookAlike::FindShownMonsters(const WorldStates& worlds) const
{
    constexpr float ViewRange = 140; // units; the server announces entities a little farther away
    const DevServer::World& world = server.GameWorld;
    const auto isInView = [&](const DevServer::WorldEntity& monster) {
        return std::ranges::all_of(world.players, [&](DevServer::GameConnection* player) {
            const DevServer::Milliseconds now = DevServer::Now();
            return glm::distance(player->Body().PositionAt(now), monster.PositionAt(now)) < ViewRange;
        });
    };
    std::set<uint32_t> vids;
    for (const auto& [vid, entity] : world.entities)
        if (IsMonster(*entity) && isInView(*entity)) vids.insert(vid);
    for (const WorldState& state : {worlds.first, worlds.second})
        for (const auto& [vid, character] : state)
            if (!world.FindEntity(vid)) vids.insert(vid);
    return vids;
}

std::string MonstersLookAlike::FindDifferences()
{
    constexpr DevServer::Milliseconds Pause = 1000; // until the next call
    for (const auto& [vid, entity] : server.GameWorld.entities)
        if (entity->ai) entity->ai->nextDecision = std::max(entity->ai->nextDecision, DevServer::Now() + Pause);
    const WorldStates worlds = Step();
    std::string differences;
    for (const uint32_t vid : FindShownMonsters(worlds))
    {
        differences += CompareAppearance(vid) + ComparePositions(vid, worlds);
        if (!server.GameWorld.FindEntity(vid)) differences += fmt::format("\n{} is still shown", vid);
    }
    const std::string items = DescribeGroundItems(), othersItems = RunBoth("describe-ground-items", [] {});
    if (items != othersItems) differences += fmt::format("\non the ground lie\n  {}\n  {}", items, othersItems);
    return differences;
}
}

// Takes long, so only scripts/soak runs it. CORVANE_SEED=7 plays another sequence.
TEST_F(MonstersLookAlike, DISABLED_AfterRandomHunts)
{
    constexpr int ActionCount = 400;
    Play(ActionCount, static_cast<Action>(&MonstersLookAlike::Hunt));
}
