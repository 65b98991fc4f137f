#include "HuntPlan.h"
#include "HuntWatch.h"
#include "ManualCombatTest.h"
#include "TwoPlayersTest.h"
#include "data/MobTables.h"
#include "runtime/Jobs.h"
#include "server/world/Fights.h"
#include "server/world/Leveling.h"
#include "world/DistanceField.h"

using namespace GameMain;
using namespace GameMain::Testing;

// A player of each class hunts monsters on the real development server, and the fight must go on. CORVANE_SEED=7 draws
// other circumstances. The same seed plays the same hunts, unless a busy machine loads a file a frame later.
namespace
{
struct Hunts : ManualCombatTest
{
    Hunts();
    ~Hunts() override { Jobs::SetWorkers(std::nullopt); }
    void SetUp() override;
    void Hunt(double seconds);

private:
    int Random(int end) { return int(_random() % uint32_t(end)); } // 0 to end - 1
    void StopClock();
    void RunFrame() override;
    void ReceiveAllPackets();
    static void FinishLoading();

    // ---- the player
    void BecomeHunter(); // with the level, skills and gear for the prey
    double Patience() const;
    void Act();
    void Revive();
    bool ChooseVictim(); // false if there is none
    void UseRandomSkill();
    glm::vec3 FindFarStart() const;
    void RunToGround();

    // ---- the hunting ground
    static bool IsFree(glm::vec3 position) // the client mirrors its maps, which have only negative x
    {
        return position.x < 0 && !MapManager::Instance().IsPhysicalCollision(position);
    }
    glm::vec3 FindGround();
    bool HasTerrain(glm::vec3 position) const;
    glm::vec3 FindHome(); // of a group of monsters
    void KeepPreyAlive();
    static int LengthOfWayTo(const DevServer::WorldEntity& creature); // in steps; NotReached if there is none
    static DistanceField StepsTo(glm::vec3 goal)
    {
        return DijkstraMap(*MapManager::Instance().GetMap()->Grids(), goal, goal, {});
    }

    std::mt19937 _random;
    HuntPlan _plan;
    std::optional<SteppedClock> _clock;
    std::optional<PacketDelay> _packets;
    std::optional<HuntWatch> _watch;
    glm::vec3 _ground{0}; // the middle of the hunting ground
    std::vector<glm::vec3> _homes;
    uint32_t _victim = 0;                    // VID
    double _nextAction = 0, _lastAction = 0; // see HuntWatch::time; a tap or skill
};

Hunts::Hunts()
{
    const CharacterBuild& build = GetParam();
    _random.seed(GetSeed() * 1000 + build.race * 10 + build.skillGroup);
    _plan = DrawHunt(_random, server.GameWorld.monsters.spawns, build);
    const glm::vec2 place = server.GameWorld.atlas.Find(_plan.place)->position;
    server.GameWorld.gates.clear(); // no way may lead to another land
    SimplePlayerInformation& character = server.GameWorld.FindAccount("corvane")->characters[0].info;
    character.X = int32_t(place.x);
    character.Y = int32_t(place.y);
}

void Hunts::SetUp()
{
    ASSERT_NO_FATAL_FAILURE(ManualCombatTest::SetUp());
    ASSERT_NO_FATAL_FAILURE(BecomeHunter());
    StopClock();
    frameTime = _plan.frameTime;
    _ground = FindGround();
    for (int i = 0; i < 3; ++i)
        _homes.push_back(FindHome());
    MoveCharacterTo(_ground);
    if (_plan.posture == HuntPosture::Mounted) ASSERT_NO_FATAL_FAILURE(MountHorse());
    if (_plan.mask) WearMask(_plan.mask, 3'600'000);
    PlayFor(0.5);
}

// From here on, the seed alone decides what happens.
void Hunts::StopClock()
{
    constexpr double StartTime = 100'000; // seconds; later than all that has been planned so far
    const UtcTime now = Clock::UtcNow();
    _clock.emplace();
    _clock->Step(StartTime);
    _clock->start = now - _clock->now.load();
    Clock::SetTime(StartTime);
    server.GameWorld.random.Seed(GetSeed());
    Platform::Random::Seed(GetSeed());
    constexpr double UntilNextFrame = 1e-6; // seconds; otherwise a packet of the server might arrive in this frame
    _packets.emplace(UntilNextFrame);
    Jobs::SetWorkers(0);
    ServerPlayer().SyncTime();
}

void Hunts::BecomeHunter()
{
    DevServer::GameConnection& player = ServerPlayer();
    // From level 6 on, a player can have learned all skills.
    const int32_t level = std::max(MetaData::MobData::GetEntityByKeyKey_Id(int32_t(_plan.prey))->Level + 2, 6);
    player.SetPoint(POINT_LEVEL, level);
    for (const EnumPointTypes point : {POINT_ST, POINT_DX, POINT_HT, POINT_IQ})
        player.SetPoint(point, 6 + level);
    player.CurrentCharacter()->info.Level = uint8_t(level);
    DevServer::AddPathSkills(*player.CurrentCharacter());
    player.training.SendSkills();
    player.appearance.Update();
    // There is a better kind each ten levels.
    const uint32_t kind = _plan.weapon / 10 * 10 + 10 * uint32_t(std::min(level / 10, 4)) + 3;
    ASSERT_NO_FATAL_FAILURE(Equip(kind, 1));
    player.inventory.Put(ItemIds::PoisonBottle, 200);
    if (GetParam().arrows && !_plan.hasArrows) player.inventory.Take(ItemPos(Equipment_Arrow));
}

// ---- time

void Hunts::RunFrame()
{
    constexpr double StutterInterval = 1, SlowFrame = 0.25; // seconds
    const bool isSlow = _plan.stutters && std::fmod(Clock::Time(), StutterInterval) < frameTime;
    const double length = isSlow ? SlowFrame : frameTime;
    _clock->Step(length);
    _packets->DeliverPackets();
    Frames(1, length);
    ReceiveAllPackets();
    FinishLoading();
    if (const auto character = Character(); character && _watch) _watch->Observe(length, character->GetPixelPosition());
}

// Lets all loads and path searches that have begun come to their end, which may begin others.
void Hunts::FinishLoading()
{
    constexpr int MaxSuccessors = 16;
    for (int i = 0; i < MaxSuccessors; ++i)
    {
        while (!Pool::IsIdle())
            std::this_thread::sleep_for(std::chrono::microseconds(20));
        MainQueue::Drain();
    }
}

// No time passes meanwhile, however busy the machine is.
void Hunts::ReceiveAllPackets()
{
    DevServer::GameConnection& player = ServerPlayer();
    for (int i = 0; i < 2; ++i) // the first pong follows the requests, the second one the replies to them
    {
        bool hasAnswered = false;
        player.On<PacketCGPong>([&](const PacketCGPong&) { hasAnswered = true; });
        player.Ping();
        while (!hasAnswered && !player.IsGone())
        {
            MainQueue::Drain();
            GameNetworkStream::Instance().Update();
            std::this_thread::sleep_for(std::chrono::microseconds(20));
        }
    }
    player.On<PacketCGPong>([](const PacketCGPong&) {});
}

// ---- the hunting ground

// Whether it is on the map, the surroundings are as planned, and no safe zone is near.
bool Hunts::HasTerrain(glm::vec3 position) const
{
    constexpr int Range = 7, Step = 2;          // units
    constexpr int SafeRange = 40, SafeStep = 8; // units around it without a safe zone
    const MapManager& map = MapManager::Instance();
    if (!IsFree(position)) return false;
    int blocked = 0, water = 0, all = 0;
    for (int x = -SafeRange; x <= SafeRange; x += SafeStep)
        for (int z = -SafeRange; z <= SafeRange; z += SafeStep)
            if (map.IsAttrOn(position.x + float(x), position.z + float(z), AttrFlags::BanPK)) return false;
    for (int x = -Range; x <= Range; x += Step)
        for (int z = -Range; z <= Range; z += Step, ++all)
        {
            const glm::vec2 cell(position.x + float(x), position.z + float(z));
            const bool isWater = map.IsAttrOn(cell.x, cell.y, AttrFlags::Water);
            water += isWater;
            blocked += !isWater && map.IsAttrOn(cell.x, cell.y, AttrFlags::Block);
        }
    switch (_plan.terrain)
    {
    case HuntTerrain::Walls: return blocked * 6 > all;
    case HuntTerrain::Shore: return water * 6 > all;
    default: return true;
    }
}

glm::vec3 Hunts::FindGround()
{
    constexpr int Tries = 3000, MaxSteps = 400;
    const auto place = *server.GameWorld.atlas.Find(_plan.place);
    const glm::vec3 centre = Character()->GetPixelPosition();
    const DistanceField fromCentre = StepsTo(centre);
    for (int i = 0; i < Tries; ++i)
    {
        const int range = int(place.radius) + (_plan.terrain == HuntTerrain::Field ? 0 : i / 10);
        const glm::vec3 offset(Random(2 * range + 1) - range, 0, Random(2 * range + 1) - range);
        const glm::vec3 position = glm::floor(centre + offset) + 0.5f;
        if (fromCentre.StepsAt(CellAt(position)) < MaxSteps && HasTerrain(position)) return position;
    }
    _plan.terrain = HuntTerrain::Field; // there is no other terrain nearby
    return centre;
}

// Returns a position near enough to see and to reach from the ground.
glm::vec3 Hunts::FindHome()
{
    constexpr int Tries = 1000, MinDistance = 6, MaxDistance = 28, MaxSteps = 50;
    const DistanceField fromGround = StepsTo(_ground);
    for (int i = 0; i < Tries; ++i)
    {
        const glm::vec3 offset(Random(2 * MaxDistance) - MaxDistance, 0, Random(2 * MaxDistance) - MaxDistance);
        const glm::vec3 home = glm::floor(_ground + offset) + 0.5f; // on an edge, the server might take another cell
        const bool mayFight = IsFree(home) && !MapManager::Instance().IsAttrOn(home.x, home.z, AttrFlags::BanPK);
        if (glm::length(offset) > MinDistance && mayFight && fromGround.StepsAt(CellAt(home)) < MaxSteps) return home;
    }
    ADD_FAILURE() << "there should be room for monsters";
    return _ground;
}

void Hunts::KeepPreyAlive()
{
    constexpr int Count = 9;
    constexpr float Range = 3, FieldRadius = 26; // units
    const auto isAlive = [](const auto& entry) {
        return entry.second->type == TYPE_ENEMY && !DevServer::Fights::IsDead(*entry.second);
    };
    DevServer::World& world = server.GameWorld;
    while (std::ranges::count_if(world.entities, isAlive) < Count)
    {
        const glm::vec3 home = _homes[size_t(Random(int(_homes.size())))];
        const DevServer::WorldEntity* monster = world.monsters.SpawnMonster(
            world, _plan.prey, MapManager::Instance().LocalToGlobalPosition({home.x, home.z}), Range);
        monster->ai->range = FieldRadius; // or else it would soon be too far from home, and give up
    }
}

int Hunts::LengthOfWayTo(const DevServer::WorldEntity& creature)
{
    const glm::vec2 position = MapManager::Instance().GlobalToLocalPosition(creature.PositionAt(DevServer::Now()));
    return StepsTo({position.x, 0, position.y}).StepsAt(CellAt(Character()->GetPixelPosition()));
}

// ---- the player

bool Hunts::ChooseVictim()
{
    constexpr float SightRange = 40; // units
    constexpr double MinSpeed = 2;   // steps a second, on a way around a wall
    const glm::vec3 position = Character()->GetPixelPosition();
    const DevServer::WorldEntity* nearest = nullptr;
    float minDistance = SightRange;
    for (const auto& [vid, entity] : server.GameWorld.entities)
    {
        if (entity->type != TYPE_ENEMY || vid == _victim || DevServer::Fights::IsDead(*entity) || !IsShown(*entity))
            continue;
        const float distance = glm::distance(position, EntityOf(*entity)->GetPixelPosition());
        if (distance >= minDistance) continue;
        minDistance = distance;
        nearest = entity.get();
    }
    if (!nearest) return false;
    _victim = nearest->Vid();
    _lastAction = _watch->time;
    _watch->Note(fmt::format("taps {}, {:.0f} away", _victim, minDistance));
    if (_plan.control == HuntControl::Taps)
    {
        const int steps = LengthOfWayTo(*nearest);
        _watch->runTime = steps == DistanceField::NotReached ? 0 : steps / MinSpeed;
        DoubleTap(*nearest);
    }
    else
    {
        Select(*nearest);
        HoldAttackButton();
    }
    return true;
}

void Hunts::UseRandomSkill()
{
    const auto [first, end] = DevServer::PathSkillsOf(ServerPlayer().CurrentCharacter()->info);
    const int32_t skill = first + Random(end - first);
    const auto slot = GamePlayer::Instance().GetSkillSlotIndex(skill);
    if (!slot || !GamePlayer::Instance().ClickSkillSlot(uint32_t(*slot))) return;
    _lastAction = _watch->time;
    _watch->Note(fmt::format("skill {}", skill));
}

void Hunts::Revive()
{
    _watch->Note("dies");
    PlayFor(4);
    GameRequests::SendCommand("/restart_here");
    PlayFor(1);
    _victim = 0;
}

// Returns the seconds without a hit until the player tries another enemy.
double Hunts::Patience() const
{
    const Ref<IGameEntity> character = Character();
    if (character->IsMoving()) return std::max(10.0, _watch->runTime);
    // With the attack button, the character hits the air if the target is out of reach. A tap must be enough for all
    // attacks until the enemy is dead.
    const bool mayGiveUp = _plan.control == HuntControl::AttackButton || character->IsWaiting();
    return mayGiveUp ? 3 : 100;
}

void Hunts::Act()
{
    constexpr double MaxIdleTime = 8; // seconds
    DevServer::GameConnection& player = ServerPlayer();
    if (player.Point(POINT_HP) * 2 < player.Point(POINT_MAX_HP)) player.SetPoint(POINT_HP, player.Point(POINT_MAX_HP));
    if (player.Point(POINT_SP) * 2 < player.Point(POINT_MAX_SP)) player.SetPoint(POINT_SP, player.Point(POINT_MAX_SP));
    if (DevServer::Fights::IsDead(player.Body())) Revive();
    if (_plan.control == HuntControl::AutoHunt || _watch->time < _nextAction) return;
    _nextAction = _watch->time + 0.2 + 0.1 * Random(8);
    const DevServer::WorldEntity* victim = server.GameWorld.FindEntity(_victim);
    const bool isDead = !victim || DevServer::Fights::IsDead(*victim);
    const bool isNearlyDead = !isDead && victim->health * 4 < victim->maxHealth;
    if (!message.empty()) _watch->Note(std::exchange(message, {}));
    if (isDead || std::min(_watch->IdleTime(), _watch->time - _lastAction) > Patience() ||
        (isNearlyDead && Random(3) == 0))
        ChooseVictim();
    else if (!_plan.mask && _watch->IdleTime() < MaxIdleTime) // skills interrupt a long run to the victim
        UseRandomSkill();
}

// Returns a position from which the run to the ground takes more than a minute, if the land is so large.
glm::vec3 Hunts::FindFarStart() const
{
    constexpr int MaxSteps = 550;
    const DistanceField toGround = StepsTo(_ground);
    glm::ivec2 start = CellAt(_ground);
    for (int x = 0; x < toGround.size.x; ++x)
        for (int y = 0; y < toGround.size.y; ++y)
            if (const int steps = toGround.StepsAt({x, y}); steps < MaxSteps && steps > toGround.StepsAt(start))
                start = {x, y};
    return {-(float(start.x) + 0.5f), 0, float(start.y) + 0.5f};
}

void Hunts::RunToGround() // without a stop
{
    constexpr double PressInterval = 0.5, MaxTime = 300; // seconds
    constexpr float MaxLag = 20; // units. The server puts a player back who is far ahead of where it has moved them.
    constexpr int StepsAhead = 4;
    DistanceField toGround = StepsTo(_ground);
    toGround.MakeFlow(0, toGround.size.y);
    while (_watch->fault.empty() && !HasFailure())
    {
        glm::vec3 goal = Character()->GetPixelPosition();
        if (!toGround.StepFrom(goal)) return;
        for (int i = 0; i < StepsAhead; ++i)
            goal = toGround.StepFrom(goal).value_or(goal);
        GamePlayer::Instance().OnPressGround(*Character(), goal);
        PlayFor(PressInterval);
        const glm::vec3 position = Character()->GetPixelPosition();
        const float lag = glm::distance(MapManager::Instance().LocalToGlobalPosition({position.x, position.z}),
                                        ServerPlayer().Body().PositionAt(DevServer::Now()));
        if (lag > MaxLag) _watch->fault = fmt::format("the server has fallen {:.0f} units behind", lag);
        if (_watch->time > MaxTime) _watch->fault = "the character doesn't reach the hunting ground";
    }
}

void Hunts::Hunt(double seconds)
{
    if (_plan.hasLongWay) MoveCharacterTo(FindFarStart());
    constexpr int MaxSteps = 25; // that take about a third of the time that the watch allows
    _watch.emplace(ServerPlayer(), [](const auto& creature) { return LengthOfWayTo(creature) < MaxSteps; });
    if (_plan.hasLongWay) RunToGround();
    const double startTime = _watch->time;
    if (_plan.control == HuntControl::AutoHunt) GamePlayer::Instance().SetAutoPlay(true);
    PlayUntil(seconds, [&] {
        KeepPreyAlive();
        Act();
        return !_watch->fault.empty();
    });
    GamePlayer::Instance().SetAutoPlay(false);
    ReleaseAllControls();
    const glm::vec3 position = Character()->GetPixelPosition();
    const std::string plan =
        fmt::format("seed {}, class {} {}, {}", GetSeed(), GetParam().race, GetParam().skillGroup, _plan.Describe());
    fmt::print("{:.1f} kills a minute: {}\n", _watch->kills * 60 / (_watch->time - startTime), plan);
    EXPECT_EQ(_watch->fault, "") << plan << ", at " << position.x << " " << position.z << "\n" << _watch->History();
}
}

TEST_P(Hunts, FightGoesOn) { Hunt(60); }
INSTANTIATE_TEST_SUITE_P(AllBuilds, Hunts, AllCharacterBuilds());
