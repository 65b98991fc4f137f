#include "server/Atlas.h"
#include "machine/Files.h"
#include "runtime/Find.h"
#include "tables/Csv.h"
#include <algorithm>
#include <sstream>

namespace DevServer
{
namespace
{
// Calls `visit(cell)` for each row, where cell("MapName") is its text in that column.
void EachRow(const char* file, auto visit)
{
    const std::string text = Files::Read(file).value_or("");
    CsvReader csv(text);
    std::vector<std::string> names, cells;
    csv.Next(names);
    while (csv.Next(cells)) visit([&](const char* name) { return cells.at(size_t(std::ranges::find(names, name) - names.begin())); });
}

// `place 470 536 radius=6 name=start-a`
std::map<std::string, glm::ivec2> ReadPlaces(const std::string& map, glm::ivec2 low)
{
    std::map<std::string, glm::ivec2> places;
    std::istringstream text(Files::Read(fmt::format("assets/maps/{}.txt", map)).value_or(""));
    for (std::string line; std::getline(text, line);)
    {
        std::istringstream words(line);
        std::string word;
        glm::vec2 at{0};
        if (!(words >> word >> at.x >> at.y) || word != "place") continue;
        while (words >> word)
            if (word.starts_with("name=")) places[word.substr(5)] = low + glm::ivec2(at);
    }
    return places;
}
}

Atlas::Atlas()
{
    EachRow("assets/tables/AtlasInfo.csv", [&](auto cell) {
        constexpr int Sector = 256;
        const auto pair = [&](const char* x, const char* y) { return glm::ivec2(std::stoi(cell(x)), std::stoi(cell(y))); };
        const glm::ivec2 low = pair("BaseX", "BaseY");
        _maps[cell("MapName")] = {low, low + pair("SizeX", "SizeY") * Sector, ReadPlaces(cell("MapName"), low)};
    });
    EachRow("assets/tables/AtlasConfig.csv", [&](auto cell) {
        if (EnumEmpire empire; ReadEnum(cell("EmpireId"), empire)) _homes.try_emplace(empire, cell("name"));
    });
}

bool Atlas::Holds(glm::ivec2 place) const
{
    return std::ranges::any_of(_maps, [&](const auto& one) {
        const Map& map = one.second;
        return place.x >= map.low.x && place.y >= map.low.y && place.x < map.high.x && place.y < map.high.y;
    });
}

std::optional<glm::ivec2> Atlas::Find(const std::string& map, const std::string& place) const
{
    const Map* found = FindIn(_maps, map);
    const glm::ivec2* at = found ? FindIn(found->places, place) : nullptr;
    return at ? std::optional(*at) : std::nullopt;
}

glm::ivec2 Atlas::StartOf(EnumEmpire empire) const
{
    if (_homes.empty()) return glm::ivec2(0);
    const std::string* home = FindIn(_homes, empire);
    if (!home) home = &_homes.begin()->second, empire = _homes.begin()->first;
    const auto start = Find(*home, fmt::format("start-{}", char('a' + int(empire) - 1)));
    return start ? *start : Find(*home, "square").value_or(glm::ivec2(0));
}
}
