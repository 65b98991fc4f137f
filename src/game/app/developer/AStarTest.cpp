#include "app/developer/AStarTest.h"
#include "drawing/DebugLines.h"
#include "physics/Queries.h"
#include "runtime/Clock.h"
#include "runtime/Layers.h"
#include "runtime/Pool.h"
#include "ui/Button.h"
#include "ui/Canvas.h"
#include "ui/Label.h"
#include "ui/Panel.h"
#include "world/AStar.h"
#include "world/MapManager.h"
#include <glm/geometric.hpp>

namespace GameMain
{
namespace
{
// Returns true if neither a wall of the map nor an object is between two scene positions. Checks all cells of the line,
// by Bresenham's algorithm. The scene's x axis runs against that of the map.
bool IsWalkable(glm::vec3 from, glm::vec3 to)
{
    const GameMap* map = MapManager::Instance().GetMap();
    if (!map) return false;
    const LayerMask walls{1u << Layers::Find("Object_Collider").value_or(0)};
    const auto cellOf = [](glm::vec3 position) { return glm::ivec2(glm::floor(glm::vec2(-position.x, position.z))); };
    const auto isFree = [&](glm::vec2 cell) {
        constexpr float Radius = 1;
        std::array<Ref<Collider>, 1> found;
        const glm::vec3 position(-cell.x, map->GetHeight(cell.x, cell.y), cell.y);
        return !map->IsAttrOn(cell.x, cell.y, AttrFlags::Block) && OverlapSphere(position, Radius, walls, found) == 0;
    };
    const glm::ivec2 start = cellOf(from), end = cellOf(to);
    const glm::ivec2 length = glm::abs(end - start), step = glm::sign(end - start);
    int error = length.x - length.y;
    for (glm::ivec2 cell = start;;)
    {
        if (!isFree(glm::vec2(cell))) return false;
        if (cell == end) return true;
        const int doubled = error * 2;
        if (doubled > -length.y)
        {
            error -= length.y;
            cell.x += step.x;
        }
        if (doubled < length.x)
        {
            error += length.x;
            cell.y += step.y;
        }
    }
}

// Runs the work, and logs how long it took.
template<class Work> void Measure(const char* workName, Work work)
{
    const double start = Clock::RealTime();
    work();
    Platform::Log::Write(LogLevel::Info, fmt::format("{} in {} sec", workName, Clock::RealTime() - start), "AStarTest");
}

float GetGroundHeight(glm::vec3 position) { return MapManager::Instance().GetHeight(position.x, position.z); }
float GetTerrainHeight(glm::vec3 position) // without bridges and other objects
{
    return MapManager::Instance().GetTerrainHeight(position.x, position.z);
}
}

void AStarTest::Started()
{
    _meshFilter = Host()->Add<MeshView>();
    _meshFilter->Material =
        Asset<Material>::Make(Material{.name = "AStar", .colour = {255, 200, 60}, .glows = true, .bothSides = true});
    const Ref<Object> canvas = Object::Create("AStarScreen", Host());
    canvas->Add<Canvas>();
    const Ref<Object> button = Object::Create("AStar", canvas);
    Rectangle::GetOrAdd(*button).Read("top left 50 50 150x40");
    button->Add<Button>()->Clicked.Add(*this, [this] { Search(); });
    button->Add<Label>()->SetText("AStar");
}

void AStarTest::Search()
{
    const GameMap* map = MapManager::Instance().GetMap();
    if (!map || !_source || !_target) return;
    _aStarTask = Pool::Run([grids = map->Grids(), from = _source->Position(), to = _target->Position()] {
        return AStar(*grids, from, to);
    });
}

void AStarTest::Update(float)
{
    for (size_t i = 1; i < _currentPath.size(); ++i)
    {
        constexpr glm::vec3 Above(0, 0.5f, 0);
        constexpr Colour Colours[] = {{255, 0, 255}, {0, 0, 255}, {0, 0, 0}};
        DebugLines::Line(_currentPath[i - 1] + Above, _currentPath[i] + Above, Colours[(i - 1) % 3]);
    }
    if (!_aStarTask || !_aStarTask->Ended()) return;
    _currentPath = _aStarTask->Result().value_or(Path());
    _aStarTask.reset();
    if (_currentPath.size() < 2) return;
    Measure("smoothed", [&] { SmoothPath(_currentPath, IsWalkable); });
    Measure("smoothed quarters", [&] { SmoothPathQuaters(_currentPath, IsWalkable, GetTerrainHeight); });
    Measure("smoothpath recurse", [&] { _currentPath = SmoothPathRecurse(_currentPath, IsWalkable); });
    Measure("createmesh", [&] {
        Ribbon ribbon = CreateMesh(_currentPath, GetGroundHeight);
        _meshFilter->Mesh = Asset<Mesh>::Make("AStar", std::move(ribbon.corners), std::move(ribbon.indices));
    });
}

void AStarTest::SmoothPath(Path& path, const Walkable& walkable)
{
    if (path.size() < 3) return;
    glm::vec3 anchor = path.back();
    for (size_t a = path.size() - 1; a >= 2; --a)
        if (walkable(anchor, path[a - 2]))
            path.erase(path.begin() + ptrdiff_t(a) - 1);
        else
            anchor = path[a - 1];
}

void AStarTest::SmoothPathQuaters(Path& path, const Walkable& walkable, const std::function<float(glm::vec3)>& height)
{
    if (path.size() < 3) return;
    glm::vec3 anchor = path.back();
    for (size_t a = path.size() - 2; a >= 1; --a)
    {
        // The heights count only for the length: walkable() ignores them, and the candidate gets a new one.
        const glm::vec3 offset(path[a].x - anchor.x, -anchor.y, path[a].z - anchor.z);
        const glm::vec3 previous(path[a - 1].x, 0, path[a - 1].z);
        const bool isLong = glm::length(offset) / 4 > std::sqrt(2.0f); // a quarter is longer than a cell's diagonal
        for (int quarter = 1; quarter <= 3 && isLong; ++quarter)
        {
            glm::vec3 candidate = anchor + offset * (float(quarter) / 4);
            if (!walkable(candidate, previous)) continue;
            candidate.y = height(candidate);
            path[a] = candidate;
            break;
        }
        anchor = path[a];
    }
}

AStarTest::Path AStarTest::SmoothPathRecurse(const Path& path, const Walkable& walkable)
{
    Path shorter;
    for (size_t i = 0; i + 1 < path.size(); ++i)
    {
        shorter.push_back(path[i]);
        if (!walkable(path.back(), path[i])) continue;
        shorter.push_back(path.back());
        break;
    }
    return shorter;
}

// Lays squares of one unit along each segment of the path, from its last point to the first.
AStarTest::Ribbon AStarTest::CreateMesh(const Path& path, const std::function<float(glm::vec3)>& height)
{
    constexpr float HeightAboveGround = 0.5f, MinLength = 0.5f; // a shorter rest of a segment is left out
    Ribbon ribbon;
    for (size_t i = path.size(); i > 1; --i)
    {
        const glm::vec3 goal = path[i - 2];
        glm::vec3 position = path[i - 1];
        const glm::vec2 segment(goal.x - position.x, goal.z - position.z);
        const float length = glm::length(segment);
        const glm::vec3 side = glm::vec3(-segment.y, 0, segment.x) / (2 * length); // half the ribbon's width
        for (float remaining = length; remaining > MinLength; remaining -= 1)
        {
            const glm::vec3 next = position + glm::vec3(segment.x, 0, segment.y) / length * std::min(remaining, 1.0f);
            const uint32_t first = uint32_t(ribbon.corners.size());
            for (glm::vec3 corner : {position + side, position - side, next + side, next - side})
            {
                corner.y = height(corner) + HeightAboveGround;
                const size_t k = ribbon.corners.size() - first;
                ribbon.corners.push_back({corner, {0, 127, 0, 0}, {}, {float(k & 1), float(k / 2)}}); // normal: up
            }
            for (const uint32_t corner : {0, 2, 1, 1, 2, 3})
                ribbon.indices.push_back(first + corner);
            position = next;
        }
    }
    return ribbon;
}
}
