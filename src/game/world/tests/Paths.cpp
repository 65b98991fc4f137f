#include "actors/Actor.h"
#include "testing/Testing.h"
#include "world/AStar.h"
#include "world/DistanceField.h"
#include "world/FlowMap.h"
#include "world/MapManager.h"
#include "world/MapTerrain.h"
#include "world/Pathfinding.h"
#include <glm/geometric.hpp>

using namespace GameMain;
using namespace Platform::Testing;

namespace
{
enum class Outside { Free, Blocked };

// Creates a map of one sector from a picture: '#' is a wall, everything else is free. `outside` tells what is beyond
// the picture.
MapGrids MakeMap(const std::vector<std::string>& rows, Outside outside = Outside::Free)
{
    const auto grids = std::make_shared<SectorGrids>();
    std::ranges::fill(grids->cells, uint8_t(outside == Outside::Blocked));
    for (size_t y = 0; y < rows.size(); ++y)
        for (size_t x = 0; x < rows[y].size(); ++x)
            grids->cells[y * SectorGrids::Side + x] = rows[y][x] == '#';
    MapGrids map({1, 1});
    map.SetSector({0, 0}, grids);
    return map;
}
// Returns the cells on the path from a cell to the goal as "x,y:steps"; -1 = the goal can't be reached from there.
std::string DescribePath(const DistanceField& field, glm::ivec2 from)
{
    std::vector<glm::vec4> path;
    EXPECT_TRUE(field.TracePath(from, path));
    std::string text;
    for (const glm::vec4 point : path)
        text += fmt::format("{},{}:{} ", std::abs(point.x), point.z, point.w == float(INT32_MAX) ? -1 : point.w);
    return text;
}
DistanceField MakeField(const MapGrids& map, glm::vec3 start, glm::vec3 end)
{
    DistanceField field = DijkstraMap(map, start, end, {});
    field.MakeFlow(0, field.size.y);
    return field;
}
}

TEST(DistanceFields, PathLeadsAroundWalls)
{
    const MapGrids map = MakeMap({".....", //
                                  ".###.", //
                                  "...#.", //
                                  ".####", //
                                  "....."},
                                 Outside::Blocked);
    const DistanceField field = MakeField(map, {}, {-2.5f, 0, 2.9f});
    EXPECT_EQ(DescribePath(field, {4, 2}), "4,2:7 4,1:6 3,0:5 2,0:4 1,0:3 0,1:2 1,2:1 2,2:0 ");
    EXPECT_EQ(DescribePath(field, {1, 1}), "1,1:-1 ") << "no step should lead out of a wall";
    // Far outside of the map, where cells stop at the largest integer.
    EXPECT_EQ(DescribePath(field, CellAt({9e9f, 0, -5})), fmt::format("{},-5:-1 ", float(INT32_MAX)));
}

TEST(DistanceFields, PathEntersAvoidedCellsOnlyIfItMust)
{
    const MapGrids map = MakeMap({".......", //
                                  ".......", //
                                  ".......", //
                                  "###.###", //
                                  "......."},
                                 Outside::Blocked);
    const auto pathFrom = [&](glm::ivec2 start, std::initializer_list<glm::ivec2> avoided) {
        DistanceField field = DijkstraMap(map, {}, {-6.5f, 0, 1.5f}, {}, avoided);
        field.MakeFlow(0, field.size.y);
        std::vector<glm::vec4> path;
        EXPECT_TRUE(field.TracePath(start, path));
        std::string cells;
        for (const glm::vec4 point : path)
            cells += fmt::format("{},{} ", std::abs(point.x), point.z);
        return cells;
    };
    EXPECT_EQ(pathFrom({2, 1}, {}), "2,1 3,1 4,1 5,1 6,1 ");
    EXPECT_EQ(pathFrom({2, 1}, {{3, 0}, {3, 1}, {4, 1}}), "2,1 3,2 4,2 5,1 6,1 ");
    EXPECT_EQ(pathFrom({3, 1}, {{2, 1}, {3, 1}, {4, 1}}), "3,1 4,0 5,1 6,1 ") << "from an avoided cell";
    EXPECT_EQ(pathFrom({3, 4}, {{3, 3}}), "3,4 3,3 4,2 5,1 6,1 ") << "without another way";
}

// The straight lines to the next steps must not lead into walls.
TEST(DistanceFields, StepsLeadToGoalFromAnywhere)
{
    const MapGrids map = MakeMap({"........", //
                                  "..#..##.", //
                                  ".....#..", //
                                  ".###....", //
                                  ".#....#.", //
                                  "........"},
                                 Outside::Blocked);
    constexpr float StepLength = 0.1f;
    const glm::vec3 goal(-0.5f, 0, 0.5f);
    const DistanceField field = MakeField(map, {}, goal);
    for (float y = 0.05f; y < 6; y += StepLength)
        for (float x = 0.05f; x < 8; x += StepLength)
        {
            glm::vec3 position(-x, 0, y);
            if (map.IsBlocked(CellAt(position))) continue;
            for (int i = 0; i < 300; ++i)
            {
                const auto next = field.StepFrom(position);
                if (!next) break;
                const glm::vec3 step = glm::normalize(*next - position) * StepLength;
                for (const glm::vec3 move : {step, {step.x, 0, 0}, {0, 0, step.z}}) // slides along walls
                    if (!map.IsBlocked(CellAt(position + move)))
                    {
                        position += move;
                        break;
                    }
            }
            ASSERT_EQ(CellAt(position), CellAt(goal)) << "from " << x << " " << y;
        }
}

TEST(DistanceFields, GoalInWallMovesTowardsStart)
{
    const MapGrids map = MakeMap({"", "", "", "...#####"});
    EXPECT_EQ(MakeField(map, {-9, 0, 3}, {-5, 0, 3}).goal, glm::ivec2(6, 2))
        << "one row further, but on the side of the start";
    EXPECT_EQ(MakeField(map, {-5, 0, 9}, {-5, 0, 3}).goal, glm::ivec2(5, 4));
    EXPECT_EQ(MakeField(map, {-5, 0, 3}, {-5, 0, 3}).goal, glm::ivec2(5, 2))
        << "without a side: in the order of the directions";
    const DistanceField outside = MakeField(map, {}, {-300, 0, 1e30f});
    EXPECT_EQ(outside.StepsAt({3, 3}), DistanceField::NotReached);
    const CancelToken cancelled;
    cancelled.Cancel();
    EXPECT_THROW(DijkstraMap(map, {}, {}, cancelled), TaskCancelled);
}

TEST(DistanceFields, ToolsGetCornersAndFlowMap)
{
    const MapGrids map = MakeMap({"......", //
                                  ".####.", //
                                  "......"},
                                 Outside::Blocked);
    const DistanceField field = MakeField(map, {}, {-1, 0, 2});
    std::string corners;
    const auto path = RollDownDijkstraMap(map, field, {3, 0}, field.goal).value();
    for (const glm::vec3 point : path)
        corners += fmt::format("{},{} ", std::abs(point.x), point.z);
    EXPECT_EQ(corners, "3,0 1,0 0,1 1,2 ");
    EXPECT_FALSE(RollDownDijkstraMap(map, field, {100, 100}, field.goal)) << "from deep inside a wall";

    const auto flow = CreateFlowMap(map, field).value();
    EXPECT_EQ(flow[3], glm::ivec2(-1, 0));
    EXPECT_EQ(flow[size_t(field.size.x) * 2 + 1], glm::ivec2(0)) << "the goal";
    EXPECT_EQ(GetExtraCostByNearWall(map, {3, 2}), 14); // 4 of the wall, and 10 below the picture
}

// The path leads around a long house, from one side to the other.
TEST(PathArrows, ArrowsFormSmoothChain)
{
    std::vector<std::string> rows(40, std::string(60, '.'));
    std::fill_n(rows.begin() + 16, 8, std::string(40, '#') + std::string(20, '.'));
    const MapGrids map = MakeMap(rows, Outside::Blocked);
    const DistanceField field = MakeField(map, {}, {-8.5f, 0, 33.5f});
    const auto arrowsFrom = [&](glm::ivec2 start) {
        std::vector<glm::vec4> cells;
        EXPECT_TRUE(field.TracePath(start, cells));
        return BuildPathArrows(cells, field, map);
    };
    const std::vector<PathArrow> arrows = arrowsFrom({6, 8});
    ASSERT_GT(arrows.size(), 12u);
    EXPECT_GT(glm::distance(arrows.back().center, glm::vec3(-6.5f, 0, 8.5f)), 3)
        << "no arrow should be below the player's feet";
    for (size_t i = 0; i < arrows.size(); ++i)
    {
        const PathArrow& arrow = arrows[i];
        const glm::vec3 halfArrow = glm::vec3(arrow.direction.x, 0, arrow.direction.y) * (PathArrow::Length / 2);
        EXPECT_FALSE(map.IsBlocked(CellAt(arrow.center + halfArrow))) << i;
        EXPECT_FALSE(map.IsBlocked(CellAt(arrow.center - halfArrow))) << i;
        if (!i) continue;
        EXPECT_NEAR(glm::distance(arrow.center, arrows[i - 1].center), PathArrow::Spacing, 0.7f)
            << i << ": the spacing should be even, or a little smaller in a bend";
        EXPECT_GT(glm::dot(arrow.direction, arrows[i - 1].direction), 0)
            << i << ": arrows should not point back and forth";
    }
    EXPECT_GT(glm::dot(arrows.back().direction, arrows[arrows.size() - 4].direction), 0.999f)
        << "arrows should be in a straight line where nothing is in the way";
    EXPECT_EQ(arrowsFrom({14, 10}).front().center, arrows.front().center)
        << "the arrows should stay in place while the player walks";
    EXPECT_TRUE(arrowsFrom({9, 33}).empty()) << "there should be no arrows at the goal";
}

TEST(PathArrows, ArrowsLeadAroundAvoidedCells)
{
    constexpr int Radius = 3;
    const MapGrids map = MakeMap(std::vector(40, std::string(60, '.')), Outside::Blocked);
    const glm::ivec2 gate(30, 20);
    std::vector<glm::ivec2> avoided;
    for (int y = -Radius; y <= Radius; ++y)
        for (int x = -Radius; x <= Radius; ++x)
            avoided.push_back(gate + glm::ivec2(x, y));
    DistanceField field = DijkstraMap(map, {}, {-50.5f, 0, 20.5f}, {}, avoided);
    field.MakeFlow(0, field.size.y);
    std::vector<glm::vec4> cells;
    ASSERT_TRUE(field.TracePath({10, 20}, cells));
    const std::vector<PathArrow> arrows = BuildPathArrows(cells, field, map);
    EXPECT_GT(arrows.size(), 7u);
    for (const PathArrow& arrow : arrows)
        EXPECT_GT(glm::distance(arrow.center, glm::vec3(-30.5f, 0, 20.5f)), Radius);
}

TEST(Ribbons, KnownPathGetsLevelSegments)
{
    struct Slope final : MapManager
    {
        Slope() { Create(*this); }
        float GetHeight(float x, float) const override { return -x; }
    } slope;
    CustomPathfinding pathfinding;
    // The fourth number is that of the steps to the goal. A whole segment has the steps of its start, and is 0.5 above
    // the ground there.
    pathfinding.CreateMesh({{-2, 0, 5, 7}, {-4, 0, 5, 6}, {-4, 0, 8, 0}});
    std::string corners;
    for (const PathVertex& corner : pathfinding.Ribbon().Shown())
        corners += fmt::format("{},{},{}:{} ", corner.position.x, corner.position.y, corner.position.z, corner.uv.z);
    EXPECT_EQ(
        corners,
        "-2,2.5,4.5:7 -2,2.5,5.5:7 -4,2.5,4.5:7 -4,2.5,5.5:7 -4.5,4.5,5:6 -3.5,4.5,5:6 -4.5,4.5,8:6 -3.5,4.5,8:6 ");
    EXPECT_EQ(pathfinding.Ribbon().Indices().size(), 12u);
    pathfinding.CreateMesh({});
    EXPECT_TRUE(pathfinding.Ribbon().Shown().empty());
}

TEST(StraightPaths, StraightPathEndsAtFirstWall)
{
    const MapGrids map = MakeMap({".......", //
                                  "...#...", //
                                  "......."});
    const auto isFree = [&](glm::vec3 from, glm::vec3 to) {
        return Actor::GetNextPosition(*map.GetSector({0, 0}), from, to);
    };
    EXPECT_TRUE(isFree({0.5f, 0, 0.5f}, {6.5f, 0, 0.5f}));
    EXPECT_FALSE(isFree({0.5f, 0, 1.5f}, {6.5f, 0, 1.5f}));
    EXPECT_FALSE(isFree({-0.5f, 0, 1.5f}, {-6.5f, 0, 1.5f})) << "the scene's x runs the other way";
    EXPECT_FALSE(isFree({256 + 2.9f, 0, 1.5f}, {256 + 3.1f, 0, 1.5f}))
        << "a wall should stop a movement of less than a unit, also in another sector";
    EXPECT_TRUE(isFree({3.5f, 0, 1.5f}, {3.5f, 0, 1.5f}))
        << "a position inside a wall should be allowed without a movement";
}

TEST(AStarPaths, PathConsistsOfCorners)
{
    CapturedLog log;
    const auto path = [](const MapGrids& map, glm::vec3 from, glm::vec3 to) {
        std::string text;
        const auto found = AStar(map, from, to);
        if (!found) return std::string("none");
        for (const glm::vec3 point : *found)
            text += fmt::format("{},{} ", point.x, point.z);
        return text;
    };
    EXPECT_EQ(path(MakeMap({}), {-5, 0, 5}, {-14, 0, 5}), "-14,5 -5,5 ");
    EXPECT_THAT(log.Take(), testing::ElementsAre(testing::MatchesRegex("found in .* ms")));
    EXPECT_EQ(path(MakeMap({}), {-5, 0, 5}, {-5, 0, 5}), "-5,5 ");

    // A corridor of three cells' width that turns by 90 degrees.
    std::vector<std::string> corridor(4, "#################");
    corridor.insert(corridor.end(), 3, "####.............");
    corridor.insert(corridor.end(), 10, "##############...");
    EXPECT_EQ(path(MakeMap(corridor, Outside::Blocked), {-5, 0, 5}, {-15, 0, 15}), "-15,15 -15,6 -14,5 -5,5 ");
    EXPECT_EQ(path(MakeMap(corridor, Outside::Blocked), {-5, 0, 5}, {-15, 0, 16}), "none")
        << "the goal is beside a wall, where this search doesn't go";
}

TEST(PathCosts, CostsRiseTowardsWalls)
{
    const MapGrids map = MakeMap({"", "", "", "", "", "    #"});
    MapTerrain terrain("000000", map.GetSector({0, 0}));
    EXPECT_EQ(terrain.GetAStarCost(9, 9), 0) << "the costs aren't built yet";
    terrain.BuildAStarCost();
    EXPECT_EQ(terrain.GetAStarCost(100, 100), 9); // it and its eight neighbours cost 1 each
    EXPECT_EQ(terrain.GetAStarCost(0, 100), 6);   // at the edge it has only five neighbours
    EXPECT_EQ(terrain.GetAStarCost(4, 5), 20);    // the wall: its eight neighbours cost 4 each, but 20 is the maximum
    EXPECT_EQ(terrain.GetAStarCost(8, 5), 12) << "three of the nine cells around it cost 2, the others 1";
    CapturedLog log;
    EXPECT_EQ(terrain.GetAStarCost(256, 0), 0);
    EXPECT_THAT(log.Take(),
                testing::ElementsAre(testing::HasSubstr("Input Coord - X : 256, Y : 0 ( Limit X : 256, Y : 256)")));
}
