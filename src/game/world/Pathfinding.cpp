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
constexpr size_t Batch = 16; // rows or arrows per job
constexpr float HalfWidth = PathArrow::Wide / 2;

struct Edge // across the way
{
    glm::vec3 left, right;
};
Edge EdgeAt(glm::vec3 place, glm::vec2 way)
{
    const glm::vec3 side = glm::vec3(-way.y, 0, way.x) * HalfWidth;
    return {place + side, place - side};
}

// Returns one end of an arrow: along the slope of the ground, level on a bridge, and never below water.
Edge EdgeOf(const PathArrow& arrow, float ahead, const MapGrids& grids)
{
    constexpr float Above = 0.1f;
    Edge edge = EdgeAt(arrow.middle + glm::vec3(arrow.direction.x, 0, arrow.direction.y) * ahead, arrow.direction);
    const float ground = grids.HeightAt(-arrow.middle.x, arrow.middle.z);
    const bool isOnGround = std::abs(arrow.middle.y - ground) < Above;
    for (glm::vec3* end : {&edge.left, &edge.right})
    {
        if (isOnGround) end->y += grids.HeightAt(-end->x, end->z) - ground;
        end->y = std::max(end->y, grids.WaterAt(-end->x, end->z).value_or(end->y)) + Above + arrow.over;
    }
    return edge;
}

// Fills in the four corners and two triangles of one segment.
void FillSegment(const Edge& begin, const Edge& end, float steps, uint32_t firstCorner, PathVertex* corner,
                 uint32_t* indices)
{
    const glm::vec3 middle = (begin.left + begin.right + end.left + end.right) / 4.0f,
                    along = (end.left + end.right - begin.left - begin.right) / 2.0f,
                    side = (begin.left + end.left - begin.right - end.right) / 2.0f;
    const auto rise = [](glm::vec3 way) { return glm::vec2(way.x, way.z) * (way.y / (way.x * way.x + way.z * way.z)); };
    const glm::vec4 piece(middle.x, middle.z, rise(along) + rise(side));
    corner[0] = {begin.left, {0, 0, steps, 0}, piece};
    corner[1] = {begin.right, {1, 0, steps, 0}, piece};
    corner[2] = {end.left, {0, 1, steps, 0}, piece};
    corner[3] = {end.right, {1, 1, steps, 0}, piece};
    for (size_t k = 0; k < 6; ++k)
        indices[k] = firstCorner + std::array{0u, 2u, 1u, 1u, 2u, 3u}[k];
}
}

CustomPathfinding::CustomPathfinding(const Asset<Material>& material)
{
    SetMaterial(material);
    _path.reserve(1024);
}

void CustomPathfinding::SetMaterial(const Asset<Material>& material)
{
    _material = material ? std::make_shared<Material>(*material) : nullptr;
}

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
    // The task shares ownership of the grids, as the player may leave the map meanwhile.
    _flood = Pool::Run(
        [grids = map->Grids(), source, goal, token = _token] {
            return std::make_shared<DistanceField>(DijkstraMap(*grids, source, goal, token));
        },
        _token);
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
    const auto actor =
        CharacterManager::Instantiated() ? CharacterManager::Instance().GetMainEntity() : Ref<IGameEntity>();
    if (!actor) return;
    if (_flood && _flood->Ended())
        TakeField();
    else
    {
        if (_isShown && _field && _stage == Stage::None) FollowActor(actor->GetPixelPosition());
        switch (_stage)
        {
        case Stage::None: break;
        case Stage::Mesh: EndMesh(); break;
        case Stage::Trace: StartMesh(); break;
        case Stage::FlowMap:
            Jobs::Complete(_job);
            _isReroll = false;
            StartTrace(CellAt(_source));
        }
    }
    const float share = GroundItemManager::LabelOpacity();
    if (_isShown && _material && share > 0 && !_mesh->Shown().empty())
        InstancedDraw{.mesh = _mesh, .material = _material, .numbers = {share, 0}}.Draw();
}

std::optional<glm::vec3> CustomPathfinding::NextStep(glm::vec3 actor) const
{
    if (!_isShown || !_field || _stage == Stage::FlowMap) return {};
    return _field->StepFrom(actor);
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
    _job = Jobs::For(size_t(_field->size.y), Batch,
                     [field = _field.get()](size_t begin, size_t end) { field->MakeFlow(int(begin), int(end)); });
}

void CustomPathfinding::FollowActor(glm::vec3 actor)
{
    constexpr double EachSeconds = 1;
    const glm::ivec2 cell = CellAt(actor);
    if (_material) _material->values.Set("_ActorCost", float(_field->StepsAt(cell)));
    if (Clock::Time() - _lastPathUpdate <= EachSeconds) return;
    _isReroll = true;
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
    if (!_isTraced) return Log::Error("Rolldown failed!");
    const MapManager& map = MapManager::Instance();
    for (PathArrow& arrow : _arrows)
    {
        arrow.middle.y = map.GetHeight(arrow.middle.x, arrow.middle.z);
        arrow.over = Platform::LandView::CropAt({-arrow.middle.x, arrow.middle.z});
    }
    _mesh->Begin(_arrows.size() * 4, _arrows.size() * 6);
    _stage = Stage::Mesh;
    _job = {};
    if (_arrows.empty()) return;
    _job = Jobs::For(_arrows.size(), Batch,
                     [this, grids = map.GetMap()->Grids(), vertices = _mesh->NewVertices(),
                      indices = _mesh->NewIndices()](size_t begin, size_t end) {
                         constexpr float Ahead = PathArrow::Long / 2;
                         for (size_t i = begin; i < end; ++i)
                             FillSegment(EdgeOf(_arrows[i], -Ahead, *grids), EdgeOf(_arrows[i], Ahead, *grids),
                                         _arrows[i].steps, uint32_t(i * 4), &vertices[i * 4], &indices[i * 6]);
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
        const glm::vec2 way = glm::normalize(glm::vec2(to.x - from.x, to.z - from.z));
        FillSegment(EdgeAt(from, way), EdgeAt(to, way), from.w, uint32_t(i * 4), &_mesh->NewVertices()[i * 4],
                    &_mesh->NewIndices()[i * 6]);
    }
    _mesh->Finish();
}

void CustomPathfinding::EndMesh()
{
    Jobs::Complete(_job);
    _stage = Stage::None;
    _mesh->Finish();
    if (!_isReroll || _isShown) ShowPath(); // stays hidden if it was hidden meanwhile
}

void Pathfinding::Created()
{
    SingletonBehaviour::Created();
    _path = std::make_unique<CustomPathfinding>(_material);
}
}
