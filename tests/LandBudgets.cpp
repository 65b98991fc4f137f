#include "assets/Assets.h"
#include "drawing/Camera.h"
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
// The places of all roads of a map, some units apart, as its source has them.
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
            for (float way = 0; way < glm::distance(from, to); way += apart) places.push_back(glm::mix(from, to, way / glm::distance(from, to)));
    }
    return places;
}

struct Work
{
    size_t triangles = 0, draws = 0;
    glm::vec3 triangleView{0}, drawView{0}; // of the dearest: x, y and where one looks
    void Add(const WorldList& list, glm::vec3 view)
    {
        size_t sum = 0;
        for (const WorldList::Batch& batch : list.Batches()) sum += (batch.indices ? batch.indices : batch.mesh->Indices().size()) / 3 * batch.count;
        if (sum > triangles) triangles = sum, triangleView = view;
        if (list.Batches().size() > draws) draws = list.Batches().size(), drawView = view;
    }
    std::string Told() const
    {
        return fmt::format("{} triangles at {} {} {}, {} draws at {} {} {}", triangles, triangleView.x, triangleView.y, triangleView.z, draws, drawView.x,
                           drawView.y, drawView.z);
    }
};

struct Lands : testing::TestWithParam<const char*>
{
    std::string map = GetParam();
    Asset<DrawnLand> land = Assets::Init() ? Assets::LoadNow<DrawnLand>(fmt::format("{0}/{0}.land", map)) : nullptr;
};
}

// So that a phone still has room for sixty characters.
TEST_P(Lands, StayWithinTheirBudgetFromEveryRoad)
{
    ASSERT_TRUE(land);
    const Ref<Object> host = Object::Create("Land"), eye = Object::Create("Eye");
    const Ref<Camera> camera = eye->Add<Camera>();
    camera->Near = 0.4f, camera->Far = 3000;
    const Ref<LandView> view = host->Add<LandView>();
    view->Show(land);
    Work picture, shadows;
    WorldList list;
    for (const glm::vec2 at : PlacesOnRoads(map, 12))
    {
        if (at.x < 16 || at.y < 16 || at.x > float(land->land.size.x) - 16 || at.y > float(land->land.size.y) - 16) continue; // nobody walks there
        for (float turn = 0; turn < 360; turn += 45)
        {
            const glm::vec2 ahead(std::sin(glm::radians(turn)), -std::cos(glm::radians(turn))), back = at - ahead * 12.0f;
            eye->SetPosition(ToScene(back, std::max(land->land.Height(back) + 1, land->land.Height(at) + 3.75f)));
            eye->LookAt(ToScene(at, land->land.Height(at) + 1.3f));
            view->LateUpdate(0);
            list.Collect(*camera, camera->ToClip(camera->Size()), false);
            picture.Add(list, {at, turn});
            list.Collect(*camera, camera->ToClip(camera->Size()), true);
            shadows.Add(list, {at, turn});
        }
    }
    EXPECT_LE(picture.triangles, 45'000u) << picture.Told();
    EXPECT_LE(picture.draws, 60u) << picture.Told();
    EXPECT_LE(shadows.triangles, 15'000u) << shadows.Told();
    EXPECT_LE(shadows.draws, 25u) << shadows.Told();
    std::printf("  the dearest views: %s; shadows: %s\n", picture.Told().c_str(), shadows.Told().c_str());
    DestroyNow(host), DestroyNow(eye);
}

// Feet neither sink nor float, and rays hit where they stand.
TEST_P(Lands, AreDrawnWhereTheGameStands)
{
    ASSERT_TRUE(land);
    const Ref<Object> host = Object::Create("Map");
    const Ref<GameMain::MapConfig> config = host->Add<GameMain::MapConfig>();
    config->Size = land->land.size / GameMain::SectorGrids::Side;
    for (int x = 0; x < int(config->Size.x); ++x)
        for (int y = 0; y < int(config->Size.y); ++y)
            Object::Create(fmt::format("{:03}{:03}", x, y), host)->Add<GameMain::MapHeight>()->Sector =
                Assets::LoadNow<GameMain::SectorGrids>(fmt::format("{}/{:03}{:03}.sector", map, x, y));
    Frames(1); // it starts
    const GameMain::MapGrids& grids = *config->Grids();
    const LayerMask ground{1u << *Layers::Find("Object_HeightMap")};
    std::mt19937 dice(7);
    std::uniform_real_distribution<float> roll(16, float(land->land.size.x) - 16);
    for (int compared = 0; compared < 10'000;)
    {
        const glm::vec2 at = glm::floor(glm::vec2(roll(dice), roll(dice)) * 100.0f) / 100.0f; // heights are read in such steps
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
                         testing::Values("map_a1", "map_b1", "map_c1", "map_trent", "map_privateshop", "map_n_snowm_01", "map_n_desert_01", "map_deviltower1",
                                         "map_devilscatacomb", "map_battlefield"),
                         [](const auto& info) { return std::string(info.param).substr(4); });
