#include "MapTest.h"
#include "land/DrawnLand.h"
#include "machine/Files.h"
#include "physics/Queries.h"
#include "world/DistanceField.h"
#include "world/GameMap.h"
#include <filesystem>
#include <glm/geometric.hpp>
#include <random>

using namespace GameMain;
using namespace GameMain::Testing;
using namespace Platform::Testing;

namespace
{
std::vector<std::string> AllMaps()
{
    std::vector<std::string> names;
    for (const auto& file : std::filesystem::directory_iterator("assets/maps"))
        if (file.path().extension() == ".txt") names.push_back(file.path().stem());
    std::ranges::sort(names);
    return names;
}

// A map as in the client, to walk on. Positions are x, y in units from its corner.
struct LandWays : MapTest, testing::WithParamInterface<std::string>
{
    LandWays() : MapTest(GetParam())
    {
        land = Assets::LoadNow<DrawnLand>(fmt::format("{0}/{0}.land", GetParam()));
        grids = maps.GetMap()->Grids();
        log.Take();
    }
    bool IsFree(glm::vec2 at) const { return !maps.IsAttrOn(-at.x, at.y, AttrFlags::Block); }
    float HeightAt(glm::vec2 at) const { return maps.GetHeight(-at.x, at.y); }
    float DepthAt(glm::vec2 at) const { return maps.GetWaterHeight(-at.x, at.y).value_or(-99) - HeightAt(at); }
    bool Hits(glm::vec3 from, glm::vec3 way, float length) const
    {
        static const LayerMask walls{1u << *Layers::Find("Object_Collider")};
        RayHit hit;
        return RayCast(from, way, length, walls, {&hit, 1}) && hit.object->Name == "Walls"; // not a tree's trunk
    }
    bool IsInside(glm::vec2 at) const // a roof above and walls on all eight sides
    {
        constexpr float Largest = 9;
        const glm::vec3 chest = ToScene(at, HeightAt(at) + 1);
        bool isInside = Hits(chest, {0, 1, 0}, Largest);
        for (int i = 0; i < 8 && isInside; ++i)
            isInside = Hits(chest, {std::sin(float(i) * 0.785f), 0, std::cos(float(i) * 0.785f)}, Largest);
        return isInside;
    }
    bool CrossesWall(glm::vec2 from, glm::vec2 step) const // ignores posts and branches
    {
        const auto crosses = [&](glm::vec2 aside, float above) {
            const glm::vec3 own = ToScene(from + aside, HeightAt(from) + above),
                            next = ToScene(from + step + aside, HeightAt(from + step) + above);
            return Hits(own, glm::normalize(next - own), glm::distance(own, next));
        };
        const glm::vec2 aside = glm::vec2(-step.y, step.x) * 0.2f;
        return crosses(aside, 1) && crosses(-aside, 1) && crosses(aside, 0.6f) && crosses(-aside, 0.6f);
    }
    DistanceField WaysToItsFirstPlace() const // its square or first hall
    {
        std::istringstream text(Files::Read("assets/maps/" + GetParam() + ".txt").value_or(""));
        glm::vec2 goal(0);
        for (std::string line; std::getline(text, line) && goal == glm::vec2(0);)
            if (line.starts_with("place ")) std::istringstream(line.substr(6)) >> goal.x >> goal.y;
        EXPECT_NE(goal, glm::vec2(0));
        DistanceField ways = DijkstraMap(*grids, {}, ToScene(goal, 0), {});
        ways.MakeFlow(0, ways.size.y);
        return ways;
    }

    Asset<DrawnLand> land;
    std::shared_ptr<const MapGrids> grids;
};
}

TEST_P(LandWays, DecksHaveNoHoles)
{
    for (const std::vector<glm::vec3>& deck : land->land.decks)
    {
        const auto middle = [&](size_t corner) {
            return glm::vec2(-deck[corner].x - deck[corner + 1].x, deck[corner].z + deck[corner + 1].z) * 0.5f;
        };
        const glm::vec2 from = middle(0), to = middle(deck.size() - 2), way = glm::normalize(to - from);
        const float length = glm::distance(from, to);
        int free = 0;
        std::optional<float> last;
        for (float along = -2; along < length + 2; along += 0.1f)
        {
            const glm::vec2 at = from + way * along;
            const std::optional<float> height = IsFree(at) ? std::optional(HeightAt(at)) : std::nullopt;
            if (height && last) EXPECT_NEAR(*height, *last, 0.5f) << "at " << at.x << " " << at.y;
            const bool isAboveWater = height && *height - maps.GetTerrainHeight(-at.x, at.y) > 1.5f;
            EXPECT_TRUE(!isAboveWater || along < length - 1.4f)
                << "must be blocked by the goods at its tip, at " << at.x << " " << at.y;
            free += height.has_value();
            last = height;
        }
        EXPECT_GT(float(free) * 0.1f, length - 1) << "the deck at " << from.x << " " << from.y << " is closed";

        // No step from the deck may lead into deep water.
        const glm::vec2 low = glm::floor(glm::min(from, to)) - 6.0f, high = glm::max(from, to) + 6.0f;
        for (float y = low.y + 0.02f; y < high.y; y += 0.24f)
            for (float x = low.x + 0.02f; x < high.x; x += 0.24f)
                if (IsFree({x, y})) ASSERT_LT(DepthAt({x, y}), 1.6f) << "at " << x << " " << y;
    }
}

TEST_P(LandWays, WaysAvoidHousesAndWalls)
{
    const DistanceField ways = WaysToItsFirstPlace();
    std::set<std::pair<int, int>> below; // a roof or a wall
    for (size_t i = 0; i + 2 < land->walls.size(); i += 3)
    {
        const auto corner = [&](size_t k) { return glm::vec2(-land->walls[i + k].x, land->walls[i + k].z); };
        const glm::ivec2 low(glm::min(corner(0), glm::min(corner(1), corner(2)))),
            high(glm::max(corner(0), glm::max(corner(1), corner(2))));
        for (int y = low.y; y <= high.y; ++y)
            for (int x = low.x; x <= high.x; ++x)
                below.insert({x, y});
    }
    const auto isRoom = [&](int x, int y) {
        return ways.StepsAt({x, y}) != DistanceField::NotReached && IsInside(glm::vec2(x, y) + 0.5f);
    };
    for (const auto& [x, y] : below)
        EXPECT_FALSE(isRoom(x, y) && isRoom(x + 1, y) && isRoom(x, y + 1) && isRoom(x + 1, y + 1))
            << "at " << x << " " << y;

    std::mt19937 dice(5);
    std::set<std::pair<int, int>> walked;
    for (int way = 0; way < 3000;)
    {
        glm::ivec2 cell(int(dice() % uint32_t(ways.size.x)), int(dice() % uint32_t(ways.size.y)));
        if (ways.StepsAt(cell) == DistanceField::NotReached) continue; // a wall, or a separate hall
        ++way;
        while (cell != ways.goal && walked.insert({cell.x, cell.y}).second)
        {
            const glm::ivec2 step = Movements[size_t(ways.FlowAt(cell))];
            ASSERT_FALSE(grids->IsBlocked(cell + glm::ivec2(step.x, 0)) &&
                         grids->IsBlocked(cell + glm::ivec2(0, step.y)))
                << "at " << cell.x << " " << cell.y;
            if (below.contains({cell.x, cell.y}) || below.contains({cell.x + step.x, cell.y + step.y}))
                EXPECT_FALSE(CrossesWall(glm::vec2(cell) + 0.5f, step)) << "at " << cell.x << " " << cell.y;
            cell += step;
        }
    }
}

// NPCs block their positions like walls, so players must be able to walk around them.
TEST_P(LandWays, NpcsBlockNoWay)
{
    const DistanceField ways = WaysToItsFirstPlace();
    std::vector<bool> open(ways.steps.size());
    for (size_t i = 0; i < open.size(); ++i)
        open[i] = ways.steps[i] != DistanceField::NotReached;
    const std::string world = Files::Read("devserver/world.json").value_or(""),
                      people = world.substr(0, world.find("\"gates\""));
    std::istringstream text(Files::Read("assets/maps/" + GetParam() + ".txt").value_or(""));
    for (std::string line; std::getline(text, line);)
    {
        if (!line.starts_with("place ")) continue;
        const size_t name = line.find("name=") + 5, end = line.find(' ', name); // its level may follow
        const std::string place = line.substr(name, end - name);
        if (people.find('"' + GetParam() + '/' + place + '"') == std::string::npos) continue;
        const float wide = place == "vein" ? 1.7f : 0.95f; // distance up to which a vein or an NPC blocks cells
        glm::vec2 at(0);
        std::istringstream(line.substr(6)) >> at.x >> at.y;
        for (const int y : {-2, -1, 0, 1, 2})
            for (const int x : {-2, -1, 0, 1, 2})
                if (const glm::ivec2 cell = glm::ivec2(at) + glm::ivec2(x, y);
                    glm::distance(glm::vec2(cell) + 0.5f, at) < wide)
                    open[ways.IndexOf(cell)] = false;
    }
    for (std::vector<size_t> next{ways.IndexOf(ways.goal)}; !next.empty();)
    {
        const size_t cell = next.back();
        next.pop_back();
        if (!open[cell]) continue;
        open[cell] = false;
        for (const size_t other : {cell - 1, cell + 1, cell - ways.Row(), cell + ways.Row()})
            next.push_back(other);
    }
    const auto shut = std::ranges::find(open, true) - open.begin();
    EXPECT_EQ(size_t(shut), open.size()) << "at " << size_t(shut) % ways.Row() - 1 << " "
                                         << size_t(shut) / ways.Row() - 1;
}

TEST_P(LandWays, NoPlantGrowsThroughBridges)
{
    // Step: corners from board to board. Bank: the part that lies on the ground.
    constexpr size_t Step = 6, Bank = 4 * Step;
    const Landscape& drawn = land->land;
    const int row = drawn.PlantSquares().x;
    for (const std::vector<glm::vec3>& deck : drawn.decks)
        for (size_t i = Bank; i + Bank < deck.size(); i += Step)
        {
            const glm::vec3 board = (deck[i] + deck[i + 1]) * 0.5f;
            const glm::ivec2 square = glm::ivec2(glm::vec2(-board.x, board.z) + float(Landscape::PlantMargin)) /
                                      int(Landscape::Plant::SquareSize);
            for (const Landscape::Plant& plant : drawn.plants[size_t(square.y * row + square.x)])
            {
                const int32_t mesh = drawn.kinds[plant.kind].meshes[0];
                const glm::vec2 at = glm::vec2(square * int(Landscape::Plant::SquareSize) - Landscape::PlantMargin) +
                                     plant.PositionInSquare();
                if (mesh < 0 || glm::distance(ToScene(at, board.y), board) > glm::distance(deck[i], deck[i + 1]) / 2)
                    continue;
                const float high =
                    std::ranges::max(drawn.meshes[size_t(mesh)]->Vertices(), {}, [](const MeshVertex& v) {
                        return v.position.y;
                    }).position.y;
                EXPECT_LT(drawn.Height(at) + high * float(plant.size) / 64, board.y) << "at " << at.x << " " << at.y;
            }
        }
}

INSTANTIATE_TEST_SUITE_P(All, LandWays, testing::ValuesIn(AllMaps()),
                         [](const auto& info) { return info.param.substr(4); });
