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
constexpr float AboveGround = 250; // start of the rays that find objects on the ground

LayerMask MaskOf(std::initializer_list<const char*> layers)
{
    LayerMask mask;
    for (const char* name : layers)
        mask.bits |= 1u << Layers::Find(name).value();
    return mask;
}

std::optional<RayHit> FirstHit(glm::vec3 from, glm::vec3 way, float length, LayerMask layers)
{
    std::array<RayHit, 1> hits;
    return RayCast(from, way, length, layers, hits) ? std::optional(hits[0]) : std::nullopt;
}

// Finds objects on the ground. The height of the ground itself comes from the grids.
std::optional<RayHit> LookDown(float x, float z, float ground, float length)
{
    static const LayerMask things = MaskOf({"Object_Terrain"});
    return FirstHit({-std::abs(x), ground + AboveGround, z}, {0, -1, 0}, length, things);
}
}

std::shared_ptr<const MapGrids> GameMap::Grids() const
{
    static const auto nothing = std::make_shared<const MapGrids>();
    return _config ? _config->Grids() : nothing;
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
    const auto hit = LookDown(x, z, ground, AboveGround);
    return hit ? std::max(ground, hit->point.y) : ground;
}

Ref<Object> GameMap::GetStandingObject(float x, float z) const
{
    const auto grids = Grids();
    if (!grids->Has(x, z)) return {};
    const auto hit = LookDown(x, z, grids->HeightAt(x, z), AboveGround + 1);
    return hit && hit->object ? hit->object->Ancestor(3) : Ref<Object>();
}

float GameMap::GetAStarCost(float x, float z) const
{
    constexpr float Outside = 9999;
    if (!IsValidPositionOnMap(x, z)) return Outside;
    const glm::ivec2 sector = ConvertToTerrainCoord(x, z);
    return _config->GetTerrain(sector)->GetAStarCost(x - float(sector.x * SectorGrids::Side),
                                                     z - float(sector.y * SectorGrids::Side));
}

glm::ivec2 GameMap::ConvertToTerrainCoord(float x, float z)
{
    constexpr float Side = TerrainInfo::TERRAIN_XSIZE_IN_METER;
    return {Truncate<int>(std::floor(x / Side)), Truncate<int>(z / Side)};
}

glm::ivec2 GameMap::GetCoordinate(float x, float z) { return ConvertToTerrainCoord(RoundEven(x), RoundEven(z)); }

bool GameMap::GetTerrainNumFromCoord(int cx, int cz, uint8_t& index) const
{
    const glm::ivec2 count = Grids()->Sectors();
    index = uint8_t(uint32_t(cx) + uint32_t(cz) * uint32_t(count.x));
    return index <= count.x * count.y;
}

uint8_t GameMap::GetTerrainIndexOfCell(glm::ivec2 cell) const
{
    const glm::ivec2 sector = cell / SectorGrids::Side, count = Grids()->Sectors();
    const auto index = uint8_t(sector.x + sector.y * count.x);
    return index < count.x * count.y ? index : uint8_t(MapGrids::MostSectors);
}

std::optional<glm::vec3> GameMap::GetPickingPoint() const
{
    constexpr float Reach = 200;
    const Ref<Camera> camera = Camera::Main();
    if (!camera) return {};
    const Ray ray = camera->FromSurface(Input::PointerPosition());
    static const LayerMask ground = MaskOf({"Object_HeightMap", "Object_Terrain"});
    const auto hit = FirstHit(ray.from, ray.way, Reach, ground);
    return hit ? std::optional(hit->point) : std::nullopt;
}

void GameMap::CreateTargetEffect(uint32_t id, float sceneX, float z)
{
    if (!_targets.contains(id)) return;
    const float height = GetHeight(std::abs(sceneX), z);
    if (height == 0 || !EffectManager::Instantiated()) return; // there is no ground
    const glm::vec3 place(sceneX, height, z);
    Ref<IParticleEffect>& mark = _marks[id];
    if (mark)
        mark->SetTRS(place);
    else
        mark = EffectManager::Instance().CreateEffect("effect/etc/direction/direction_land.mse", place,
                                                      glm::quat(1, 0, 0, 0), false);
}

void GameMap::DeleteTargetEffect(uint32_t id)
{
    const auto mark = _marks.extract(id);
    if (mark && EffectManager::Instantiated()) EffectManager::Instance().DestroyEffectInstance(mark.mapped());
}
}
