#include "MapText.h"
#include <glm/trigonometric.hpp>
#include <sstream>

namespace
{
constexpr std::string_view CoverKinds[] = {"wood",  "field",  "heath",  "meadow", "bare",
                                           "paved", "rubble", "scenes", "gardens"};
constexpr std::string_view GroundKinds[] = {"map",   "weather", "ground", "border", "hill",
                                            "ridge", "flat",    "river",  "lake",   "road"};

std::vector<glm::vec2> GetPositions(const ShapeDescription& line)
{
    if (line.numbers.empty() || line.numbers.size() % 2)
        throw std::runtime_error(line.shape + " wants places: x y x y ..");
    std::vector<glm::vec2> positions;
    for (size_t i = 0; i < line.numbers.size(); i += 2)
        positions.emplace_back(line.numbers[i], line.numbers[i + 1]);
    return positions;
}
Area GetArea(const ShapeDescription& line) { return Area(GetPositions(line), line.Number("radius", 0)); }
Curve GetCurve(const ShapeDescription& line, float spacing = 4) { return Curve(GetPositions(line), false, spacing); }

std::string GetWord(const ShapeDescription& line, const std::string& name, const std::string& defaultWord)
{
    return line.Has(name) ? line.named.at(name) : defaultWord;
}

// Returns the turn of a prop whose front looks in this direction.
float TurnTowards(glm::vec2 direction) { return std::atan2(direction.x, -direction.y); }
}

MapText::MapText(const std::string& text, glm::ivec2 sizeOfMap) : size(sizeOfMap)
{
    std::istringstream lines(text);
    int lineNumber = 0;
    for (std::string line; std::getline(lines, line);)
    {
        ++lineNumber;
        if (line.empty() || line.starts_with("#")) continue;
        try
        {
            Read(ShapeDescription(line), lineNumber);
        }
        catch (const std::exception& failure)
        {
            throw std::runtime_error(fmt::format("line {}: {}", lineNumber, failure.what()));
        }
    }
}

void MapText::Read(const ShapeDescription& line, int lineNumber)
{
    const std::string& word = line.shape;
    if (std::ranges::count(GroundKinds, word))
        ReadGround(line);
    else if (std::ranges::count(CoverKinds, word))
        covers.push_back({GetArea(line), line});
    else if (word == "safe")
        safeAreas.push_back(GetArea(line));
    else if (word == "place")
        places.push_back({.name = GetWord(line, "name", ""),
                          .position = {line.At(0), line.At(1)},
                          .radius = line.Number("radius", 5),
                          .level = int(line.Number("level", 0)),
                          .lineNumber = lineNumber});
    else if (word == "row")
        AddRow(line, lineNumber);
    else
        AddProp(line, {line.At(0), line.At(1)}, lineNumber);
}

void MapText::ReadGround(const ShapeDescription& line)
{
    const std::string& word = line.shape;
    const auto number = [&](const char* name, float defaultNumber) { return line.Number(name, defaultNumber); };
    if (word == "map")
    {
        seed = number("seed", 1);
        season = std::ranges::find(Seasons, GetWord(line, "season", "summer"), &Season::name);
        if (season == std::end(Seasons)) throw std::runtime_error("no season is called " + line.named.at("season"));
    }
    else if (word == "weather")
        for (const auto& [field, value] : line.named)
            weather += fmt::format("{}=\"{}\" ", field, value);
    else if (word == "ground")
    {
        height = number("height", 20);
        rolling = number("rolling", 4);
    }
    else if (word == "border")
    {
        borderHeight = number("height", 80);
        borderWidth = number("wide", 400);
    }
    else if (word == "hill")
        hills.push_back({.position = {line.At(0), line.At(1)},
                         .radius = number("radius", 60),
                         .height = number("height", 20),
                         .topRadius = number("top", 0),
                         .roughness = number("rough", 2)});
    else if (word == "ridge")
        ridges.push_back({.path = GetCurve(line),
                          .height = number("height", 40),
                          .width = number("wide", 60),
                          .roughness = number("rough", 10)});
    else if (word == "flat")
    {
        const bool isRound = !line.Has("wide");
        const glm::vec2 size(number("wide", 40), number("long", number("wide", 40)));
        flats.push_back({.position = {line.At(0), line.At(1)},
                         .halfSize = isRound ? glm::vec2(number("radius", 20)) : size * 0.5f,
                         .turn = glm::radians(number("turn", 0)),
                         .edge = number("edge", 20),
                         .height = number("height", 0),
                         .isRound = isRound,
                         .hasHeight = line.Has("height")});
    }
    else if (word == "river")
        rivers.push_back({.path = GetCurve(line),
                          .width = number("wide", 12),
                          .depth = number("deep", 2),
                          .startLevel = number("from", 20),
                          .endLevel = number("to", 10),
                          .valley = number("valley", 30)});
    else if (word == "lake")
        lakes.push_back({.area = GetArea(line),
                         .level = number("level", 20),
                         .depth = number("deep", 4),
                         .valley = number("valley", 30)});
    else if (word == "road")
        roads.push_back(
            {.path = GetCurve(line, 2), .width = number("wide", 4), .material = GetWord(line, "of", "earth")});
}

// Adds props of one kind beside each other along a path, such as a fence or a row of trees.
void MapText::AddRow(const ShapeDescription& line, int lineNumber)
{
    const Curve path = GetCurve(line, 1);
    ShapeDescription prop = line;
    prop.shape = GetWord(line, "of", "fence");
    const bool isBarrier = prop.shape == "fence" || prop.shape == "stonewall";
    float spacing = line.Number("every", 3);
    // Barriers reach from the first position to the last, without a gap at the end. Rather than a further piece for a
    // rest of up to a tenth, all pieces get a little longer.
    if (isBarrier) spacing = path.Length() / std::ceil(path.Length() / spacing - 0.1f);
    prop.numbers = {0, 0}; // AddProp() removes the position
    prop.named.erase("of");
    prop.named.erase("every");
    for (float distance = spacing / 2; distance < path.Length(); distance += spacing)
    {
        // Without a turn of their own, props stand along the path, with their front to its right.
        const float turn = glm::degrees(TurnTowards(path.DirectionAt(distance))) + 90;
        if (!line.Has("turn")) prop.named["turn"] = std::to_string(turn);
        const bool isLast = distance + spacing >= path.Length();
        // Neighbours hide the ends of each piece; only the last one may show its own.
        if (prop.shape == "townwall") prop.named["ends"] = isLast ? GetWord(line, "ends", "0") : "0";
        AddProp(prop, path.PositionAt(distance), lineNumber);
        if (isBarrier) props.back().lengthInRow = spacing;
    }
}

void MapText::AddProp(ShapeDescription line, glm::vec2 position, int lineNumber)
{
    Prop prop{.description = line, .position = position, .lineNumber = lineNumber};
    prop.turn = glm::radians(line.Number("turn", 0));
    prop.size = line.Number("size", 1);
    prop.aboveGround = line.Number("up", 0);
    prop.isOnRoad = line.Has("along");
    prop.blocksNothing = line.Has("free");
    if (line.Has("to"))
    {
        const std::string& target = line.named.at("to");
        const size_t comma = target.find(',');
        if (comma == std::string::npos) throw std::runtime_error("to wants a place: to=512,520");
        const glm::vec2 targetPosition(std::stof(target), std::stof(target.substr(comma + 1)));
        prop.turn = TurnTowards(targetPosition - position);
    }
    for (const char* name : {"turn", "size", "up", "along", "free", "to"})
        prop.description.named.erase(name);
    prop.description.numbers.erase(prop.description.numbers.begin(),
                                   prop.description.numbers.begin() + 2); // the position
    props.push_back(std::move(prop));
}
