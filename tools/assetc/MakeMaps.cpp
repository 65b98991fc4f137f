#include "Steps.h"
#include "machine/Files.h"
#include "maps/Plan.h"
#include "tables/Csv.h"
#include "text/Encoding.h"
#include <fmt/format.h>

using namespace Platform;

namespace
{
struct Row // of AtlasInfo.csv
{
    std::string name; // in the game and for its pictures
    std::string map;  // in the names of its files
    glm::ivec2 base, sectors;
    int line;

    bool Meets(const Row& other) const
    {
        const glm::ivec2 end = base + sectors * GameMain::SectorGrids::Side,
                         otherEnd = other.base + other.sectors * GameMain::SectorGrids::Side;
        return base.x < otherEnd.x && other.base.x < end.x && base.y < otherEnd.y && other.base.y < end.y;
    }
};

std::vector<Row> ReadAtlas(const std::filesystem::path& file)
{
    const std::string text = Files::Read(file).value_or("");
    CsvReader csv(text);
    std::vector<std::string> names, cells;
    csv.Next(names);
    std::vector<Row> rows;
    while (csv.Next(cells))
    {
        const auto cell = [&](const char* name) {
            return cells.at(size_t(std::ranges::find(names, name) - names.begin()));
        };
        const auto number = [&](const char* name) { return std::stoi(cell(name)); };
        const std::string name = cell("MapName");
        std::string map = Lower(name);
        if (map.starts_with("ruvek2_")) map.erase(0, 7);
        const Row row{name, map, {number("BaseX"), number("BaseY")}, {number("SizeX"), number("SizeY")}, csv.Line()};
        const auto refuse = [&](const std::string& why) {
            throw std::runtime_error(fmt::format("{}:{}: {}", file.native(), row.line, why));
        };
        if (row.sectors.x < 1 || row.sectors.y < 1 || row.sectors.x * row.sectors.y > 255)
            refuse("a map has 1 to 255 sectors");
        for (const Row& other : rows)
            if (row.Meets(other)) refuse(fmt::format("{} lies over {}", row.map, other.map));
        rows.push_back(row);
    }
    return rows;
}

// A map that is built when the first of its files needs it.
class MapWork
{
public:
    MapWork(std::filesystem::path file, glm::ivec2 sectors)
        : _file(std::move(file)), _size(sectors * GameMain::SectorGrids::Side)
    {
    }

    std::string Give(const std::function<std::string(const Land&, const MapText&)>& write)
    try
    {
        {
            const std::scoped_lock lock(_mutex);
            if (_hasFailed) return "<scene/>"; // the mistake is reported already, and nothing is written
            if (!_text) Make();
        }
        return write(_land, *_text); // in parallel with the others
    }
    catch (const std::exception& failure)
    {
        if (_hasFailed.exchange(true)) return "<scene/>";
        throw std::runtime_error(fmt::format("{}: {}", _file.native(), failure.what()));
    }

private:
    void Make()
    {
        MapText text(Files::Read(_file).value_or(""), _size);
        const Ground ground(text);
        _land = MakeLand(text, ground);
        PlaceProps(_land, text, ground);
        GrowPlants(_land, text, ground);
        FinishCells(_land, text);
        PaintGround(_land, text, ground);
        if (const std::vector<std::string> wrong = CheckPlaces(_land, text); !wrong.empty())
            throw std::runtime_error(fmt::format("{}", fmt::join(wrong, "\n  ")));
        _text.emplace(std::move(text)); // must be set last: other threads take the land as complete once this exists
    }

    const std::filesystem::path _file;
    const glm::ivec2 _size;
    std::mutex _mutex;
    std::optional<MapText> _text;
    Land _land;
    std::atomic<bool> _hasFailed = false;
};

std::string SectorName(int x, int y) { return fmt::format("{:03}{:03}", x, y); }

// Writes the object that describes the ground for the client.
std::string WriteConfiguration(const Row& row)
{
    std::string text = fmt::format("    <object name=\"Map\"><MapConfig Name=\"{}\" Size=\"{},{}\"/>\n", row.map,
                                   row.sectors.x, row.sectors.y);
    for (int x = 0; x < row.sectors.x; ++x)
        for (int y = 0; y < row.sectors.y; ++y)
        {
            const std::string name = SectorName(x, y), grids = fmt::format("Sector=\"{}/{}.sector\"", row.map, name);
            text += fmt::format(
                "        <object name=\"{0}\"><MapHeight {1}/><MapAttribute {1}/><MapWater {1}/></object>\n", name,
                grids);
        }
    return text + "    </object>\n";
}

std::string WriteSound(const std::string& name, glm::vec3 at, std::string_view sound, float range,
                       const std::string& way = "")
{
    return fmt::format("    <object name=\"{}\" position=\"{},{},{}\"><SoundSource Sound=\"sound/{}.ogg\" "
                       "Volume=\"0.3\" Loop=\"true\" "
                       "PlayWhenShown=\"true\" InWorld=\"true\"/>"
                       "<MapAmbientSound Range=\"{}\">{}</MapAmbientSound></object>\n",
                       name, at.x, at.y, at.z, sound, range, way);
}

// Writes the sound of water along a whole river or shore.
std::string WriteWater(const Land& land, const std::vector<glm::vec2>& way, size_t number, float wide = 0)
{
    constexpr float Each = 12, FromItsBank = 30;
    std::optional<glm::vec2> last;
    std::string places;
    for (const glm::vec2 at : way)
        if (land.Contains(at, -FromItsBank) && (!last || glm::distance(at, *last) >= Each))
        {
            last = at;
            places += fmt::format("<Way>{:.4g},{:.4g},{:.4g}</Way>", -at.x, land.Height(at), at.y);
        }
    return WriteSound(fmt::format("Water{}", number), glm::vec3(0), "stream", wide / 2 + FromItsBank, places);
}

// Writes a sound that comes from the nearest thing with one of these shapes.
std::string WriteNearest(const Land& land, const MapText& text, const std::string& name, std::string_view sound,
                         std::initializer_list<std::string_view> shapes)
{
    constexpr float Range = 24, AboveGround = 1.3f;
    std::string places;
    for (const MapText::Prop& prop : text.props)
        if (std::ranges::count(shapes, prop.description.shape))
            places += fmt::format("<Places>{:.4g},{:.4g},{:.4g}</Places>", -prop.position.x,
                                  land.Height(prop.position) + AboveGround, prop.position.y);
    return places.empty() ? "" : WriteSound(name, glm::vec3(0), sound, Range, places);
}

// Writes the sounds of places, which depend on their names.
std::string WriteSounds(const Land& land, const MapText& text)
{
    constexpr std::pair<std::string_view, std::string_view> Sounds[] = {
        {"sound-mill", "stream"}, {"sound-wood", "birds"}, {"sound-height", "wind"}};
    constexpr size_t Most = 12; // each occupies a voice
    std::string objects;
    size_t count = 0;
    for (const MapText::Place& place : text.places)
    {
        if (!place.name.starts_with("sound-")) continue;
        const auto sound =
            std::ranges::find_if(Sounds, [&](const auto& one) { return place.name.starts_with(one.first); });
        if (sound == std::end(Sounds))
            throw std::runtime_error(fmt::format("line {}: nobody knows how {} sounds", place.lineNumber, place.name));
        if (++count > Most)
            throw std::runtime_error(fmt::format("line {}: a map has at most {} sounds", place.lineNumber, Most));
        objects += WriteSound(place.name, {-place.position.x, land.Height(place.position) + 1, place.position.y},
                              sound->second, place.radius);
    }
    for (const MapText::River& river : text.rivers)
        objects += WriteWater(land, river.path.points, ++count, river.width);
    for (const MapText::Lake& lake : text.lakes)
        objects += lake.area.outline.empty() ? WriteWater(land, {lake.area.centre}, ++count, lake.area.radius * 2)
                                             : WriteWater(land, lake.area.outline, ++count);
    return objects + WriteNearest(land, text, "Fires", "fire", {"brazier", "fire", "smithy"}) +
           WriteNearest(land, text, "Fountains", "stream", {"fountain"});
}

std::string WriteScene(const Row& row, const Land& made, const MapText& text)
{
    const std::string land = fmt::format("Land=\"{0}/{0}.land\"", row.map);
    return "<scene>\n" + WriteConfiguration(row) + WriteSounds(made, text) +
           fmt::format("    <object name=\"Sun\"><Weather {}/></object>\n", text.weather) +
           fmt::format("    <object name=\"Land\"><LandView {0}/><LandColliders {0}/></object>\n</scene>\n", land);
}

void AddMap(AssetBuild& build, const std::string& file, const Row& row)
{
    const auto work = std::make_shared<MapWork>(build.Path(file), row.sectors);
    const auto add = [&](const std::string& address, const char* kind,
                         std::function<std::string(const Land&, const MapText&)> write) {
        build.Add(
            {address, kind, {build.Path(file)}, fmt::format("{} x {}", row.sectors.x, row.sectors.y), [work, write] {
                 return work->Give(write);
             }});
    };
    const std::string& map = row.map;
    add(fmt::format("{0}/{0}.scene", map), "",
        [row](const Land& made, const MapText& text) { return WriteScene(row, made, text); });
    add(fmt::format("{0}/{0}.land", map), "landscape",
        [](const Land& land, const MapText&) { return land.drawn.Write(); });
    for (int x = 0; x < row.sectors.x; ++x)
        for (int y = 0; y < row.sectors.y; ++y)
            add(fmt::format("{}/{}.sector", map, SectorName(x, y)), "sector",
                [x, y](const Land& land, const MapText&) { return MakeSector(land, x, y).Write(); });
    add(fmt::format("ui/Atlas/{}_atlas.png", row.name), "image",
        [](const Land& land, const MapText& text) { return DrawPlan(land, *text.season, 600); });
    add(fmt::format("ui/MiniMap/{}.png", row.name), "image", [](const Land& land, const MapText& text) {
        return DrawPlan(land, *text.season, std::min(2048, 2 * std::max(land.size.x, land.size.y)));
    });
}
}

void MakeMaps(AssetBuild& build)
{
    const std::filesystem::path atlas = build.Path("tables/AtlasInfo.csv");
    if (!std::filesystem::exists(atlas)) return;
    const std::vector<Row> rows = ReadAtlas(atlas);
    std::set<std::string> made;
    for (const std::string& file : build.Take("maps"))
    {
        const std::string name = std::filesystem::path(file).stem();
        const auto row = std::ranges::find(rows, name, &Row::map);
        if (row == rows.end())
            throw std::runtime_error(fmt::format("{}: AtlasInfo.csv has no row for it", build.Path(file).native()));
        AddMap(build, file, *row);
        made.insert(name);
    }
    for (const Row& row : rows)
        if (!made.contains(row.map))
            throw std::runtime_error(fmt::format("{}:{}: there is no maps/{}.txt", atlas.native(), row.line, row.map));
}
