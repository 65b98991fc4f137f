#include "MapText.h"
#include <glm/trigonometric.hpp>
#include <sstream>

namespace
{
constexpr float Step = 4; // of curves

std::vector<glm::vec2> Places(const ShapeDescription& line)
{
    if (line.numbers.empty() || line.numbers.size() % 2)
        throw std::runtime_error(line.shape + " wants places: x y x y ..");
    std::vector<glm::vec2> places;
    for (size_t i = 0; i < line.numbers.size(); i += 2)
        places.emplace_back(line.numbers[i], line.numbers[i + 1]);
    return places;
}
Area AreaOf(const ShapeDescription& line) { return Area(Places(line), line.Number("radius", 0)); }

std::string Word(const ShapeDescription& line, const std::string& name, const std::string& otherwise)
{
    return line.Has(name) ? line.named.at(name) : otherwise;
}
}

MapText::MapText(const std::string& text, glm::ivec2 sizeOfMap) : size(sizeOfMap)
{
    std::istringstream lines(text);
    int number = 0;
    for (std::string one; std::getline(lines, one);)
    {
        ++number;
        if (one.empty() || one.starts_with("#")) continue;
        try
        {
            Read(ShapeDescription(one), number);
        }
        catch (const std::exception& failure)
        {
            throw std::runtime_error(fmt::format("line {}: {}", number, failure.what()));
        }
    }
}

// Things of one kind beside each other along a path, such as a fence or a row of trees.
void MapText::AddRow(const ShapeDescription& line, int number)
{
    const Curve path(Places(line), false, 1);
    ShapeDescription prop = line;
    prop.shape = Word(line, "of", "fence");
    const bool isBarrier = prop.shape == "fence" || prop.shape == "stonewall"; // from its first position to its last
    float spacing = line.Number("every", 3);
    if (isBarrier) spacing = path.Length() / std::ceil(path.Length() / spacing - 0.1f); // leaves no gap at the end
    prop.numbers = {0, 0};
    prop.named.erase("of");
    prop.named.erase("every");
    for (float at = spacing / 2; at < path.Length(); at += spacing)
    {
        const glm::vec2 ahead = path.Way(at);
        // Without a turn of their own, things face the path.
        if (!line.Has("turn")) prop.named["turn"] = std::to_string(glm::degrees(std::atan2(ahead.x, -ahead.y)) + 90);
        if (prop.shape == "townwall") prop.named["ends"] = at + spacing < path.Length() ? "0" : Word(line, "ends", "0");
        AddProp(prop, path.At(at), number);
        if (isBarrier) props.back().length = spacing;
    }
}

void MapText::Read(const ShapeDescription& line, int number)
{
    const auto named = [&](const char* what, float otherwise) { return line.Number(what, otherwise); };
    const std::string& word = line.shape;
    if (word == "map")
    {
        seed = named("seed", 1);
        season = std::ranges::find(Seasons, Word(line, "season", "summer"), &Season::name);
        if (season == std::end(Seasons)) throw std::runtime_error("no season is called " + line.named.at("season"));
    }
    else if (word == "weather")
        for (const auto& [field, value] : line.named)
            weather += fmt::format("{}=\"{}\" ", field, value);
    else if (word == "ground")
    {
        height = named("height", 20);
        rolling = named("rolling", 4);
    }
    else if (word == "border")
    {
        borderHeight = named("height", 80);
        borderWide = named("wide", 400);
    }
    else if (word == "hill")
        hills.push_back(
            {{line.At(0), line.At(1)}, named("radius", 60), named("height", 20), named("top", 0), named("rough", 2)});
    else if (word == "ridge")
        ridges.push_back(
            {Curve(Places(line), false, Step), named("height", 40), named("wide", 60), named("rough", 10)});
    else if (word == "flat")
    {
        const bool isRound = !line.Has("wide");
        const glm::vec2 half = isRound ? glm::vec2(named("radius", 20))
                                       : glm::vec2(named("wide", 40), named("long", named("wide", 40))) * 0.5f;
        flats.push_back({{line.At(0), line.At(1)},
                         half,
                         glm::radians(named("turn", 0)),
                         named("edge", 20),
                         named("height", 0),
                         isRound,
                         line.Has("height")});
    }
    else if (word == "river")
        rivers.push_back({Curve(Places(line), false, Step), named("wide", 12), named("deep", 2), named("from", 20),
                          named("to", 10), named("valley", 30)});
    else if (word == "lake")
        lakes.push_back({AreaOf(line), named("level", 20), named("deep", 4), named("valley", 30)});
    else if (word == "road")
        roads.push_back({Curve(Places(line), false, 2), named("wide", 4), Word(line, "of", "earth")});
    else if (word == "wood" || word == "field" || word == "heath" || word == "meadow" || word == "bare" ||
             word == "paved" || word == "rubble" || word == "scenes" || word == "gardens")
        covers.push_back({AreaOf(line), line});
    else if (word == "safe")
        safe.push_back(AreaOf(line));
    else if (word == "place")
        places.push_back(
            {Word(line, "name", ""), {line.At(0), line.At(1)}, named("radius", 5), int(named("level", 0)), number});
    else if (word == "row")
        AddRow(line, number);
    else
        AddProp(line, {line.At(0), line.At(1)}, number);
}

void MapText::AddProp(ShapeDescription line, glm::vec2 at, int number)
{
    Prop prop{.line = line, .at = at, .number = number};
    prop.turn = glm::radians(line.Number("turn", 0));
    prop.size = line.Number("size", 1);
    prop.up = line.Number("up", 0);
    prop.isAlong = line.Has("along");
    prop.isFree = line.Has("free");
    if (line.Has("to"))
    {
        const std::string& to = line.named.at("to");
        const size_t comma = to.find(',');
        if (comma == std::string::npos) throw std::runtime_error("to wants a place: to=512,520");
        const glm::vec2 way = glm::vec2(std::stof(to), std::stof(to.substr(comma + 1))) - at;
        prop.turn = std::atan2(way.x, -way.y);
    }
    for (const char* own : {"turn", "size", "up", "along", "free", "to"})
        prop.line.named.erase(own);
    prop.line.numbers.erase(prop.line.numbers.begin(), prop.line.numbers.begin() + 2);
    props.push_back(std::move(prop));
}
