#include "Planter.h"
#include "models/MeshShapes.h"
#include <glm/common.hpp>
#include <glm/geometric.hpp>

using namespace Platform;

Planter::Planter(Land& land, const MapText& text, const Ground& ground)
    : _land(land), _text(text), _ground(ground), _sites(land, text, ground)
{
    const glm::ivec2 squares = land.drawn.PlantSquares(), shadeSize = land.size / 2 + Landscape::PlantMargin;
    land.drawn.plants.resize(size_t(squares.x * squares.y));
    land.shade.resize(size_t(shadeSize.x * shadeSize.y));
}

void Planter::StartRandom(glm::vec2 position)
{
    _seed = 1 + uint32_t(Hash(position.x * 0.731f, position.y * 0.917f) * 2.1e9f);
    Random();
}

// The "minimal standard" generator of Park and Miller.
float Planter::Random()
{
    constexpr uint32_t Modulus = 2147483647;
    _seed = uint32_t(uint64_t(_seed) * 16807 % Modulus);
    return float(_seed) / 2147483647.0f;
}

glm::vec2 Planter::RandomVector()
{
    const float x = Random(), y = Random();
    return {x, y};
}

void Planter::AddPlant(std::string_view name, glm::vec2 position, float size, float turn)
{
    if (name == "birch" && _text.season->name == "winter") name = "pine"; // it would have no leaves
    if (name == "bush" && _sites.IsBattlefield(position))
        size = std::min(size, 0.45f); // players shouldn't fight waist-deep in it
    const size_t kind = ChooseKind(name);
    const bool isPlanted = turn >= 0; // in a field or garden, whose plants have nearly the same colour
    const float turnFraction = isPlanted ? turn / FullTurn : Random();
    const float tint = isPlanted ? 120 + 16 * Random() : 255 * Random();
    StorePlant(kind, position, size, turnFraction, tint);

    constexpr float HeightOfRock = 0.8f, MaxStep = 0.5f; // of size 1; height that people step over
    constexpr float AroundStones = 0.9f;                 // units, for the smaller ones beside it, and for half a cell
    const PlantKind& own = PlantKinds[kind];
    const bool isRock = own.name == "rock", isLowRock = isRock && HeightOfRock * size < MaxStep;
    if (own.trunkRadius > 0 && _land.Contains(position, 3) && !isLowRock) BlockTrunk(position, own.trunkRadius * size);
    if (isRock)
    {
        const Mesh& mesh = *_land.drawn.meshes[size_t(_land.drawn.kinds[kind].meshes[0])];
        BlockStones(mesh, position, size, turnFraction * FullTurn, MaxStep);
    }
    if (own.crownRadius <= 0) return;
    AddShade(position, own.crownRadius * size * 1.25f);
    // A stone or a bush: the crowns of trees are larger, and grass grows below them.
    if (own.crownRadius < 1) _sites.CoverByStoneOrBush(position, own.crownRadius * size + AroundStones);
}

size_t Planter::ChooseKind(std::string_view name)
{
    // Kinds with the same name are side by side.
    const auto first = std::ranges::find(PlantKinds, name, &PlantKind::name);
    const size_t count = size_t(std::ranges::count(PlantKinds, name, &PlantKind::name));
    return size_t(first - std::begin(PlantKinds)) + size_t(Random() * float(count)) % count;
}

void Planter::StorePlant(size_t kind, glm::vec2 position, float size, float turnFraction, float tint)
{
    const glm::vec2 fromCorner = position + float(Landscape::PlantMargin);
    const glm::ivec2 square = glm::ivec2(fromCorner) / Landscape::Plant::SquareSize;
    const glm::vec2 inSquare =
        (fromCorner - glm::vec2(square * Landscape::Plant::SquareSize)) * Landscape::Plant::PositionsPerUnit;
    _land.drawn.plants[size_t(square.y * _land.drawn.PlantSquares().x + square.x)].push_back(
        {.x = uint16_t(inSquare.x),
         .y = uint16_t(inSquare.y),
         .kind = uint8_t(kind),
         .size = uint8_t(std::min(size * Landscape::Plant::NormalSize, 255.0f)),
         .turn = uint8_t(int(turnFraction * 256) & 255),
         .tint = uint8_t(tint)});
}

// Blocks the cell it stands in, and those whose centre it covers.
void Planter::BlockTrunk(glm::vec2 position, float radius)
{
    _land.cells[_land.CellAt(position)] |= Land::Blocked;
    for (int y = int(position.y - radius); y <= int(position.y + radius); ++y)
        for (int x = int(position.x - radius); x <= int(position.x + radius); ++x)
            if (glm::distance(glm::vec2(x, y) + 0.5f, position) < radius)
                _land.cells[_land.CellAt(x, y)] |= Land::Blocked;
}

// Blocks all cells into which the high parts of a rock reach, those of the smaller stones around it, too.
void Planter::BlockStones(const Mesh& rock, glm::vec2 position, float size, float turn, float maxStep)
{
    for (const MeshVertex& vertex : rock.Vertices())
    {
        const glm::vec3 corner = vertex.position * size;
        const glm::vec2 onMap = position + glm::vec2(-corner.x * std::cos(turn) - corner.z * std::sin(turn),
                                                     corner.z * std::cos(turn) - corner.x * std::sin(turn));
        if (corner.y > maxStep && _land.Contains(onMap, 3)) _land.cells[_land.CellAt(onMap)] |= Land::Blocked;
    }
}

void Planter::AddShade(glm::vec2 position, float radius)
{
    const glm::ivec2 size = _land.size / 2 + Landscape::PlantMargin; // a value for 2 x 2 units
    const glm::vec2 centre = (position + float(Landscape::PlantMargin)) / 2.0f;
    radius /= 2;
    for (int y = std::max(0, int(centre.y - radius)); y <= std::min(size.y - 1, int(centre.y + radius)); ++y)
        for (int x = std::max(0, int(centre.x - radius)); x <= std::min(size.x - 1, int(centre.x + radius)); ++x)
        {
            const float shade = 1 - glm::distance(glm::vec2(x, y) + 0.5f, centre) / (radius + 0.5f);
            if (shade > 0) _land.shade[size_t(y * size.x + x)] += shade * 0.9f;
        }
}
