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
// Returns true if neither a wall of the map nor an object is between two scene positions.
bool IsWalkable(glm::vec3 from, glm::vec3 to)
{
    const GameMap* map = MapManager::Instance().GetMap();
    if (!map) return false;
    const LayerMask walls{1u << Layers::Find("Object_Collider").value_or(0)};
    const auto cellOf = [](glm::vec3 place) { return glm::ivec2(glm::floor(glm::vec2(-place.x, place.z))); };
    const glm::ivec2 end = cellOf(to), way = glm::abs(end - cellOf(from)), step = glm::sign(end - cellOf(from));
    int error = way.x - way.y;
    for (glm::ivec2 cell = cellOf(from);;)
    {
        const glm::vec2 at(cell);
        std::array<Ref<Collider>, 1> found;
        if (map->IsAttrOn(at.x, at.y, AttrFlags::Block) ||
            OverlapSphere({-at.x, map->GetHeight(at.x, at.y), at.y}, 1, walls, found) > 0)
            return false;
        if (cell == end) return true;
        const int doubled = error * 2;
        if (doubled > -way.y)
        {
            error -= way.y;
            cell.x += step.x;
        }
        if (doubled < way.x)
        {
            error += way.x;
            cell.y += step.y;
        }
    }
}

template<class Work> void Measured(const char* what, Work work)
{
    const double start = Clock::RealTime();
    work();
    Platform::Log::Write(LogLevel::Info, fmt::format("{} in {} sec", what, Clock::RealTime() - start), "AStarTest");
}

float GroundAt(glm::vec3 place) { return MapManager::Instance().GetHeight(place.x, place.z); }
float TerrainAt(glm::vec3 place) { return MapManager::Instance().GetTerrainHeight(place.x, place.z); } // below bridges
}

void AStarTest::Started()
{
    _meshFilter = Host()->Add<MeshView>();
    _meshFilter->Material =
        Asset<Material>::Make(Material{.name = "AStar", .colour = {255, 200, 60}, .glows = true, .bothSides = true});
    const Ref<Object> canvas = Object::Create("AStarScreen", Host());
    canvas->Add<Canvas>();
    const Ref<Object> button = Object::Create("AStar", canvas);
    Rectangle::On(*button).Read("top left 50 50 150x40");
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
    Measured("smoothed", [&] { SmoothPath(_currentPath, IsWalkable); });
    Measured("smoothed quarters", [&] { SmoothPathQuaters(_currentPath, IsWalkable, TerrainAt); });
    Measured("smoothpath recurse", [&] { _currentPath = SmoothPathRecurse(_currentPath, IsWalkable); });
    Measured("createmesh", [&] {
        Ribbon ribbon = CreateMesh(_currentPath, GroundAt);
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
        const glm::vec3 way(path[a].x - anchor.x, -anchor.y, path[a].z - anchor.z),
            before(path[a - 1].x, 0, path[a - 1].z);
        for (int quarter = 1; quarter <= 3 && glm::length(way) / 4 > std::sqrt(2.0f); ++quarter)
        {
            glm::vec3 candidate = anchor + way * (float(quarter) / 4);
            if (!walkable(candidate, before)) continue;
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

AStarTest::Ribbon AStarTest::CreateMesh(const Path& path, const std::function<float(glm::vec3)>& height)
{
    constexpr float Above = 0.5f, Least = 0.5f;
    Ribbon ribbon;
    for (size_t i = path.size(); i > 1; --i)
    {
        const glm::vec3 goal = path[i - 2];
        glm::vec3 at = path[i - 1];
        const glm::vec2 way(goal.x - at.x, goal.z - at.z);
        const float length = glm::length(way);
        for (float left = length; left > Least; left -= 1)
        {
            const glm::vec3 side = glm::vec3(-way.y, 0, way.x) / (2 * length),
                            next = at + glm::vec3(way.x, 0, way.y) / length * std::min(left, 1.0f);
            const uint32_t first = uint32_t(ribbon.corners.size());
            for (glm::vec3 corner : {at + side, at - side, next + side, next - side})
            {
                corner.y = height(corner) + Above;
                const size_t k = ribbon.corners.size() - first;
                ribbon.corners.push_back({corner, {0, 127, 0, 0}, {}, {float(k & 1), float(k / 2)}});
            }
            for (const uint32_t corner : {0, 2, 1, 1, 2, 3})
                ribbon.indices.push_back(first + corner);
            at = next;
        }
    }
    return ribbon;
}
}
