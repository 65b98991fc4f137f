#include "TwoPlayersTest.h"

using namespace GameMain;
using namespace GameMain::Testing;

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

        // If a player turns back just after a position report, the other client shows them going on until the next
        // one: both distances add up, hence 2. The player is shown that far behind until they stop.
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
            // The averages must be a little better than Compare() demands afterwards.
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
