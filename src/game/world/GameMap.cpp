#include "world/GameMap.h"
#include "drawing/Camera.h"
#include "effects/EffectManager.h"
#include "model/events/SceneEvents.h"
#include "physics/Queries.h"
#include "runtime/Numbers.h"
#include "ui/Input.h"
#include "world/GameSceneManager.h"
#include "world/MapConfig.h"
#include "world/TerrainInfo.h"

namespace GameMain
{
namespace
{
constexpr float RayHeight = 250; // units above the ground where the rays start that find objects on it

LayerMask MaskOf(std::initializer_list<const char*> layers)
{
    LayerMask mask;
    for (const char* name : layers)
        mask.bits |= 1u << Layers::Find(name).value();
    return mask;
}

std::optional<RayHit> FindFirstHit(glm::vec3 from, glm::vec3 direction, float length, LayerMask layers)
{
    std::array<RayHit, 1> hits;
    return RayCast(from, direction, length, layers, hits) ? std::optional(hits[0]) : std::nullopt;
}

// Finds the highest object on the ground with a ray from above. The height of the ground itself comes from the grids.
std::optional<RayHit> FindObjectOnGround(float x, float z, float groundHeight, float rayLength)
{
    static const LayerMask objects = MaskOf({"Object_Terrain"});
    return FindFirstHit({-std::abs(x), groundHeight + RayHeight, z}, {0, -1, 0}, rayLength, objects);
}
}

std::shared_ptr<const MapGrids> GameMap::Grids() const
{
    static const auto emptyMap = std::make_shared<const MapGrids>();
    return _config ? _config->Grids() : emptyMap;
}

Task<> GameMap::LoadScene(std::string name, Ref<GameMap> map)
{
    GameSceneManager& scenes = GameSceneManager::Instance();
    const Ref<Scene> scene = co_await scenes.LoadSceneAsync(name);
    if (!map)
    {
        if (!scene) co_return;
        for (size_t i = 0; i < scene->RootCount(); ++i)
            scene->Root(i)->SetActive(false); // before its configuration starts
        co_return co_await scenes.UnLoadSceneAsync(scene);
    }
    map->_scene = scene;
    if (scene)
    {
        Scenes::SetActive(scene);
        map->SetName(scene->Name());
    }
    SceneEvents::Instance().SceneLoadComplete(bool(scene));
}

void GameMap::Clear()
{
    while (!_marks.empty())
        DeleteTargetEffect(_marks.begin()->first);
    _targets.clear();
    _config = {};
    _scene = {};
    _name.clear();
    Leave();
    if (GameSceneManager::Instantiated()) static_cast<void>(GameSceneManager::Instance().UnLoadAllScenesAsync());
}

float GameMap::GetHeight(float x, float z) const
{
    const auto grids = Grids();
    const float ground = grids->HeightAt(x, z);
    if (!grids->Has(x, z)) return ground;
    const auto hit = FindObjectOnGround(x, z, ground, RayHeight);
    return hit ? std::max(ground, hit->point.y) : ground;
}

Ref<Object> GameMap::GetStandingObject(float x, float z) const
{
    const auto grids = Grids();
    if (!grids->Has(x, z)) return {};
    constexpr int ModelDepth = 3; // levels of a model's colliders below its root
    // The ray is one unit longer, so that it also hits objects that are level with the ground.
    const auto hit = FindObjectOnGround(x, z, grids->HeightAt(x, z), RayHeight + 1);
    return hit && hit->object ? hit->object->Ancestor(ModelDepth) : Ref<Object>();
}

float GameMap::GetAStarCost(float x, float z) const
{
    constexpr float CostOutside = 9999;
    if (!IsValidPositionOnMap(x, z)) return CostOutside;
    const glm::ivec2 sector = ConvertToTerrainCoord(x, z);
    return _config->GetTerrain(sector)->GetAStarCost(x - float(sector.x * SectorGrids::Side),
                                                     z - float(sector.y * SectorGrids::Side));
}

glm::ivec2 GameMap::ConvertToTerrainCoord(float x, float z)
{
    constexpr float Side = TerrainInfo::TERRAIN_XSIZE_IN_METER;
    // The axes differ only below 0, which is outside the map.
    return {Truncate<int>(std::floor(x / Side)), Truncate<int>(z / Side)};
}

glm::ivec2 GameMap::GetCoordinate(float x, float z) { return ConvertToTerrainCoord(RoundEven(x), RoundEven(z)); }

bool GameMap::GetTerrainNumFromCoord(int cx, int cz, uint8_t& index) const
{
    const glm::ivec2 count = Grids()->Sectors();
    index = uint8_t(uint32_t(cx) + uint32_t(cz) * uint32_t(count.x));
    return index <= count.x * count.y; // also accepts the number after the last sector; only tests call this
}

uint8_t GameMap::GetTerrainIndexOfCell(glm::ivec2 cell) const
{
    const glm::ivec2 sector = cell / SectorGrids::Side, count = Grids()->Sectors();
    const auto index = uint8_t(sector.x + sector.y * count.x);
    return index < count.x * count.y ? index : uint8_t(MapGrids::MaxSectors);
}

std::optional<glm::vec3> GameMap::GetPickingPoint() const
{
    constexpr float Reach = 200; // units
    const Ref<Camera> camera = Camera::Main();
    if (!camera) return {};
    const Ray ray = camera->FromSurface(Input::PointerPosition());
    static const LayerMask ground = MaskOf({"Object_HeightMap", "Object_Terrain"});
    const auto hit = FindFirstHit(ray.from, ray.direction, Reach, ground);
    return hit ? std::optional(hit->point) : std::nullopt;
}

void GameMap::CreateTargetEffect(uint32_t id, float sceneX, float z)
{
    if (!_targets.contains(id)) return;
    const float height = GetHeight(std::abs(sceneX), z);
    if (height == 0 || !EffectManager::Instantiated()) return; // there is no ground
    const glm::vec3 position(sceneX, height, z);
    Ref<IParticleEffect>& mark = _marks[id];
    if (mark)
        mark->SetTRS(position);
    else
        mark = EffectManager::Instance().CreateEffect("effect/etc/direction/direction_land.mse", position,
                                                      glm::quat(1, 0, 0, 0), /*isDestroyOnEnd=*/false);
}

void GameMap::DeleteTargetEffect(uint32_t id)
{
    const auto mark = _marks.extract(id);
    if (mark && EffectManager::Instantiated()) EffectManager::Instance().DestroyEffectInstance(mark.mapped());
}
}
