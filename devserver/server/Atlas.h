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

// A file of the sources, such as "devserver/world.json". An installed game has copies of those that the server reads.
std::string ProjectFile(const std::string& file);

// Where the maps lie, and their named places, as the sources of the assets have them: the world is read before any table.
// Places are the server's x, y. Without these files there are no maps.
class Atlas
{
public:
    Atlas();

    bool IsEmpty() const { return _maps.empty(); }
    bool Holds(glm::vec2 place) const { return !MapAt(place).empty(); } // some map does
    struct Place
    {
        glm::vec2 at{0};
        float radius = 0;
    };
    std::optional<Place> Find(const std::string& name) const; // "map_a1/square"
    std::string MapAt(glm::vec2 place) const;                 // empty between the maps
    std::string LandAt(glm::vec2 place) const;                // the map, or the part of it that one can't leave on foot: "floor-3", "area-2"
    glm::vec2 BaseAt(glm::vec2 place) const;                  // the corner of its map
    bool IsOn(glm::vec2 place, GameMain::AttrFlags flag) const;
    glm::vec2 Reach(glm::vec2 from, glm::vec2 to) const; // as far as no wall stands on the way
    glm::vec2 OutOfWalls(glm::vec2 place) const;         // itself, or beside what stands there
    glm::ivec2 StartOf(EnumEmpire empire) const;         // on the square of its own map, or of the first one

private:
    using Sector = Asset<GameMain::SectorGrids>;
    struct Map
    {
        glm::ivec2 low, high;
        std::map<std::string, Place> places{};
        mutable std::map<std::pair<int, int>, Sector> sectors{}; // read when somebody comes there
        bool Holds(glm::vec2 place) const { return place.x >= low.x && place.y >= low.y && place.x < high.x && place.y < high.y; }
    };
    std::map<std::string, Map> _maps;
    std::map<EnumEmpire, std::string> _homes;
};
}
