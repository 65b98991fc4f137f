#include "MapTest.h"
#include "app/FollowCamera.h"
#include "assets/Template.h"
#include "drawing/InSight.h"
#include "drawing/LowPoly.h"
#include "drawing/MeshView.h"
#include "drawing/Surface.h"
#include "land/DrawnLand.h"
#include <random>

using namespace GameMain;
using namespace GameMain::Testing;
using namespace Platform::Testing;

namespace
{
struct Land
{
    const char* map;
    glm::vec2 square; // of its village
};

// Somebody walks about at random and looks around, as the playing camera sees him.
struct CameraWalks : MapTest, testing::WithParamInterface<Land>
{
    static constexpr float Pace = 4.5f, Step = 0.02f, Look = 0.1f; // units a second; seconds of a frame, and between two pictures
    struct Seen
    {
        int frames = 0, near = 0, nearAndWhole = 0; // near: the eye is nearer than 1.2
        float nearest = 1e9f, hidden = 0, longest = 0, hiddenInAll = 0;
    };

    CameraWalks() : MapTest(GetParam().map)
    {
        EXPECT_TRUE(Surface::Open({.width = 320, .height = 180}));
        const auto marked = std::make_shared<Material>(Material{.name = "Marked", .colour = {255, 0, 255}, .glows = true});
        const Ref<MeshView> body = Object::Create("Body", hero)->Add<MeshView>();
        body->Host()->SetPosition({0, 0.9f, 0});
        LowPoly shape;
        shape.Box({0, 0, 0}, {0.6f, 1.8f, 0.6f}, Colour());
        body->Mesh = Asset(shape.Take("Body")), body->Material = Asset(marked);
        look = Instantiate(Assets::LoadNow<Template>("GamePlay/Camera/FollowRig.xml"))->InChildren<FreeLook>();
        look->Follow = look->LookAt = hero;
        log.Take();
    }
    ~CameraWalks() override { Surface::Close(); }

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

    // Of the hero's body as large as the picture shows it, how much isn't covered.
    float ShareSeen() const
    {
        const Ref<Camera> camera = Camera::Main();
        const glm::vec2 feet(camera->ToSurface(hero->Position())), head(camera->ToSurface(hero->Position() + glm::vec3(0, 1.8f, 0)));
        const float high = std::max(glm::distance(feet, head), 4.0f);
        const auto pixels = Surface::Pixels();
        const auto marked = std::ranges::count_if(pixels, [](Colour pixel) { return pixel.r > 150 && pixel.b > 150 && pixel.g < 110; });
        return float(marked) / (high * high / 3);
    }

    Seen Go(glm::vec2 middle, float seconds)
    {
        std::mt19937 dice(3);
        std::uniform_real_distribution<float> roll(-1, 1);
        Seen seen;
        glm::vec2 at = middle;
        while (maps.IsPhysicalCollision({-at.x, 0, at.y})) at += glm::vec2(roll(dice), roll(dice)) * 2.0f;
        float turn = 0, pictureIn = 0;
        for (float time = 0; time < seconds; time += Step)
        {
            turn += roll(dice) * 0.1f;
            const glm::vec2 next = at + glm::vec2(std::sin(turn), std::cos(turn)) * Pace * Step;
            if (maps.IsPhysicalCollision({-next.x, 0, next.y}) || glm::distance(next, middle) > 40) turn += 1.7f;
            else at = next;
            hero->SetPosition({-at.x, maps.GetHeight(-at.x, at.y), at.y});
            const bool turns = std::fmod(time, 6.0f) < 1;
            look->X.Input = turns ? std::sin(time) : 0, look->Y.Input = turns ? roll(dice) * 0.3f : 0;
            Frames(1, Step);
            Note(seen, at);
            if ((pictureIn -= Step) <= 0) pictureIn = Look, NoteSight(seen, at);
        }
        return seen;
    }
    void Note(Seen& seen, glm::vec2 at) const
    {
        const glm::vec3 eye = look->Host()->Position(), middle = hero->Position() + glm::vec3(0, look->LookHeight, 0);
        const float away = glm::distance(eye, middle);
        ++seen.frames;
        seen.nearest = std::min(seen.nearest, away);
        if (away >= 1.2f) return;
        ++seen.near;
        if (!InSight::Beam(eye).MeetsBody(hero->Position() + glm::vec3(0, 0.9f, 0), 1, hero->Position()))
            ++seen.nearAndWhole, std::printf("  whole at %.1f %.1f\n", at.x, at.y);
    }
    void NoteSight(Seen& seen, glm::vec2 at) const
    {
        constexpr float Hidden = 0.15f;
        seen.hidden = ShareSeen() < Hidden && look->Host() ? seen.hidden + Look : 0;
        if (seen.hidden > 0) seen.hiddenInAll += Look;
        if (seen.hidden > seen.longest && (seen.longest = seen.hidden) > 1) std::printf("  hidden for %.1f s at %.1f %.1f\n", seen.hidden, at.x, at.y);
    }
    void Walk(float seconds)
    {
        for (const auto& [name, middle] : {std::pair("wood", DensestWood()), {"village", GetParam().square}})
        {
            const Seen seen = Go(middle, seconds);
            std::printf("  %s, %s at %.0f %.0f: nearest %.2f, nearer than 1.2 in %.2f %% of %d frames; hidden for %.1f s in all, %.1f at once\n",
                        GetParam().map, name, middle.x, middle.y, seen.nearest, 100.0f * float(seen.near) / float(seen.frames), seen.frames, seen.hiddenInAll,
                        seen.longest);
            EXPECT_EQ(seen.nearAndWhole, 0) << name;
            EXPECT_LE(seen.longest, 1) << name;
            EXPECT_LE(seen.hiddenInAll, 0.05f * seconds) << name;
        }
    }

    Ref<Object> hero = Object::Create("Hero");
    Ref<FreeLook> look;
};
}

TEST_P(CameraWalks, KeepTheHeroInSight) { Walk(10); }
TEST_P(CameraWalks, DISABLED_KeepTheHeroInSightForFiveMinutes) { Walk(300); }
INSTANTIATE_TEST_SUITE_P(On, CameraWalks, testing::Values(Land{"map_a1", {470, 532}}, Land{"map_b1", {420, 532}}, Land{"map_c1", {510, 528}}),
                         [](const auto& land) { return std::string(land.param.map); });
