#pragma once
#include "core/Singleton.h"
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <optional>

namespace GameMain
{
// Bits of a cell of the map.
enum class AttrFlags : uint8_t { None = 0, Block = 1, Water = 2, BanPK = 4 };

// The map on which the player is. The server counts from the corner of the world; the scene from that of the map, and its x
// runs the other way. As it stands here there is no map; the real one takes its place.
class MapManager : public Singleton<MapManager>
{
public:
    virtual ~MapManager() = default;

    virtual bool IsMapReady() const { return false; } // it has been entered
    virtual std::string GetMapName() const { return {}; }

    // Between the server's x, y and the scene's x, z.
    glm::vec2 GlobalToLocalPosition(glm::vec2 global) const { return {_base.x - global.x, global.y - _base.y}; }
    glm::vec2 LocalToGlobalPosition(glm::vec2 local) const { return {_base.x - local.x, _base.y + local.y}; }

    // At a point x, z of the scene.
    virtual float GetHeight(float /*x*/, float /*z*/) const { return 0; }
    virtual bool IsAttrOn(float /*x*/, float /*z*/, AttrFlags /*flag*/) const { return false; }
    virtual std::optional<glm::vec3> GetPickingPoint() const { return {}; } // the ground that the player has touched last

    // The marks that lead a player somewhere, in the server's x, y.
    virtual void CreateTargetEffect(uint32_t /*id*/, uint32_t /*vid*/) {}
    virtual void CreateTargetEffect(uint32_t /*id*/, glm::vec2 /*global*/) {}
    virtual void DeleteTargetEffect(uint32_t /*id*/) {}

protected:
    glm::vec2 _base{0}; // the corner of the current map
};
}
