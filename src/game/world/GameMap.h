#pragma once
#include "map/MapGrids.h"
#include "runtime/Scene.h"
#include "runtime/Task.h"

namespace GameMain
{
class IParticleEffect;
class MapConfig;

// The current map: its scene and its ground. Positions x, z are relative to the map's corner; in the scene, x has the
// opposite sign. A sector is a square of 256 x 256 units.
class GameMap final : public Referable
{
public:
    const std::string& GetName() const { return _name; }
    void SetName(std::string name) { _name = std::move(name); }
    bool IsPrivateShopMap() const { return IsPrivateShopMap(_name); }
    static bool IsPrivateShopMap(std::string_view map) { return map == "map_privateshop"; }
    bool IsReady() const { return _isReady; }
    void Enter() { _isReady = true; }
    void Leave() { _isReady = false; }

    void SetCurrentMap(Ref<MapConfig> config) { _config = config; }
    Ref<MapConfig> GetCurrentMap() const { return _config; } // null once its scene is unloaded
    std::shared_ptr<const MapGrids> Grids() const;           // an empty map without a configuration

    // Loads the scene with this map's name and tells the screens. If this map is destroyed meanwhile, the scene is
    // unloaded at once.
    Task<> Load() { return LoadScene(_name, *this); }
    bool IsMapLoaded() const { return bool(_scene); }
    static bool Update(float, float, float) { return true; } // always the whole map is loaded
    // Call it before destroying the map: it unloads the scene. Not at the end of the program, when all scenes go.
    void Clear();

    // ---- the ground
    float GetTerrainHeight(float x, float z) const { return Grids()->HeightAt(x, z); }
    float GetHeight(float x, float z) const; // includes objects on the ground, up to 250 units above it
    // Returns the object on which a character would stand there; null = none.
    Ref<Object> GetStandingObject(float x, float z) const;
    std::optional<glm::vec3> GetNormal(float x, float z) const { return Grids()->NormalAt(x, z); }
    std::optional<float> GetWaterHeight(float x, float z) const { return Grids()->WaterAt(x, z); }
    std::optional<uint8_t> GetAttr(float x, float z) const { return Grids()->CellAt(x, z); }
    bool IsAttrOn(float x, float z, AttrFlags flag) const { return Grids()->IsAttrOn(x, z, flag); }
    // Here, x may also be that of the scene.
    bool IsBlock(float x, float z) const { return IsAttrOn(std::abs(x), z, AttrFlags::Block); }
    bool IsValidPositionOnMap(float x, float z) const { return Grids()->Has(x, z); }
    float GetAStarCost(float x, float z) const;       // see MapTerrain; 9999 outside
    std::optional<glm::vec3> GetPickingPoint() const; // the ground under the pointer, in the scene

    // ---- sectors
    static constexpr int MAX_MAPSIZE = 256, LOAD_SIZE_WIDTH = 1; // sizes of old maps, which were loaded in pieces
    // Below 0, x is rounded down, but z towards 0. Positions on the map are never below 0.
    static glm::ivec2 ConvertToTerrainCoord(float x, float z);
    static glm::ivec2 GetCoordinate(float x, float z);                 // rounds to whole units first
    bool GetTerrainNumFromCoord(int cx, int cz, uint8_t& index) const; // false above the number of sectors
    // 255 beyond the last sector. Other cells outside the map aren't recognised.
    uint8_t GetTerrainIndexOfCell(glm::ivec2 cell) const;
    static float PatchPositionX(float lx, float /*addPatchSize*/) { return lx; } // only old maps have patches

    // ---- marks on the ground, by the server's ID. The first function registers a mark, the second shows or moves it.
    void CreateTargetEffect(uint32_t id, uint32_t vid) { _targets.try_emplace(id, vid); }
    void CreateTargetEffect(uint32_t id, float sceneX, float z);
    void DeleteTargetEffect(uint32_t id);

private:
    static Task<> LoadScene(std::string name, Ref<GameMap> map);

    std::string _name;
    bool _isReady = false;
    Ref<MapConfig> _config;
    Ref<Scene> _scene;
    std::map<uint32_t, uint32_t> _targets;           // by mark: the VID of its target, which nothing uses yet
    std::map<uint32_t, Ref<IParticleEffect>> _marks; // those that are shown
};
}
