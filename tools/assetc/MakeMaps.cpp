#include "Steps.h"
#include "machine/Files.h"
#include "maps/Plan.h"
#include "tables/Csv.h"
#include "text/Encoding.h"
#include <fmt/format.h>

using namespace Platform;

namespace
{
struct AtlasRow // of AtlasInfo.csv
{
    std::string name;   // in the game and for its pictures
    std::string map;    // in the names of its files
    glm::ivec2 base;    // position in the world
    glm::ivec2 sectors; // how many along x and y
    int lineNumber;

    bool Overlaps(const AtlasRow& other) const
    {
        const glm::ivec2 end = base + sectors * GameMain::SectorGrids::Side,
                         otherEnd = other.base + other.sectors * GameMain::SectorGrids::Side;
        return base.x < otherEnd.x && other.base.x < end.x && base.y < otherEnd.y && other.base.y < end.y;
    }
};

std::vector<AtlasRow> ReadAtlas(const std::filesystem::path& file)
{
    const std::string text = Files::Read(file).value_or("");
    CsvReader csv(text);
    std::vector<std::string> names, cells;
    csv.Next(names);
    std::vector<AtlasRow> rows;
    while (csv.Next(cells))
    {
        const auto cell = [&](const char* name) {
            return cells.at(size_t(std::ranges::find(names, name) - names.begin()));
        };
        const auto number = [&](const char* name) { return std::stoi(cell(name)); };
        const std::string name = cell("MapName");
        std::string map = Lower(name);
        // Names of maps may have this prefix in the game's data; names of files never have it.
        if (constexpr std::string_view Prefix = "ruvek2_"; map.starts_with(Prefix)) map.erase(0, Prefix.size());
        const AtlasRow row{
            name, map, {number("BaseX"), number("BaseY")}, {number("SizeX"), number("SizeY")}, csv.Line()};
        const auto fail = [&](const std::string& reason) {
            throw std::runtime_error(fmt::format("{}:{}: {}", file.native(), row.lineNumber, reason));
        };
        // The limit is that of MapGrids::MaxSectors.
        if (row.sectors.x < 1 || row.sectors.y < 1 || row.sectors.x * row.sectors.y > 255)
            fail("a map has 1 to 255 sectors");
        for (const AtlasRow& other : rows)
            if (row.Overlaps(other)) fail(fmt::format("{} lies over {}", row.map, other.map));
        rows.push_back(row);
    }
    return rows;
}

// A map that is built when the first of its files is made. Its files are made on several threads.
class LazyMap
{
public:
    LazyMap(std::filesystem::path file, glm::ivec2 sectors)
        : _file(std::move(file)), _size(sectors * GameMain::SectorGrids::Side)
    {
    }

    // Returns what `write` makes of the map.
    std::string MakeFile(const std::function<std::string(const Land&, const MapText&)>& write)
    try
    {
        {
            const std::scoped_lock lock(_mutex);
            if (_hasFailed) return EmptyFile;
            if (!_text) Build();
        }
        return write(_land, *_text); // in parallel with the others
    }
    catch (const std::exception& failure)
    {
        if (_hasFailed.exchange(true)) return EmptyFile;
        throw std::runtime_error(fmt::format("{}: {}", _file.native(), failure.what()));
    }

private:
    // Returned after the first failure, which has been reported. The build fails, so that no file is written. It is
    // valid XML, because AssetBuild would report a scene that isn't.
    static constexpr const char* EmptyFile = "<scene/>";

    void Build()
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

// Returns the object that describes the ground for the client.
std::string DescribeGround(const AtlasRow& row)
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

// Returns an object that plays a sound within a range. `positions`: elements with the positions that it comes from
// instead of `position`.
std::string DescribeSound(const std::string& name, glm::vec3 position, std::string_view sound, float range,
                          const std::string& positions = "")
{
    return fmt::format("    <object name=\"{}\" position=\"{},{},{}\"><SoundSource Sound=\"sound/{}.ogg\" "
                       "Volume=\"0.3\" Loop=\"true\" "
                       "PlayWhenShown=\"true\" InWorld=\"true\"/>"
                       "<MapAmbientSound Range=\"{}\">{}</MapAmbientSound></object>\n",
                       name, position.x, position.y, position.z, sound, range, positions);
}

// Returns the sound of water along a whole river or shore. As everywhere in scenes, x points west, unlike on the map.
std::string DescribeWaterSound(const Land& land, const std::vector<glm::vec2>& path, size_t number, float width = 0)
{
    constexpr float Spacing = 12, RangeFromBank = 30;
    std::optional<glm::vec2> last;
    std::string positions;
    for (const glm::vec2 position : path) // water a little outside of the map is heard, too
        if (land.Contains(position, -RangeFromBank) && (!last || glm::distance(position, *last) >= Spacing))
        {
            last = position;
            positions += fmt::format("<Way>{:.4g},{:.4g},{:.4g}</Way>", -position.x, land.Height(position), position.y);
        }
    return DescribeSound(fmt::format("Water{}", number), glm::vec3(0), "stream", width / 2 + RangeFromBank, positions);
}

// Returns a sound that comes from the nearest object with one of these shapes.
std::string DescribeObjectSound(const Land& land, const MapText& text, const std::string& name, std::string_view sound,
                                std::initializer_list<std::string_view> shapes)
{
    constexpr float Range = 24, AboveGround = 1.3f;
    std::string positions;
    for (const MapText::Prop& prop : text.props)
        if (std::ranges::count(shapes, prop.description.shape))
            positions += fmt::format("<Places>{:.4g},{:.4g},{:.4g}</Places>", -prop.position.x,
                                     land.Height(prop.position) + AboveGround, prop.position.y);
    return positions.empty() ? "" : DescribeSound(name, glm::vec3(0), sound, Range, positions);
}

// Returns all sounds of a map: of places by their names, and of water, fires and fountains.
std::string DescribeSounds(const Land& land, const MapText& text)
{
    constexpr std::pair<std::string_view, std::string_view> Sounds[] = {
        {"sound-mill", "stream"}, {"sound-wood", "birds"}, {"sound-height", "wind"}};
    constexpr size_t MaxCount = 12; // places with a sound; each occupies a channel of Speakers.cpp
    std::string objects;
    size_t count = 0; // also numbers the waters below, which have no limit
    for (const MapText::Place& place : text.places)
    {
        if (!place.name.starts_with("sound-")) continue;
        const auto sound =
            std::ranges::find_if(Sounds, [&](const auto& entry) { return place.name.starts_with(entry.first); });
        if (sound == std::end(Sounds))
            throw std::runtime_error(fmt::format("line {}: nobody knows how {} sounds", place.lineNumber, place.name));
        if (++count > MaxCount)
            throw std::runtime_error(fmt::format("line {}: a map has at most {} sounds", place.lineNumber, MaxCount));
        objects += DescribeSound(place.name, {-place.position.x, land.Height(place.position) + 1, place.position.y},
                                 sound->second, place.radius);
    }
    for (const MapText::River& river : text.rivers)
        objects += DescribeWaterSound(land, river.path.points, ++count, river.width);
    for (const MapText::Lake& lake : text.lakes)
        objects += lake.area.outline.empty()
                       ? DescribeWaterSound(land, {lake.area.centre}, ++count, lake.area.radius * 2)
                       : DescribeWaterSound(land, lake.area.outline, ++count);
    return objects + DescribeObjectSound(land, text, "Fires", "fire", {"brazier", "fire", "smithy"}) +
           DescribeObjectSound(land, text, "Fountains", "stream", {"fountain"});
}

std::string WriteScene(const AtlasRow& row, const Land& land, const MapText& text)
{
    const std::string landAttribute = fmt::format("Land=\"{0}/{0}.land\"", row.map);
    return "<scene>\n" + DescribeGround(row) + DescribeSounds(land, text) +
           fmt::format("    <object name=\"Sun\"><Weather {}/></object>\n", text.weather) +
           fmt::format("    <object name=\"Land\"><LandView {0}/><LandColliders {0}/></object>\n</scene>\n",
                       landAttribute);
}

void AddMap(AssetBuild& build, const std::string& file, const AtlasRow& row)
{
    const auto map = std::make_shared<LazyMap>(build.Path(file), row.sectors);
    const auto add = [&](const std::string& address, const char* kind,
                         std::function<std::string(const Land&, const MapText&)> write) {
        build.Add(
            {address, kind, {build.Path(file)}, fmt::format("{} x {}", row.sectors.x, row.sectors.y), [map, write] {
                 return map->MakeFile(write);
             }});
    };
    add(fmt::format("{0}/{0}.scene", row.map), "",
        [row](const Land& land, const MapText& text) { return WriteScene(row, land, text); });
    add(fmt::format("{0}/{0}.land", row.map), "landscape",
        [](const Land& land, const MapText&) { return land.drawn.Write(); });
    for (int x = 0; x < row.sectors.x; ++x)
        for (int y = 0; y < row.sectors.y; ++y)
            add(fmt::format("{}/{}.sector", row.map, SectorName(x, y)), "sector",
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
    const std::vector<AtlasRow> rows = ReadAtlas(atlas);
    std::set<std::string> mapsWithText;
    for (const std::string& file : build.Take("maps"))
    {
        const std::string name = std::filesystem::path(file).stem();
        const auto row = std::ranges::find(rows, name, &AtlasRow::map);
        if (row == rows.end())
            throw std::runtime_error(fmt::format("{}: AtlasInfo.csv has no row for it", build.Path(file).native()));
        AddMap(build, file, *row);
        mapsWithText.insert(name);
    }
    for (const AtlasRow& row : rows)
        if (!mapsWithText.contains(row.map))
            throw std::runtime_error(
                fmt::format("{}:{}: there is no maps/{}.txt", atlas.native(), row.lineNumber, row.map));
}
