#include "TwoPlayersTest.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
struct TwoDuellists : TwoPlayersTest
{
    TwoDuellists()
    {
        server.GameWorld.monsters.spawns.clear();
        // Two warriors with swords. SetUp() gives the second one to the other player.
        auto& characters = server.GameWorld.FindAccount("corvane")->characters;
        characters[1].info.Job = characters[0].info.Job;
        characters[1].info.Level = characters[0].info.Level;
        characters[1].startEquipment = characters[0].startEquipment;
        startDistance = 6;
    }

    // Lets the players fight. Once they have met, calls `check` in each frame for both clients, with the client's own
    // player and the rival.
    void Fight(double seconds,
               const std::function<void(const CharacterState& player, const CharacterState& rival)>& check)
    {
        constexpr double ApproachTime = 3;
        StartClocks();
        for (DevServer::GameConnection* player : server.GameWorld.players)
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
        for (DevServer::Character& character : server.GameWorld.FindAccount("corvane")->characters)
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
    DevServer::WorldEntity& dog = *server.GameWorld.monsters.SpawnMonster(
        server.GameWorld, Dog, MapManager::Instance().LocalToGlobalPosition({position.x, position.z + 2}), 0);
    dog.health = dog.maxHealth = 1'000'000;
    dog.ai->flags = {};
    server.GameWorld.RefreshViews();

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
    // Now and then, the dog steps away and the player follows. The other client may show that a moment later.
    EXPECT_LT(wrongSteps, 0.02 * frames);
}

TEST_F(TwoDuellists, SwingingPlayerIsSeenAdvancingWithoutStepsBack)
{
    constexpr double MaxStepBack = 0.2; // units; positions are sent in whole ones
    StartClocks();
    game->player.Rest();
    const CharacterState start = Step().second.at(ownVid);
    GamePlayer::Instance().SetAttackKeyState(true);
    double advance = 0;
    for (double time = 0; time < 7; time += FrameTime)
    {
        const double lastAdvance = std::exchange(advance, Distance(Step().second.at(ownVid), start));
        ASSERT_GT(advance, lastAdvance - MaxStepBack) << time;
    }
    EXPECT_GT(advance, 2);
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
