#pragma once
#include "core/Enumerations.h"
#include "map/MapGrids.h"
#include <glm/vec2.hpp>
#include <map>
#include <optional>
#include <string>

namespace DevServer
{
using namespace VuriZaz;

// Returns the path of a source file such as "devserver/world.json", or of the copy that an installed game has of it.
std::string ProjectFile(const std::string& file);

// The ground and the named places of all maps. It reads them from the asset sources, because the world is read before
// any table is loaded; without these files there are no maps. Positions are the server's x, y, in units.
class Atlas
{
public:
    Atlas();

    struct Place
    {
        glm::vec2 position{0};
        float radius = 0;
    };
    std::optional<Place> Find(const std::string& name) const; // "map_a1/square"
    glm::ivec2 StartPositionOf(EnumEmpire empire) const;      // the start point, or else the square, of its home map

    bool IsEmpty() const { return _maps.empty(); }
    bool Contains(glm::vec2 position) const { return !MapAt(position).empty(); } // whether any map does
    std::string MapAt(glm::vec2 position) const;                                 // empty between the maps
    // Returns the map and, if it has any, its part that can't be left on foot: "map/floor-3".
    std::string AreaAt(glm::vec2 position) const;
    glm::vec2 MapOriginAt(glm::vec2 position) const; // the corner of the map with the lowest x and y

    bool HasAttribute(glm::vec2 position, GameMain::AttrFlags flag) const;
    bool IsFree(glm::vec2 position) const // neither in a wall nor in water
    {
        return !HasAttribute(position, GameMain::AttrFlags::Block) &&
               !HasAttribute(position, GameMain::AttrFlags::Water);
    }
    glm::vec2 StopBeforeObstacle(glm::vec2 from, glm::vec2 to) const; // the last point before a wall or water, or `to`
    glm::vec2 NearestWalkable(glm::vec2 position) const;              // the position itself if it isn't in a wall

private:
    using Sector = Asset<GameMain::SectorGrids>;
    struct Map
    {
        glm::ivec2 min, max; // corners
        std::map<std::string, Place> places{};
        mutable std::map<std::pair<int, int>, Sector> sectors{}; // loaded when first needed
        bool Contains(glm::vec2 position) const
        {
            return position.x >= min.x && position.y >= min.y && position.x < max.x && position.y < max.y;
        }
    };
    std::map<std::string, Map> _maps;
    std::map<EnumEmpire, std::string> _homes; // maps
};
}
