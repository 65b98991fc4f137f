#include "assets/Assets.h"
#include "core/GameTypes.h"
#include "data/MobTables.h"
#include "data/Tables.h"
#include "server/Fights.h"
#include "tables/TableDatabase.h"
#include "testing/TestPlayer.h"

using namespace DevServer;
using namespace DevServer::Testing;

namespace
{
struct Ground
{
    int32_t level;
    std::string place;
    uint32_t potion; // that somebody of this level carries
    int32_t potions;
};

struct Class // its first points, what it raises with each level, the first of its weapons and armours
{
    const char* name;
    EnumRace race;
    std::array<int32_t, 4> stats, raises;
    uint32_t weapon, armour;
    double pause; // between two blows
};
constexpr Class Classes[] = {{"warrior", MAIN_RACE_WARRIOR_M, {8, 7, 4, 2}, {2, 1, 0, 0}, 10, 11200, 0.6},
                             {"assassin", MAIN_RACE_ASSASSIN_W, {6, 4, 9, 2}, {1, 1, 1, 0}, 1000, 11400, 0.5},
                             {"battlemage", MAIN_RACE_SURA_M, {6, 5, 4, 6}, {2, 1, 0, 0}, 10, 11600, 0.6},
                             {"shaman", MAIN_RACE_SHAMAN_W, {3, 5, 4, 9}, {0, 1, 0, 2}, 7000, 11800, 0.6}};

struct Hunt
{
    double seconds;
    int32_t potionsLeft, kills;
};

// Fights with plain blows and drinks, as the client does it for him; others within reach are hit half the time.
Hunt HuntFor(double seconds, GameVisitor& player, const Ground& field, double pause)
{
    constexpr double Step = 0.1, DrinkPause = 0.75;
    World& world = player.Lands();
    Creature& body = player.Body();
    const int32_t heals = FindItemKind(field.potion)->GetValue(0);
    Hunt hunt{0, field.potions, 0};
    double nextBlow = 0, nextDrink = 0;
    uint32_t prey = 0;
    for (double& now = hunt.seconds; now < seconds && !Fights::IsDead(body); now += Step)
    {
        Platform::Clock::Skip(Step);
        world.Step(Now());
        const glm::vec2 here = body.PlaceAt(Now());
        std::vector<std::pair<float, Creature*>> enemies;
        for (const auto& [vid, one] : world.creatures)
            if (one->type == TYPE_ENEMY && !Fights::IsDead(*one)) enemies.emplace_back(glm::distance(one->PlaceAt(Now()), here), one.get());
        std::ranges::sort(enemies, {}, [&](const auto& one) { return one.first - (one.second->Vid() == prey ? 4.0f : 0); });
        if (!enemies.empty()) prey = enemies[0].second->Vid();
        if (hunt.potionsLeft && now >= nextDrink && player.Point(POINT_HP) * 100 < player.Point(POINT_MAX_HP) * 60)
            player.Heal(heals, 0), --hunt.potionsLeft, nextDrink = now + DrinkPause;
        if (enemies.empty() || now < nextBlow) continue;
        constexpr float Reach = 2;
        if (enemies[0].first > Reach)
        {
            body.Walk(enemies[0].second->PlaceAt(Now()), world.PaceOf(body, true), Now());
            continue;
        }
        body.Stand(here);
        nextBlow = now + pause;
        const auto [least, most] = player.Attack();
        for (size_t i = 0; i < enemies.size() && enemies[i].first <= Reach; ++i)
            if (!i || world.monsters.Happens(50))
            {
                const int32_t attack = least + int32_t(world.monsters.Roll(uint32_t(most - least + 1)));
                Fights::Blow(world, body, *enemies[i].second, field.level < 5 ? attack : attack * 4 / 3); // with his skills
                hunt.kills += Fights::IsDead(*enemies[i].second);
            }
    }
    return hunt;
}

uint32_t BestOf(uint32_t first, int32_t level, uint32_t race) // a family each ten levels, refined a little
{
    const uint32_t kind = first + 10 * uint32_t(std::min(level / 10, 4));
    EXPECT_TRUE(FindItemKind(kind)->IsFor(race, level)) << kind;
    return level < 3 ? kind : kind + 3 + uint32_t(level) / 15;
}
}

TEST(Hunting, KeepsEachClassAliveInTheFieldOfItsLevel)
{
    ASSERT_TRUE(Platform::Assets::Init());
    GameMain::MetaData::RegisterTables();
    ASSERT_EQ(Platform::TableDatabase::Load(*Platform::Assets::LoadNow<std::string>(GameMain::MetaData::DatabaseAddress)), std::nullopt);
    const Ground fields[] = {{1, "map_a1/field-1", 27001, 30},
                             {3, "map_a1/field-3", 27001, 60},
                             {6, "map_a1/field-5", 27002, 200},
                             {15, "map_trent/field-3", 27003, 200},
                             {30, "map_n_desert_01/field-1", 27003, 200},
                             {45, "map_deviltower1/floor-2", 27003, 200},
                             {60, "map_devilscatacomb/area-4", 27003, 200}};
    for (const Ground& field : fields)
    {
        World world = World::Load("devserver/world.json");
        std::erase_if(world.monsters.spawns, [&](const Spawn& spawn) { return spawn.Place != field.place; });
        Server server(std::move(world));
        for (const Class& one : Classes)
        {
            TestPlayer hunter(server, "corvane");
            GameVisitor& player = *hunter.visitor;
            player.Playing()->info.Job = one.race;
            player.SetPoint(POINT_LEVEL, field.level);
            for (int i = 0; i < 4; ++i) player.SetPoint(EnumPointTypes(POINT_ST + i), one.stats[size_t(i)] + one.raises[size_t(i)] * (field.level - 1));
            player.SetPoint(POINT_MAX_HP, 600 + 40 * player.Point(POINT_HT));
            player.Put(ItemPos(Equipment_Weapon), MakeItem(BestOf(one.weapon, field.level, one.race), 1));
            player.Put(ItemPos(Equipment_Body), MakeItem(BestOf(one.armour, field.level, one.race), 1));
            player.WeighArmour();
            player.Heal(player.Point(POINT_MAX_HP), 0);
            const Atlas::Place place = *server.Data.atlas.Find(field.place);
            player.Body().Stand(server.Data.atlas.Reach(place.at, place.at + glm::vec2(place.radius * 0.7f, 0))); // where the arrows end
            const Hunt hunt = HuntFor(600, player, field, one.pause);
            printf("%2d %-10s %5.0f s, %3d potions left, %3d killed, level %d hp %d def %d atk %d-%d\n", field.level, one.name, hunt.seconds, hunt.potionsLeft,
                   hunt.kills, player.Point(POINT_LEVEL), player.Point(POINT_MAX_HP), player.Defence(), player.Attack().first, player.Attack().second);
            EXPECT_GE(hunt.seconds, 600) << one.name << " in " << field.place;
        }
    }
    Platform::TableDatabase::Unload();
}
