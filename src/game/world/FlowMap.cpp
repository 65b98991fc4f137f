#include "world/FlowMap.h"
#include "core/Log.h"
#include "runtime/Clock.h"

namespace GameMain
{
namespace
{
constexpr glm::ivec2 Neighbours[] = {{-1, 0}, {1, 0}, {0, -1}, {0, 1}, {-1, -1}, {-1, 1}, {1, -1}, {1, 1}};
double Milliseconds(double since) { return (Clock::RealTime() - since) * 1000; }
}

int32_t GetExtraCostByNearWall(const MapGrids& map, glm::ivec2 cell)
{
    int32_t walls = 0;
    for (int x = -2; x <= 2; ++x)
        for (int y = -2; y <= 2; ++y)
            walls += map.IsBlocked(cell + glm::ivec2(x, y));
    return walls;
}

std::optional<std::vector<glm::ivec2>> CreateFlowMap(const MapGrids& map, const DistanceField& field)
{
    const double begin = Clock::RealTime();
    std::vector<glm::ivec2> flow;
    flow.reserve(size_t(field.size.x) * size_t(field.size.y));
    for (glm::ivec2 cell(0); cell.y < field.size.y; ++cell.y)
        for (cell.x = 0; cell.x < field.size.x; ++cell.x)
        {
            glm::ivec2 step(0);
            const int32_t cost = field.StepsAt(cell);
            if (cost != 0 && cost != DistanceField::NotReached)
            {
                int32_t taken = DistanceField::NotReached;
                for (const glm::ivec2 way : Neighbours)
                    if (const int32_t its = field.StepsAt(cell + way);
                        its < cost && its + GetExtraCostByNearWall(map, cell + way) < taken)
                    {
                        taken = its;
                        step = way;
                    }
                if (step == glm::ivec2(0))
                {
                    Log::Error("FlowMap stuck ({0}, {1}) cost={2}", cell.x, cell.y, cost);
                    return std::nullopt;
                }
            }
            flow.push_back(step);
        }
    Platform::Log::Write(LogLevel::Warning, fmt::format("FlowMap in {:.1f} ms", Milliseconds(begin)));
    return flow;
}

std::optional<std::vector<glm::vec3>> RollDownDijkstraMap(const MapGrids& map, const DistanceField& field,
                                                          glm::ivec2 start, glm::ivec2 end)
{
    constexpr double Longest = 5000; // milliseconds
    const double begin = Clock::RealTime();
    std::vector<glm::vec3> path{{-start.x, 0, start.y}};
    glm::ivec2 last(0);
    int32_t steps = field.StepsAt(start);
    for (glm::ivec2 cell = start; cell != end;)
    {
        if (Milliseconds(begin) > Longest)
        {
            Log::Error("Rolldown timeout");
            return std::nullopt;
        }
        glm::ivec2 step(0);
        for (const glm::ivec2 way : Neighbours)
            if (const int32_t its = field.StepsAt(cell + way); its < steps)
            {
                steps = its;
                step = way;
            }
        if (step == glm::ivec2(0))
        {
            Log::Error("Rolldown stuck");
            return std::nullopt;
        }
        if (step == std::exchange(last, step)) path.pop_back(); // it goes straight on
        cell += step;
        path.emplace_back(-cell.x, 0, cell.y);
    }
    for (glm::vec3& point : path)
        point.y = map.HeightAt(-point.x, point.z);
    Platform::Log::Write(LogLevel::Info, fmt::format("Rolldown in {:.1f} ms", Milliseconds(begin)));
    return path;
}
}
