#include "CameraWitness.h"
#include "MapTest.h"
#include "app/FollowCamera.h"
#include "assets/Template.h"
#include "drawing/Model.h"
#include "drawing/OcclusionFader.h"
#include "land/DrawnLand.h"
#include "land/LandView.h"
#include "physics/Queries.h"
#include "scenes/tests/PlayedScene.h"
#include "server/Console.h"
#include <numeric>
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

// A character that the game's camera follows.
struct Walker : MapTest
{
    explicit Walker(const std::string& map_) : MapTest(map_), map(map_)
    {
        const Ref<Object> rig = Instantiate(Assets::LoadNow<Template>("GamePlay/Camera/FollowRig.xml"));
        rig->InChildren<CameraRigZoom>()->SetCameraZoom(20); // the default
        look = rig->InChildren<FreeLook>();
        look->Follow = look->LookAt = hero;
        hero->Add<FadeGroup>();
        log.Take();
    }
    Asset<DrawnLand> Drawn() const { return Assets::LoadNow<DrawnLand>(fmt::format("{0}/{0}.land", map)); }
    void StandAt(glm::vec2 at) const { hero->SetPosition({-at.x, maps.GetHeight(-at.x, at.y), at.y}); }
    // Turns the view by half a circle, from each of four sides.
    void LookAround(glm::vec2 at, auto isHidden) const
    {
        // Turn: degrees per frame. Most: units that the camera may move besides.
        constexpr float Step = 1 / 30.0f, Turn = 5, Most = 2.2f;
        constexpr int Turns = 36, Glance = 4; // frames
        StandAt(at);
        for (const float from : {0.0f, 90.0f, 180.0f, 270.0f})
        {
            look->X.Value = from;
            Frames(60, Step);
            int hidden = 0;
            glm::vec3 before = Away();
            for (int i = 0; i < Turns; ++i)
            {
                const float turn = std::min(float(i + 1), Turn);
                look->X.Value += turn;
                Frames(1, Step);
                hidden += isHidden();
                const glm::vec3 expected = FromAngles({0, turn, 0}) * std::exchange(before, Away());
                EXPECT_LT(glm::distance(before, expected), Most)
                    << map << " " << at.x << " " << at.y << ", " << look->X.Value;
            }
            EXPECT_LE(hidden, Glance) << map << " " << at.x << " " << at.y << ", from " << from;
        }
    }
    // From the hero's chest to the camera.
    glm::vec3 Away() const { return look->Host()->Position() - hero->Position() - glm::vec3(0, look->LookHeight, 0); }

    const std::string map;
    Ref<Object> hero = Object::Create("Hero");
    Ref<FreeLook> look;
};

constexpr float OnFoot = 4.5f, Mounted = 9; // units a second

// The hero walks and rides at random and looks around.
struct CameraWalks : testing::WithParamInterface<Land>, Walker
{
    CameraWalks() : Walker(GetParam().map) {}

    glm::vec2 DensestWood() const
    {
        const Asset<DrawnLand> land = Drawn();
        const int row = land->land.PlantSquares().x, edge = Landscape::PlantMargin / Landscape::Plant::SquareSize;
        size_t most = 0, densest = 0;
        for (int y = edge + 1; y < land->land.PlantSquares().y - edge - 1; ++y)
            for (int x = edge + 1; x < row - edge - 1; ++x)
            {
                const size_t square = size_t(y * row + x);
                const size_t trees =
                    size_t(std::ranges::count_if(land->land.plants[square], [&](const Landscape::Plant& plant) {
                        return land->land.kinds[plant.kind].trunkHeight > 3;
                    }));
                if (trees > most)
                {
                    most = trees;
                    densest = square;
                }
            }
        return (glm::vec2(densest % size_t(row), densest / size_t(row)) + 0.5f) * float(Landscape::Plant::SquareSize) -
               float(Landscape::PlantMargin);
    }

    void Go(const std::string& where, glm::vec2 middle, float around, float pace, float seconds)
    {
        constexpr float Step = 1 / 30.0f;
        std::mt19937 dice(3);
        std::uniform_real_distribution<float> roll(-1, 1);
        glm::vec2 at = middle;
        while (maps.IsPhysicalCollision({-at.x, 0, at.y}))
            at += glm::vec2(roll(dice), roll(dice)) * 2.0f;
        CameraWitness witness(*look, hero);
        float turn = 0;
        for (float time = 0; time < seconds; time += Step)
        {
            turn += roll(dice) * 0.1f;
            const glm::vec2 next = at + glm::vec2(std::sin(turn), std::cos(turn)) * pace * Step;
            if (maps.IsPhysicalCollision({-next.x, 0, next.y}) || glm::distance(next, middle) > around)
                turn += 1.7f;
            else
                at = next;
            StandAt(at);
            const bool turns = std::fmod(time, 6.0f) < 1;
            look->X.Input = turns ? std::sin(time) : 0;
            look->Y.Input = turns ? roll(dice) * 0.3f : 0;
            Frames(1, Step);
            witness.Look();
        }
        witness.Judge(where);
    }
    void WalkAndRide(float seconds)
    {
        const auto& [land, name, middle, around] = GetParam();
        for (const auto& [how, pace] : {std::pair("on foot", OnFoot), {"mounted", Mounted}})
        {
            Go(fmt::format("{}, {}", name, how), middle, around, pace, seconds);
            if (std::string_view(name).starts_with("village"))
                Go(fmt::format("wood, {}", how), DensestWood(), 40, pace, seconds);
        }
    }
};

// The hero walks over each bridge and along each pier, and rides back.
struct CameraCrossings : testing::WithParamInterface<std::string>, Walker
{
    CameraCrossings() : Walker(GetParam()) {}

    void Cross(const std::vector<glm::vec3>& deck) const
    {
        constexpr float Step = 1 / 30.0f, Before = 3; // units before the start of the boards
        const glm::vec3 first = (deck[0] + deck[1]) * 0.5f,
                        last = (deck[deck.size() - 2] + deck[deck.size() - 1]) * 0.5f;
        const glm::vec2 from(-first.x, first.z), to(-last.x, last.z), ahead = glm::normalize(to - from);
        const auto isOpen = [&](float way) {
            return !maps.IsPhysicalCollision({-(from + ahead * way).x, 0, (from + ahead * way).y});
        };
        float start = glm::distance(from, to) / 2, end = start;
        while (start > -Before && isOpen(start - 0.1f))
            start -= 0.1f;
        while (end < glm::distance(from, to) + Before && isOpen(end + 0.1f))
            end += 0.1f;
        CameraWitness witness(*look, hero);
        float way = start, time = 0;
        const auto go = [&](float pace) {
            way += pace * Step;
            time += Step;
            StandAt(from + ahead * way);
            look->X.Input = std::sin(time);
            Frames(1, Step);
            witness.Look();
        };
        while (time < 1)
            go(0);
        while (way < end)
            go(OnFoot);
        while (way > start)
            go(-Mounted);
        witness.Judge(fmt::format("{}, over the boards from {:.0f} {:.0f}", map, from.x, from.y));
    }
    // Adds colliders for the drawn surfaces that carry people, so that rays on the first layer hit them.
    void StandDrawnBridges() const
    {
        const Asset<DrawnLand> land = Drawn();
        std::vector<glm::vec3> corners;
        for (const DrawnLand::Block& block : land->blocks)
            for (const DrawnLand::Block::Part& part : block.near.parts)
                for (size_t i = part.firstIndex;
                     land->pieces[part.piece].isWalkable && i < part.firstIndex + part.indexCount; ++i)
                    corners.push_back(block.near.mesh->Vertices()[block.near.mesh->Indices()[i]].position);
        std::vector<uint32_t> indices(corners.size());
        std::iota(indices.begin(), indices.end(), 0);
        Object::Create("Bridges")->Add<MeshCollider>()->SetSurface(std::make_shared<TriangleMesh>(corners, indices));
    }
    // Rides along the water beside the bridge and up to its end, while the camera is on the other side of it.
    void RideUpTo(glm::vec2 end, glm::vec2 inwards, glm::vec2 aside) const
    {
        constexpr float Step = 1 / 30.0f, Most = 0.8f; // units that the camera may move around the hero per frame
        constexpr int Glance = 1;                      // frames
        const glm::vec2 corners[] = {end + aside * 20.0f + inwards * 11.0f, end + aside * 9.0f + inwards * 6.0f,
                                     end - inwards};
        int hidden = 0;
        std::optional<glm::vec3> before;
        for (size_t i = 0; i < 2; ++i)
            for (float way = 0; way < 1; way += Mounted * Step / glm::distance(corners[i], corners[i + 1]))
            {
                const glm::vec2 at = glm::mix(corners[i], corners[i + 1], way);
                StandAt(at);
                if (maps.IsPhysicalCollision(hero->Position()))
                {
                    before.reset();
                    continue;
                }
                look->TurnTo(hero->Position() + glm::vec3(-aside.x, 0, aside.y));
                Frames(before ? 1 : 60, Step);
                const glm::vec3 away = Away();
                hidden += IsHiddenByBridge();
                EXPECT_LT(glm::distance(before.value_or(away), away), Most) << map << " " << at.x << " " << at.y;
                before = away;
            }
        EXPECT_LE(hidden, Glance) << map << ", at the end at " << end.x << " " << end.y;
    }
    void LookAroundBeside(glm::vec2 at) const // skips positions in the railing
    {
        if (maps.IsPhysicalCollision({-at.x, 0, at.y})) return;
        StandAt(at);
        const auto isStone = [&](glm::vec3 aside) {
            RayHit hit;
            return RayCast(hero->Position() + glm::vec3(0, 0.5f, 0) + aside, -aside, glm::length(aside), {1},
                           {&hit, 1}) > 0;
        };
        constexpr glm::vec3 Sides[] = {{1, 0, 0}, {-1, 0, 0}, {0, 0, 1}, {0, 0, -1}};
        if (std::ranges::none_of(Sides, isStone)) LookAround(at, [this] { return IsHiddenByBridge(); });
    }
    bool IsHiddenByBridge() const // needs StandDrawnBridges()
    {
        RayHit hit;
        return RayCast(look->Host()->Position(), -glm::normalize(Away()), glm::length(Away()), {1}, {&hit, 1}) > 0;
    }
    // Rides past an end of the bridge or onto it, with the camera in any direction.
    void RideBeside(glm::vec2 end, float step) const
    {
        constexpr float Near = 7, Around = 14, Far = 25; // units
        for (unsigned ride = 0; ride < 40; ++ride)
        {
            std::mt19937 dice(ride);
            std::uniform_real_distribution<float> roll(-1, 1);
            glm::vec2 at = end + glm::vec2(roll(dice), roll(dice)) * Around;
            const glm::vec2 ahead = glm::normalize(end + glm::vec2(roll(dice), roll(dice)) * 3.0f - at);
            look->X.Value = roll(dice) * 180;
            const auto isOpen = [&] { return !maps.IsPhysicalCollision({-at.x, 0, at.y}); };
            if (!isOpen()) continue;
            StandAt(at);
            Frames(int(2 / step), step);
            for (float way = 0; way < Far && isOpen(); way += Mounted * step, at += ahead * Mounted * step)
            {
                StandAt(at);
                Frames(1, step);
                const float away = glm::distance(look->Host()->Position(), hero->Position());
                EXPECT_GT(away, Near) << map << " " << at.x << " " << at.y << ", " << 1 / step << " pictures a second";
            }
        }
    }
};

// The hero walks straight on over hills and banks, and the player doesn't turn the camera.
struct CameraHills : testing::WithParamInterface<std::string>, Walker
{
    CameraHills() : Walker(GetParam()) {}
};

struct CameraBeforeBridges : Walker
{
    CameraBeforeBridges() : Walker("map_a1") {}
};

struct CameraBesideRidges : Walker
{
    CameraBesideRidges() : Walker("map_n_snowm_01") {}
};

// The hero stands among twelve fighters and three bosses, who all attack each other, and looks around.
struct CameraFights : PlayedScene
{
    void Fight(float seconds)
    {
        EnterWorld();
        const auto tell = [this](const std::string& command) { EXPECT_EQ(DevServer::RunCommand(server, command), ""); };
        tell("warp map_a1/field-1");
        ASSERT_TRUE(RunUntil([] { return !LocalPlayer(); }));
        ASSERT_TRUE(RunUntilPlaying());
        for (const char* command : {"point MAX_HP 900000", "point HP 900000", "crowd 12", "spawn 602 3"})
            tell(command);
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

TEST_P(CameraWalks, CameraKeepsHeroInSight) { WalkAndRide(5); }
TEST_P(CameraWalks, DISABLED_CameraKeepsHeroInSightForMinutes) { WalkAndRide(150); }
INSTANTIATE_TEST_SUITE_P(On, CameraWalks,
                         testing::Values(Land{"map_a1", "village_a", {470, 532}, 45},
                                         Land{"map_b1", "village_b", {420, 532}, 45},
                                         Land{"map_c1", "village_c", {510, 528}, 45},
                                         Land{"map_a1", "keep", {400, 345}, 45},
                                         Land{"map_deviltower1", "tower", {175, 650}, 60}),
                         [](const auto& land) { return std::string(land.param.name); });

TEST_P(CameraCrossings, CameraShowsGroundBelowHero)
{
    const Asset<DrawnLand> land = Drawn();
    ASSERT_FALSE(land->land.decks.empty());
    for (const std::vector<glm::vec3>& deck : land->land.decks)
        Cross(deck);
}
TEST_P(CameraCrossings, CameraKeepsDistanceFromRiderBesideBridge)
{
    for (const Ref<LandView>& view : Scene::FindAll<LandView>())
        view->SetEnabled(false);
    const Asset<DrawnLand> land = Drawn();
    for (const std::vector<glm::vec3>& deck : land->land.decks)
        for (const glm::vec3 end : {deck.front(), deck.back()})
            for (const float step : {1 / 6.0f, 1 / 30.0f})
                RideBeside({-end.x, end.z}, step);
}
TEST_P(CameraCrossings, BridgeNeverHidesRiderBesideIt)
{
    for (const Ref<LandView>& view : Scene::FindAll<LandView>())
        view->SetEnabled(false);
    StandDrawnBridges();
    const Asset<DrawnLand> land = Drawn();
    for (const std::vector<glm::vec3>& deck : land->land.decks)
    {
        const glm::vec3 first = (deck[0] + deck[1]) * 0.5f,
                        last = (deck[deck.size() - 2] + deck[deck.size() - 1]) * 0.5f;
        const glm::vec2 from(-first.x, first.z), to(-last.x, last.z), ahead = glm::normalize(to - from),
                                                                      aside(ahead.y, -ahead.x);
        for (const glm::vec2 side : {aside, -aside})
        {
            RideUpTo(from, ahead, side);
            RideUpTo(to, -ahead, side);
        }
    }
}
TEST_P(CameraCrossings, CameraTurnsSmoothlyBesideBridge)
{
    for (const Ref<LandView>& view : Scene::FindAll<LandView>())
        view->SetEnabled(false);
    StandDrawnBridges();
    constexpr int Around = 12, Step = 4; // units
    const Asset<DrawnLand> land = Drawn();
    for (const std::vector<glm::vec3>& deck : land->land.decks)
        for (const glm::vec3 end : {deck.front(), deck.back()})
            for (int x = -Around; x <= Around; x += Step)
                for (int y = -Around; y <= Around; y += Step)
                    LookAroundBeside({-end.x + float(x), end.z + float(y)});
}
INSTANTIATE_TEST_SUITE_P(On, CameraCrossings, testing::Values("map_a1", "map_b1", "map_c1", "map_trent"),
                         [](const auto& map) { return map.param.substr(4); });

TEST_F(CameraBeforeBridges, HeroBehindBridgeIsVisible)
{
    StandAt({651, 494});
    CameraWitness witness(*look, hero);
    for (int i = 0; i < 60; ++i)
    {
        Frames(1, 1 / 30.0);
        witness.Look();
    }
    witness.Judge("behind a bridge");
}

TEST_F(CameraBeforeBridges, CameraPassesBridgeSmoothly)
{
    constexpr float Step = 1 / 30.0f;
    // Through the water, and around the end of the bridge onto it.
    const glm::vec2 way[] = {{655, 525}, {645, 511}, {649, 498.5f}, {658, 487.5f}, {644, 485}};
    StandAt(way[0]);
    CameraWitness witness(*look, hero);
    Frames(30, Step);
    for (size_t i = 0; i + 1 < std::size(way); ++i)
        for (float part = 0; part < 1; part += Mounted * Step / glm::distance(way[i], way[i + 1]))
        {
            StandAt(glm::mix(way[i], way[i + 1], part));
            Frames(1, Step);
            witness.Look();
        }
    witness.Judge("past a bridge");
}

TEST_F(CameraFights, CameraKeepsHeroInSight) { Fight(8); }
TEST_F(CameraFights, DISABLED_CameraKeepsHeroInSightForMinutes) { Fight(300); }

TEST_F(CameraBesideRidges, CameraPassesRidgesSmoothly)
{
    constexpr float Step = 1 / 30.0f, Most = 0.5f; // units per frame; it used to be 0.9
    const glm::vec2 from(196, 66), to(150, 110);
    for (int view = -180; view < 180; view += 15)
    {
        StandAt(from);
        look->X.Value = float(view);
        Frames(90, Step);
        glm::vec3 before = look->Host()->Position() - hero->Position();
        for (float way = 0; way < 1; way += OnFoot * Step / glm::distance(from, to))
        {
            StandAt(glm::mix(from, to, way));
            Frames(1, Step);
            const glm::vec3 away = look->Host()->Position() - hero->Position();
            EXPECT_LT(glm::distance(std::exchange(before, away), away), Most) << view << ", " << way;
        }
    }
}

TEST_P(CameraHills, CameraTiltsGently)
{
    constexpr float Step = 1 / 30.0f, Far = 60, Most = 9; // Most: degrees within ten frames; it used to be 22
    std::mt19937 dice(5);
    std::uniform_real_distribution<float> roll(0, 1);
    for (int walk = 0; walk < 100; ++walk)
    {
        glm::vec2 at = glm::vec2(Drawn()->land.size) * glm::vec2(roll(dice), roll(dice));
        const float turn = roll(dice) * 6.28f, pace = walk % 2 ? Mounted : OnFoot;
        const glm::vec2 ahead(std::sin(turn), std::cos(turn));
        const auto isOpen = [&] { return !maps.IsPhysicalCollision({-at.x, 0, at.y}); };
        if (!isOpen()) continue;
        StandAt(at);
        look->X.Value = std::remainder(glm::degrees(std::atan2(-ahead.x, ahead.y)), 360.0f);
        Frames(90, Step);
        std::deque<float> tilts;
        for (float way = 0; way < Far && isOpen(); way += pace * Step, at += ahead * pace * Step)
        {
            StandAt(at);
            Frames(1, Step);
            tilts.push_back(std::remainder(look->Host()->Angles().x, 360.0f));
            if (tilts.size() > 10) tilts.pop_front();
            EXPECT_LT(std::abs(tilts.back() - tilts.front()), Most) << at.x << " " << at.y << ", " << pace;
        }
    }
}

TEST_P(CameraHills, CameraTurnsSmoothly)
{
    std::mt19937 dice(5);
    std::uniform_real_distribution<float> roll(0, 1);
    for (int i = 0; i < 60; ++i)
        if (const glm::vec2 at = glm::vec2(Drawn()->land.size) * glm::vec2(roll(dice), roll(dice));
            !maps.IsPhysicalCollision({-at.x, 0, at.y}))
            LookAround(at, [] { return false; });
}
INSTANTIATE_TEST_SUITE_P(On, CameraHills,
                         testing::Values("map_a1", "map_b1", "map_c1", "map_n_snowm_01", "map_n_desert_01"));
