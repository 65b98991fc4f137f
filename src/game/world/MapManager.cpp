#include "world/MapManager.h"
#include "actors/IActor.h"
#include "core/TextureManager.h"
#include "data/WorldTables.h"
#include "drawing/Camera.h"
#include "entities/IGameEntity.h"
#include "machine/Application.h"
#include "model/events/SceneEvents.h"
#include "runtime/Layers.h"
#include "world/MapConfig.h"

namespace GameMain
{
namespace
{
// Sets how far the main camera shows characters and their shadows; half as far inside the tower, which is crowded.
void SetViewRange(std::string_view mapName)
{
    const Ref<Camera> camera = Camera::Main();
    if (!camera) return;
    const float range = float(MapManager::ViewRange()) * (mapName.ends_with("map_deviltower1") ? 0.5f : 1);
    for (const char* name : {"GameEntity", "Entity_BlobShadow"})
        if (const auto layer = Layers::Find(name)) camera->CullDistances[size_t(*layer)] = range;
}
}

void MapManager::Initialize()
{
    _maps.clear();
    for (const MetaData::AtlasInfo& row : MetaData::AtlasInfo::All())
    {
        MapInfo map{std::string(row.MapName), uint32_t(row.BaseX), uint32_t(row.BaseY), uint32_t(row.SizeX),
                    uint32_t(row.SizeY)};
        map.EndX = map.BaseX + map.SizeX * SectorGrids::Side;
        map.EndY = map.BaseY + map.SizeY * SectorGrids::Side;
        _maps.push_back(std::move(map));
    }
    std::ranges::sort(_maps, {}, &MapInfo::Name);
}

void MapManager::Create()
{
    if (_map)
        Destroy(); // the next call creates a map
    else
        _map = std::make_unique<GameMap>();
}

void MapManager::Destroy()
{
    if (!_map) return;
    if (const std::string& name = _map->GetName(); !name.empty() && TextureManager::Instantiated())
    {
        TextureManager::Instance().Release("ui/Atlas/" + name + "_atlas.png");
        TextureManager::Instance().Release("ui/MiniMap/" + name + ".png");
    }
    _map->Clear();
    _map.reset();
}

bool MapManager::UnloadMap(const std::string& mapName)
{
    if (!mapName.empty() && GetMapName() == mapName)
    {
        Log::Info("{}: Unload Map Failed", mapName);
        return false;
    }
    Destroy();
    return true;
}

void MapManager::SetMap(Ref<MapConfig> config)
{
    if (!_map) return;
    _map->Leave();
    _map->SetName(config->Name);
    _map->SetCurrentMap(config);
    _map->Enter();
}

Task<> MapManager::Warp(int32_t globalX, int32_t globalY)
{
    const MapInfo* info = GlobalPositionToMapInfo(globalX, globalY);
    if (!info || !_map)
    {
        Log::Error("NOT_FOUND_GLOBAL_POSITION({}, {})", globalX, globalY);
        co_return;
    }
    const Ref<GameMap> map = *_map;
    const std::string name = info->Name;
    _base = {info->BaseX, info->BaseY};
    SetViewRange(name);
    co_await LoadMap(name);
    if (map && !map->IsReady()) Log::Error("LoadMap Failed({}, {}, {})", name, globalX, globalY);
}

Task<> MapManager::LoadMap(std::string mapName)
{
    const Ref<GameMap> map = *_map;
    SceneEvents::Instance().OnMapLeave();
    map->Leave();
    map->SetName(mapName);
    _isNight = _isSnow = false;
    co_await map->Load();
    if (!map) co_return; // the player has gone on to another map
    if (!map->IsMapLoaded())
    {
        Log::Error("MapManager.LoadMap() Map Load Failed");
        co_return;
    }
    co_await Yield{}; // the map's configuration starts later in this frame
    if (!map) co_return;
    map->Enter();
    SceneEvents::Instance().OnMapEnter();
    Application::ReturnMemory(); // of the last map, while the loading screen is still shown
}

const MapInfo* MapManager::GlobalPositionToMapInfo(int32_t globalX, int32_t globalY) const
{
    const auto isBetween = [](int64_t value, uint32_t begin, uint32_t end) { return value >= begin && value < end; };
    const auto found = std::ranges::find_if(_maps, [&](const MapInfo& map) {
        return isBetween(globalX, map.BaseX, map.EndX) && isBetween(globalY, map.BaseY, map.EndY);
    });
    return found == _maps.end() ? nullptr : &*found;
}

const GameMap* MapManager::GetMapOrLog(const char* function, float x, float z) const
{
    if (!_map) Log::Error("MapManager.{}({}, {}) - Accessing in a not initialized map", function, x, z);
    return _map.get();
}

float MapManager::GetHeight(float x, float z) const
{
    const GameMap* map = GetMapOrLog("GetHeight", x, z);
    return map ? map->GetHeight(std::abs(x), z) : 0;
}

float MapManager::GetTerrainHeight(float x, float z) const
{
    const GameMap* map = GetMapOrLog("GetTerrainHeight", x, z);
    return map ? map->GetTerrainHeight(std::abs(x), z) : 0;
}

Ref<Object> MapManager::GetStandingObject(float x, float z) const
{
    const GameMap* map = GetMapOrLog("GetStandingObject", x, z);
    return map ? map->GetStandingObject(std::abs(x), z) : Ref<Object>();
}

std::optional<float> MapManager::GetWaterHeight(float x, float z) const
{
    const GameMap* map = GetMapOrLog("GetWaterHeight", x, z);
    return map ? map->GetWaterHeight(std::abs(x), z) : std::nullopt;
}

std::optional<glm::vec3> MapManager::GetNormal(float x, float z) const
{
    return _map && _map->IsReady() ? _map->GetNormal(std::abs(x), z) : std::nullopt;
}
bool MapManager::IsAttrOn(float x, float z, AttrFlags flag) const
{
    return _map && _map->IsReady() && _map->IsAttrOn(std::abs(x), z, flag);
}
std::optional<uint8_t> MapManager::GetAttr(float x, float z) const
{
    return _map && _map->IsReady() ? _map->GetAttr(std::abs(x), z) : std::nullopt;
}

bool MapManager::CheckAdvancing(const IGameEntity& entity) const
{
    if (!IsMapReady()) return true;
    const Ref<IActor> actor = entity.GetActor();
    return actor && actor->AvoidObject();
}

void MapManager::CreateTargetEffect(uint32_t id, uint32_t vid)
{
    if (_map) _map->CreateTargetEffect(id, vid);
}

void MapManager::CreateTargetEffect(uint32_t id, glm::vec2 global)
{
    const glm::vec2 position = GlobalToLocalPosition(global);
    if (_map) _map->CreateTargetEffect(id, position.x, position.y);
}

void MapManager::DeleteTargetEffect(uint32_t id)
{
    if (_map) _map->DeleteTargetEffect(id);
}
}
