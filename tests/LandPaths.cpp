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

struct NamedPlace // a line `place 60 60 name=square` in the source of a map
{
    glm::vec2 position;
    std::string name;
};

// Checks where players can walk on each map.
struct LandPaths : MapTest, testing::WithParamInterface<std::string>
{
    LandPaths() : MapTest(GetParam())
    {
        land = Assets::LoadNow<DrawnLand>(fmt::format("{0}/{0}.land", GetParam()));
        grids = maps.GetMap()->Grids();
    }

    float WaterDepthAt(glm::vec2 position) const // below 0 without water
    {
        constexpr float NoWater = -99;
        return maps.GetWaterHeight(-position.x, position.y).value_or(NoWater) - HeightAt(position);
    }

    std::vector<NamedPlace> Places() const
    {
        std::vector<NamedPlace> places;
        std::istringstream lines(Files::Read("assets/maps/" + GetParam() + ".txt").value_or(""));
        for (std::string line; std::getline(lines, line);)
        {
            if (!line.starts_with("place ")) continue;
            NamedPlace& place = places.emplace_back();
            std::istringstream(line.substr(6)) >> place.position.x >> place.position.y;
            const size_t name = line.find("name=") + 5;
            place.name = line.substr(name, line.find(' ', name) - name); // further words may follow
        }
        return places;
    }

    // Returns the paths of all cells to the first place of the map, its square or first hall.
    DistanceField PathsToFirstPlace() const
    {
        const std::vector<NamedPlace> places = Places();
        EXPECT_FALSE(places.empty());
        const glm::vec2 goal = places.empty() ? glm::vec2(0) : places.front().position;
        DistanceField paths = DijkstraMap(*grids, {}, ToScene(goal, 0), {});
        paths.MakeFlow(0, paths.size.y);
        return paths;
    }

    // ---- walls. Tree trunks don't count
    static bool HitsWall(glm::vec3 start, glm::vec3 direction, float length)
    {
        static const LayerMask colliders{1u << *Layers::Find("Object_Collider")};
        RayHit hit;
        return RayCast(start, direction, length, colliders, {&hit, 1}) && hit.object->Name == "Walls";
    }
    bool IsInside(glm::vec2 position) const // a house: below a roof, with walls on all eight sides
    {
        constexpr float MaxRoom = 9; // units
        const glm::vec3 chest = ToScene(position, HeightAt(position) + 1);
        if (!HitsWall(chest, {0, 1, 0}, MaxRoom)) return false;
        for (int i = 0; i < 8; ++i)
        {
            const float angle = float(i) * 0.785f;
            if (!HitsWall(chest, {std::sin(angle), 0, std::cos(angle)}, MaxRoom)) return false;
        }
        return true;
    }
    // Tells whether a step leads through a wall. Posts and branches are narrower than a player or don't reach as low.
    bool CrossesWall(glm::vec2 start, glm::vec2 step) const
    {
        const auto crosses = [&](glm::vec2 aside, float height) {
            const glm::vec3 from = ToScene(start + aside, HeightAt(start) + height);
            const glm::vec3 to = ToScene(start + step + aside, HeightAt(start + step) + height);
            return HitsWall(from, glm::normalize(to - from), glm::distance(from, to));
        };
        const glm::vec2 aside = glm::vec2(-step.y, step.x) * 0.2f;
        return crosses(aside, 1) && crosses(-aside, 1) && crosses(aside, 0.6f) && crosses(-aside, 0.6f);
    }

    // Returns all cells below, above or in a wall or a roof.
    std::set<std::pair<int, int>> CellsWithWalls() const
    {
        std::set<std::pair<int, int>> cells;
        for (size_t i = 0; i + 2 < land->solidTriangles.size(); i += 3) // three corners for each triangle
        {
            const auto corner = [&](size_t k) {
                return glm::vec2(-land->solidTriangles[i + k].x, land->solidTriangles[i + k].z);
            };
            const glm::ivec2 low(glm::min(corner(0), glm::min(corner(1), corner(2))));
            const glm::ivec2 high(glm::max(corner(0), glm::max(corner(1), corner(2))));
            for (int y = low.y; y <= high.y; ++y)
                for (int x = low.x; x <= high.x; ++x)
                    cells.insert({x, y});
        }
        return cells;
    }

    Asset<DrawnLand> land;
    std::shared_ptr<const MapGrids> grids;
};
}

TEST_P(LandPaths, DecksAreSafeAndHaveNoHoles) // the boards of bridges and piers
{
    for (const std::vector<glm::vec3>& deck : land->land.decks)
    {
        const auto middle = [&](size_t corner) { // of a board's edge
            return glm::vec2(-deck[corner].x - deck[corner + 1].x, deck[corner].z + deck[corner + 1].z) * 0.5f;
        };
        constexpr float Step = 0.1f, MaxHeightStep = 0.5f, TipLength = 1.4f; // units
        const glm::vec2 start = middle(0), end = middle(deck.size() - 2), ahead = glm::normalize(end - start);
        const float length = glm::distance(start, end);
        int freeSteps = 0;
        std::optional<float> lastHeight; // empty where it is blocked
        for (float distance = -2; distance < length + 2; distance += Step)
        {
            const glm::vec2 position = start + ahead * distance;
            const std::optional<float> height = IsBlocked(position) ? std::nullopt : std::optional(HeightAt(position));
            if (height && lastHeight)
                EXPECT_NEAR(*height, *lastHeight, MaxHeightStep) << "at " << position.x << " " << position.y;
            const bool isAboveWater = height && *height - maps.GetTerrainHeight(-position.x, position.y) > 1.5f;
            EXPECT_TRUE(!isAboveWater || distance < length - TipLength)
                << "a pier must be blocked by the goods at its tip, at " << position.x << " " << position.y;
            freeSteps += height.has_value();
            lastHeight = height;
        }
        EXPECT_GT(float(freeSteps) * Step, length - 1) << "the deck at " << start.x << " " << start.y << " is blocked";

        // Cells are blocked if the water in their middle is deeper than 1 unit; at their edges it may be deeper.
        constexpr float Margin = 6, CellStep = 0.24f, MaxDepth = 1.6f; // units
        const glm::vec2 low = glm::floor(glm::min(start, end)) - Margin, high = glm::max(start, end) + Margin;
        // Several positions in each cell, none of them on its border.
        for (float y = low.y + 0.02f; y < high.y; y += CellStep)
            for (float x = low.x + 0.02f; x < high.x; x += CellStep)
                if (!IsBlocked({x, y}))
                    ASSERT_LT(WaterDepthAt({x, y}), MaxDepth)
                        << "a step from the deck leads there, at " << x << " " << y;
    }
}

TEST_P(LandPaths, PathsAvoidHousesAndWalls)
{
    const DistanceField paths = PathsToFirstPlace();
    const std::set<std::pair<int, int>> wallCells = CellsWithWalls();
    const auto isRoom = [&](int x, int y) { // inside a house, and players can get there
        return paths.StepsAt({x, y}) != DistanceField::NotReached && IsInside(glm::vec2(x, y) + 0.5f);
    };
    for (const auto& [x, y] : wallCells)
        EXPECT_FALSE(isRoom(x, y) && isRoom(x + 1, y) && isRoom(x, y + 1) && isRoom(x + 1, y + 1))
            << "players can enter a house at " << x << " " << y;

    std::mt19937 random(5);
    std::set<std::pair<int, int>> visited;
    for (int walked = 0; walked < 3000;)
    {
        glm::ivec2 cell(int(random() % uint32_t(paths.size.x)), int(random() % uint32_t(paths.size.y)));
        if (paths.StepsAt(cell) == DistanceField::NotReached) continue; // a wall, or a separate hall
        ++walked;
        while (cell != paths.goal && visited.insert({cell.x, cell.y}).second)
        {
            const glm::ivec2 step = Movements[size_t(paths.FlowAt(cell))];
            ASSERT_FALSE(grids->IsBlocked(cell + glm::ivec2(step.x, 0)) &&
                         grids->IsBlocked(cell + glm::ivec2(0, step.y)))
                << "a diagonal step leads between two blocked cells at " << cell.x << " " << cell.y;
            if (wallCells.contains({cell.x, cell.y}) || wallCells.contains({cell.x + step.x, cell.y + step.y}))
                EXPECT_FALSE(CrossesWall(glm::vec2(cell) + 0.5f, step))
                    << "the path leads through a wall at " << cell.x << " " << cell.y;
            cell += step;
        }
    }
}

// NPCs and veins of ore block the cells around them like walls, so players must be able to walk around them.
TEST_P(LandPaths, NpcsLeaveAllPathsOpen)
{
    // Units, as ObstacleAvoidance.cpp blocks them. For a vein: its sphere in things.txt (1.3) and the margin (0.4).
    constexpr float VeinRadius = 1.7f, NpcRadius = 0.95f;
    const DistanceField paths = PathsToFirstPlace();
    std::vector<bool> isUnvisited(paths.steps.size()); // of the cells that can be reached without NPCs
    for (size_t i = 0; i < isUnvisited.size(); ++i)
        isUnvisited[i] = paths.steps[i] != DistanceField::NotReached;

    // NPCs come before the gates in the server's file. Each stands at a place: "map_a1/square".
    const std::string world = Files::Read("devserver/world.json").value_or("");
    const std::string npcs = world.substr(0, world.find("\"gates\""));
    for (const auto& [position, name] : Places())
    {
        if (npcs.find(fmt::format("\"{}/{}\"", GetParam(), name)) == std::string::npos) continue;
        const float radius = name == "vein" ? VeinRadius : NpcRadius;
        for (int y = -2; y <= 2; ++y)
            for (int x = -2; x <= 2; ++x)
                if (const glm::ivec2 cell = glm::ivec2(position) + glm::ivec2(x, y);
                    glm::distance(glm::vec2(cell) + 0.5f, position) < radius)
                    isUnvisited[paths.IndexOf(cell)] = false;
    }

    // Visits all cells that can still be reached from the goal.
    for (std::vector<size_t> pending{paths.IndexOf(paths.goal)}; !pending.empty();)
    {
        const size_t cell = pending.back();
        pending.pop_back();
        if (!isUnvisited[cell]) continue;
        isUnvisited[cell] = false;
        for (const size_t neighbour : {cell - 1, cell + 1, cell - paths.Row(), cell + paths.Row()})
            pending.push_back(neighbour);
    }
    const size_t cutOff = size_t(std::ranges::find(isUnvisited, true) - isUnvisited.begin());
    EXPECT_EQ(cutOff, isUnvisited.size()) << "an NPC cuts off " << cutOff % paths.Row() - 1 << " "
                                          << cutOff / paths.Row() - 1; // the field has a margin of one cell
}

TEST_P(LandPaths, NoPlantGrowsThroughBridges)
{
    // Each board is two triangles. The first four and the last four boards lie on the ground.
    constexpr size_t BoardCorners = 6, BankCorners = 4 * BoardCorners;
    const Landscape& drawn = land->land;
    const int row = drawn.PlantSquares().x;
    for (const std::vector<glm::vec3>& deck : drawn.decks)
        for (size_t i = BankCorners; i + BankCorners < deck.size(); i += BoardCorners)
        {
            const glm::vec3 board = (deck[i] + deck[i + 1]) * 0.5f;
            const float halfWidth = glm::distance(deck[i], deck[i + 1]) / 2;
            const glm::ivec2 square = glm::ivec2(glm::vec2(-board.x, board.z) + float(Landscape::PlantMargin)) /
                                      int(Landscape::Plant::SquareSize);
            for (const Landscape::Plant& plant : drawn.plants[size_t(square.y * row + square.x)])
            {
                const int32_t mesh = drawn.kinds[plant.kind].meshes[0];
                const glm::vec2 position =
                    glm::vec2(square * int(Landscape::Plant::SquareSize) - Landscape::PlantMargin) +
                    plant.PositionInSquare();
                if (mesh < 0 || glm::distance(ToScene(position, board.y), board) > halfWidth) continue;
                float height = 0; // of the plant at its usual size
                for (const MeshVertex& vertex : drawn.meshes[size_t(mesh)]->Vertices())
                    height = std::max(height, vertex.position.y);
                EXPECT_LT(drawn.Height(position) + height * plant.Scale(), board.y)
                    << "at " << position.x << " " << position.y;
            }
        }
}

INSTANTIATE_TEST_SUITE_P(All, LandPaths, testing::ValuesIn(AllMaps()),
                         [](const auto& info) { return info.param.substr(4); });
