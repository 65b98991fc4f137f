#pragma once
#include "core/Enumerations.h"
#include <glm/vec2.hpp>
#include <map>
#include <optional>
#include <string>

namespace DevServer
{
using namespace VuriZaz;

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
    glm::ivec2 StartOf(EnumEmpire empire) const;              // on the square of its own map, or of the first one

private:
    struct Map
    {
        glm::ivec2 low, high;
        std::map<std::string, Place> places{};
        bool Holds(glm::vec2 place) const { return place.x >= low.x && place.y >= low.y && place.x < high.x && place.y < high.y; }
    };
    std::map<std::string, Map> _maps;
    std::map<EnumEmpire, std::string> _homes;
};
}
