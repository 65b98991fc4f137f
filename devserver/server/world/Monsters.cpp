#include "server/world/Monsters.h"
#include "data/MobTables.h"
#include "runtime/Find.h"
#include "server/connections/GameConnection.h"
#include "server/world/Fights.h"
#include "server/world/MonsterHunts.h"
#include "server/world/StatusEffects.h"

namespace DevServer
{
using GameMain::MetaData::EnumMobRank;
using GameMain::MetaData::MobData;

// How long a monster goes on hunting without reaching its victim or being hit by it on the way, or far from home
// without being hit from nearby.
constexpr Milliseconds HuntTime = 5000;

// ---- spawning

void Monsters::Populate(World& world)
{
    for (const Spawn& spawn : spawns)
        if (const auto place = world.atlas.Find(spawn.Place))
            for (uint32_t i = 0; i < spawn.Count; ++i)
                SpawnMonster(world, spawn.Race, place->position, place->radius, &spawn);
}

WorldEntity* Monsters::SpawnMonster(World& world, uint32_t race, glm::vec2 home, float range, const Spawn* spawn)
{
    constexpr float RankFactors[] = {1, 1.5f, 4, 8, 40, 100}; // for health and experience, by EnumMobRank
    const MobData* kind = MobData::GetEntityByKeyKey_Id(int32_t(race));
    if (!kind) return nullptr;
    const glm::vec2 position = MonsterHunts::FreePositionAround(world, home, range);
    WorldEntity& monster = world.Add(EnumActorType(kind->Type), race, position, world.NewVid());
    const Drop* drop = FindBy(drops, race, &Drop::Race);
    const float rankFactor = RankFactors[std::min<size_t>(kind->Rank, std::size(RankFactors) - 1)];
    using Fights::LevelStats;
    monster.level = uint32_t(std::max<int>(kind->Level, 1));
    monster.maxHealth =
        drop && drop->Health ? drop->Health : int32_t(rankFactor * float(LevelStats::Health(monster.level)));
    monster.health = monster.maxHealth;
    monster.experience = drop && drop->Experience ? drop->Experience
                                                  : int32_t(rankFactor * float(LevelStats::Experience(monster.level)));
    monster.attack = LevelStats::Attack(monster.level, kind->Rank);
    monster.defence = LevelStats::Defence(monster.level);
    monster.direction = uint8_t(world.random.Below(72)); // in steps of 5 degrees
    monster.visibleState.StateFlag = ADD_CHARACTER_STATE_SPAWN;
    monster.SetFlag(AFFECT_SPAWN, kind->Type == TYPE_ENEMY); // a star would smoke more, see OnHealthLost()
    monster.ai = std::make_unique<AiState>(AiState{.home = home,
                                                   .range = range,
                                                   .spawn = spawn,
                                                   .flags = kind->AIFlag,
                                                   .immune = kind->ImmuneFlag,
                                                   .nextDecision = Now() + 1500 + world.random.Below(3000)});
    monster.ai->isPoisonous = std::ranges::count(kind->RaceFlag, RACEFLAG_INSECT);
    return &monster;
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

void Monsters::SpawnCrowd(World& world, glm::vec2 centre, uint32_t count)
{
    constexpr uint32_t MaxCount = 2000;
    constexpr struct // vnums, by EnumJob; see RaceToJob()
    {
        uint16_t armour, weapon;
    } GearOfJobs[] = {{11200, 10}, {11400, 1000}, {11600, 10}, {11800, 5000}};
    const float radius = 3 + std::sqrt(float(count));
    for (uint32_t i = 0; i < std::min(count, MaxCount); ++i)
    {
        const uint32_t race = world.random.Below(MAIN_RACE_WOLFMAN_M);
        const glm::vec2 position = MonsterHunts::FreePositionAround(world, centre, radius);
        WorldEntity& fighter = world.Add(TYPE_PC, race, position, world.NewVid());
        fighter.name = NameOfFighter(i);
        fighter.empire = uint8_t(1 + i % 3);
        fighter.level = 10;
        fighter.visibleState.Part[0] = GearOfJobs[race % 4].armour;
        fighter.visibleState.Part[1] = GearOfJobs[race % 4].weapon;
        fighter.visibleState.PkMode = PK_MODE_FREE;
        fighter.health = fighter.maxHealth = 1500;
        fighter.attack = 110;
        fighter.defence = 50;
        fighter.ai = std::make_unique<AiState>(
            AiState{.home = centre, .range = 15, .isInCrowd = true, .nextDecision = Now() + world.random.Below(2000)});
        _crowd.push_back(fighter.Vid());
    }
}

// ---- each step

static void Revive(WorldEntity& self)
{
    self.ai->willRevive = false;
    self.removalTime = 0;
    self.health = self.type == TYPE_PC ? self.maxHealth : self.maxHealth / 2;
    self.visibleState.StateFlag = ADD_CHARACTER_STATE_SPAWN;
    self.Reappear();
}

void Monsters::Step(World& world, Milliseconds now)
{
    std::vector<uint32_t> expired; // dead bodies, and campfires
    for (const auto& [vid, entity] : world.entities)
    {
        StatusEffects::Step(world, *entity, now);
        if (!entity->ai) continue;
        if (!entity->removalTime)
            Decide(world, *entity, now);
        else if (now < entity->removalTime)
            continue;
        else if (entity->ai->willRevive)
            Revive(*entity);
        else
            expired.push_back(vid);
    }
    RemoveDead(world, expired, now);
    SpawnReturning(world, now);
}

void Monsters::RemoveDead(World& world, const std::vector<uint32_t>& vids, Milliseconds now)
{
    for (const uint32_t vid : vids)
    {
        if (const Spawn* spawn = world.FindEntity(vid)->ai->spawn)
            _returns.push_back({now + Milliseconds(spawn->Seconds) * 1000, spawn});
        world.Remove(vid);
    }
}

void Monsters::SpawnReturning(World& world, Milliseconds now)
{
    for (size_t i = _returns.size(); i-- > 0;)
    {
        if (now < _returns[i].time) continue;
        const Spawn& spawn = *_returns[i].spawn;
        _returns.erase(_returns.begin() + ptrdiff_t(i));
        if (const auto place = world.atlas.Find(spawn.Place))
            SpawnMonster(world, spawn.Race, place->position, place->radius, &spawn);
    }
}

void Monsters::Decide(World& world, WorldEntity& self, Milliseconds now)
{
    AiState& ai = *self.ai;
    if (ai.attackHitsAt && now >= ai.attackHitsAt) MonsterHunts::FinishAttack(world, self, now);
    if (Fights::IsDead(self) || now < ai.nextDecision) return; // damage that the victim returns may kill it
    ai.nextDecision = now + 400 + world.random.Below(200);
    self.visibleState.StateFlag &= ~ADD_CHARACTER_STATE_SPAWN; // players who come later don't see it appear
    if (self.type == TYPE_STONE) // stars don't move, but forget attackers who leave them alone
    {
        if (now - ai.lastNearVictim > HuntTime) ai.victim = 0;
        return;
    }
    if (self.HasFlag(AFFECT_STUN)) return;
    if (const WorldEntity* victim = FindVictim(world, self, now))
        MonsterHunts::Hunt(world, self, *victim, now);
    else if (std::exchange(ai.victim, 0))
        MonsterHunts::GoHome(world, self, now);
    else
        MonsterHunts::Wander(world, self, now);
}

// ---- victims

bool Monsters::IsHunted(const World& world, const WorldEntity& victim, int minHunters)
{
    const auto isHunter = [&](const auto& entry) {
        const WorldEntity& other = *entry.second;
        return other.ai && other.ai->victim == victim.Vid() && !Fights::IsDead(other);
    };
    return std::ranges::count_if(world.entities, isHunter) >= minHunters;
}

// Returns how many monsters may hunt a player before others stay away, unless they are attacked. Strong ones only
// attack players whom nobody hunts.
static int MaxHuntersFor(const WorldEntity& self)
{
    const MobData* kind = MobData::GetEntityByKeyKey_Id(int32_t(self.race));
    return kind && kind->GetRank() >= EnumMobRank::KNIGHT ? 1 : 3;
}

// Whether the monster goes on hunting its present victim. Hits may have pushed it away from home.
static bool CanGoOnHunting(const World& world, const WorldEntity& self, const WorldEntity& victim, Milliseconds now)
{
    constexpr float MaxDistanceFromHome = 30; // units, in addition to its range
    const AiState& ai = *self.ai;
    const bool isFarFromHome = glm::distance(self.PositionAt(now), ai.home) > MaxDistanceFromHome + ai.range;
    if (isFarFromHome && now - ai.lastHitFromNearby > HuntTime) return false;
    return now - ai.lastNearVictim <= HuntTime && Fights::CanAttack(world, self, victim);
}

static bool IsHidden(const WorldEntity& player)
{
    return player.HasFlag(AFFECT_REVIVE_INVISIBILITY) || player.HasFlag(AFFECT_EUNHYEONG);
}

// Chooses another player who has hurt the monster, still fights nearby and can be reached. Null if there is none.
static WorldEntity* TurnToOtherAttacker(const World& world, const WorldEntity& self, Milliseconds now)
{
    constexpr float MaxDistance = 40; // units; no arrow or skill comes from farther away
    AiState& ai = *self.ai;
    ai.lastNearVictim = now;
    for (GameConnection* player : world.players)
    {
        WorldEntity& body = player->Body();
        const bool isNear = glm::distance(body.PositionAt(now), self.PositionAt(now)) <= MaxDistance;
        const bool isAttacker = isNear && ai.damage.contains(body.Vid()) && player->combat.HasAttackedWithin(HuntTime);
        if (body.Vid() == ai.victim || !isAttacker || IsHidden(body) || !CanGoOnHunting(world, self, body, now) ||
            !MonsterHunts::FindFirstTurn(world, self.PositionAt(now), body.PositionAt(now)))
            continue;
        ai.victim = body.Vid();
        return &body;
    }
    return nullptr;
}

// Returns the present victim as long as it can be reached, else another attacker, or a player who comes too near. Null
// if there is none.
WorldEntity* Monsters::FindVictim(World& world, const WorldEntity& self, Milliseconds now)
{
    constexpr float Vision = 8; // units
    AiState& ai = *self.ai;
    if (ai.victim)
    {
        WorldEntity* victim = world.FindEntity(ai.victim);
        return victim && CanGoOnHunting(world, self, *victim, now) ? victim : TurnToOtherAttacker(world, self, now);
    }
    if (self.type == TYPE_PC) return ai.isInCrowd ? FindCrowdVictim(world, self, now) : nullptr;
    if (!(ai.flags & AIFLAG_AGGRESSIVE)) return nullptr;
    for (GameConnection* player : world.players)
    {
        WorldEntity& body = player->Body();
        if (glm::distance(body.PositionAt(now), self.PositionAt(now)) > Vision || IsHidden(body) ||
            !Fights::CanAttack(world, self, body) || IsHunted(world, body, MaxHuntersFor(self)))
            continue;
        ai.victim = body.Vid();
        ai.lastNearVictim = now;
        return &body;
    }
    return nullptr;
}

// Returns the nearest of a few random members of the crowd; null if it can't attack any of them.
WorldEntity* Monsters::FindCrowdVictim(World& world, const WorldEntity& self, Milliseconds now)
{
    constexpr int Candidates = 12;
    const glm::vec2 position = self.PositionAt(now);
    WorldEntity* nearest = nullptr;
    for (int i = 0; i < Candidates && !_crowd.empty(); ++i)
    {
        WorldEntity* other = world.FindEntity(_crowd[world.random.Below(uint32_t(_crowd.size()))]);
        if (!other || !Fights::CanAttack(world, self, *other)) continue;
        if (!nearest ||
            glm::distance(other->PositionAt(now), position) < glm::distance(nearest->PositionAt(now), position))
            nearest = other;
    }
    if (nearest)
    {
        self.ai->victim = nearest->Vid();
        self.ai->lastNearVictim = now;
    }
    return nearest;
}

// Whether a monster goes on fighting an archer while it is shot. Otherwise it turns back and recovers. Each arrow may
// stop it for a moment on its way. A rooted one can't come, but doesn't recover either.
static bool FightsArcher(const WorldEntity& self, const WorldEntity& archer, Milliseconds now)
{
    if (self.IsWalking(now) || self.HasFlag(AFFECT_STUN) || self.ai->flags & AIFLAG_NOMOVE) return true;
    return archer.player &&
           MonsterHunts::FindFirstTurn(archer.player->GameWorld(), self.PositionAt(now), archer.PositionAt(now));
}

void Monsters::Provoke(WorldEntity& self, const WorldEntity& attacker, Milliseconds now)
{
    constexpr float Nearby = 6;         // units; bosses keep their attackers 4 units away
    constexpr float SwitchDistance = 3; // units; an attacker so near becomes the victim instead of another one
    constexpr Milliseconds ReactionTime = 200;
    AiState& ai = *self.ai;
    const bool isCompanion = self.type == TYPE_PC && !ai.isInCrowd;
    if (isCompanion || attacker.type == TYPE_ENEMY) return; // simulated players can't hit monsters back
    const float distance = glm::distance(attacker.PositionAt(now), self.PositionAt(now));
    if (distance < Nearby) ai.lastHitFromNearby = now;
    const bool fightsAttacker = ai.victim == attacker.Vid() && (distance < Nearby || FightsArcher(self, attacker, now));
    if (!ai.victim || distance < SwitchDistance || fightsAttacker)
    {
        ai.victim = attacker.Vid();
        ai.lastNearVictim = now;
    }
    ai.nextDecision = std::min(ai.nextDecision, now + ReactionTime);
}

// ---- lost health and death

// Returns the races of common enemies that live in the same place, else the one with the nearest level.
std::vector<uint32_t> Monsters::NeighboursOf(const WorldEntity& self) const
{
    constexpr uint32_t GreyWolf = 102;
    std::vector<uint32_t> neighbours;
    uint32_t nearestRace = GreyWolf, minDifference = UINT32_MAX; // of levels
    for (const Spawn& spawn : spawns)
    {
        const MobData* kind = MobData::GetEntityByKeyKey_Id(int32_t(spawn.Race));
        if (!kind || kind->Type != TYPE_ENEMY || kind->GetRank() >= EnumMobRank::KNIGHT) continue;
        if (self.ai->spawn && spawn.Place == self.ai->spawn->Place) neighbours.push_back(spawn.Race);
        const auto difference = uint32_t(std::abs(kind->Level - int32_t(self.level)));
        if (difference >= minDifference) continue;
        nearestRace = spawn.Race;
        minDifference = difference;
    }
    return neighbours.empty() ? std::vector{nearestRace} : neighbours;
}

// Stars smoke more with each quarter of their health that is lost, and call monsters.
void Monsters::OnHealthLost(World& world, WorldEntity& self, Milliseconds now)
{
    MonsterHunts::UpdateRage(world, self);
    const int quartersLeft = int(MonsterHunts::HealthPercent(self) + 24) / 25; // rounded up
    if (self.type != TYPE_STONE || quartersLeft >= self.ai->quartersLeft) return;
    self.ai->quartersLeft = quartersLeft;
    // Clients read the affect flags of a star as levels of smoke, but AFFECT_INVISIBILITY (1) would also hide its name.
    // By the number of quarters left; 0 = no flag.
    constexpr uint32_t SmokeFlags[] = {7, 7, 4, 2, 0};
    for (const uint32_t flag : {2u, 4u, 7u})
        self.SetFlag(flag, flag == SmokeFlags[quartersLeft]);
    world.SendToViewers(self, self.visibleState);

    const std::vector<uint32_t> races = NeighboursOf(self);
    const int count = self.level < 8 ? 1 : 2; // one is enough for new players
    for (int i = 0; i < count; ++i)
    {
        const uint32_t race = races[world.random.Below(uint32_t(races.size()))];
        WorldEntity* called = SpawnMonster(world, race, self.PositionAt(now), /*range=*/3);
        if (!called) continue;
        called->ai->victim = self.ai->victim;
        called->ai->lastNearVictim = now;
    }
}

// Returns the damage that the player and the other members of the party have done.
static int64_t DamageByPartyOf(World& world, const GameConnection& player, const WorldEntity& dead)
{
    const Party* party = world.parties.Of(player.Id());
    int64_t sum = 0;
    for (GameConnection* other : world.players)
    {
        const bool isTogether = other == &player || (party && party->members.contains(other->Id()));
        const int32_t* damage = FindIn(dead.ai->damage, other->Body().Vid());
        if (isTogether && damage) sum += *damage;
    }
    return sum;
}

// Returns the player who did most of the damage, alone or with the party, and is still there. The last hit alone earns
// nothing.
static GameConnection& FindWinner(World& world, const WorldEntity& dead, GameConnection& killer)
{
    GameConnection* winner = &killer;
    for (GameConnection* player : world.players)
        if (player->view.Sees(dead) && DamageByPartyOf(world, *player, dead) > DamageByPartyOf(world, *winner, dead))
            winner = player;
    return *winner;
}

void Monsters::Reward(World& world, const WorldEntity& dead, const WorldEntity& killer)
{
    if (!killer.player) return;
    GameConnection& winner = FindWinner(world, dead, *killer.player);
    winner.experience.Share(dead);
    DropItems(world, dead, winner);
}

void Monsters::DropItems(World& world, const WorldEntity& dead, GameConnection& winner) const
{
    constexpr float Range = 2; // units around the body
    const Drop* drop = FindBy(drops, dead.race, &Drop::Race);
    if (!drop) return;
    const glm::vec2 centre = dead.PositionAt(Now());
    const auto dropOne = [&](const GameItemData& item) {
        world.DropOnGround(item, MonsterHunts::FreePositionAround(world, centre, Range), winner.Body());
    };
    for (const DropItem& entry : drop->Items)
    {
        if (!world.random.Chance(entry.Percent)) continue;
        const bool isGold = entry.Vnum == VNUM_MONEY;
        const uint32_t factor = winner.IsLucky(isGold ? POINT_GOLD_DOUBLE_BONUS : POINT_ITEM_DROP_BONUS) ? 2 : 1;
        if (isGold)
        {
            GameItemData gold = MakeItem(entry.Vnum, 1);
            const uint32_t percent = 70 + world.random.Below(61);        // of the usual amount
            gold.Sockets = {(entry.Count * percent / 100 + 1) * factor}; // at least 1
            dropOne(gold);
            continue;
        }
        const GameItemData item = MakeItem(entry.Vnum, uint8_t(std::min<uint32_t>(entry.Count, MaxStack)));
        for (uint32_t i = 0; i < factor; ++i)
            dropOne(item);
    }
}
}
