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

// The positions and named places of all maps, read from the asset sources, because the world is read before any table
// is loaded. Positions are the server's x, y. Without these files there are no maps.
class Atlas
{
public:
    Atlas();

    bool IsEmpty() const { return _maps.empty(); }
    bool Holds(glm::vec2 place) const { return !MapAt(place).empty(); } // whether any map contains it
    struct Place
    {
        glm::vec2 at{0};
        float radius = 0;
    };
    std::optional<Place> Find(const std::string& name) const; // "map_a1/square"
    std::string MapAt(glm::vec2 place) const;                 // empty between the maps
    // The map and, if it has any, the part that can't be left on foot: "map/floor-3".
    std::string LandAt(glm::vec2 place) const;
    glm::vec2 BaseAt(glm::vec2 place) const; // the low corner of its map
    bool IsOn(glm::vec2 place, GameMain::AttrFlags flag) const;
    glm::vec2 Reach(glm::vec2 from, glm::vec2 to) const; // the last point before a wall or water
    glm::vec2 OutOfWalls(glm::vec2 place) const;         // the position itself, or the nearest free one
    glm::ivec2 StartOf(EnumEmpire empire) const;         // the start point, or else the square, of its home map

private:
    using Sector = Asset<GameMain::SectorGrids>;
    struct Map
    {
        glm::ivec2 low, high;
        std::map<std::string, Place> places{};
        mutable std::map<std::pair<int, int>, Sector> sectors{}; // loaded when first needed
        bool Holds(glm::vec2 place) const
        {
            return place.x >= low.x && place.y >= low.y && place.x < high.x && place.y < high.y;
        }
    };
    std::map<std::string, Map> _maps;
    std::map<EnumEmpire, std::string> _homes;
};
}
