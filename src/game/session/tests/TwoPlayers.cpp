#include "SecondProgram.h"
#include "WorldTest.h"
#include "session/GameRequests.h"
#include <random>
#include <sstream>

using namespace GameMain;
using namespace GameMain::Testing;

// Two clients play on one server. Both step through the same time, so that the positions which they show can be
// compared after each frame.
namespace
{
constexpr double FrameTime = 1 / 30.0; // seconds

// ---- what a client shows

struct CharacterState
{
    glm::vec2 position{0}; // x and z
    bool isDead = false, isMoving = false, isMounted = false, isAttacking = false;
    float rotation = 0; // degrees
};
using WorldState = std::map<uint32_t, CharacterState>; // by VID

WorldState CaptureWorld()
{
    WorldState world;
    for (const Ref<IGameEntity>& entity : CharacterManager::Instance().GetEntities())
    {
        const glm::vec3 position = entity->GetPixelPosition();
        world[entity->GetVID()] = {.position = {position.x, position.z},
                                   .isDead = entity->IsDead(),
                                   .isMoving = entity->IsMoving(),
                                   .isMounted = entity->IsMountingHorse(),
                                   .isAttacking = entity->IsAttacking(),
                                   .rotation = entity->GetRotation()};
    }
    return world;
}

std::string ToText(const WorldState& world) // a line for ParseWorld()
{
    std::string text;
    for (const auto& [vid, character] : world)
        text += fmt::format("{} {} {} {:d} {:d} {:d} {:d} {} ", vid, character.position.x, character.position.y,
                            character.isDead, character.isMoving, character.isMounted, character.isAttacking,
                            character.rotation);
    return text;
}

WorldState ParseWorld(const std::string& text)
{
    WorldState world;
    std::istringstream fields(text);
    uint32_t vid = 0;
    for (CharacterState state; fields >> vid >> state.position.x >> state.position.y >> state.isDead >>
                               state.isMoving >> state.isMounted >> state.isAttacking >> state.rotation;)
        world[vid] = state;
    return world;
}

double Distance(const CharacterState& a, const CharacterState& b) { return glm::distance(a.position, b.position); }

// The angle in degrees between the direction in which `character` faces and the direction to `other`.
double FacingError(const CharacterState& character, const CharacterState& other)
{
    const glm::vec2 away = character.position - other.position; // rotations are those of the character's back
    return std::abs(std::remainder(character.rotation - glm::degrees(std::atan2(away.x, away.y)), 360));
}

// ---- players

// Walks, rides, fights and rests at random around one position, or keeps attacking one target.
class AutomaticPlayer
{
public:
    explicit AutomaticPlayer(uint32_t seed) : _random(seed) {}

    void Update()
    {
        GamePlayer& player = GamePlayer::Instance();
        const Ref<IGameEntity> character = player.GetMainActor();
        if (_target)
        {
            player.SetTarget(_target, true);
            player.SetAttackKeyState(true);
        }
        else if (character && Clock::Time() >= _nextActionTime)
        {
            _nextActionTime = Clock::Time() + 1 + Random(30) * 0.1;
            if (!_home) _home = character->GetPixelPosition();
            if (character->IsDead())
                GameRequests::SendCommand("/restart_here");
            else
                StartRandomAction(player, *character);
        }
        player.Update();
    }
    void KeepAttacking(uint32_t vid) { _target = vid; }
    void Duel(uint32_t vid)
    {
        KeepAttacking(vid);
        GameRequests::SendCommand(fmt::format("/pvp {}", vid));
    }

private:
    int Random(int end) { return int(_random() % uint32_t(end)); } // 0 to end - 1
    void StartRandomAction(GamePlayer& player, IGameEntity& character)
    {
        constexpr int Range = 25;
        player.ClearAutoAttackTargetActorID();
        player.ClearReservedAction();
        const int action = Random(10);
        if (action < 5)
        {
            const int x = Random(2 * Range) - Range, z = Random(2 * Range) - Range;
            player.OnPressGround(character, *_home + glm::vec3(x, 0, z));
        }
        else if (action < 8)
            player.PickCloseEnemy(true, Range, false);
        else if (action == 8)
            GameRequests::SendCommand(character.IsMountingHorse() ? "/ride" : "/user_horse_ride");
        else
            player.Stop();
    }

    std::mt19937 _random;
    std::optional<glm::vec3> _home; // set at the first action
    double _nextActionTime = 0;
    uint32_t _target = 0; // VID; 0 = none
};

// The game of one of the two programs. Time passes only in Step(). Both games start at the same time, which must be in
// the future, as clocks can't go back.
struct SteppedGame
{
    SteppedGame(uint32_t seed, UtcTime start) : player(seed)
    {
        const Tick now = Clock::Ticks() + (start - Clock::UtcNow());
        clock.emplace();
        clock->now = now;
        clock->start = start - now;
    }
    void Step()
    {
        clock->Step(FrameTime);
        player.Update();
        Frames(1, FrameTime);
    }
    // Only receives packets. A full frame without passing time would tell the server that the player stands still.
    static void ReceivePackets()
    {
        MainApplication::Instance().SetEnabled(false);
        Frames(1, 0);
        MainApplication::Instance().SetEnabled(true);
        GameNetworkStream::Instance().Update();
    }
    std::optional<SteppedClock> clock;
    AutomaticPlayer player;
};

// The second program. Its reply to each request is what it shows afterwards.
struct SecondPlayer : WorldClientTest
{
};

// The first program, with the server.
struct TwoPlayersTest : WorldClientTest
{
    void SetUp() override
    {
        DevServer::World& world = server.Data;
        DevServer::Account &first = *world.FindAccount("corvane"), &second = *world.FindAccount("newcomer");
        std::swap(second.characters[0], first.characters[1]);
        second.empire = first.empire;
        const glm::vec2 field = world.atlas.Find("map_a1/field-1")->at;
        for (DevServer::Account* account : {&first, &second})
        {
            account->characters[0].info.X = int32_t(field.x);
            account->characters[0].info.Y = int32_t(field.y);
        }
        second.characters[0].info.X += startDistance;

        StartClient();
        secondProgram.Start("SecondPlayer.*", server);
        ASSERT_NO_FATAL_FAILURE(EnterGame("corvane", server.GamePort(), server.AccountPort()));
        for (int i = 0; i < 10 && world.players.size() < 2; ++i)
            FramesUntil([&] { return world.players.size() == 2; });
        ASSERT_EQ(world.players.size(), 2u) << secondProgram.Output();
        ownVid = GamePlayer::Instance().GetMainCharacterIndex();
        for (const DevServer::GameConnection* player : world.players)
            if (player->Playing()->Vid() != ownVid) otherVid = player->Playing()->Vid();
        FramesUntil([&] { return CaptureWorld().contains(otherVid); });
    }

    // Sends a request to the second program, does `work` meanwhile, and returns the reply.
    std::string RunBoth(const std::string& request, const std::function<void()>& work)
    {
        secondProgram.Send(request);
        work();
        return secondProgram.WaitForReply();
    }
    void StartClocks()
    {
        const UtcTime start = Clock::UtcNow() + std::chrono::seconds(5);
        // Earlier tests skipped time in this program only.
        const std::chrono::duration<double> skipped(Clock::RealTime() - Clock::PassedTime());
        const UtcTime startInSecondProgram = start - std::chrono::duration_cast<Tick>(skipped);
        RunBoth(fmt::format("start {}", startInSecondProgram.time_since_epoch().count()),
                [&] { game.emplace(1, start); });
    }
    struct WorldStates
    {
        WorldState first, second; // as the two clients show the world
    };
    WorldStates Step()
    {
        const std::string reply = RunBoth("step", [&] { game->Step(); });
        const WorldStates states{CaptureWorld(), ParseWorld(reply)};
        WaitForPackets();
        return states;
    }
    // Waits until all packets have arrived. No game time passes meanwhile, however busy the machine is.
    void WaitForPackets()
    {
        size_t pongs = 0;
        for (DevServer::GameConnection* player : server.Data.players)
        {
            player->On<PacketCGPong>([&pongs](const PacketCGPong&) { ++pongs; });
            player->Ping();
        }
        while (pongs < server.Data.players.size() && !HasFailure())
            RunBoth("receive", SteppedGame::ReceivePackets);
        for (DevServer::GameConnection* player : server.Data.players)
            player->On<PacketCGPong>([](const PacketCGPong&) {});
    }

    DevServer::Server server{DevServer::World::Load("devserver/world.json")};
    SecondProgram secondProgram;
    std::optional<SteppedGame> game;
    int32_t startDistance = 0; // units between the players
    uint32_t ownVid = 0, otherVid = 0;
};
}

TEST_F(SecondPlayer, DISABLED_Plays)
{
    FirstProgram firstProgram;
    StartClient();
    ASSERT_NO_FATAL_FAILURE(EnterGame("newcomer", firstProgram.gamePort, firstProgram.accountPort));
    std::optional<SteppedGame> game;
    for (std::string request; firstProgram.WaitForRequest(request);)
    {
        const DevServer::CommandWords words(request);
        if (words[0] == "start")
            game.emplace(2, UtcTime(UtcTime::duration(std::stoll(words[1]))));
        else if (words[0] == "step")
            game->Step();
        else if (words[0] == "duel")
            game->player.Duel(uint32_t(std::stoul(words[1])));
        else
            SteppedGame::ReceivePackets();
        firstProgram.Reply(ToText(CaptureWorld()));
    }
}

// ---- playing at random

namespace
{
// Both clients must show the players where they are, and disagree about other characters only for a moment.
struct TwoPlayers : TwoPlayersTest
{
    void Compare(double seconds)
    {
        StartClocks();
        WaitForAgreement();
        errors = {};
        longestDisagreement = 0;
        for (const double end = time + seconds; time < end && !HasFailure(); time += FrameTime)
            CompareFrame();
        ASSERT_FALSE(HasFailure());
        fmt::print(
            "{:.0f} s: players are shown {:.2f} units from where they are, at most {:.2f}, {:.2f} at rest, farther "
            "than {} for {:.1f} %; {} other characters, in two states for at most {:.1f} s\n",
            seconds, errors.Average(), errors.max, errors.maxAtRest, PositionErrors::Far, 100 * errors.FarShare(),
            comparedCharacters.size(), longestDisagreement);

        // A player who turns right after a position report seems to go on until the next one, and is shown that far
        // behind until they stop.
        constexpr double RidingSpeed = 8.7, ReportInterval = 0.3, Latency = 0.1; // units a second, seconds
        constexpr double Rounding = 1.42;                                        // positions are sent in whole units
        EXPECT_LT(errors.Average(), 2);
        EXPECT_LT(errors.FarShare(), 0.2);
        EXPECT_LE(errors.max, 2 * RidingSpeed * (ReportInterval + Latency) + Rounding);
        EXPECT_LE(errors.maxAtRest, 1.5);
        EXPECT_LE(longestDisagreement, 1);
        EXPECT_GT(comparedCharacters.size(), 5u);
    }

private:
    // How far from their real positions the players are shown by the other client, in units.
    struct PositionErrors
    {
        static constexpr double Far = 3;
        double sum = 0, max = 0, maxAtRest = 0;
        int count = 0, farCount = 0;
        double Average() const { return sum / count; }
        double FarShare() const { return double(farCount) / count; }
    };

    // A busy machine receives the first positions late because it is loading.
    void WaitForAgreement()
    {
        constexpr double Duration = 10, Timeout = 120, MaxDisagreement = 2; // seconds
        for (double agreed = 0; agreed < Duration && time < Timeout && !HasFailure();
             time += FrameTime, agreed += FrameTime)
        {
            CompareFrame();
            const bool isDisagreeing = std::ranges::any_of(
                disagreements, [&](const auto& character) { return time - character.second > MaxDisagreement; });
            const bool isLastFrame = agreed + FrameTime >= Duration;
            if (isDisagreeing || (isLastFrame && (errors.Average() > 1.8 || errors.FarShare() > 0.15)))
            {
                agreed = 0;
                errors = {};
            }
        }
    }
    void CompareFrame()
    {
        const auto [first, second] = Step();
        ComparePlayer(ownVid, first, second);
        ComparePlayer(otherVid, second, first);

        const glm::vec2 centre = first.at(ownVid).position;
        for (const auto& [vid, character] : first)
            CompareCharacter(vid, character, second, centre);
        for (const auto& [vid, character] : second)
            if (!first.contains(vid)) CompareCharacter(vid, character, first, centre);
    }
    // `ownClient` is that of the player, where the character's position is the real one.
    void ComparePlayer(uint32_t vid, const WorldState& ownClient, const WorldState& otherClient)
    {
        constexpr double StopDelay = 1.5; // seconds until the other client has stopped the character, too
        const auto real = ownClient.find(vid), shown = otherClient.find(vid);
        if (real == ownClient.end() || shown == otherClient.end()) return; // being created anew, see CompareCharacter()
        if (real->second.isMoving) lastMoveTime[vid] = time;
        const double error = Distance(real->second, shown->second);
        errors.sum += error;
        errors.count++;
        errors.farCount += error > PositionErrors::Far;
        errors.max = std::max(errors.max, error);
        if (time - lastMoveTime[vid] > StopDelay) errors.maxAtRest = std::max(errors.maxAtRest, error);
    }
    void CompareCharacter(uint32_t vid, const CharacterState& character, const WorldState& otherClient,
                          glm::vec2 centre)
    {
        constexpr float ViewRange = 100; // beyond it, one of the clients may not show the character
        if (glm::distance(centre, character.position) > ViewRange)
        {
            disagreements.erase(vid);
            return;
        }
        comparedCharacters.insert(vid);
        if (IsShownAlike(vid, character, otherClient))
        {
            disagreements.erase(vid);
            return;
        }
        const double start = disagreements.try_emplace(vid, time).first->second;
        longestDisagreement = std::max(longestDisagreement, time - start);
    }
    bool IsShownAlike(uint32_t vid, const CharacterState& character, const WorldState& otherClient) const
    {
        constexpr double MaxDistance = 3;
        const auto other = otherClient.find(vid);
        if (other == otherClient.end() || other->second.isDead != character.isDead) return false;
        const bool isPlayer = vid == ownVid || vid == otherVid; // ComparePlayer() checks their positions
        return isPlayer || Distance(character, other->second) < MaxDistance;
    }

    double time = 0; // seconds since the start
    PositionErrors errors;
    std::map<uint32_t, double> lastMoveTime;  // by VID, of the two players
    std::map<uint32_t, double> disagreements; // by VID: since when the clients show the character in two states
    double longestDisagreement = 0;           // seconds
    std::set<uint32_t> comparedCharacters;    // VIDs
};
}

TEST_F(TwoPlayers, BothPlayersSeeTheSame) { Compare(20); }
TEST_F(TwoPlayers, DISABLED_BothPlayersSeeTheSameForTenMinutes) { Compare(600); }

// ---- duels

namespace
{
struct TwoDuellists : TwoPlayersTest
{
    TwoDuellists()
    {
        server.Data.monsters.spawns.clear();
        // Two warriors with swords. SetUp() gives the second one to the other player.
        auto& characters = server.Data.FindAccount("corvane")->characters;
        characters[1].info.Job = characters[0].info.Job;
        characters[1].info.Level = characters[0].info.Level;
        characters[1].worn = characters[0].worn;
        startDistance = 6;
    }

    // Lets the players fight. Once they have met, calls `check` in each frame for both clients, with the client's own
    // player and the rival.
    void Fight(double seconds,
               const std::function<void(const CharacterState& player, const CharacterState& rival)>& check)
    {
        constexpr double ApproachTime = 3;
        StartClocks();
        for (DevServer::GameConnection* player : server.Data.players)
        {
            player->SetPoint(POINT_MAX_HP, 1'000'000);
            player->SetPoint(POINT_HP, 1'000'000);
        }
        RunBoth(fmt::format("duel {}", ownVid), [&] { game->player.Duel(otherVid); });
        for (double time = 0; time < ApproachTime + seconds && !HasFailure(); time += FrameTime)
        {
            const auto [first, second] = Step();
            if (time < ApproachTime) continue;
            check(first.at(ownVid), first.at(otherVid));
            check(second.at(otherVid), second.at(ownVid));
        }
    }
};

struct TwoRiders : TwoDuellists
{
    TwoRiders()
    {
        constexpr uint32_t Mare = 20106;
        for (DevServer::Character& character : server.Data.FindAccount("corvane")->characters)
            character.mount = Mare;
    }
};
}

TEST_F(TwoDuellists, DuellistsStandFaceToFaceOnBothScreens)
{
    int frames = 0, atArmsLength = 0, facingPast = 0;
    Fight(10, [&](const CharacterState& player, const CharacterState& rival) {
        if (!player.isAttacking || !rival.isAttacking) return; // a hit has thrown one of them back
        const double distance = Distance(player, rival);
        ++frames;
        atArmsLength += distance > 0.9 && distance < 2;
        facingPast += std::max(FacingError(player, rival), FacingError(rival, player)) > 45;
    });
    fmt::print("{} frames: at arm's length in {}, one faces past the other in {}\n", frames, atArmsLength, facingPast);
    EXPECT_GT(atArmsLength, 0.95 * frames);
    EXPECT_LT(facingPast, 0.1 * frames);
}

TEST_F(TwoDuellists, AttackingPlayerIsSeenStandingStill)
{
    constexpr uint32_t Dog = 101;
    constexpr double StopDelay = 0.4; // seconds until the other client has stopped the character, too
    const glm::vec3 position = GamePlayer::Instance().GetMainActor()->GetPixelPosition();
    DevServer::WorldEntity& dog = *server.Data.monsters.Make(
        server.Data, Dog, MapManager::Instance().LocalToGlobalPosition({position.x, position.z + 2}), 0);
    dog.health = dog.mostHealth = 1'000'000;
    dog.ai->flags = {};
    server.Data.RefreshViews();

    StartClocks();
    game->player.KeepAttacking(dog.Vid());
    int frames = 0, wrongSteps = 0;
    double lastMoveTime = 0;
    for (double time = 0; time < 20 && !HasFailure(); time += FrameTime)
    {
        const auto [first, second] = Step();
        if (first.at(ownVid).isMoving) lastMoveTime = time;
        ++frames;
        wrongSteps += second.at(ownVid).isMoving && time - lastMoveTime > StopDelay;
    }
    fmt::print("{} frames: the other client shows a step that the player doesn't take in {}\n", frames, wrongSteps);
    EXPECT_LT(wrongSteps, 0.01 * frames);
}

TEST_F(TwoRiders, RidersStopInFrontOfEachOther)
{
    int frames = 0, overlapping = 0, facingPast = 0;
    Fight(30, [&](const CharacterState& player, const CharacterState& rival) {
        if (!player.isAttacking) return;
        ++frames;
        overlapping += Distance(player, rival) < 0.9;
        facingPast += FacingError(player, rival) > 45;
    });
    fmt::print("{} frames: overlapping in {}, one faces past the other in {}\n", frames, overlapping, facingPast);
    EXPECT_GT(frames, 500);
    EXPECT_LT(overlapping, 0.02 * frames);
    EXPECT_LT(facingPast, 0.02 * frames);
}
