#include "server/world/Monsters.h"
#include "data/MobTables.h"
#include "runtime/Find.h"
#include "server/connections/GameConnection.h"
#include "server/world/Fights.h"

namespace DevServer
{
using GameMain::MetaData::EnumMobRank;
using GameMain::MetaData::MobData;

namespace
{
constexpr float Vision = 8, Leash = 30; // units: how far aggressive monsters see, and how far from home they follow
constexpr Moment Patience = 5000;       // ms without reaching the victim, or without a hit from it far from home
// Units; Room: the distance that fighters keep from each other.
constexpr float ShotReach = 12, BodySize = 0.6f, Room = 1.2f;
constexpr float RankFactor[] = {1, 1.5f, 4, 8, 40, 100}; // for health and experience, by EnumMobRank

uint32_t PercentLeft(const WorldEntity& entity)
{
    return uint32_t(entity.health * 100 / std::max(entity.maxHealth, 1));
}
bool IsWild(const WorldEntity& self)
{
    return self.ai->flags & (AIFLAG_BERSERK | AIFLAG_GODSPEED) && PercentLeft(self) < 50;
}

// Shows whether a monster is wild. Wild ones attack faster.
void ShowTemper(World& world, WorldEntity& self)
{
    if (self.HasFlag(AFFECT_RED_POSSESSION) == IsWild(self)) return;
    self.SetFlag(AFFECT_RED_POSSESSION, IsWild(self));
    world.SendToViewers(self, self.looks);
}
}

void Monsters::Settle(World& world)
{
    for (const Spawn& spawn : spawns)
        if (const auto place = world.atlas.Find(spawn.Place))
            for (uint32_t i = 0; i < spawn.Count; ++i)
                SpawnMonster(world, spawn.Race, place->at, place->radius, &spawn);
}

glm::vec2 Monsters::Around(glm::vec2 place, float range)
{
    const float turn = float(Roll(360)) / 57.3f, far = range * float(Roll(100)) / 100;
    return place + far * glm::vec2(std::cos(turn), std::sin(turn));
}

// Returns a random free place around `home`, or an occupied one if it is crowded there.
glm::vec2 Monsters::FreeAround(const World& world, glm::vec2 home, float range, const WorldEntity* self)
{
    glm::vec2 place = world.atlas.Reach(home, Around(home, range));
    for (int tries = 0; tries < 12 && !world.IsFree(place, Room, self); ++tries)
        place = world.atlas.Reach(home, Around(home, range));
    return place;
}

WorldEntity* Monsters::SpawnMonster(World& world, uint32_t race, glm::vec2 home, float range, const Spawn* spawn)
{
    const MobData* kind = MobData::GetEntityByKeyKey_Id(int32_t(race));
    if (!kind) return nullptr;
    const glm::vec2 place = FreeAround(world, home, range);
    WorldEntity& made = world.Add(EnumActorType(kind->Type), race, place, world.NewVid());
    const Drop* own = FindBy(drops, race, &Drop::Race);
    const float rank = RankFactor[std::min<size_t>(kind->Rank, std::size(RankFactor) - 1)];
    made.level = uint32_t(std::max<int>(kind->Level, 1));
    made.maxHealth = made.health =
        own && own->Health ? own->Health : int32_t(rank * float(Fights::LevelStats::Health(made.level)));
    made.experience =
        own && own->Experience ? own->Experience : int32_t(rank * float(Fights::LevelStats::Experience(made.level)));
    made.attack = Fights::LevelStats::Attack(made.level, kind->Rank);
    made.defence = Fights::LevelStats::Defence(made.level);
    made.turn = uint8_t(Roll(72));
    made.looks.StateFlag = ADD_CHARACTER_STATE_SPAWN;
    made.SetFlag(AFFECT_SPAWN, kind->Type == TYPE_ENEMY);
    made.ai = std::make_unique<AiState>(AiState{.home = home,
                                                .range = range,
                                                .spawn = spawn,
                                                .flags = kind->AIFlag,
                                                .immune = kind->ImmuneFlag,
                                                .next = Now() + 1500 + Roll(3000)});
    made.ai->isPoisonous = std::ranges::count(kind->RaceFlag, RACEFLAG_INSECT);
    return &made;
}

// Returns the name of a simulated player. No two are the same.
static std::string NameOfFighter(uint32_t i)
{
    constexpr const char *First[] = {"Al", "Bren", "Cor", "Dag", "El",  "Fer", "Gar", "Hal",
                                     "Is", "Jor",  "Kel", "Lor", "Mir", "Nor", "Or",  "Per"},
                         *Last[] = {"dric", "na",   "vin", "wen", "mar", "lis",  "gard", "ra",
                                    "thas", "bert", "dis", "rik", "la",  "mund", "via",  "nor"};
    constexpr uint32_t Count = uint32_t(std::size(First)), Step = 5; // so that successive names don't sound alike
    const std::string name = std::string(First[i * Step % Count]) + Last[(i * Step + i / Count * 3) % Count];
    return i < Count * Count ? name : fmt::format("{}{}", name, i / (Count * Count) + 1);
}

void Monsters::MakeCrowd(World& world, glm::vec2 place, uint32_t count)
{
    constexpr std::pair<uint16_t, uint16_t> Gear[] = {{11200, 10}, {11400, 1000}, {11600, 10}, {11800, 5000}}; // by job
    for (uint32_t i = 0; i < std::min(count, 2000u); ++i)
    {
        const uint32_t race = uint32_t(Roll(MAIN_RACE_WOLFMAN_M));
        WorldEntity& made =
            world.Add(TYPE_PC, race, FreeAround(world, place, 3 + std::sqrt(float(count))), world.NewVid());
        made.name = NameOfFighter(i);
        made.empire = uint8_t(1 + i % 3);
        made.level = 10;
        made.looks.Part[0] = Gear[race % 4].first;
        made.looks.Part[1] = Gear[race % 4].second;
        made.looks.PkMode = PK_MODE_FREE;
        made.health = made.maxHealth = 1500;
        made.attack = 110;
        made.defence = 50;
        made.ai = std::make_unique<AiState>(
            AiState{.home = place, .range = 15, .flags = AIFLAG_ATTACKMOB, .next = Now() + Roll(2000)});
        _crowd.push_back(made.Vid());
    }
}

void Monsters::Step(World& world, Moment now)
{
    std::vector<uint32_t> gone;
    for (const auto& [vid, entity] : world.entities)
    {
        Fights::Step(world, *entity, now);
        if (!entity->ai) continue;
        if (!entity->gone)
            Think(world, *entity, now);
        else if (now < entity->gone)
            continue;
        else if (std::exchange(entity->ai->isRising, false)) // some monsters revive once, simulated players always
        {
            entity->gone = 0;
            entity->health = entity->type == TYPE_PC ? entity->maxHealth : entity->maxHealth / 2;
            entity->looks.StateFlag = ADD_CHARACTER_STATE_SPAWN;
            entity->Reappear();
        }
        else
            gone.push_back(vid);
    }
    for (const uint32_t vid : gone)
    {
        ScheduleReturn(*world.FindEntity(vid), now);
        world.Remove(vid);
    }
    for (size_t i = _returns.size(); i-- > 0;)
        if (now >= _returns[i].at)
        {
            const Spawn& spawn = *_returns[i].spawn;
            _returns.erase(_returns.begin() + ptrdiff_t(i));
            if (const auto place = world.atlas.Find(spawn.Place))
                SpawnMonster(world, spawn.Race, place->at, place->radius, &spawn);
        }
}

void Monsters::ScheduleReturn(const WorldEntity& dead, Moment now)
{
    if (dead.ai->spawn) _returns.push_back({now + dead.ai->spawn->Seconds * 1000ll, dead.ai->spawn});
}

void Monsters::Think(World& world, WorldEntity& self, Moment now)
{
    AiState& ai = *self.ai;
    if (ai.hits && now >= ai.hits) Strike(world, self, now);
    if (now < ai.next) return;
    ai.next = now + 400 + Roll(200);
    if (self.looks.StateFlag & ADD_CHARACTER_STATE_SPAWN)
    {
        self.looks.StateFlag = 0;
        self.SetFlag(AFFECT_SPAWN, false);
    }
    if (self.type == TYPE_STONE && now - ai.reached > Patience) ai.victim = 0; // forgets attackers who leave it alone
    if (self.HasFlag(AFFECT_STUN) || self.type == TYPE_STONE) return;
    if (WorldEntity* victim = FindVictim(world, self, now))
        Hunt(world, self, *victim, now);
    else if (std::exchange(ai.victim, 0))
        GoHome(world, self, now);
    else
        Wander(world, self, now);
}

bool Monsters::AreAfter(const World& world, const WorldEntity& victim, int count)
{
    const auto hunts = [&](const auto& one) {
        return one.second->ai && one.second->ai->victim == victim.Vid() && !Fights::IsDead(*one.second);
    };
    return std::ranges::count_if(world.entities, hunts) >= count;
}

// Returns how many monsters may hunt a player before others stay away, unless they are attacked. Strong ones only
// attack players whom nobody hunts.
static int EnoughOf(const WorldEntity& self)
{
    const MobData* kind = MobData::GetEntityByKeyKey_Id(int32_t(self.race));
    return kind && kind->GetRank() >= EnumMobRank::KNIGHT ? 1 : 3;
}

// Returns the present victim as long as it can be reached, or a player who comes too near; else null.
WorldEntity* Monsters::FindVictim(World& world, const WorldEntity& self, Moment now)
{
    AiState& ai = *self.ai;
    const glm::vec2 place = self.PositionAt(now);
    if (ai.victim)
    {
        WorldEntity* victim = world.FindEntity(ai.victim);
        // Hits may have pushed it away.
        const bool isFar = glm::distance(place, ai.home) > Leash + ai.range && now - ai.struck > Patience;
        return victim && !isFar && now - ai.reached <= Patience && Fights::MayHurt(world, self, *victim) ? victim
                                                                                                         : nullptr;
    }
    if (self.type == TYPE_PC) return FindRival(world, self, now);
    if (!(ai.flags & AIFLAG_AGGRESSIVE)) return nullptr;
    for (GameConnection* player : world.players)
        if (WorldEntity& body = player->Body(); glm::distance(body.PositionAt(now), place) <= Vision &&
                                                !body.HasFlag(AFFECT_REVIVE_INVISIBILITY) &&
                                                !body.HasFlag(AFFECT_EUNHYEONG) && Fights::MayHurt(world, self, body) &&
                                                !AreAfter(world, body, EnoughOf(self)))
        {
            ai.victim = body.Vid();
            ai.reached = now;
            return &body;
        }
    return nullptr;
}

// Returns the nearest of a few random members of the crowd.
WorldEntity* Monsters::FindRival(World& world, const WorldEntity& self, Moment now)
{
    WorldEntity* nearest = nullptr;
    for (int i = 0; i < 12 && !_crowd.empty(); ++i)
    {
        WorldEntity* other = world.FindEntity(_crowd[Roll(uint32_t(_crowd.size()))]);
        if (!other || !(self.ai->flags & AIFLAG_ATTACKMOB) || !Fights::MayHurt(world, self, *other)) continue;
        const glm::vec2 place = self.PositionAt(now);
        if (!nearest || glm::distance(other->PositionAt(now), place) < glm::distance(nearest->PositionAt(now), place))
            nearest = other;
    }
    if (nearest)
    {
        self.ai->victim = nearest->Vid();
        self.ai->reached = now;
    }
    return nearest;
}

void Monsters::Provoke(WorldEntity& self, const WorldEntity& by, Moment now)
{
    AiState& ai = *self.ai;
    if ((self.type == TYPE_PC && ai.flags == 0) || by.type == TYPE_ENEMY) return; // companions don't fight back
    constexpr float HandToHand = 6; // units; bosses keep their attackers 4 units away
    const float far = glm::distance(by.PositionAt(now), self.PositionAt(now));
    if (far < HandToHand) ai.struck = now;
    if (!ai.victim || far < 3)
    {
        ai.victim = by.Vid();
        ai.reached = now;
    }
    ai.next = std::min(ai.next, now + 200);
}

// Returns where others stand, or will stand, around the victim.
static std::vector<glm::vec2> PlacesOfOthers(World& world, const WorldEntity& self, const WorldEntity& victim,
                                             float reach)
{
    std::vector<glm::vec2> taken;
    for (const auto& [vid, other] : world.entities)
        if (other.get() != &self && other.get() != &victim && !Fights::IsDead(*other) &&
            glm::distance(other->Destination(), victim.Destination()) < reach)
            taken.push_back(other->Destination());
    return taken;
}

// Returns the nearest free place at the distance `away` from the victim, else one in a second ring behind.
glm::vec2 Monsters::PlaceAround(World& world, const WorldEntity& self, const WorldEntity& victim, float away,
                                Moment now)
{
    const glm::vec2 there = victim.PositionAt(now), way = self.PositionAt(now) - there;
    const std::vector<glm::vec2> taken = PlacesOfOthers(world, self, victim, away + 3 * Room);
    const float own = std::atan2(way.y, way.x);
    for (const float far : {away, away + Room})
        for (float turn = 0; turn < 3.1f; turn += 0.5f * Room / far)
            for (const float angle : {own + turn, own - turn})
            {
                const glm::vec2 place = there + far * glm::vec2(std::cos(angle), std::sin(angle));
                const bool isFree =
                    std::ranges::none_of(taken, [&](glm::vec2 other) { return glm::distance(other, place) < Room; });
                if (isFree && world.atlas.Reach(there, place) == place) return place;
            }
    return there + way * (away / std::max(glm::length(way), 0.1f));
}

// Archers have no reach of their own.
static bool IsArcher(const World& world, const WorldEntity& self) { return world.AttackOf(self).Reach <= 0; }
static float ReachOf(const World& world, const WorldEntity& self)
{
    return (IsArcher(world, self) ? ShotReach : world.AttackOf(self).Reach) + BodySize;
}

// True if somebody stands too close and this monster has to step aside. Monsters make room for players, and for those
// that came earlier.
static bool IsCrowded(World& world, const WorldEntity& self, const WorldEntity& victim, Moment now)
{
    constexpr float Near = 0.75f * Room;
    const glm::vec2 place = self.PositionAt(now);
    return std::ranges::any_of(world.entities, [&](const auto& one) {
        const WorldEntity& other = *one.second;
        return (one.first < self.Vid() || other.player) && &other != &victim && !Fights::IsDead(other) &&
               glm::distance(other.Destination(), place) < Near;
    });
}

// True if this monster has to step aside: it is too close to the victim or to others. A large monster would hide its
// victim.
static bool StandsBadly(World& world, const WorldEntity& self, const WorldEntity& victim, Moment now)
{
    if (self.ai->flags & AIFLAG_NOMOVE) return false;
    const float closest = IsArcher(world, self) ? Room : std::max(Room, 0.8f * ReachOf(world, self));
    return glm::distance(self.PositionAt(now), victim.PositionAt(now)) < closest || IsCrowded(world, self, victim, now);
}

void Monsters::Hunt(World& world, WorldEntity& self, WorldEntity& victim, Moment now)
{
    constexpr uint32_t FleesBelow = 25; // percent of health
    if (self.ai->flags & AIFLAG_COWARD && PercentLeft(self) <= FleesBelow) return Flee(world, self, victim, now);
    const float reach = ReachOf(world, self);
    const bool isFar = glm::distance(self.PositionAt(now), victim.PositionAt(now)) > reach;
    if (isFar || StandsBadly(world, self, victim, now))
    {
        Approach(world, self, victim, now);
        if (isFar || self.IsWalking(now)) return;
    }
    Attack(world, self, victim, now);
}

void Monsters::Flee(World& world, WorldEntity& self, const WorldEntity& victim, Moment now)
{
    constexpr float Distance = 12;
    const glm::vec2 place = self.PositionAt(now), away = place - victim.PositionAt(now);
    Go(world, self, place + away / std::max(glm::length(away), 0.1f) * Distance, true, now);
}

// Runs to a free place around the victim.
void Monsters::Approach(World& world, WorldEntity& self, const WorldEntity& victim, Moment now)
{
    constexpr float Margin = 0.92f; // of its reach, so that small steps of the victim don't matter
    const float reach = ReachOf(world, self), far = glm::distance(self.PositionAt(now), victim.PositionAt(now));
    const bool staysAway = IsArcher(world, self) && far <= reach; // archers stay about where they are
    const float distance = staysAway ? std::clamp(far, 1.5f * Room, reach) : Margin * reach;
    const glm::vec2 goal = PlaceAround(world, self, victim, distance, now);
    if (far < reach + 2 * Room) self.ai->reached = now; // near enough: it may have to wait for a free place
    if (!(self.ai->flags & AIFLAG_NOMOVE)) Go(world, self, goal, true, now);
}

// Begins an attack. Strike() ends it.
void Monsters::Attack(World& world, WorldEntity& self, const WorldEntity& victim, Moment now)
{
    constexpr Moment Pause = 1000, WildPause = 200; // ms between two attacks
    const AttackTiming timing = world.AttackOf(self);
    const glm::vec2 there = victim.PositionAt(now);
    self.Stand(self.PositionAt(now));
    self.LookAt(there);
    self.func = FUNC_ATTACK;
    world.SendToViewers(self, self.Move(FUNC_ATTACK, 0, now));
    if (IsArcher(world, self))
        world.SendToViewers(
            self, PacketGCFlyTargeting{self.Vid(), victim.Vid(), int32_t(there.x * 100), int32_t(there.y * 100)});
    self.ai->reached = now;
    self.ai->reach = ReachOf(world, self) + 1;
    self.ai->hits = now + Moment(timing.Time * 1000);
    self.ai->next = now + Moment(timing.Length * 1000) + (IsWild(self) ? WildPause : Pause);
}

void Monsters::Strike(World& world, WorldEntity& self, Moment now)
{
    AiState& ai = *self.ai;
    ai.hits = 0;
    WorldEntity* victim = world.FindEntity(ai.victim);
    if (!victim || glm::distance(victim->PositionAt(now), self.PositionAt(now)) > ai.reach ||
        !Fights::MayHurt(world, self, *victim))
        return;
    int32_t attack = self.attack * int32_t(90 + Roll(21)) / 100;
    if (ai.flags & AIFLAG_DEATHBLOW && Happens(10)) attack *= 2;
    Fights::Hit(world, self, *victim, attack);
}

void Monsters::Go(World& world, WorldEntity& self, glm::vec2 to, bool isRunning, Moment now)
{
    const glm::vec2 place = self.PositionAt(now), end = world.atlas.Reach(place, to);
    if (glm::distance(place, end) < 0.3f) return;
    if (std::exchange(self.isStrolling, !isRunning) != !isRunning)
        world.SendToViewers(self, PacketGCWalkMode{self.Vid(), self.isStrolling});
    self.LookAt(end);
    self.func = FUNC_WAIT;
    self.Walk(end, world.PaceOf(self, isRunning), now);
    world.SendToViewers(self, self.Move(FUNC_WAIT, 0, now));
}

void Monsters::GoHome(World& world, WorldEntity& self, Moment now)
{
    self.health = self.maxHealth;
    self.ai->quarters = 4;
    self.ai->wounds.clear();
    world.TellHealth(self);
    ShowTemper(world, self);
    Go(world, self, FreeAround(world, self.ai->home, self.ai->range, &self), true, now);
    self.ai->next = std::max(self.Arrival(), now) + 500;
}

void Monsters::Wander(World& world, WorldEntity& self, Moment now)
{
    self.ai->next = now + 4000 + Roll(8000);
    if (!(self.ai->flags & AIFLAG_NOMOVE) && self.ai->range > 0)
        Go(world, self, FreeAround(world, self.ai->home, self.ai->range, &self), false, now);
}

// Returns the races of common enemies that live in the same place, else the one with the nearest level.
std::vector<uint32_t> Monsters::NeighboursOf(const WorldEntity& self) const
{
    std::vector<uint32_t> neighbours;
    constexpr uint32_t GreyWolf = 102;
    uint32_t nearest = GreyWolf, least = ~0u;
    for (const Spawn& spawn : spawns)
    {
        const MobData* kind = MobData::GetEntityByKeyKey_Id(int32_t(spawn.Race));
        if (!kind || kind->Type != TYPE_ENEMY || kind->GetRank() >= EnumMobRank::KNIGHT) continue;
        if (self.ai->spawn && spawn.Place == self.ai->spawn->Place) neighbours.push_back(spawn.Race);
        if (const auto apart = uint32_t(std::abs(kind->Level - int32_t(self.level))); apart < least)
        {
            nearest = spawn.Race;
            least = apart;
        }
    }
    return neighbours.empty() ? std::vector{nearest} : neighbours;
}

// Stars smoke more with each quarter of their health that is lost, and call monsters.
void Monsters::Weaken(World& world, WorldEntity& self, Moment now)
{
    ShowTemper(world, self);
    const int quarters = int(PercentLeft(self) + 24) / 25;
    if (self.type != TYPE_STONE || quarters >= self.ai->quarters) return;
    constexpr uint32_t Smoke[] = {7, 7, 4, 1, 0}; // the visible flag, by the number of quarters left
    self.ai->quarters = quarters;
    for (const uint32_t flag : {1u, 4u, 7u})
        self.SetFlag(flag, flag == Smoke[quarters]);
    world.SendToViewers(self, self.looks);
    const std::vector<uint32_t> neighbours = NeighboursOf(self);
    const int count = self.level < 8 ? 1 : 2; // one is enough for new players
    for (int i = 0; i < count; ++i)
        if (WorldEntity* called =
                SpawnMonster(world, neighbours[Roll(uint32_t(neighbours.size()))], self.PositionAt(now), 3))
        {
            called->ai->victim = self.ai->victim;
            called->ai->reached = now;
        }
}

// Returns the player who did most of the damage, alone or with the party, and is still there. The last hit alone earns
// nothing.
static GameConnection* FindWinner(World& world, const WorldEntity& dead, GameConnection& killer)
{
    const auto taken = [&](const GameConnection& player) {
        const Party* party = world.PartyOf(player.Id());
        int64_t sum = 0;
        for (GameConnection* other : world.players)
            if (const int32_t* own = FindIn(dead.ai->wounds, other->Body().Vid());
                own && (other == &player || (party && party->members.contains(other->Id()))))
                sum += *own;
        return sum;
    };
    GameConnection* winner = &killer;
    for (GameConnection* player : world.players)
        if (player->view.Sees(dead) && taken(*player) > taken(*winner)) winner = player;
    return winner;
}

void Monsters::Reward(World& world, WorldEntity& dead, WorldEntity& killer)
{
    if (!killer.player) return;
    GameConnection* winner = FindWinner(world, dead, *killer.player);
    winner->experience.Share(dead);
    const Drop* drop = FindBy(drops, dead.race, &Drop::Race);
    if (!drop) return;
    const glm::vec2 place = dead.PositionAt(Now());
    for (const DropItem& item : drop->Items)
        if (Happens(item.Percent))
        {
            const bool isGold = item.Vnum == VNUM_MONEY;
            const uint32_t times = winner->IsLucky(isGold ? POINT_GOLD_DOUBLE_BONUS : POINT_ITEM_DROP_BONUS) ? 2 : 1;
            GameItemData fallen = MakeItem(item.Vnum, uint8_t(std::min<uint32_t>(item.Count, MaxStack)));
            if (isGold)
            {
                fallen.Count = 1;
                fallen.Sockets = {(item.Count * (70 + Roll(61)) / 100 + 1) * times};
            }
            for (uint32_t i = 0; i < (isGold ? 1 : times); ++i)
                world.LayDown(fallen, FreeAround(world, place, 2), winner->Body());
        }
}
}
