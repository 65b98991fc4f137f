#include "world/Pathfinding.h"
#include "core/Log.h"
#include "drawing/InstancedDraw.h"
#include "entities/CharacterManager.h"
#include "entities/GroundItemManager.h"
#include "runtime/Clock.h"
#include "world/MapManager.h"
#include <glm/geometric.hpp>

namespace GameMain
{
namespace
{
constexpr size_t Batch = 16;      // of rows or segments in a job
constexpr float HalfWidth = 0.5f; // units

struct Edge // across the ribbon
{
    glm::vec3 left, right;
};
glm::vec2 Way(glm::vec4 from, glm::vec4 to) { return glm::normalize(glm::vec2(to.x - from.x, to.z - from.z)); }
Edge EdgeAt(glm::vec3 place, glm::vec2 way, float halfWidth)
{
    const glm::vec3 side = glm::vec3(-way.y, 0, way.x) * halfWidth;
    return {place + side, place - side};
}

// Where two segments meet they share an edge. On the ground each end of it lies as high as its own place, on a bridge as the middle, and nothing below water.
Edge EdgeOf(std::span<const glm::vec4> path, size_t i, const MapGrids& grids)
{
    constexpr float Above = 0.1f, Sharpest = 0.7f;
    const glm::vec2 before = Way(path[i ? i - 1 : 0], path[i ? i : 1]), after = i + 1 < path.size() ? Way(path[i], path[i + 1]) : before;
    const glm::vec2 both = before + after, way = glm::dot(both, both) < 0.01f ? after : glm::normalize(both);
    Edge edge = EdgeAt(path[i], way, HalfWidth / std::max(glm::dot(way, after), Sharpest));
    const float ground = grids.HeightAt(-path[i].x, path[i].z);
    const bool isOnGround = std::abs(path[i].y - ground) < Above;
    for (glm::vec3* end : {&edge.left, &edge.right})
    {
        if (isOnGround) end->y += grids.HeightAt(-end->x, end->z) - ground;
        end->y = std::max(end->y, grids.WaterAt(-end->x, end->z).value_or(end->y)) + Above;
    }
    return edge;
}

void FillSegment(const Edge& begin, const Edge& end, float steps, uint32_t firstCorner, PathVertex* corner, uint32_t* indices)
{
    corner[0] = {begin.left, {0, 0, steps, 0}};
    corner[1] = {begin.right, {1, 0, steps, 0}};
    corner[2] = {end.left, {0, 1, steps, 0}};
    corner[3] = {end.right, {1, 1, steps, 0}};
    for (size_t k = 0; k < 6; ++k) indices[k] = firstCorner + std::array{0u, 2u, 1u, 1u, 2u, 3u}[k];
}
}

CustomPathfinding::CustomPathfinding(const Asset<Material>& material)
{
    SetMaterial(material);
    _path.reserve(1024);
}

void CustomPathfinding::SetMaterial(const Asset<Material>& material) { _material = material ? std::make_shared<Material>(*material) : nullptr; }

void CustomPathfinding::OnCreatePath(glm::vec3 source, glm::vec3 goal, uint32_t targetId)
{
    _source = source;
    _currentPathTargetId = targetId;
    _token.Cancel();
    _flood.reset();
    const GameMap* map = MapManager::Instance().GetMap();
    if (!map) return;
    _token = {};
    _token.CancelAfter(std::chrono::seconds(5));
    // It holds a share of the grids: the map may be left meanwhile.
    _flood = Pool::Run(
        [grids = map->Grids(), source, goal, token = _token] { return std::make_shared<DistanceField>(DijkstraMap(*grids, source, goal, token)); }, _token);
}

void CustomPathfinding::OnDeletePath()
{
    HidePath();
    _currentPathTargetId.reset();
    _token.Cancel();
    _flood.reset(); // also one that has ended
    Jobs::Complete(_job);
    _stage = Stage::None;
    _field.reset();
    _path.clear();
}

void CustomPathfinding::ShowPath()
{
    _isShown = true;
    _lastPathUpdate = Clock::Time();
}

void CustomPathfinding::LateUpdate()
{
    if (!MapManager::Instantiated() || !MapManager::Instance().IsMapReady()) return;
    const auto actor = CharacterManager::Instantiated() ? CharacterManager::Instance().GetMainEntity() : Ref<IGameEntity>();
    if (!actor) return;
    if (_flood && _flood->Ended()) TakeField();
    else
    {
        if (_isShown && _field && _stage == Stage::None) FollowActor(actor->GetPixelPosition());
        switch (_stage)
        {
        case Stage::None: break;
        case Stage::Mesh: EndMesh(); break;
        case Stage::RollDown: StartMesh(); break;
        case Stage::FlowMap:
            Jobs::Complete(_job);
            _isReroll = false;
            StartRollDown(CellAt(_source));
        }
    }
    const float share = GroundItemManager::Calm();
    if (_isShown && _material && share > 0 && !_mesh->Shown().empty()) InstancedDraw{.mesh = _mesh, .material = _material, .numbers = {share, 0}}.Draw();
}

std::optional<glm::vec3> CustomPathfinding::NextStep(glm::vec3 actor) const
{
    constexpr int Ahead = 3;
    if (!_isShown || !_field || _stage == Stage::FlowMap) return {};
    glm::ivec2 cell = CellAt(actor);
    for (int i = 0; i < Ahead; ++i) cell += Movements[size_t(_field->FlowAt(cell))];
    if (cell == CellAt(actor)) return {};
    return glm::vec3(-(float(cell.x) + 0.5f), 0, float(cell.y) + 0.5f);
}

void CustomPathfinding::TakeField()
{
    const auto flood = *std::exchange(_flood, {});
    if (flood.Status() == TaskStatus::Cancelled) return;
    try
    {
        Jobs::Complete(_job);
        _field = flood.Result();
        StartFlowMap();
    }
    catch (const std::exception& failure)
    {
        Log::Error("CustomPathfinding.CreatePath - {}", failure.what());
    }
}

void CustomPathfinding::StartFlowMap()
{
    _stage = Stage::FlowMap;
    _job = Jobs::For(size_t(_field->size.y), Batch, [field = _field.get()](size_t begin, size_t end) { field->MakeFlow(int(begin), int(end)); });
}

void CustomPathfinding::FollowActor(glm::vec3 actor)
{
    constexpr double EachSeconds = 1;
    const glm::ivec2 cell = CellAt(actor);
    if (_material) _material->values.Set("_ActorCost", float(_field->StepsAt(cell)));
    if (Clock::Time() - _lastPathUpdate <= EachSeconds) return;
    _isReroll = true;
    StartRollDown(cell);
}

void CustomPathfinding::StartRollDown(glm::ivec2 from)
{
    _stage = Stage::RollDown;
    _job = Jobs::For(1, 1, [this, from](size_t, size_t) { _isRolledDown = _field->RollDown(from, _path); });
}

void CustomPathfinding::StartMesh()
{
    Jobs::Complete(_job);
    _stage = Stage::None;
    if (!_isRolledDown) return Log::Error("Rolldown failed!");
    const MapManager& map = MapManager::Instance();
    for (glm::vec4& point : _path)
    {
        point.x -= 0.5f, point.z += 0.5f; // the middle of its cell: at its corner the way would lie half in the next wall
        point.y = map.GetHeight(point.x, point.z);
    }
    const size_t segments = _path.size() - 1;
    _mesh->Begin(segments * 4, segments * 6);
    _stage = Stage::Mesh;
    _job = {};
    if (segments)
        _job = Jobs::For(
            segments, Batch, [this, grids = map.GetMap()->Grids(), vertices = _mesh->NewVertices(), indices = _mesh->NewIndices()](size_t begin, size_t end) {
                for (size_t i = begin; i < end; ++i)
                    FillSegment(EdgeOf(_path, i, *grids), EdgeOf(_path, i + 1, *grids), _path[i].w, uint32_t(i * 4), &vertices[i * 4], &indices[i * 6]);
            });
}

void CustomPathfinding::CreateMesh(const std::vector<glm::vec4>& path)
{
    const size_t segments = path.empty() ? 0 : path.size() - 1;
    _mesh = std::make_shared<FilledMesh<PathVertex>>("path");
    _mesh->Begin(segments * 4, segments * 6);
    for (size_t i = 0; i < segments; ++i)
    {
        constexpr float Above = 0.5f;
        glm::vec4 from = path[i], to = path[i + 1];
        from.y = to.y = MapManager::Instance().GetHeight(from.x, from.z) + Above;
        const glm::vec2 way = Way(from, to);
        FillSegment(EdgeAt(from, way, HalfWidth), EdgeAt(to, way, HalfWidth), from.w, uint32_t(i * 4), &_mesh->NewVertices()[i * 4],
                    &_mesh->NewIndices()[i * 6]);
    }
    _mesh->Finish();
}

void CustomPathfinding::EndMesh()
{
    Jobs::Complete(_job);
    _stage = Stage::None;
    _mesh->Finish();
    if (!_isReroll || _isShown) ShowPath(); // who was hidden meanwhile stays so
}

void Pathfinding::Created()
{
    SingletonBehaviour::Created();
    _path = std::make_unique<CustomPathfinding>(_material);
}
}
