#include "world/FlowMap.h"
#include "core/Log.h"
#include "runtime/Clock.h"

namespace GameMain
{
namespace
{
constexpr glm::ivec2 Neighbours[] = {{-1, 0}, {1, 0}, {0, -1}, {0, 1}, {-1, -1}, {-1, 1}, {1, -1}, {1, 1}};
double MillisecondsSince(double begin) { return (Clock::RealTime() - begin) * 1000; }
}

int32_t GetExtraCostByNearWall(const MapGrids& map, glm::ivec2 cell)
{
    constexpr int Radius = 2;
    int32_t wallCount = 0;
    for (int x = -Radius; x <= Radius; ++x)
        for (int y = -Radius; y <= Radius; ++y)
            wallCount += map.IsBlocked(cell + glm::ivec2(x, y));
    return wallCount;
}

// Returns the step to a neighbour that is nearer to the goal; {0, 0} = none.
static glm::ivec2 FindNextStep(const MapGrids& map, const DistanceField& field, glm::ivec2 cell)
{
    const int32_t ownSteps = field.StepsAt(cell);
    int32_t bestSteps = DistanceField::NotReached;
    glm::ivec2 best(0);
    for (const glm::ivec2 direction : Neighbours)
    {
        const int32_t steps = field.StepsAt(cell + direction);
        if (steps >= ownSteps || steps + GetExtraCostByNearWall(map, cell + direction) >= bestSteps) continue;
        // Replaces the best one only if it is nearer even with the extra cost.
        bestSteps = steps;
        best = direction;
    }
    return best;
}

std::optional<std::vector<glm::ivec2>> CreateFlowMap(const MapGrids& map, const DistanceField& field)
{
    const double begin = Clock::RealTime();
    std::vector<glm::ivec2> flow;
    flow.reserve(size_t(field.size.x) * size_t(field.size.y));
    for (glm::ivec2 cell(0); cell.y < field.size.y; ++cell.y)
        for (cell.x = 0; cell.x < field.size.x; ++cell.x)
        {
            const int32_t steps = field.StepsAt(cell);
            if (steps == 0 || steps == DistanceField::NotReached)
            {
                flow.emplace_back(0);
                continue;
            }
            flow.push_back(FindNextStep(map, field, cell));
            if (flow.back() != glm::ivec2(0)) continue;
            Log::Error("FlowMap stuck ({0}, {1}) cost={2}", cell.x, cell.y, steps);
            return std::nullopt;
        }
    // Logged as a warning, but only information.
    Platform::Log::Write(LogLevel::Warning, fmt::format("FlowMap in {:.1f} ms", MillisecondsSince(begin)));
    return flow;
}

std::optional<std::vector<glm::vec3>> RollDownDijkstraMap(const MapGrids& map, const DistanceField& field,
                                                          glm::ivec2 start, glm::ivec2 end)
{
    constexpr double MaxDuration = 5000; // milliseconds
    const double begin = Clock::RealTime();
    std::vector<glm::vec3> path{{-start.x, 0, start.y}};
    glm::ivec2 lastStep(0);
    int32_t steps = field.StepsAt(start);
    for (glm::ivec2 cell = start; cell != end;)
    {
        if (MillisecondsSince(begin) > MaxDuration)
        {
            Log::Error("Rolldown timeout");
            return std::nullopt;
        }
        glm::ivec2 step(0);
        for (const glm::ivec2 direction : Neighbours)
        {
            const int32_t neighbourSteps = field.StepsAt(cell + direction);
            if (neighbourSteps >= steps) continue;
            steps = neighbourSteps;
            step = direction;
        }
        if (step == glm::ivec2(0))
        {
            Log::Error("Rolldown stuck");
            return std::nullopt;
        }
        if (step == lastStep) path.pop_back(); // the path goes straight on: the last point is no corner
        lastStep = step;
        cell += step;
        path.emplace_back(-cell.x, 0, cell.y);
    }
    for (glm::vec3& point : path)
        point.y = map.HeightAt(-point.x, point.z);
    Platform::Log::Write(LogLevel::Info, fmt::format("Rolldown in {:.1f} ms", MillisecondsSince(begin)));
    return path;
}
}
