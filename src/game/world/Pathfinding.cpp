#include "world/Pathfinding.h"
#include "core/Log.h"
#include "drawing/InstancedDraw.h"
#include "entities/CharacterManager.h"
#include "entities/GroundItemManager.h"
#include "land/LandView.h"
#include "runtime/Clock.h"
#include "world/MapManager.h"
#include <glm/geometric.hpp>

namespace GameMain
{
namespace
{
constexpr size_t BatchSize = 16; // rows or arrows per job

// Each arrow is a rectangle of four corners and two triangles.
constexpr size_t CornerCount = 4, IndexCount = 6;

struct Edge // across the direction of an arrow
{
    glm::vec3 left, right;
};
Edge MakeEdge(glm::vec3 center, glm::vec2 direction)
{
    const glm::vec3 side = glm::vec3(-direction.y, 0, direction.x) * (PathArrow::Width / 2);
    return {center + side, center - side};
}

// Returns one end of an arrow: along the slope of the ground, level on a bridge, and never below water. `distance` is
// measured from the arrow's centre; negative = its rear end.
Edge GetEndOfArrow(const PathArrow& arrow, float distance, const MapGrids& grids)
{
    constexpr float HeightAboveGround = 0.1f;
    const glm::vec3 direction(arrow.direction.x, 0, arrow.direction.y);
    Edge edge = MakeEdge(arrow.center + direction * distance, arrow.direction);
    const float ground = grids.HeightAt(-arrow.center.x, arrow.center.z);
    const bool isOnGround = std::abs(arrow.center.y - ground) < HeightAboveGround;
    for (glm::vec3* corner : {&edge.left, &edge.right})
    {
        if (isOnGround) corner->y += grids.HeightAt(-corner->x, corner->z) - ground;
        const float water = grids.WaterAt(-corner->x, corner->z).value_or(corner->y);
        corner->y = std::max(corner->y, water) + HeightAboveGround + arrow.cropHeight;
    }
    return edge;
}

// Returns the cells around all gates of the map except the one at the goal. A player who steps on them is taken away.
std::vector<glm::ivec2> FindCellsAtGates(glm::ivec2 goal)
{
    constexpr int Radius = 6; // cells. Gates take players from up to 4 units away, and players cut corners
    std::vector<glm::ivec2> cells;
    if (!CharacterManager::Instantiated()) return cells;
    for (const PacketNpcPosition& npc : CharacterManager::Instance().GetNPCPositions())
    {
        const glm::ivec2 gate(npc.X, npc.Y);
        const auto isNear = [gate](glm::ivec2 cell) {
            return glm::distance(glm::vec2(cell), glm::vec2(gate)) <= Radius;
        };
        if (npc.Type != TYPE_WARP || isNear(goal)) continue;
        for (int y = -Radius; y <= Radius; ++y)
            for (int x = -Radius; x <= Radius; ++x)
                if (isNear(gate + glm::ivec2(x, y))) cells.push_back(gate + glm::ivec2(x, y));
    }
    return cells;
}

// Fills in the corners and triangles of one arrow.
void FillRectangle(const Edge& rear, const Edge& front, float steps, uint32_t firstCorner, PathVertex* corners,
                   uint32_t* indices)
{
    const glm::vec3 center = (rear.left + rear.right + front.left + front.right) / 4.0f;
    const glm::vec3 along = (front.left + front.right - rear.left - rear.right) / 2.0f;
    const glm::vec3 across = (rear.left + front.left - rear.right - front.right) / 2.0f;
    const auto slope = [](glm::vec3 offset) { // height per unit, in x and z
        return glm::vec2(offset.x, offset.z) * (offset.y / (offset.x * offset.x + offset.z * offset.z));
    };
    const glm::vec4 piece(center.x, center.z, slope(along) + slope(across));
    corners[0] = {rear.left, {0, 0, steps, 0}, piece};
    corners[1] = {rear.right, {1, 0, steps, 0}, piece};
    corners[2] = {front.left, {0, 1, steps, 0}, piece};
    corners[3] = {front.right, {1, 1, steps, 0}, piece};
    constexpr std::array<uint32_t, IndexCount> Triangles{0, 2, 1, 1, 2, 3};
    for (size_t i = 0; i < IndexCount; ++i)
        indices[i] = firstCorner + Triangles[i];
}
}

CustomPathfinding::CustomPathfinding(const Asset<Material>& material)
{
    SetMaterial(material);
    constexpr size_t UsualLength = 1024; // cells
    _path.reserve(UsualLength);
}

void CustomPathfinding::SetMaterial(const Asset<Material>& material)
{
    _material = material ? std::make_shared<Material>(*material) : nullptr;
}

void CustomPathfinding::OnCreatePath(glm::vec3 source, glm::vec3 goal, uint32_t targetId)
{
    _source = source;
    _goal = goal;
    _currentPathTargetId = targetId;
    _token.Cancel();
    _fieldSearch.reset();
    const GameMap* map = MapManager::Instance().GetMap();
    if (!map) return;
    _token = {};
    constexpr std::chrono::seconds MaxDuration(5);
    _token.CancelAfter(MaxDuration);
    // The task shares ownership of the grids, as the player may leave the map meanwhile.
    _fieldSearch = Pool::Run(
        [grids = map->Grids(), source, goal, token = _token, gates = FindCellsAtGates(CellAt(goal))] {
            return std::make_shared<DistanceField>(DijkstraMap(*grids, source, goal, token, gates));
        },
        _token);
}

void CustomPathfinding::OnDeletePath()
{
    HidePath();
    _currentPathTargetId.reset();
    _token.Cancel();
    _fieldSearch.reset(); // also a search that has ended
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

bool CustomPathfinding::IsPathTo(glm::vec2 goal) const
{
    constexpr float MaxDistance = 2; // units
    return _isShown && glm::distance(glm::vec2(_goal.x, _goal.z), goal) <= MaxDistance;
}

void CustomPathfinding::LateUpdate()
{
    if (!MapManager::Instantiated() || !MapManager::Instance().IsMapReady()) return;
    const auto actor =
        CharacterManager::Instantiated() ? CharacterManager::Instance().GetMainEntity() : Ref<IGameEntity>();
    if (!actor) return;
    if (IsSearched())
        TakeSearchResult();
    else
        UpdateStage(actor->GetPixelPosition());
    const float opacity = GroundItemManager::LabelOpacity(); // arrows are hidden during a fight, too
    if (_isShown && _material && opacity > 0 && !_mesh->Shown().empty())
        InstancedDraw{.mesh = _mesh, .material = _material, .numbers = {opacity, 0}}.Draw();
}

void CustomPathfinding::UpdateStage(glm::vec3 actor)
{
    // May start a trace, for which StartMesh() below then waits at once: an update takes one frame less than a new
    // path.
    if (_isShown && _field && _stage == Stage::None) UpdateForActor(actor);
    switch (_stage)
    {
    case Stage::None: break;
    case Stage::FlowMap:
        Jobs::Complete(_job);
        _isUpdate = false;
        StartTrace(CellAt(_source));
        break;
    case Stage::Trace: StartMesh(); break;
    case Stage::Mesh: FinishMesh(); break;
    }
}

std::optional<glm::vec3> CustomPathfinding::NextStep(glm::vec3 actor) const
{
    if (!_isShown || !_field || _stage == Stage::FlowMap) return {};
    return _field->StepFrom(actor);
}

void CustomPathfinding::TakeSearchResult()
{
    const auto search = *std::exchange(_fieldSearch, {});
    if (search.Status() == TaskStatus::Cancelled) return;
    try
    {
        Jobs::Complete(_job);
        _field = search.Result();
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
    _job = Jobs::For(size_t(_field->size.y), BatchSize,
                     [field = _field.get()](size_t begin, size_t end) { field->MakeFlow(int(begin), int(end)); });
}

// Tells the shader how far the character has come, and builds the arrows again once a second.
void CustomPathfinding::UpdateForActor(glm::vec3 actor)
{
    constexpr double Interval = 1; // seconds
    const glm::ivec2 cell = CellAt(actor);
    if (_material) _material->values.Set("_ActorCost", float(_field->StepsAt(cell)));
    if (Clock::Time() - _lastPathUpdate <= Interval) return;
    _isUpdate = true;
    StartTrace(cell);
}

void CustomPathfinding::StartTrace(glm::ivec2 from)
{
    _stage = Stage::Trace;
    _job = Jobs::For(1, 1, [this, from, grids = MapManager::Instance().GetMap()->Grids()](size_t, size_t) {
        _isTraced = _field->TracePath(from, _path);
        if (_isTraced) _arrows = BuildPathArrows(_path, *_field, *grids);
    });
}

void CustomPathfinding::StartMesh()
{
    Jobs::Complete(_job);
    _stage = Stage::None;
    if (!_isTraced) return Log::Error("Rolldown failed!"); // the path runs in circles
    const MapManager& map = MapManager::Instance();
    for (PathArrow& arrow : _arrows)
    {
        arrow.center.y = map.GetHeight(arrow.center.x, arrow.center.z);
        arrow.cropHeight = Platform::LandView::CropAt({-arrow.center.x, arrow.center.z});
    }
    _mesh->Begin(_arrows.size() * CornerCount, _arrows.size() * IndexCount);
    _stage = Stage::Mesh;
    _job = {};
    if (_arrows.empty()) return;
    const auto fillArrows = [this, grids = map.GetMap()->Grids(), corners = _mesh->NewVertices(),
                             indices = _mesh->NewIndices()](size_t begin, size_t end) {
        constexpr float HalfLength = PathArrow::Length / 2;
        for (size_t i = begin; i < end; ++i)
        {
            const size_t firstCorner = i * CornerCount;
            FillRectangle(GetEndOfArrow(_arrows[i], -HalfLength, *grids), GetEndOfArrow(_arrows[i], HalfLength, *grids),
                          _arrows[i].steps, uint32_t(firstCorner), &corners[firstCorner], &indices[i * IndexCount]);
        }
    };
    _job = Jobs::For(_arrows.size(), BatchSize, fillArrows);
}

void CustomPathfinding::CreateMesh(const std::vector<glm::vec4>& path)
{
    const size_t segments = path.empty() ? 0 : path.size() - 1;
    _mesh = std::make_shared<FilledMesh<PathVertex>>("path");
    _mesh->Begin(segments * CornerCount, segments * IndexCount);
    for (size_t i = 0; i < segments; ++i)
    {
        constexpr float HeightAboveGround = 0.5f;
        glm::vec4 from = path[i], to = path[i + 1];
        from.y = to.y = MapManager::Instance().GetHeight(from.x, from.z) + HeightAboveGround;
        const glm::vec2 direction = glm::normalize(glm::vec2(to.x - from.x, to.z - from.z));
        const float steps = from.w;
        const size_t firstCorner = i * CornerCount;
        FillRectangle(MakeEdge(from, direction), MakeEdge(to, direction), steps, uint32_t(firstCorner),
                      &_mesh->NewVertices()[firstCorner], &_mesh->NewIndices()[i * IndexCount]);
    }
    _mesh->Finish();
}

void CustomPathfinding::FinishMesh()
{
    Jobs::Complete(_job);
    _stage = Stage::None;
    _mesh->Finish();
    if (!_isUpdate || _isShown) ShowPath(); // stays hidden if HidePath() was called during an update
}

void Pathfinding::Created()
{
    SingletonBehaviour::Created();
    _path = std::make_unique<CustomPathfinding>(_material);
}
}
