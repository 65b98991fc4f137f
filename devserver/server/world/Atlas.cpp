#include "server/world/Atlas.h"
#include "assets/Assets.h"
#include "machine/Files.h"
#include "machine/Folders.h"
#include "runtime/Find.h"
#include "tables/Csv.h"
#include <algorithm>
#include <sstream>

namespace DevServer
{
namespace
{
constexpr float Infinity = std::numeric_limits<float>::max();

// Calls `visit(cell)` for each row of a table's source, where cell("MapName") is the text in that column.
void ForEachRow(const char* file, auto visit)
{
    const std::string text = Files::Read(ProjectFile(file)).value_or("");
    CsvReader csv(text);
    std::vector<std::string> names, cells;
    csv.Next(names);
    while (csv.Next(cells))
        visit([&](const char* name) { return cells.at(size_t(std::ranges::find(names, name) - names.begin())); });
}

// Reads the lines of a map's source that name places: "place 470 536 radius=6 name=start-a"
std::map<std::string, Atlas::Place> ReadPlaces(const std::string& map, glm::vec2 origin)
{
    constexpr std::string_view Name = "name=", Radius = "radius=";
    std::map<std::string, Atlas::Place> places;
    std::istringstream text(Files::Read(ProjectFile(fmt::format("assets/maps/{}.txt", map))).value_or(""));
    for (std::string line; std::getline(text, line);)
    {
        std::istringstream words(line);
        std::string word;
        glm::vec2 onMap{0};
        if (!(words >> word >> onMap.x >> onMap.y) || word != "place") continue;
        Atlas::Place place{origin + onMap};
        std::string name;
        while (words >> word)
            if (word.starts_with(Name))
                name = word.substr(Name.size());
            else if (word.starts_with(Radius))
                place.radius = std::stof(word.substr(Radius.size()));
        if (!name.empty()) places[name] = place;
    }
    return places;
}
}

std::string ProjectFile(const std::string& file)
{
    const std::string copy = Folders::Game() + "/server/" + file;
    return Files::Exists(copy) ? copy : file;
}

Atlas::Atlas()
{
    ForEachRow("assets/tables/AtlasInfo.csv", [&](auto cell) {
        constexpr int SectorSide = 256;                // units
        constexpr std::string_view Prefix = "ruvek2_"; // names of map files don't have it
        const auto pair = [&](const char* x, const char* y) {
            return glm::ivec2(std::stoi(cell(x)), std::stoi(cell(y)));
        };
        const glm::ivec2 min = pair("BaseX", "BaseY");
        std::string name = cell("MapName");
        if (name.starts_with(Prefix)) name.erase(0, Prefix.size());
        _maps[name] = {min, min + pair("SizeX", "SizeY") * SectorSide, ReadPlaces(name, min)};
    });
    ForEachRow("assets/tables/AtlasConfig.csv", [&](auto cell) {
        if (EnumEmpire empire; ReadEnum(cell("EmpireId"), empire)) _homes.try_emplace(empire, cell("name"));
    });
}

// ---- places

std::optional<Atlas::Place> Atlas::Find(const std::string& name) const
{
    const size_t slash = std::min(name.find('/'), name.size());
    const Map* map = FindIn(_maps, name.substr(0, slash));
    const Place* place = map ? FindIn(map->places, name.substr(std::min(slash + 1, name.size()))) : nullptr;
    return place ? std::optional(*place) : std::nullopt;
}

// An empire without a home map starts where the first one does.
glm::ivec2 Atlas::StartPositionOf(EnumEmpire empire) const
{
    if (_homes.empty()) return glm::ivec2(0);
    auto home = _homes.find(empire);
    if (home == _homes.end()) home = _homes.begin();
    const char letter = char('a' + int(home->first) - 1);
    const auto start = Find(fmt::format("{}/start-{}", home->second, letter));
    return start ? start->position : Find(home->second + "/square").value_or(Place{}).position;
}

// ---- maps

std::string Atlas::MapAt(glm::vec2 position) const
{
    const auto found = std::ranges::find_if(_maps, [&](const auto& entry) { return entry.second.Contains(position); });
    return found == _maps.end() ? "" : found->first;
}

// The parts of a map are around places with certain names. The nearest one counts.
std::string Atlas::AreaAt(glm::vec2 position) const
{
    std::string name = MapAt(position);
    const Map* map = FindIn(_maps, name);
    if (!map) return name;
    std::string part;
    float minDistance = Infinity;
    for (const auto& [placeName, place] : map->places)
    {
        if (!placeName.starts_with("floor-") && !placeName.starts_with("area-")) continue;
        const float distance = glm::distance(place.position, position);
        if (distance >= minDistance) continue;
        minDistance = distance;
        part = "/" + placeName;
    }
    return name + part;
}

glm::vec2 Atlas::MapOriginAt(glm::vec2 position) const
{
    const Map* map = FindIn(_maps, MapAt(position));
    return map ? glm::vec2(map->min) : glm::vec2(0);
}

// ---- the ground

bool Atlas::HasAttribute(glm::vec2 position, GameMain::AttrFlags flag) const
{
    constexpr int Side = GameMain::SectorGrids::Side;
    for (const auto& [name, map] : _maps)
    {
        if (!map.Contains(position)) continue;
        const glm::ivec2 cell = glm::ivec2(position) - map.min;
        const int column = cell.x / Side, row = cell.y / Side; // of the sector
        const auto [entry, isNew] = map.sectors.try_emplace({column, row});
        Sector& sector = entry->second;
        if (isNew)
            sector = Assets::LoadNow<GameMain::SectorGrids>(fmt::format("{}/{:03}{:03}.sector", name, column, row));
        return sector && GameMain::HasAttr(sector->CellAt(cell.x % Side, cell.y % Side), flag);
    }
    return false;
}

glm::vec2 Atlas::StopBeforeObstacle(glm::vec2 from, glm::vec2 to) const
{
    constexpr float StepLength = 0.5f, MaxDistance = 100; // units; longer ways are checked in longer steps
    const int steps = int(std::min(glm::distance(from, to), MaxDistance) / StepLength) + 1;
    glm::vec2 last = from;
    for (int i = 1; i <= steps; ++i)
    {
        const glm::vec2 next = glm::mix(from, to, float(i) / float(steps));
        if (!IsFree(next)) return last;
        last = next;
    }
    return last;
}

// Searches in growing squares around the position, up to 100 units away.
glm::vec2 Atlas::NearestWalkable(glm::vec2 position) const
{
    constexpr int MaxRing = 100;
    const auto isFree = [this](glm::vec2 candidate) {
        return Contains(candidate) && !HasAttribute(candidate, GameMain::AttrFlags::Block);
    };
    if (!Contains(position) || isFree(position)) return position;
    glm::vec2 nearest = position;
    float minDistance = Infinity;
    for (int ring = 1; ring <= MaxRing && float(ring) < minDistance; ++ring)
        for (int i = -ring; i <= ring; ++i)
            for (const glm::vec2 offset :
                 {glm::vec2(i, -ring), glm::vec2(i, ring), glm::vec2(-ring, i), glm::vec2(ring, i)})
                if (glm::length(offset) < minDistance && isFree(position + offset))
                {
                    nearest = position + offset;
                    minDistance = glm::length(offset);
                }
    return nearest;
}
}
