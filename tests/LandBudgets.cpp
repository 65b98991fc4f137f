#include "assets/Assets.h"
#include "drawing/Camera.h"
#include "drawing/ShaderValues.h"
#include "drawing/Surface.h"
#include "land/LandView.h"
#include "machine/Files.h"
#include "physics/Queries.h"
#include "testing/Testing.h"
#include "world/MapConfig.h"
#include <random>
#include <sstream>

using namespace Platform;
using namespace Platform::Testing;

namespace
{
// Returns positions on all roads in a map's source, `apart` units from each other.
std::vector<glm::vec2> PlacesOnRoads(const std::string& map, float apart)
{
    std::vector<glm::vec2> places;
    std::istringstream lines(Files::Read("assets/maps/" + map + ".txt").value_or(""));
    for (std::string line; std::getline(lines, line);)
    {
        if (!line.starts_with("road ")) continue;
        std::istringstream words(line.substr(5));
        glm::vec2 from, to;
        for (words >> from.x >> from.y; words >> to.x >> to.y; from = to)
            for (float way = 0; way < glm::distance(from, to); way += apart)
                places.push_back(glm::mix(from, to, way / glm::distance(from, to)));
    }
    return places;
}

struct Work
{
    size_t triangles = 0, draws = 0;
    glm::vec3 triangleView{0}, drawView{0}; // the most expensive ones: x, y and direction
    void Add(const RenderQueue& queue, glm::vec3 view)
    {
        size_t sum = 0;
        for (const RenderQueue::Batch& batch : queue.Batches())
            sum += (batch.indexCount ? batch.indexCount : batch.mesh->Indices().size()) / 3 * batch.instanceCount;
        if (sum > triangles)
        {
            triangles = sum;
            triangleView = view;
        }
        if (queue.Batches().size() > draws)
        {
            draws = queue.Batches().size();
            drawView = view;
        }
    }
    std::string Told() const
    {
        return fmt::format("{} triangles at {} {} {}, {} draws at {} {} {}", triangles, triangleView.x, triangleView.y,
                           triangleView.z, draws, drawView.x, drawView.y, drawView.z);
    }
};

// A land, with a camera that looks at positions on it as if it followed a player.
struct SeenLand
{
    explicit SeenLand(const std::string& map)
        : land(Assets::Init() ? Assets::LoadNow<DrawnLand>(fmt::format("{0}/{0}.land", map)) : nullptr)
    {
        camera->Near = 0.4f;
        camera->Far = 3000;
        // Earlier tests may have changed both.
        ShaderValues::Set("_Snow", 0.0f);
        World::HasFinalPass = false;
        if (land) view->Show(land);
    }
    ~SeenLand()
    {
        DestroyNow(host);
        DestroyNow(eye);
    }
    SeenLand(const SeenLand&) = delete;

    bool IsOpen(glm::vec2 at) const // players can't walk at the rim
    {
        return at.x > 16 && at.y > 16 && at.x < float(land->land.size.x) - 16 && at.y < float(land->land.size.y) - 16;
    }
    void Look(glm::vec2 at, glm::vec2 ahead) const
    {
        const glm::vec2 back = at - ahead * 12.0f;
        eye->SetPosition(ToScene(back, std::max(land->land.Height(back) + 1, land->land.Height(at) + 3.75f)));
        eye->LookAt(ToScene(at, land->land.Height(at) + 1.3f));
    }
    void Add(Work& work, bool ofShadows, glm::vec3 from)
    {
        queue.Collect(*camera, camera->ToClip(camera->Size()), ofShadows);
        work.Add(queue, from);
    }

    Asset<DrawnLand> land;
    Ref<Object> host = Object::Create("Land"), eye = Object::Create("Eye");
    Ref<Camera> camera = eye->Add<Camera>();
    Ref<LandView> view = host->Add<LandView>();
    RenderQueue queue;
};

struct Lands : testing::TestWithParam<const char*>
{
    std::string map = GetParam();
    SeenLand seen{map};
    Asset<DrawnLand> land = seen.land;
};
}

// With these budgets, a phone can still show sixty characters.
TEST_P(Lands, ViewsFromRoadsStayWithinBudget)
{
    ASSERT_TRUE(land);
    Work picture, shadows;
    for (const glm::vec2 at : PlacesOnRoads(map, 12))
        for (float turn = 0; turn < 360 && seen.IsOpen(at); turn += 45)
        {
            seen.Look(at, {std::sin(glm::radians(turn)), -std::cos(glm::radians(turn))});
            seen.view->LateUpdate(0);
            seen.Add(picture, false, {at, turn});
            seen.Add(shadows, true, {at, turn});
        }
    EXPECT_LE(picture.triangles, 45'000u) << picture.Told();
    EXPECT_LE(picture.draws, 60u) << picture.Told();
    EXPECT_LE(shadows.triangles, 15'000u) << shadows.Told();
    EXPECT_LE(shadows.draws, 25u) << shadows.Told();
    std::printf("  the dearest views: %s; shadows: %s\n", picture.Told().c_str(), shadows.Told().c_str());
}

// For a rider, objects that come nearer are drawn in two levels of detail for a moment.
TEST_P(Lands, RidingCostsLittleMore)
{
    constexpr float Step = 0.3f;
    Work picture;
    glm::vec2 before(0);
    for (const glm::vec2 at : PlacesOnRoads(map, Step))
    {
        const glm::vec2 way = at - std::exchange(before, at);
        if (!seen.IsOpen(at) || way == glm::vec2(0) || glm::length(way) > 2 * Step) continue;
        seen.Look(at, glm::normalize(way));
        Frames(1, 1 / 30.0);
        seen.Add(picture, false, {at, 0});
    }
    EXPECT_LE(picture.triangles, 45'000u) << picture.Told();
    EXPECT_LE(picture.draws, 65u) << picture.Told();
}

// Trees, houses and shrines appear and get their details gradually: no larger part of a picture changes with a single
// step of the camera.
TEST(LandRides, NothingAppearsSuddenly)
{
    constexpr int Wide = 640, High = 360, Side = 10, Most = 10; // squares of a picture that may change as a whole
    struct Ride
    {
        const char* map;
        glm::vec2 from, to;
    };
    for (const auto& [map, from, to] : {Ride{"map_trent", {128, 30}, {128, 18}}, {"map_a1", {586, 495}, {560, 501}}})
    {
        SeenLand seen(map);
        ASSERT_TRUE(seen.land && Surface::Open({.width = Wide, .height = High}));
        const glm::vec2 ahead = glm::normalize(to - from), step = ahead * 0.3f;
        int most = 0;
        const auto picture = [&](glm::vec2 at) {
            seen.Look(at, ahead);
            Surface::DrawFrame();
            return Surface::Pixels();
        };
        seen.Look(from, ahead);
        Frames(2, 1 / 30.0);
        for (glm::vec2 at = from; glm::dot(to - at, ahead) > 0; at += step)
        {
            const std::vector<Colour> before = picture(at);
            seen.Look(at + step, ahead);
            Frames(1, 1 / 30.0);
            const std::vector<Colour> now = picture(at); // from the same place
            std::vector<int> changes(size_t(Wide / Side * High / Side));
            for (size_t i = 0; i < now.size(); ++i)
                changes[i / Wide / Side * (Wide / Side) + i % Wide / Side] += std::abs(now[i].r - before[i].r) +
                                                                              std::abs(now[i].g - before[i].g) +
                                                                              std::abs(now[i].b - before[i].b);
            const int changed =
                int(std::ranges::count_if(changes, [](int change) { return change > 45 * Side * Side; }));
            most = std::max(most, changed);
        }
        std::printf("  %s, from %.0f %.0f: %d squares change at once at most\n", map, from.x, from.y, most);
        EXPECT_LE(most, Most) << map << " from " << from.x << " " << from.y;
        Surface::Close();
    }
}

// Feet neither sink nor float, and rays hit the ground below them.
TEST_P(Lands, DrawnGroundMatchesGameHeights)
{
    ASSERT_TRUE(land);
    const Ref<Object> host = Object::Create("Map");
    const Ref<GameMain::MapConfig> config = host->Add<GameMain::MapConfig>();
    config->Size = land->land.size / GameMain::SectorGrids::Side;
    for (int x = 0; x < int(config->Size.x); ++x)
        for (int y = 0; y < int(config->Size.y); ++y)
            Object::Create(fmt::format("{:03}{:03}", x, y), host)->Add<GameMain::MapHeight>()->Sector =
                Assets::LoadNow<GameMain::SectorGrids>(fmt::format("{}/{:03}{:03}.sector", map, x, y));
    Frames(1); // starts the map
    const GameMain::MapGrids& grids = *config->Grids();
    const LayerMask ground{1u << *Layers::Find("Object_HeightMap")};
    std::mt19937 dice(7);
    std::uniform_real_distribution<float> roll(16, float(land->land.size.x) - 16);
    for (int compared = 0; compared < 10'000;)
    {
        // Heights are read in steps of this size.
        const glm::vec2 at = glm::floor(glm::vec2(roll(dice), roll(dice)) * 100.0f) / 100.0f;
        if (grids.IsAttrOn(at.x, at.y, GameMain::AttrFlags::Block)) continue;
        ++compared;
        const float height = grids.HeightAt(at.x, at.y);
        ASSERT_NEAR(land->land.Height(at), height, 0.02f) << at.x << " " << at.y;
        RayHit hit;
        ASSERT_TRUE(RayCast(ToScene(at, height + 10), {0, -1, 0}, 20, ground, {&hit, 1})) << at.x << " " << at.y;
        ASSERT_NEAR(hit.point.y, height, 0.02f) << at.x << " " << at.y;
    }
    DestroyNow(host);
}

INSTANTIATE_TEST_SUITE_P(Countries, Lands,
                         testing::Values("map_a1", "map_b1", "map_c1", "map_trent", "map_privateshop", "map_n_snowm_01",
                                         "map_n_desert_01", "map_deviltower1", "map_devilscatacomb", "map_battlefield"),
                         [](const auto& info) { return std::string(info.param).substr(4); });
