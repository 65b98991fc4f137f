#pragma once
#include "SecondProgram.h"
#include "WorldTest.h"
#include <random>

// Two clients play on one server. Both step through the same time, so that the positions which they show can be
// compared after each frame.
namespace GameMain::Testing
{
constexpr double FrameTime = 1 / 30.0; // seconds

struct CharacterState
{
    glm::vec2 position{0}; // x and z
    bool isDead = false, isMoving = false, isMounted = false, isAttacking = false;
    float rotation = 0; // degrees
};
double Distance(const CharacterState& a, const CharacterState& b);
// The angle in degrees between the direction in which `character` faces and the direction to `other`.
double FacingError(const CharacterState& character, const CharacterState& other);

using WorldState = std::map<uint32_t, CharacterState>; // as a client shows it, by VID

// Describes all that a player can see of a character, apart from its position: "level=12|weapon=19|..."
std::string DescribeAppearance(uint32_t vid);
std::string DescribeGroundItems();

// Lets this program's player do something: "command /ride", "use-cell 3", "skill 17".
void DoPlayerAction(const std::string& action);

// Walks, rides, fights and rests at random around one position, or keeps attacking one target.
class AutomaticPlayer
{
public:
    explicit AutomaticPlayer(uint32_t seed) : _random(seed) {}
    void Update();
    void KeepAttacking(uint32_t vid) { _target = vid; }
    void Duel(uint32_t vid);           // both players have to call it
    void Rest() { _isResting = true; } // does nothing from now on but what tests request

private:
    int Random(int end) { return int(_random() % uint32_t(end)); } // 0 to end - 1
    void StartRandomAction(GamePlayer& player, IGameEntity& character);

    std::mt19937 _random;
    std::optional<glm::vec3> _home; // set at the first action
    double _nextActionTime = 0;
    uint32_t _target = 0; // VID; 0 = none
    bool _isResting = false;
};

// Delays all that the server sends to this client, by game time. CORVANE_DELAY=100 chooses 100 milliseconds, for both
// programs; without it the delay is `defaultDelay` seconds.
class PacketDelay final : ChannelReceiver
{
public:
    explicit PacketDelay(double defaultDelay = 0);
    ~PacketDelay() override { _channel->SetReceiver(nullptr); }
    void DeliverPackets(); // those that are due

private:
    void ProcessPacket(std::unique_ptr<IncomingPacket> packet) override;
    void OnDisconnect(bool isRemote) override { GameNetworkStream::Instance().OnDisconnect(isRemote); }

    double _delay; // seconds
    const std::shared_ptr<ProtocolTcpChannel> _channel = GameNetworkStream::Instance().Channel();
    std::deque<std::pair<double, std::unique_ptr<IncomingPacket>>> _packets; // with the times when they are due
};

// The game of one of the two programs. Time passes only in Step(). Both games start at the same time, which must be in
// the future, as clocks can't go back.
struct SteppedGame
{
    SteppedGame(uint32_t seed, UtcTime start);
    void Step();
    // A full frame without passing time would tell the server that the player stands still.
    static void ReceivePackets();

    std::optional<SteppedClock> clock;
    PacketDelay packetDelay;
    AutomaticPlayer player;
    std::string targetBoard; // "VID PERCENT", as the target board shows it; empty = closed
    Lifetime Life;
};

uint32_t GetSeed(); // of a random run: CORVANE_SEED; 1 without it

// The first program, with the server.
struct TwoPlayersTest : WorldClientTest
{
    void SetUp() override;
    void StartClocks();

    // Sends a request to the second program, does `work` meanwhile, and returns the reply.
    std::string RunBoth(const std::string& request, const std::function<void()>& work);

    struct WorldStates
    {
        WorldState first, second; // as the two clients show the world
    };
    WorldStates Step(); // runs one frame in both programs
    void PlayFor(double seconds)
    {
        for (double passed = 0; passed < seconds; passed += FrameTime)
            Step();
    }

    // Both return an empty text if the two clients show the character alike.
    std::string CompareAppearance(uint32_t vid);
    static std::string ComparePositions(uint32_t vid, const WorldStates& worlds, double maxTurn = MaxTurn);
    static constexpr double MaxTurn = 30; // degrees between the two clients
    void WaitForPackets();

    DevServer::Server server{DevServer::World::Load("devserver/world.json")};
    SecondProgram secondProgram;
    std::optional<SteppedGame> game;
    int32_t startDistance = 0; // units between the players
    uint32_t ownVid = 0, otherVid = 0;
};
}
