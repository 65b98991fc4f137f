#include "core/GameTypes.h"
#include "data/MobTables.h"
#include "net/packets/CGPlay.h"
#include "net/packets/GCWorld.h"
#include "server/world/Fights.h"
#include "testing/TableTest.h"

using namespace DevServer;
using namespace DevServer::Testing;

namespace
{
struct HuntingField
{
    int32_t level; // of the players who fight there
    std::string place;
    uint32_t potion; // that players of this level carry
    int32_t potions; // for five minutes
};
constexpr double FiveMinutes = 300;

struct Class
{
    const char* name;
    EnumRace race;
    std::array<int32_t, 4> firstStats, statsPerLevel; // strength, vitality, dexterity, intelligence
    uint32_t firstWeapon, firstArmour;                // vnums; better ones follow
    double attackPause;                               // seconds between two hits
};
constexpr Class Classes[] = {{"warrior", MAIN_RACE_WARRIOR_M, {8, 7, 4, 2}, {2, 1, 0, 0}, 10, 11200, 0.6},
                             {"assassin", MAIN_RACE_ASSASSIN_W, {6, 4, 9, 2}, {1, 1, 1, 0}, 1000, 11400, 0.5},
                             {"battlemage", MAIN_RACE_SURA_M, {6, 5, 4, 6}, {2, 1, 0, 0}, 10, 11600, 0.6},
                             {"shaman", MAIN_RACE_SHAMAN_W, {3, 5, 4, 9}, {0, 1, 0, 2}, 7000, 11800, 0.6}};

// Fights and drinks like auto-hunt until the player is dead or five minutes are over. Returns the seconds. An attack
// hits the nearest enemy, and each other one in reach half of the time.
double Hunt(GameConnection& player, const HuntingField& field, double attackPause)
{
    constexpr double Step = 0.1, DrinkPause = 0.75;
    constexpr float Reach = 3;
    World& world = player.GameWorld();
    WorldEntity& body = player.Body();
    int32_t potions = field.potions;
    double now = 0, nextAttack = 0, nextDrink = 0;
    for (; now < FiveMinutes && !Fights::IsDead(body); now += Step)
    {
        Platform::Clock::Skip(Step);
        world.Step(Now());
        if (potions && now >= nextDrink && player.Point(POINT_HP) * 100 < player.Point(POINT_MAX_HP) * 60)
        {
            player.recovery.Heal(FindItemKind(field.potion)->GetValue(0), 0);
            --potions;
            nextDrink = now + DrinkPause;
        }
        if (now < nextAttack) continue;

        const glm::vec2 position = body.PositionAt(Now());
        std::vector<std::pair<float, WorldEntity*>> enemies; // by distance
        for (const auto& [vid, one] : world.entities)
            if (one->type == TYPE_ENEMY && !Fights::IsDead(*one))
                enemies.emplace_back(glm::distance(one->PositionAt(Now()), position), one.get());
        std::ranges::sort(enemies, {}, [](const auto& one) { return one.first; });
        if (enemies.empty()) continue;
        if (enemies[0].first > Reach)
        {
            body.WalkTo(enemies[0].second->PositionAt(Now()), world.SpeedOf(body, true), Now());
            continue;
        }
        body.SetPosition(position);
        nextAttack = now + attackPause;
        const BattleStatusSnapshot status = player.combat.Status();
        // The last factor is for the player's skills.
        const int32_t attack = (status[POINT_MIN_ATK] + status[POINT_MAX_ATK]) / 2 * (40 + field.level) / 40;
        for (size_t i = 0; i < enemies.size() && enemies[i].first <= Reach; ++i)
            if (i == 0 || world.random.Chance(50)) Fights::Hit(world, body, *enemies[i].second, attack);
    }
    return now;
}

// Returns the weapon or armour for the level, a little refined. There is a new kind each ten levels.
uint32_t GearFor(uint32_t first, int32_t level, uint32_t race)
{
    const uint32_t kind = first + 10 * uint32_t(std::min(level / 10, 4));
    EXPECT_TRUE(FindItemKind(kind)->CanBeUsedBy(race, level)) << kind;
    return level < 3 ? kind : kind + 3 + uint32_t(level) / 15;
}
}

using Hunting = TableTest;

// The players use auto-hunt, and the potions that they carry.
TEST_F(Hunting, EachClassSurvivesInFieldOfItsLevel)
{
    const HuntingField fields[] = {{1, "map_a1/field-1", 27001, 20},
                                   {3, "map_a1/field-3", 27001, 40},
                                   {6, "map_a1/field-5", 27002, 100},
                                   {15, "map_trent/field-3", 27003, 100},
                                   {30, "map_n_desert_01/field-1", 27003, 100},
                                   {45, "map_deviltower1/floor-2", 27003, 100},
                                   {60, "map_devilscatacomb/area-4", 27003, 100}};
    for (const HuntingField& field : fields)
    {
        World world = World::Load("devserver/world.json");
        std::erase_if(world.monsters.spawns, [&](const Spawn& spawn) { return spawn.Place != field.place; });
        Server server(std::move(world));
        for (const Class& one : Classes)
        {
            TestPlayer hunter(server, "corvane");
            GameConnection& player = *hunter.connection;
            player.CurrentCharacter()->info.Job = one.race;
            player.SetPoint(POINT_LEVEL, field.level);
            for (size_t i = 0; i < 4; ++i)
                player.SetPoint(EnumPointTypes(POINT_ST + int(i)),
                                one.firstStats[i] + one.statsPerLevel[i] * (field.level - 1));
            player.SetPoint(POINT_MAX_HP, 600 + 40 * player.Point(POINT_HT)); // as InitialisePoints() does
            player.inventory.Put(ItemPos(Equipment_Weapon),
                                 MakeItem(GearFor(one.firstWeapon, field.level, one.race), 1));
            player.inventory.Put(ItemPos(Equipment_Body), MakeItem(GearFor(one.firstArmour, field.level, one.race), 1));
            player.equipment.UpdateDefence();
            player.recovery.Heal(player.Point(POINT_MAX_HP), 0);
            const Atlas::Place place = *server.GameWorld.atlas.Find(field.place);
            // The arrows on the ground end here.
            player.Body().SetPosition(server.GameWorld.atlas.StopBeforeObstacle(
                place.position, place.position + glm::vec2(place.radius * 0.7f, 0)));
            EXPECT_GE(Hunt(player, field, one.attackPause), FiveMinutes) << "a " << one.name << " in " << field.place;
        }
    }
}

// Elsewhere auto-hunt goes to common enemies, but here these are behind the gate.
TEST_F(Hunting, GoesToBossThatIsAloneInItsHall)
{
    const struct
    {
        uint16_t quest;
        int32_t level;
        const char *landing, *hall; // where the player arrives, and where the boss is
    } rows[] = {{45, 60, "map_devilscatacomb/landing-7", "map_devilscatacomb/area-7"},
                {41, 50, "map_deviltower1/landing-9", "map_deviltower1/floor-9"}};
    for (const auto& row : rows)
    {
        Server server(World::Load("devserver/world.json"));
        TestPlayer hunter(server, "corvane");
        hunter.Send(PacketCGChat{.Message = "/autoplay_on"});
        hunter.WaitFor<PacketGCTargetUpdate>([](const auto&) { return true; });
        hunter.connection->SetPoint(POINT_LEVEL, row.level);
        hunter.connection->quests.Restart(row.quest);
        hunter.connection->Body().SetPosition(server.GameWorld.atlas.Find(row.landing)->position);
        const glm::vec2 boss = server.GameWorld.atlas.Find(row.hall)->position;
        hunter.WaitFor<PacketGCTargetUpdate>(
            [&](const auto& mark) { return glm::distance(glm::vec2(mark.X, mark.Y), boss) < 1; });
    }
}
