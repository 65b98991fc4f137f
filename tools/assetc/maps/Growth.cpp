// Plants and stones on a map.
#include "PlantSites.h"
#include "Scenery.h"
#include "models/MeshShapes.h"
#include <glm/common.hpp>
#include <glm/geometric.hpp>

using namespace Platform;

namespace
{
constexpr float DegreesPerRadian = 57.29578f;
constexpr float AnyTurn = -1;
constexpr float TreeRoom = 4.5f;                     // units that have to be free around a tree
float RoomOfBush(float size) { return 0.6f + size; } // or of a rock, beside a post or a road

// The names of plants or scenes, by which one can be chosen at random.
class Mixture
{
public:
    // Takes the shares of these names from a line such as `wood .. pine=8 birch=1`.
    Mixture(const ShapeDescription& line, const std::vector<std::string>& names)
    {
        float sum = 0;
        for (const std::string& name : names)
            if (line.Has(name)) _limits.emplace_back(name, sum += line.Number(name, 1));
        if (_limits.empty()) _limits.emplace_back("pine", sum = 1);
        for (auto& [name, limit] : _limits)
            limit /= sum;
    }
    const std::string& Choose(float random) const // 0 to 1
    {
        for (const auto& [name, limit] : _limits)
            if (random <= limit) return name;
        return _limits.back().first;
    }

private:
    std::vector<std::pair<std::string, float>> _limits; // each name up to this random number
};

std::vector<std::string> GetSceneNames()
{
    std::vector<std::string> names;
    for (const PlantKind& kind : PlantKinds)
        if (kind.IsScene()) names.emplace_back(kind.name);
    return names;
}

// The order in which the functions draw random numbers decides what grows where: changing it changes all maps.
class Gardener
{
public:
    Gardener(Land& land, const MapText& text, const Ground& ground)
        : _land(land), _text(text), _ground(ground), _sites(land, text, ground)
    {
        const glm::ivec2 squares = land.drawn.PlantSquares(), shadeSize = land.size / 2 + Landscape::PlantMargin;
        land.drawn.plants.resize(size_t(squares.x * squares.y));
        land.shade.resize(size_t(shadeSize.x * shadeSize.y));
    }

    // Adds small scenes in the open, wherever a player looks. Nothing else grows there.
    void AddScenes()
    {
        constexpr float MinDistance = 17, Room = 3.6f; // units: between two scenes; around one
        constexpr int Tries = 8;
        for (const MapText::Cover& scenes : _text.covers)
        {
            if (!scenes.Is("scenes")) continue;
            const Mixture mixture(scenes.line, GetSceneNames());
            const float spacing = scenes.line.Number("every", 700);
            Scatter(scenes.area, spacing, [&](glm::vec2 centre, float) {
                for (int i = 0; i < Tries; ++i)
                {
                    const std::string& scene = mixture.Choose(Random());
                    // Each try is further away.
                    const glm::vec2 position =
                        centre + (RandomVector() - 0.5f) * std::sqrt(spacing) * float(i) / float(Tries);
                    const bool isNearAnother = std::ranges::any_of(
                        _scenes, [&](glm::vec2 other) { return glm::distance(position, other) < MinDistance; });
                    if (isNearAnother || !_land.Contains(position, 8) ||
                        !_sites.HasRoomForScene(scene, position, Room) || _sites.IsBattlefield(position) ||
                        _sites.IsInDenseWood(position))
                        continue;
                    return AddScene(scene, position, 0.9f + 0.25f * Random());
                }
            });
        }
    }

    // Adds gardens behind the houses.
    void AddGardens()
    {
        constexpr float ToGarden = 7.5f, Room = 2; // units
        constexpr std::string_view Houses[] = {"cottage", "townhouse", "farmhouse"};
        for (const MapText::Cover& gardens : _text.covers)
        {
            if (!gardens.Is("gardens")) continue;
            const Mixture mixture(gardens.line, GetSceneNames());
            for (const MapText::Prop& house : _text.props)
            {
                if (!std::ranges::count(Houses, house.line.shape)) continue;
                StartRandom(house.position);
                for (const float aside : {0.0f, 0.5f, -0.5f, 1.57f, -1.57f}) // radians from the middle of the back
                {
                    const glm::vec3 offset = Around(house.turn + aside, -ToGarden - std::abs(aside));
                    const glm::vec2 position = house.position + glm::vec2(offset.x, offset.z);
                    const std::string& scene = mixture.Choose(Random());
                    if (gardens.area.DistanceInside(position) < 0 || !_sites.HasRoomForScene(scene, position, Room))
                        continue;
                    AddScene(scene, position, 1, std::fmod(house.turn + aside + Round, Round));
                    break;
                }
            }
        }
    }

    void AddWoods()
    {
        for (const MapText::Cover& wood : _text.covers)
        {
            if (!wood.Is("wood")) continue;
            const Mixture mixture(wood.line, {"pine", "birch", "oak", "bush", "rock"});
            const float size = wood.line.Number("size", 1);
            Scatter(wood.area, wood.line.Number("every", 45), [&](glm::vec2 position, float distanceInside) {
                const float clearing = Noise(position.x * 0.03f + 9, position.y * 0.03f);
                const float edge = Noise(position.x * 0.1f, position.y * 0.1f) * 9;
                if (distanceInside < edge || clearing > 0.74f) return;
                const std::string& name = mixture.Choose(Random());
                const bool isTree = name != "bush" && name != "rock";
                if (isTree && _sites.IsBattlefield(position)) return;
                const bool isAtEdge = isTree && distanceInside < 12;
                const float ownSize = size * (0.72f + 0.5f * Random()) * (isAtEdge ? 0.8f : 1);
                if (_sites.IsFree(position, isTree ? TreeRoom * ownSize : RoomOfBush(ownSize)))
                    AddPlant(name, position, ownSize);
            });
        }
    }

    // Adds the crops of fields in rows.
    void AddFields()
    {
        const std::map<std::string, glm::vec2> spacings{{"wheat", {4, 4}}, {"vine", {6, 3}}, {"cabbage", {1.5f, 3}}};
        for (const MapText::Cover& field : _text.covers)
        {
            if (!field.Is("field")) continue;
            const auto crop = spacings.find(field.line.Has("of") ? field.line.named.at("of") : "wheat");
            if (crop == spacings.end()) throw std::runtime_error("no field is of " + field.line.named.at("of"));
            const auto& [name, spacing] = *crop;
            const float turn = field.line.Number("turn", 0) / DegreesPerRadian;
            const glm::vec2 right(std::cos(turn), std::sin(turn)), down(-right.y, right.x);
            const glm::ivec2 count(field.area.radius / spacing + 1.0f); // to each side of the centre
            for (int y = -count.y; y <= count.y; ++y)
                for (int x = -count.x; x <= count.x; ++x)
                {
                    const glm::vec2 position =
                        field.area.centre + right * (float(x) * spacing.x) + down * (float(y) * spacing.y);
                    if (field.area.DistanceInside(position) > 2 && _sites.IsFree(position, 2))
                        AddPlant(name, position, 1, Round - turn);
                }
        }
    }

    void AddRubble()
    {
        for (const MapText::Cover& rubble : _text.covers)
        {
            if (!rubble.Is("rubble")) continue;
            Scatter(rubble.area, rubble.line.Number("every", 90), [&](glm::vec2 position, float distanceInside) {
                if (distanceInside > 0 && _sites.IsFree(position, 1.5f))
                    AddPlant("rock", position, rubble.line.Number("size", 1) * (0.5f + 1.1f * Random() * Random()));
            });
        }
    }

    // Adds small groups of plants and rocks beside roads and rivers.
    void AddVerges()
    {
        constexpr float Margin = 3; // units
        for (const MapText::Road& road : _text.roads)
            AddVerge(road.path, road.width / 2 + Margin, {{"rock", 3}, {"bush", 3}, {"flowers", 9}, {"birch", 1}});
        for (const MapText::River& river : _text.rivers)
            AddVerge(river.path, river.width / 2 + Margin, {{"rock", 3}, {"bush", 2}, {"rock", 4}, {"birch", 1}});
    }

    // Adds single trees, bushes and rocks outside the woods, more on slopes. On steep slopes, a rock would seem to hang
    // in the air.
    void AddSinglePlants()
    {
        Scatter(WholeMap(), 420, [&](glm::vec2 position, float) {
            if (!_sites.IsOpen(position) || !_sites.IsFree(position, TreeRoom)) return;
            const float slope = _land.Slope(position), roll = Random();
            if (slope > 0.6f && roll < 0.8f) return;
            if (slope > 0.35f && roll >= 0.8f) return; // a single crown seems to hang before a hill
            if (slope > 0.35f || roll < 0.25f)
                AddPlant("rock", position, 0.5f + 1.1f * Random());
            else if (roll < 0.6f)
                AddPlant("bush", position, 0.7f + 0.6f * Random());
            else if (roll < 0.75f)
                AddPlant("birch", position, 0.8f + 0.4f * Random());
            else if (roll < 0.9f)
                AddPlant(GetWildTree(position), position, 0.6f + 0.5f * Random());
        });
    }

    // Adds small stones and low bushes in the open, which don't block anybody.
    void AddLowGroups()
    {
        Scatter(WholeMap(), 150, [&](glm::vec2 centre, float) {
            if (Random() > _text.season->wild * _sites.WildDensity(centre)) return;
            const float roll = Random();
            const int stones = roll < 0.6f ? 1 + int(Random() * 2) : 0;
            const int bushes = roll > 0.3f ? 1 + int(Random() * 3) : 0;
            for (int i = 0; i < stones + bushes; ++i)
            {
                const glm::vec2 position = centre + (RandomVector() - 0.5f) * 3.4f;
                if (_sites.IsMeadow(position))
                    AddPlant(i < stones ? "pebble" : "shrub", position, 0.25f + 0.3f * Random());
            }
        });
    }

    // Adds reeds, heather, flowers and grass.
    void AddGrass()
    {
        constexpr float Spacing = 2; // square units per plant
        Scatter(WholeMap(), Spacing, [&](glm::vec2 position, float) {
            const float shore = _ground.Water(position).distance;
            const bool hasReeds = shore > -1.6f && shore < 0.9f && Noise(position.x * 0.08f, position.y * 0.08f) > 0.5f;
            if (hasReeds && Random() < 0.5f)
            {
                if (!_sites.IsOccupied(position) && !_sites.IsBelowDeck(position))
                    AddPlant("reeds", position, 0.7f + 0.5f * Random());
                return;
            }
            if (shore < 2.5f || !_sites.IsOpen(position) || _land.Slope(position) > 0.62f ||
                _ground.Road(position).distance < 0.4f || _sites.IsOccupied(position) || _sites.IsUnderStones(position))
                return;
            const float patch = Noise(position.x * 0.09f + 4, position.y * 0.09f); // 0 to 1, how densely plants grow
            if (!_sites.IsInHeath(position))
                AddMeadowPlant(position, patch);
            else if (Random() < 0.3f + 0.5f * patch)
                AddPlant("heather", position, 0.8f + 0.6f * Random());
        });
    }

    // Continues the woods behind the border.
    void AddWoodsOutside()
    {
        constexpr float Spacing = 9, MaxHeight = 105;
        const glm::vec2 size(_land.size);
        const float margin = float(Landscape::PlantMargin);
        for (float y = 4 - margin; y < size.y + margin - 8; y += Spacing)
            for (float x = 4 - margin; x < size.x + margin - 8; x += Spacing)
            {
                StartRandom({x, y});
                const glm::vec2 offset = RandomVector();
                const glm::vec2 position(x + 8 * offset.x, y + 8 * offset.y);
                if (_land.Contains(position)) continue;
                const float outside = glm::length(glm::max(glm::max(-position, position - size), 0.0f));
                const float density = Noise(position.x * 0.014f, position.y * 0.014f) + Random() * 0.3f;
                if (density < 0.42f + outside * 0.0006f || _land.Height(position) > MaxHeight ||
                    _sites.IsTooSteep(position, 0.75f) || _ground.Water(position).distance < 3 ||
                    _ground.Road(position).distance < 4)
                    continue;
                AddPlant(GetWildTree(position), position, 0.75f + 0.6f * Random());
            }
    }

private:
    // ---- random numbers

    // Starts the random numbers of a position, so that a change of the map moves nothing elsewhere.
    void StartRandom(glm::vec2 position)
    {
        _seed = 1 + uint32_t(Hash(position.x * 0.731f, position.y * 0.917f) * 2.1e9f);
        Random();
    }
    float Random() { return float(_seed = uint32_t(uint64_t(_seed) * 16807 % 2147483647)) / 2147483647.0f; } // 0 to 1
    glm::vec2 RandomVector()
    {
        const float x = Random(), y = Random();
        return {x, y};
    }

    Area WholeMap() const { return Area({glm::vec2(_land.size) / 2.0f}, glm::length(glm::vec2(_land.size)) / 2 + 1); }

    // Divides an area into squares of `spacing` square units, and calls `add(position, distanceInside)` with a random
    // position in each.
    template<class F> void Scatter(const Area& area, float spacing, F add)
    {
        const float step = std::sqrt(spacing);
        const glm::vec2 low = glm::max(area.centre - area.radius, 0.0f);
        const glm::vec2 high = glm::min(area.centre + area.radius, glm::vec2(_land.size));
        for (float y = low.y; y < high.y; y += step)
            for (float x = low.x; x < high.x; x += step)
            {
                StartRandom({x, y});
                const glm::vec2 position = glm::vec2(x, y) + RandomVector() * step * 0.9f;
                if (!_land.Contains(position, 1)) continue;
                if (const float distance = area.DistanceInside(position); distance > 0) add(position, distance);
            }
    }

    // ---- kinds of plants

    struct Group
    {
        const char* name;
        int maxCount;
    };
    void AddVerge(const Curve& path, float distance, const std::vector<Group>& groups)
    {
        constexpr float Spacing = 11; // units along the path
        for (float along = 8; along < path.Length(); along += Spacing)
        {
            StartRandom(path.PositionAt(along));
            const glm::vec2 direction = path.DirectionAt(along);
            const glm::vec2 aside = glm::vec2(-direction.y, direction.x) * (Random() < 0.5f ? -1.0f : 1.0f);
            const glm::vec2 centre = path.PositionAt(along) + aside * (distance + 7 * Random() * Random());
            if (!_land.Contains(centre, 12) || !_sites.IsOpen(centre)) continue;
            const Group& group = groups[size_t(Random() * 3.99f)];
            const bool isTree = group.maxCount == 1, areFlowers = group.maxCount > 4;
            const int count = areFlowers ? group.maxCount : 1 + int(Random() * float(group.maxCount));
            for (int i = 0; i < count; ++i)
            {
                const glm::vec2 position = centre + (RandomVector() - 0.5f) * (areFlowers ? 6.0f : 4.5f);
                const float size = i ? 0.35f + 0.5f * Random() : 0.7f + 0.6f * Random(); // the first is the largest
                if (_sites.IsFree(position, isTree ? TreeRoom : areFlowers ? 0.4f : RoomOfBush(size)))
                    AddPlant(group.name, position, size);
            }
        }
    }

    // Adds a flower, a tuft or grass; nothing on worn ground. patch: 0 to 1, how densely plants grow there.
    void AddMeadowPlant(glm::vec2 position, float patch)
    {
        const float flowers = _sites.FlowerDensity(position);
        const Meadow meadow(*_text.season, position);
        const bool isPlainGrass = meadow.worn + meadow.bloom + meadow.lush <= 0;
        const float density = isPlainGrass ? 0 : _sites.WildDensity(position);
        if (Random() < meadow.worn * density) return;
        if (Random() < meadow.bloom * density)
            return AddPlant(meadow.blossom ? "blossom-2" : "blossom-1", position, 0.7f + 0.6f * Random());
        if (Random() < meadow.lush * density * 0.7f) return AddPlant("tuft", position, 0.6f + 0.6f * Random());
        if (!_text.season->hasGrowth || (patch < 0.35f && Random() < 0.6f)) return;
        if (Random() < flowers * patch)
            AddPlant("flowers", position, 0.8f + 0.5f * Random());
        else
            AddPlant("grass", position, 0.7f + 0.7f * Random());
    }

    // Returns the kind of a wild tree: in autumn mostly one that has changed its colour.
    const char* GetWildTree(glm::vec2 position) const
    {
        const bool isLeafy = _text.season->name == "autumn" && Noise(position.x * 0.02f + 7, position.y * 0.02f) < 0.7f;
        if (!isLeafy) return "pine";
        return Hash(position.x, position.y) < 0.6f ? "oak" : "birch";
    }

    void AddScene(const std::string& scene, glm::vec2 position, float size, float turn = AnyTurn)
    {
        constexpr float Radius = 2.4f;
        AddPlant(scene, position, size, turn);
        AddShade(position, Radius);
        _scenes.push_back(position);
        _sites.OccupyByScene(position, Radius);
    }

    // ---- single plants

    // Adds a plant of one of the kinds with this name, with its shade, and blocks the cells of its trunk.
    void AddPlant(std::string_view name, glm::vec2 position, float size, float turn = AnyTurn)
    {
        if (name == "birch" && _text.season->name == "winter") name = "pine"; // it would have no leaves
        if (name == "bush" && _sites.IsBattlefield(position))
            size = std::min(size, 0.45f); // players shouldn't fight waist-deep in it
        const size_t kind = ChooseKind(name);
        const bool isPlanted = turn >= 0; // in a field or garden, whose plants have nearly the same colour
        const float turnFraction = isPlanted ? turn / Round : Random();
        const float tint = isPlanted ? 120 + 16 * Random() : 255 * Random();
        StorePlant(kind, position, size, turnFraction, tint);

        constexpr float HeightOfRock = 0.8f, MaxStep = 0.5f; // of size 1; height that people step over
        constexpr float AroundStones = 0.9f; // units, for the smaller ones beside it, and for half a cell
        const PlantKind& own = PlantKinds[kind];
        const bool isRock = own.name == "rock", isLowRock = isRock && HeightOfRock * size < MaxStep;
        if (own.trunkRadius > 0 && _land.Contains(position, 3) && !isLowRock)
            BlockTrunk(position, own.trunkRadius * size);
        if (isRock)
        {
            const Mesh& mesh = *_land.drawn.meshes[size_t(_land.drawn.kinds[kind].meshes[0])];
            BlockStones(mesh, position, size, turnFraction * Round, MaxStep);
        }
        if (own.crownRadius <= 0) return;
        AddShade(position, own.crownRadius * size * 1.25f);
        if (own.crownRadius < 1) _sites.CoverByStones(position, own.crownRadius * size + AroundStones);
    }
    size_t ChooseKind(std::string_view name)
    {
        // Kinds with the same name are side by side.
        const auto first = std::ranges::find(PlantKinds, name, &PlantKind::name);
        const size_t count = size_t(std::ranges::count(PlantKinds, name, &PlantKind::name));
        return size_t(first - std::begin(PlantKinds)) + size_t(Random() * float(count)) % count;
    }
    void StorePlant(size_t kind, glm::vec2 position, float size, float turnFraction, float tint)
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
    void BlockTrunk(glm::vec2 position, float radius)
    {
        _land.cells[_land.CellAt(position)] |= Land::Blocked;
        for (int y = int(position.y - radius); y <= int(position.y + radius); ++y)
            for (int x = int(position.x - radius); x <= int(position.x + radius); ++x)
                if (glm::distance(glm::vec2(x, y) + 0.5f, position) < radius)
                    _land.cells[_land.CellAt(x, y)] |= Land::Blocked;
    }
    // Blocks all cells into which the high parts of a rock reach, those of the smaller stones around it, too.
    void BlockStones(const Mesh& rock, glm::vec2 position, float size, float turn, float maxStep)
    {
        for (const MeshVertex& vertex : rock.Vertices())
        {
            const glm::vec3 corner = vertex.position * size;
            const glm::vec2 onMap = position + glm::vec2(-corner.x * std::cos(turn) - corner.z * std::sin(turn),
                                                         corner.z * std::cos(turn) - corner.x * std::sin(turn));
            if (corner.y > maxStep && _land.Contains(onMap, 3)) _land.cells[_land.CellAt(onMap)] |= Land::Blocked;
        }
    }
    void AddShade(glm::vec2 position, float radius)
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

    Land& _land;
    const MapText& _text;
    const Ground& _ground;
    PlantSites _sites;
    std::vector<glm::vec2> _scenes; // their positions
    uint32_t _seed = 77;
};
}

void GrowPlants(Land& land, const MapText& text, const Ground& ground)
{
    AddPlantKinds(land.drawn, text);
    Gardener gardener(land, text, ground);
    gardener.AddGardens();
    gardener.AddScenes();
    gardener.AddWoods();
    gardener.AddFields();
    gardener.AddRubble();
    if (text.season->hasGrowth)
    {
        gardener.AddVerges();
        gardener.AddSinglePlants();
        gardener.AddWoodsOutside();
    }
    if (text.season->wild > 0)
    {
        gardener.AddLowGroups();
        gardener.AddGrass();
    }
    for (auto& square : land.drawn.plants)
        std::ranges::sort(square, {}, [](const Landscape::Plant& plant) {
            return std::tuple(plant.kind, plant.y, plant.x, plant.tint);
        });
}
