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
// Calls `visit(cell)` for each row, where cell("MapName") is its text in that column.
void EachRow(const char* file, auto visit)
{
    const std::string text = Files::Read(ProjectFile(file)).value_or("");
    CsvReader csv(text);
    std::vector<std::string> names, cells;
    csv.Next(names);
    while (csv.Next(cells))
        visit([&](const char* name) { return cells.at(size_t(std::ranges::find(names, name) - names.begin())); });
}

// `place 470 536 radius=6 name=start-a`
std::map<std::string, Atlas::Place> ReadPlaces(const std::string& map, glm::vec2 low)
{
    std::map<std::string, Atlas::Place> places;
    std::istringstream text(Files::Read(ProjectFile(fmt::format("assets/maps/{}.txt", map))).value_or(""));
    for (std::string line; std::getline(text, line);)
    {
        std::istringstream words(line);
        std::string word;
        glm::vec2 at{0};
        if (!(words >> word >> at.x >> at.y) || word != "place") continue;
        Atlas::Place place{low + at};
        std::string name;
        while (words >> word)
            if (word.starts_with("name="))
                name = word.substr(5);
            else if (word.starts_with("radius="))
                place.radius = std::stof(word.substr(7));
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
    EachRow("assets/tables/AtlasInfo.csv", [&](auto cell) {
        constexpr int Sector = 256;
        const auto pair = [&](const char* x, const char* y) {
            return glm::ivec2(std::stoi(cell(x)), std::stoi(cell(y)));
        };
        const glm::ivec2 low = pair("BaseX", "BaseY");
        std::string name = cell("MapName");
        if (constexpr std::string_view Prefix = "ruvek2_"; name.starts_with(Prefix))
            name.erase(0, Prefix.size()); // map files have no prefix
        _maps[name] = {low, low + pair("SizeX", "SizeY") * Sector, ReadPlaces(name, low)};
    });
    EachRow("assets/tables/AtlasConfig.csv", [&](auto cell) {
        if (EnumEmpire empire; ReadEnum(cell("EmpireId"), empire)) _homes.try_emplace(empire, cell("name"));
    });
}

std::string Atlas::MapAt(glm::vec2 place) const
{
    const auto found = std::ranges::find_if(_maps, [&](const auto& one) { return one.second.Holds(place); });
    return found == _maps.end() ? "" : found->first;
}

std::string Atlas::LandAt(glm::vec2 place) const
{
    const std::string name = MapAt(place);
    const Map* map = FindIn(_maps, name);
    std::string land;
    float away = std::numeric_limits<float>::max();
    for (const auto& [part, there] : map ? map->places : std::map<std::string, Place>())
        if ((part.starts_with("floor-") || part.starts_with("area-")) && glm::distance(there.at, place) < away)
        {
            away = glm::distance(there.at, place);
            land = "/" + part;
        }
    return name + land;
}

glm::vec2 Atlas::BaseAt(glm::vec2 place) const
{
    const Map* map = FindIn(_maps, MapAt(place));
    return map ? glm::vec2(map->low) : glm::vec2(0);
}

bool Atlas::IsOn(glm::vec2 place, GameMain::AttrFlags flag) const
{
    constexpr int Side = GameMain::SectorGrids::Side;
    for (const auto& [name, map] : _maps)
    {
        if (!map.Holds(place)) continue;
        const glm::ivec2 cell = glm::ivec2(place) - map.low;
        const auto [sector, isNew] = map.sectors.try_emplace({cell.x / Side, cell.y / Side});
        if (isNew)
            sector->second = Assets::LoadNow<GameMain::SectorGrids>(
                fmt::format("{}/{:03}{:03}.sector", name, cell.x / Side, cell.y / Side));
        return sector->second && GameMain::HasAttr(sector->second->CellAt(cell.x % Side, cell.y % Side), flag);
    }
    return false;
}

glm::vec2 Atlas::Reach(glm::vec2 from, glm::vec2 to) const
{
    const int steps = int(std::min(glm::distance(from, to), 100.0f) / 0.5f) + 1;
    glm::vec2 last = from;
    for (int i = 1; i <= steps; ++i)
    {
        const glm::vec2 next = glm::mix(from, to, float(i) / float(steps));
        if (IsOn(next, GameMain::AttrFlags::Block) || IsOn(next, GameMain::AttrFlags::Water)) return last;
        last = next;
    }
    return last;
}

glm::vec2 Atlas::OutOfWalls(glm::vec2 place) const
{
    constexpr int Farthest = 100;
    const auto isFree = [this](glm::vec2 at) { return Holds(at) && !IsOn(at, GameMain::AttrFlags::Block); };
    if (!Holds(place) || isFree(place)) return place;
    glm::vec2 best = place;
    float away = std::numeric_limits<float>::max();
    for (int ring = 1; ring <= Farthest && float(ring) < away; ++ring)
        for (int i = -ring; i <= ring; ++i)
            for (const glm::vec2 step :
                 {glm::vec2(i, -ring), glm::vec2(i, ring), glm::vec2(-ring, i), glm::vec2(ring, i)})
                if (glm::length(step) < away && isFree(place + step))
                {
                    best = place + step;
                    away = glm::length(step);
                }
    return best;
}

std::optional<Atlas::Place> Atlas::Find(const std::string& name) const
{
    const size_t end = std::min(name.find('/'), name.size());
    const Map* map = FindIn(_maps, name.substr(0, end));
    const Place* place = map ? FindIn(map->places, name.substr(std::min(end + 1, name.size()))) : nullptr;
    return place ? std::optional(*place) : std::nullopt;
}

glm::ivec2 Atlas::StartOf(EnumEmpire empire) const
{
    if (_homes.empty()) return glm::ivec2(0);
    const std::string* home = FindIn(_homes, empire);
    if (!home)
    {
        home = &_homes.begin()->second;
        empire = _homes.begin()->first;
    }
    const auto start = Find(fmt::format("{}/start-{}", *home, char('a' + int(empire) - 1)));
    return start ? start->at : Find(*home + "/square").value_or(Place{}).at;
}
}
