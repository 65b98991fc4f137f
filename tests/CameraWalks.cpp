#include "CameraWitness.h"
#include "MapTest.h"
#include "app/FollowCamera.h"
#include "assets/Template.h"
#include "drawing/InSight.h"
#include "land/DrawnLand.h"
#include "scenes/tests/PlayedScene.h"
#include "server/Console.h"
#include <random>

using namespace GameMain;
using namespace GameMain::Testing;
using namespace Platform::Testing;

namespace
{
struct Land
{
    const char *map, *name;
    glm::vec2 middle; // of the village, keep or floor
    float around;
};

// Somebody walks and rides about at random and looks around, as the playing camera sees him.
struct CameraWalks : MapTest, testing::WithParamInterface<Land>
{
    CameraWalks() : MapTest(GetParam().map)
    {
        const Ref<Object> rig = Instantiate(Assets::LoadNow<Template>("GamePlay/Camera/FollowRig.xml"));
        rig->InChildren<CameraRigZoom>()->SetCameraZoom(20); // as players have it who never change it
        look = rig->InChildren<FreeLook>();
        look->Follow = look->LookAt = hero;
        hero->Add<OneBody>();
        log.Take();
    }

    glm::vec2 DensestWood() const
    {
        const Asset<DrawnLand> land = Assets::LoadNow<DrawnLand>(fmt::format("{0}/{0}.land", GetParam().map));
        const int row = land->land.Squares().x, edge = Landscape::Outside / Landscape::Plant::Square;
        size_t most = 0, densest = 0;
        for (int y = edge + 1; y < land->land.Squares().y - edge - 1; ++y)
            for (int x = edge + 1; x < row - edge - 1; ++x)
            {
                const size_t square = size_t(y * row + x);
                const size_t trees = size_t(
                    std::ranges::count_if(land->land.plants[square], [&](const Landscape::Plant& plant) { return land->land.kinds[plant.kind].high > 3; }));
                if (trees > most) most = trees, densest = square;
            }
        return (glm::vec2(densest % size_t(row), densest / size_t(row)) + 0.5f) * float(Landscape::Plant::Square) - float(Landscape::Outside);
    }

    void Go(const std::string& where, glm::vec2 middle, float around, float pace, float seconds)
    {
        constexpr float Step = 1 / 30.0f;
        std::mt19937 dice(3);
        std::uniform_real_distribution<float> roll(-1, 1);
        glm::vec2 at = middle;
        while (maps.IsPhysicalCollision({-at.x, 0, at.y})) at += glm::vec2(roll(dice), roll(dice)) * 2.0f;
        CameraWitness witness(*look, hero);
        float turn = 0;
        for (float time = 0; time < seconds; time += Step)
        {
            turn += roll(dice) * 0.1f;
            const glm::vec2 next = at + glm::vec2(std::sin(turn), std::cos(turn)) * pace * Step;
            if (maps.IsPhysicalCollision({-next.x, 0, next.y}) || glm::distance(next, middle) > around) turn += 1.7f;
            else at = next;
            hero->SetPosition({-at.x, maps.GetHeight(-at.x, at.y), at.y});
            const bool turns = std::fmod(time, 6.0f) < 1;
            look->X.Input = turns ? std::sin(time) : 0, look->Y.Input = turns ? roll(dice) * 0.3f : 0;
            Frames(1, Step);
            witness.Look();
        }
        witness.Judge(where);
    }
    void WalkAndRide(float seconds)
    {
        const auto& [map, name, middle, around] = GetParam();
        for (const auto& [how, pace] : {std::pair("on foot", 4.5f), {"mounted", 9.0f}})
        {
            Go(fmt::format("{}, {}", name, how), middle, around, pace, seconds);
            if (std::string_view(name).starts_with("village")) Go(fmt::format("wood, {}", how), DensestWood(), 40, pace, seconds);
        }
    }

    Ref<Object> hero = Object::Create("Hero");
    Ref<FreeLook> look;
};

// He stands among twelve who fight each other and three kings who fight all, and looks around.
struct CameraFights : PlayedScene
{
    void Fight(float seconds)
    {
        Enter();
        const auto tell = [this](const std::string& command) { EXPECT_EQ(DevServer::RunCommand(server, command), ""); };
        tell("warp map_a1/field-1");
        ASSERT_TRUE(Reach([] { return !Hero(); }));
        ASSERT_TRUE(Plays());
        for (const char* command : {"point MAX_HP 900000", "point HP 900000", "crowd 12", "spawn 602 3"}) tell(command);
        const Ref<FreeLook> look = Scene::Find("FollowRig")->InChildren<FreeLook>();
        ASSERT_TRUE(look && look->Follow);
        Frames(30, 0.03);
        CameraWitness witness(*look, look->Follow);
        for (float time = 0; time < seconds; time += 0.03f)
        {
            look->X.Input = std::sin(time / 2);
            Frames(1, 0.03);
            witness.Look();
        }
        witness.Judge("fight");
    }
};
}

TEST_P(CameraWalks, KeepTheHeroInSight) { WalkAndRide(5); }
TEST_P(CameraWalks, DISABLED_KeepTheHeroInSightForMinutes) { WalkAndRide(150); }
INSTANTIATE_TEST_SUITE_P(On, CameraWalks,
                         testing::Values(Land{"map_a1", "village_a", {470, 532}, 45}, Land{"map_b1", "village_b", {420, 532}, 45},
                                         Land{"map_c1", "village_c", {510, 528}, 45}, Land{"map_a1", "keep", {400, 345}, 45},
                                         Land{"map_deviltower1", "tower", {175, 650}, 60}),
                         [](const auto& land) { return std::string(land.param.name); });

TEST_F(CameraFights, KeepTheHeroInSight) { Fight(8); }
TEST_F(CameraFights, DISABLED_KeepTheHeroInSightForMinutes) { Fight(300); }
