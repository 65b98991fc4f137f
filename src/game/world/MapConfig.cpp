#include "world/MapConfig.h"
#include "drawing/CameraShots.h"
#include "drawing/ShaderValues.h"
#include "entities/CharacterManager.h"
#include "physics/Collider.h"
#include "runtime/Layers.h"
#include "runtime/Numbers.h"
#include "runtime/Scene.h"
#include "world/MapManager.h"

namespace GameMain
{
namespace
{
constexpr std::string_view NonNightMaps[] = {"map_n_flame_01",        "map_spiderdungeon",      "map_spiderdungeon_02",
                                             "map_spiderdungeon_03",  "map_deviltower1",        "map_monkeydungeon",
                                             "map_monkeydungeon_02",  "map_monkeydungeon_03",   "map_trent",
                                             "map_trent02",           "map_devilscatacomb",     "map_skipia_dungeon_01",
                                             "map_skipia_dungeon_02", "map_skipia_dungeon_boss"};
constexpr std::string_view NonSnowMaps[] = {
    "map_n_flame_01",       "map_n_desert_01",       "map_spiderdungeon",     "map_spiderdungeon_02",
    "map_spiderdungeon_03", "map_deviltower1",       "map_monkeydungeon",     "map_monkeydungeon_02",
    "map_monkeydungeon_03", "map_skipia_dungeon_01", "map_skipia_dungeon_02", "map_skipia_dungeon_boss"};
constexpr std::string_view AlwaysSnowMaps[] = {"map_n_snowm_01"};

constexpr size_t PlainSkyColour = 3; // index of the colour of a sky without a gradient

// Adds a sector's ground for ray casts, with the heights that characters stand on.
void AddGround(Object& sectorObject, glm::ivec2 sector, const MapGrids::Sector& grids)
{
    const Ref<Object> ground = Object::Create("Ground", sectorObject);
    ground->Layer = Layers::Find("Object_HeightMap").value();
    ground->SetPosition(glm::vec3(-sector.x, 0, sector.y) * float(SectorGrids::Side));
    constexpr int Spacing = 2; // units between two samples
    constexpr int SampleCount = SectorGrids::Side / Spacing + 1;
    const int16_t* first = &grids->heights[SectorGrids::HeightsPerRow + 1]; // after the border
    ground->Add<HeightCollider>()->SetSamples({.first = {grids, first},
                                               .columns = SampleCount,
                                               .rows = SampleCount,
                                               .stride = SectorGrids::HeightsPerRow,
                                               .spacing = {-Spacing, Spacing}}); // the scene's x is reversed
}

bool IsCurrentMapIn(std::span<const std::string_view> maps)
{
    return std::ranges::find(maps, MapManager::Instance().GetMapName()) != maps.end();
}

// Returns the light of the night: bright enough to find the way, and from one side, so that hills and houses keep their
// shapes.
Daylight MakeNight(Daylight light)
{
    const Colour black{0, 0, 0};
    light.intensity = 0.05f;
    light.hasFog = false;
    light.moon = Colour::Hex(0x7A889F);
    light.ambient = Colour::Hex(0x566382);
    light.fill = Colour::Hex(0x4A5670);
    light.toSun.y = std::max(light.toSun.y, 0.6f); // high enough to reach slopes that face away
    light.toGlow = glm::vec3(0);                   // the moon stands where its light comes from
    std::ranges::fill(light.sky, black);
    light.glow = black;
    return light;
}
}

void MapConfig::Started()
{
    Initialize();
    FindLight();
    ShaderValues::Set("_Snow", 0.0f); // the last map may have had snow
    if (!MapManager::Instantiated()) return;
    MapManager::Instance().SetMap(*this);
    Start(*this, ChangeSkyBoxColor());
}

void MapConfig::Initialize()
{
    const auto grids = std::make_shared<MapGrids>(glm::ivec2(Truncate<int32_t>(Size.x), Truncate<int32_t>(Size.y)));
    const glm::ivec2 sectors = grids->Sectors();
    _terrains.resize(size_t(sectors.x * sectors.y));
    for (int x = 0; x < sectors.x; ++x)
        for (int y = 0; y < sectors.y; ++y)
        {
            const std::string name = fmt::format("{:03}{:03}", x, y);
            const Ref<Object> sectorObject = Host()->Find(name);
            const Ref<MapHeight> heights = sectorObject ? sectorObject->Get<MapHeight>() : nullptr;
            if (!heights || !heights->Sector) continue;
            grids->SetSector({x, y}, heights->Sector.Share());
            AddGround(*sectorObject, {x, y}, heights->Sector.Share());
            _terrains[size_t(x + y * sectors.x)] = std::make_unique<MapTerrain>(name, heights->Sector.Share());
        }
    _grids = grids;
}

void MapConfig::FindLight()
{
    const auto lights = Scene::FindAll<Weather>();
    if (lights.empty()) return;
    _light = lights.back(); // of the newest scene, which is that of this map
    _day = _light->Light;
    _light->Host()->SetRotation(LookRotation(-_day.toSun));
}

Routine MapConfig::ChangeSkyBoxColor()
{
    constexpr float Delay = 0.5f; // seconds; meanwhile the server may set night or snow, and characters appear
    co_await Seconds{Delay};
    if (const Ref<Camera> camera = Camera::Main(); camera && Name != "Intro") // the intro keeps its own sky
    {
        camera->Background = _day.isGradient ? std::nullopt : std::optional(_day.sky[PlainSkyColour]);
        ToggleDayMode(MapManager::Instance().IsNight());
        ToggleSnowMode(MapManager::Instance().IsSnow());
    }
    if (World::Light.hasFog) World::Light.PublishFog();
    for (const Ref<IGameEntity>& entity : CharacterManager::Instance().GetEntities())
        if (entity) entity->SetPixelPosition(entity->GetPixelPosition(), false); // on the new ground
}

void MapConfig::SetLight(const Daylight& light)
{
    if (!_light) return;
    _light->Light = light;
    if (_light->IsActive()) World::Light = light;
}

bool MapConfig::ToggleDayMode(bool isNightMode)
{
    const bool isNight = isNightMode && !IsCurrentMapIn(NonNightMaps);
    const Daylight light = isNight ? MakeNight(_day) : _day;
    if (const Ref<Camera> camera = Camera::Main(); camera && !_day.isGradient)
        camera->Background = light.sky[PlainSkyColour];
    SetLight(light);
    return isNight;
}

void MapConfig::ToggleSnowMode(bool isSnow)
{
    const bool neverSnows = IsCurrentMapIn(NonSnowMaps), neverDark = IsCurrentMapIn(NonNightMaps);
    const bool isSnowing = IsCurrentMapIn(AlwaysSnowMaps) || (isSnow && !neverSnows);
    const Shot* shot = Camera::Main() ? Shot::Live() : nullptr;
    const auto showAtCamera = [&](const char* name, bool isShown) {
        const Ref<Object> object = shot ? shot->Host()->Find(name) : Ref<Object>();
        if (object) object->SetActive(isShown);
    };
    showAtCamera("SnowParticle", isSnowing);
    showAtCamera("Fireflies", !isSnowing && !neverSnows && !neverDark); // deserts and caves have none
    ShaderValues::Set("_Snow", isSnowing ? 1.0f : 0.0f);
}
}
