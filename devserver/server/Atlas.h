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
    bool Holds(glm::ivec2 place) const; // some map does
    std::optional<glm::ivec2> Find(const std::string& map, const std::string& place) const;
    glm::ivec2 StartOf(EnumEmpire empire) const; // on the square of its own map, or of the first one

private:
    struct Map
    {
        glm::ivec2 low, high;
        std::map<std::string, glm::ivec2> places{};
    };
    std::map<std::string, Map> _maps;
    std::map<EnumEmpire, std::string> _homes;
};
}
