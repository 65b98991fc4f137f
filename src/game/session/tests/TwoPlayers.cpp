#include "SecondProgram.h"
#include "WorldTest.h"
#include "session/GameRequests.h"
#include <random>
#include <sstream>

using namespace GameMain;
using namespace GameMain::Testing;

// Two programs play on one server. Both step through the same time, so that what they see can be compared at any
// moment.
namespace
{
constexpr double StepTime = 1 / 30.0;
constexpr const char* Field = "map_a1/field-1";

struct Sighting
{
    float x = 0, z = 0;
    bool isDead = false, isWalking = false, isRiding = false, isStriking = false;
    float rotation = 0;
};
using View = std::map<uint32_t, Sighting>; // by VID

View Look()
{
    View view;
    for (const Ref<IGameEntity>& one : CharacterManager::Instance().GetEntities())
        view[one->GetVID()] = {one->GetPixelPosition().x, one->GetPixelPosition().z, one->IsDead(),     one->IsMoving(),
                               one->IsMountingHorse(),    one->IsAttacking(),        one->GetRotation()};
    return view;
}

std::string Written(const View& view)
{
    std::string text;
    for (const auto& [vid, one] : view)
        text += fmt::format("{} {} {} {:d} {:d} {:d} {:d} {} ", vid, one.x, one.z, one.isDead, one.isWalking,
                            one.isRiding, one.isStriking, one.rotation);
    return text;
}

View ReadView(const std::string& text)
{
    View view;
    std::istringstream words(text);
    uint32_t vid = 0;
    for (Sighting one; words >> vid >> one.x >> one.z >> one.isDead >> one.isWalking >> one.isRiding >>
                       one.isStriking >> one.rotation;)
        view[vid] = one;
    return view;
}

double Apart(const Sighting& a, const Sighting& b) { return glm::distance(glm::vec2(a.x, a.z), glm::vec2(b.x, b.z)); }

// By how many degrees `one` looks past `other`.
double LooksPast(const Sighting& one, const Sighting& other)
{
    return std::abs(std::remainder(one.rotation - glm::degrees(std::atan2(one.x - other.x, one.z - other.z)), 360));
}

// Walks, rides, fights and rests around one place at random, or only attacks one enemy.
class Restless
{
public:
    explicit Restless(uint32_t seed) : _dice(seed) {}

    void Act()
    {
        GamePlayer& player = GamePlayer::Instance();
        const Ref<IGameEntity> self = player.GetMainActor();
        if (_rival)
        {
            player.SetTarget(_rival, true);
            player.SetAttackKeyState(true);
        }
        else if (self && Clock::Time() >= _next)
        {
            _next = Clock::Time() + 1 + Roll(30) * 0.1;
            if (_home == glm::vec3(0)) _home = self->GetPixelPosition();
            if (self->IsDead())
                Say("/restart_here");
            else
                Choose(player, *self);
        }
        player.Update();
    }
    void Strike(uint32_t victim) { _rival = victim; }
    void Duel(uint32_t rival)
    {
        Strike(rival);
        Say(fmt::format("/pvp {}", rival).c_str());
    }

private:
    int Roll(int below) { return int(_dice() % uint32_t(below)); }
    static void Say(const char* words) { GameRequests::Instance().SendChatPacket(words, CHAT_TYPE_TALKING); }
    void Choose(GamePlayer& player, IGameEntity& self)
    {
        constexpr int Range = 25;
        player.ClearAutoAttackTargetActorID();
        player.ClearReservedAction();
        const int choice = Roll(10);
        if (choice < 5)
            player.OnPressGround(self, _home + glm::vec3(Roll(2 * Range) - Range, 0, Roll(2 * Range) - Range));
        else if (choice < 8)
            player.PickCloseEnemy(true, Range, false);
        else if (choice == 8)
            Say(self.IsMountingHorse() ? "/ride" : "/user_horse_ride");
        else
            player.Stop();
    }

    std::mt19937 _dice;
    glm::vec3 _home{0};
    double _next = 0;
    uint32_t _rival = 0;
};

// The game of one of the two programs. Both begin at the same time, which is in the future, as clocks can't go back.
struct Played
{
    Played(uint32_t seed, UtcTime begin) : hero(seed)
    {
        const Tick now = Clock::Ticks() + (begin - Clock::UtcNow());
        clock.emplace();
        clock->now = now;
        clock->start = begin - now;
    }
    void Step()
    {
        clock->Step(StepTime);
        hero.Act();
        Frames(1, StepTime);
    }
    // Only receives packets. A full frame without passing time would tell the server that the player stands still.
    static void Wait()
    {
        MainApplication::Instance().SetEnabled(false);
        Frames(1, 0);
        MainApplication::Instance().SetEnabled(true);
        GameNetworkStream::Instance().Update();
    }
    std::optional<SteppedClock> clock;
    Restless hero;
};

// The second program. It answers each order with what it sees afterwards.
struct SecondPlayer : WorldClientTest
{
};

struct TwoPlayers : WorldClientTest
{
    void SetUp() override
    {
        DevServer::World& lands = server.Data;
        DevServer::Account &first = *lands.FindAccount("corvane"), &newcomer = *lands.FindAccount("newcomer");
        std::swap(newcomer.characters[0], first.characters[1]);
        newcomer.empire = first.empire;
        const glm::vec2 field = lands.atlas.Find(Field)->at;
        for (DevServer::Account* account : {&first, &newcomer})
        {
            account->characters[0].info.X = int32_t(field.x);
            account->characters[0].info.Y = int32_t(field.y);
        }
        newcomer.characters[0].info.X += startsApart;
        StartClient();

        second.Start("SecondPlayer.*", server);
        ASSERT_NO_FATAL_FAILURE(EnterGame("corvane", server.GamePort(), server.AccountPort()));
        for (int i = 0; i < 10 && server.Data.players.size() < 2; ++i)
            FramesUntil([&] { return server.Data.players.size() == 2; });
        ASSERT_EQ(server.Data.players.size(), 2u) << second.Said();
        FramesUntil([&] { return Look().contains(Other()); });
    }
    uint32_t Other() const
    {
        const uint32_t own = GamePlayer::Instance().GetMainCharacterIndex();
        for (const DevServer::GameConnection* player : server.Data.players)
            if (player->Playing()->Vid() != own) return player->Playing()->Vid();
        return 0;
    }

    // Sends an order to the second program, does `work` meanwhile, and returns the answer.
    std::string Both(const char* order, const std::function<void()>& work)
    {
        second.Tell(order);
        work();
        return second.Hear();
    }
    // Waits until all packets have arrived. No game time passes meanwhile, however busy the machine is.
    void Deliver()
    {
        size_t answers = 0;
        for (DevServer::GameConnection* player : server.Data.players)
        {
            player->On<PacketCGPong>([&answers](const PacketCGPong&) { ++answers; });
            player->Ping();
        }
        while (answers < server.Data.players.size() && !HasFailure())
            Both("wait", Played::Wait);
        for (DevServer::GameConnection* player : server.Data.players)
            player->On<PacketCGPong>([](const PacketCGPong&) {});
    }

    void Begin()
    {
        const UtcTime begin = Clock::UtcNow() + std::chrono::seconds(5);
        // Earlier tests skipped time in this program only.
        const std::chrono::duration<double> skipped(Clock::RealTime() - Clock::PassedTime());
        const UtcTime theirs = begin - std::chrono::duration_cast<Tick>(skipped);
        Both(fmt::format("begin {}", theirs.time_since_epoch().count()).c_str(), [&] { self.emplace(1, begin); });
    }
    std::pair<View, View> Step() // returns what both programs see, this one first
    {
        const View theirs = ReadView(Both("step", [&] { self->Step(); }));
        const View mine = Look();
        Deliver();
        return {mine, theirs};
    }

    // Checks that both programs show the players where they are, and that they disagree about others only for a moment.
    void Play(double seconds)
    {
        const uint32_t own = GamePlayer::Instance().GetMainCharacterIndex(), other = Other();
        Begin();
        std::map<uint32_t, double> strange; // since when the programs disagree about a character
        std::map<uint32_t, double> standing;
        const auto step = [&](double time) {
            const auto [mine, theirs] = Step();
            Compare(own, mine, theirs, time, standing);
            Compare(other, theirs, mine, time, standing);
            CompareOthers(mine, theirs, time, strange);
        };
        // A busy machine receives the first positions late because it is loading. Wait until the programs have agreed
        // for a while.
        constexpr double Calm = 10;
        double time = 0;
        for (double calm = 0; calm < Calm && time < 120 && !HasFailure(); time += StepTime, calm += StepTime)
        {
            step(time);
            const bool isStrange = std::ranges::any_of(strange, [&](const auto& one) { return time - one.second > 2; });
            if (isStrange || (calm + StepTime >= Calm && (sum > 1.8 * count || far > 0.15 * count)))
                calm = sum = count = far = 0;
        }
        worst = worstStanding = longest = sum = 0;
        count = far = 0;
        for (const double end = time + seconds; time < end && !HasFailure(); time += StepTime)
            step(time);
        ASSERT_FALSE(HasFailure());
        fmt::print("{:.0f} s: a player is seen {:.2f} from where he is, at most {:.2f}, {:.2f} when he stands, farther "
                   "than 3 for {:.1f} %; "
                   "{} others, seen in two ways for at most {:.1f} s\n",
                   seconds, sum / count, worst, worstStanding, 100.0 * far / count, met.size(), longest);
        // A player who turns right after a position report seems to go on until the next one, and is shown that far
        // behind until they stop.
        constexpr double RidersPace = 8.7, BetweenReports = 0.3, OnItsWay = 0.1, WholeUnits = 1.42;
        EXPECT_LT(sum / count, 2);
        EXPECT_LT(double(far) / count, 0.2);
        EXPECT_LE(worst, 2 * RidersPace * (BetweenReports + OnItsWay) + WholeUnits);
        EXPECT_LE(worstStanding, 1.5);
        EXPECT_LE(longest, 1);
        EXPECT_GT(met.size(), 5u);
    }

    void Compare(uint32_t vid, const View& real, const View& seen, double time, std::map<uint32_t, double>& standing)
    {
        constexpr double Moment = 1.5;
        const auto a = real.find(vid), b = seen.find(vid);
        if (a == real.end() || b == seen.end()) return; // being created anew; CompareOthers checks for how long
        if (a->second.isWalking) standing[vid] = time;
        const double apart = Apart(a->second, b->second);
        worst = std::max(worst, apart);
        sum += apart;
        ++count;
        far += apart > 3;
        if (time - standing[vid] > Moment) worstStanding = std::max(worstStanding, apart);
    }

    void CompareOthers(const View& mine, const View& theirs, double time, std::map<uint32_t, double>& strange)
    {
        constexpr float Near = 100, Apart = 3; // beyond Near, a character may be out of sight for one program
        const uint32_t own = GamePlayer::Instance().GetMainCharacterIndex(), other = Other();
        const Sighting self = mine.at(own);
        const auto isSame = [&](uint32_t vid, const Sighting& one, const View& seen) {
            const auto found = seen.find(vid);
            const bool isPlayer = vid == own || vid == other; // Compare checks their distance
            return found != seen.end() && found->second.isDead == one.isDead &&
                   (isPlayer ||
                    glm::distance(glm::vec2(found->second.x, found->second.z), glm::vec2(one.x, one.z)) < Apart);
        };
        const auto judge = [&](const View& seen, const View& others) {
            for (const auto& [vid, one] : seen)
            {
                if (glm::distance(glm::vec2(self.x, self.z), glm::vec2(one.x, one.z)) > Near)
                    strange.erase(vid);
                else if (met.insert(vid); isSame(vid, one, others))
                    strange.erase(vid);
                else
                    longest = std::max(longest, time - strange.try_emplace(vid, time).first->second);
            }
        };
        judge(mine, theirs);
        for (const auto& [vid, one] : theirs)
            if (!mine.contains(vid)) judge({{vid, one}}, mine);
    }

    DevServer::Server server{DevServer::World::Load("devserver/world.json")};
    SecondProgram second;
    std::optional<Played> self;
    int32_t startsApart = 0; // units
    double worst = 0, worstStanding = 0, longest = 0, sum = 0;
    int count = 0, far = 0;
    std::set<uint32_t> met;
};

struct TwoDuellists : TwoPlayers
{
    TwoDuellists()
    {
        server.Data.monsters.spawns.clear();
        // Two warriors with swords.
        auto& [self, other, none, no, nobody] = server.Data.FindAccount("corvane")->characters;
        other.info.Job = self.info.Job;
        other.info.Level = self.info.Level;
        other.worn = self.worn;
        startsApart = 6;
    }

    // Lets the players fight. Once they have met, reports what each program shows of its own player and of the rival.
    void Fight(double seconds, const std::function<void(const Sighting& self, const Sighting& rival)>& sees)
    {
        constexpr double ToMeet = 3;
        const uint32_t own = GamePlayer::Instance().GetMainCharacterIndex(), other = Other();
        Begin();
        for (DevServer::GameConnection* player : server.Data.players)
        {
            player->SetPoint(POINT_MAX_HP, 1'000'000);
            player->SetPoint(POINT_HP, 1'000'000);
        }
        Both(fmt::format("duel {}", own).c_str(), [&] { self->hero.Duel(other); });
        for (double time = 0; time < ToMeet + seconds && !HasFailure(); time += StepTime)
        {
            const auto [mine, theirs] = Step();
            if (time < ToMeet) continue;
            sees(mine.at(own), mine.at(other));
            sees(theirs.at(other), theirs.at(own));
        }
    }
};

struct TwoRiders : TwoDuellists
{
    TwoRiders()
    {
        constexpr uint32_t Mare = 20106;
        for (DevServer::Character& one : server.Data.FindAccount("corvane")->characters)
            one.mount = Mare;
    }
};
}

TEST_F(SecondPlayer, DISABLED_Plays)
{
    FirstProgram first;
    StartClient();
    ASSERT_NO_FATAL_FAILURE(EnterGame("newcomer", first.gamePort, first.accountPort));
    std::optional<Played> self;
    for (std::string line; first.Orders(line);)
    {
        if (line.starts_with("begin "))
            self.emplace(2, UtcTime(UtcTime::duration(std::stoll(line.substr(6)))));
        else if (line == "step")
            self->Step();
        else if (line.starts_with("duel "))
            self->hero.Duel(uint32_t(std::stoul(line.substr(5))));
        else
            Played::Wait();
        first.Answer(Written(Look()));
    }
}

TEST_F(TwoPlayers, BothPlayersSeeTheSame) { Play(20); }
TEST_F(TwoPlayers, DISABLED_BothPlayersSeeTheSameForTenMinutes) { Play(600); }

TEST_F(TwoDuellists, DuellistsStandFaceToFaceOnBothScreens)
{
    int moments = 0, near = 0, past = 0;
    Fight(10, [&](const Sighting& self, const Sighting& rival) {
        if (!self.isStriking || !rival.isStriking) return; // one player was thrown back by a hit and is coming back
        const double far = Apart(self, rival);
        ++moments;
        near += far > 0.9 && far < 2;
        past += std::max(LooksPast(self, rival), LooksPast(rival, self)) > 45;
    });
    fmt::print("{} moments: at arm's length in {}, one looks past the other in {}\n", moments, near, past);
    EXPECT_GT(near, 0.95 * moments);
    EXPECT_LT(past, 0.1 * moments);
}

TEST_F(TwoDuellists, AttackingPlayerIsSeenStandingStill)
{
    constexpr uint32_t Dog = 101;
    const uint32_t own = GamePlayer::Instance().GetMainCharacterIndex();
    const glm::vec3 here = GamePlayer::Instance().GetMainActor()->GetPixelPosition();
    DevServer::WorldEntity& dog = *server.Data.monsters.Make(
        server.Data, Dog, MapManager::Instance().LocalToGlobalPosition({here.x, here.z + 2}), 0);
    dog.health = dog.mostHealth = 1'000'000;
    dog.ai->flags = {};
    server.Data.RefreshViews();
    Begin();
    self->hero.Strike(dog.Vid());
    constexpr double Moment = 0.4;
    int moments = 0, steps = 0;
    double hasStepped = 0;
    for (double time = 0; time < 20 && !HasFailure(); time += StepTime)
    {
        const auto [mine, theirs] = Step();
        if (mine.at(own).isWalking) hasStepped = time;
        ++moments;
        steps += theirs.at(own).isWalking && time - hasStepped > Moment;
    }
    fmt::print("{} moments: seen to take a step that he doesn't take in {}\n", moments, steps);
    EXPECT_LT(steps, 0.01 * moments);
}

TEST_F(TwoRiders, RidersStopInFrontOfEachOther)
{
    int moments = 0, within = 0, past = 0;
    Fight(30, [&](const Sighting& self, const Sighting& rival) {
        if (!self.isStriking) return;
        ++moments;
        within += Apart(self, rival) < 0.9;
        past += LooksPast(self, rival) > 45;
    });
    fmt::print("{} moments: in each other in {}, one strikes past the other in {}\n", moments, within, past);
    EXPECT_GT(moments, 500);
    EXPECT_LT(within, 0.02 * moments);
    EXPECT_LT(past, 0.02 * moments);
}
