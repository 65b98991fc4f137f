#pragma once
#include "core/Constants.h"
#include "core/Singleton.h"
#include "world/GameMap.h"

namespace GameMain
{
class IGameEntity;

// Gives access to the current map. There are two kinds of positions. The server's x, y ("global") are relative to the
// corner of the world, the scene's x, z ("local") to the corner of the map. The scene's x runs the other way: it is 0
// or less on a map. Without a map, all functions return 0 or false.
class MapManager : public Singleton<MapManager>
{
public:
    MapManager() { Initialize(); }
    virtual ~MapManager() = default;
    void Initialize(); // reads the positions of all maps

    // ---- life cycle. To bring the player to another map, call Destroy, Create and Warp.
    using Singleton::Create;
    void Create(); // creates an empty map. Call Destroy() first: if there is a map, this only destroys it
    void Destroy();
    void Clear() { Destroy(); }
    virtual Task<> Warp(int32_t globalX, int32_t globalY); // loads the map at this position
    Task<> LoadMap(std::string mapName);
    // Unlike its name suggests, it unloads the current map unless that has this name; then it returns false.
    bool UnloadMap(const std::string& mapName);
    void SetMap(Ref<MapConfig> config); // called by the map's scene when it starts

    virtual bool IsMapReady() const { return _map && _map->IsReady(); } // loaded and entered
    virtual std::string GetMapName() const { return _map ? _map->GetName() : ""; }
    bool IsMapOutdoor() const { return bool(_map); }                                          // true on any map
    bool Update(float x, float y, float z) const { return _map && GameMap::Update(x, y, z); } // true on any map
    GameMap* GetMap() const { return _map.get(); }
    Ref<MapConfig> GetMapConfig() const { return _map ? _map->GetCurrentMap() : Ref<MapConfig>(); }

    // The server's settings for this map, even if the map doesn't show them.
    bool IsNight() const { return _isNight; }
    bool IsSnow() const { return _isSnow; }
    void SetNight(bool isNight) { _isNight = isNight; }
    void SetSnow(bool isSnow) { _isSnow = isSnow; }

    // ---- positions
    glm::vec2 GlobalToLocalPosition(glm::vec2 global) const { return {_base.x - global.x, global.y - _base.y}; }
    glm::vec2 LocalToGlobalPosition(glm::vec2 local) const { return {_base.x - local.x, _base.y + local.y}; }
    const MapInfo* GlobalPositionToMapInfo(int32_t globalX, int32_t globalY) const; // null = no map there
    glm::vec2 GetBasePosition() const { return IsMapReady() ? _base : glm::vec2(0); }

    // ---- the ground at a point x, z of the scene
    virtual float GetHeight(float x, float z) const; // includes objects on the ground
    virtual float GetTerrainHeight(float x, float z) const;
    Ref<Object> GetStandingObject(float x, float z) const;
    std::optional<float> GetWaterHeight(float x, float z) const;
    std::optional<glm::vec3> GetNormal(float x, float z) const;
    virtual bool IsAttrOn(float x, float z, AttrFlags flag) const; // true outside of the map
    std::optional<uint8_t> GetAttr(float x, float z) const;
    bool IsPhysicalCollision(glm::vec3 position) const { return IsAttrOn(position.x, position.z, AttrFlags::Block); }
    bool CheckAdvancing(const IGameEntity& entity) const; // true = it has to stop at an object, or without a map
    // The ground under the pointer.
    virtual std::optional<glm::vec3> GetPickingPoint() const { return _map ? _map->GetPickingPoint() : std::nullopt; }

    // ---- marks that lead the player to a goal, in the server's x, y. The first function registers a mark, the second
    // shows or moves it.
    virtual void CreateTargetEffect(uint32_t id, uint32_t vid);
    virtual void CreateTargetEffect(uint32_t id, glm::vec2 global);
    virtual void DeleteTargetEffect(uint32_t id);

    static inline int32_t (*ViewRange)() = [] { return 128; }; // how far the player wants to see characters, units

protected:
    glm::vec2 _base{0}; // the corner of the current map

private:
    // Returns null and logs an error if there is no map.
    const GameMap* GetMapOrLog(const char* function, float x, float z) const;

    std::vector<MapInfo> _maps; // by name
    std::unique_ptr<GameMap> _map;
    bool _isNight = false, _isSnow = false;

public:
    Lifetime Life;
};
}
