// Plants and stones on a map.
#include "Planter.h"
#include "Scenery.h"
#include "models/MeshShapes.h"
#include <glm/common.hpp>
#include <glm/geometric.hpp>

using namespace Platform;

namespace
{
constexpr float DegreesPerRadian = 57.29578f;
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
        if (_limits.empty()) _limits.emplace_back("pine", sum = 1); // `wood` without shares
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
class Gardener : Planter
{
public:
    Gardener(Land& land, const MapText& text, const Ground& ground) : Planter(land, text, ground) {}

    // Adds small scenes in the open, wherever a player looks. Nothing else grows there.
    void AddScenes()
    {
        for (const MapText::Cover& scenes : _text.covers)
        {
            if (!scenes.Is("scenes")) continue;
            const Mixture mixture(scenes.description, GetSceneNames());
            const float spacing = scenes.description.Number("every", 700);
            Scatter(scenes.area, spacing,
                    [&](glm::vec2 position, float) { AddSceneNear(position, std::sqrt(spacing), mixture); });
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
            const Mixture mixture(gardens.description, GetSceneNames());
            for (const MapText::Prop& house : _text.props)
            {
                if (!std::ranges::count(Houses, house.description.shape)) continue;
                StartRandom(house.position);
                for (const float aside : {0.0f, 0.5f, -0.5f, 1.57f, -1.57f}) // radians from the middle of the back
                {
                    const glm::vec3 offset = OnCircle(house.turn + aside, -ToGarden - std::abs(aside));
                    const glm::vec2 position = house.position + glm::vec2(offset.x, offset.z);
                    const std::string& scene = mixture.Choose(Random());
                    if (gardens.area.DistanceInside(position) < 0 || !_sites.HasRoomForScene(scene, position, Room))
                        continue;
                    // A negative turn would mean AnyTurn.
                    AddScene(scene, position, 1, std::fmod(house.turn + aside + FullTurn, FullTurn));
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
            const Mixture mixture(wood.description, {"pine", "birch", "oak", "bush", "rock"});
            const float size = wood.description.Number("size", 1);
            Scatter(wood.area, wood.description.Number("every", 45), [&](glm::vec2 position, float distanceInside) {
                const float clearing = Noise(position.x * 0.03f + 9, position.y * 0.03f);
                const float edge = Noise(position.x * 0.1f, position.y * 0.1f) * 9;
                if (distanceInside < edge || clearing > 0.74f) return;
                const std::string& name = mixture.Choose(Random());
                const bool isTree = name != "bush" && name != "rock";
                if (isTree && _sites.IsBattlefield(position)) return;
                const bool isAtEdge = isTree && distanceInside < 12;
                const float ownSize = size * (0.72f + 0.5f * Random()) * (isAtEdge ? 0.8f : 1);
                if (_sites.HasRoomOutsideFlats(position, isTree ? TreeRoom * ownSize : RoomOfBush(ownSize)))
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
            const auto crop = spacings.find(field.description.Has("of") ? field.description.named.at("of") : "wheat");
            if (crop == spacings.end()) throw std::runtime_error("no field is of " + field.description.named.at("of"));
            const auto& [name, spacing] = *crop;
            const float turn = field.description.Number("turn", 0) / DegreesPerRadian;
            const glm::vec2 right(std::cos(turn), std::sin(turn)), down(-right.y, right.x);
            const glm::ivec2 count(field.area.radius / spacing + 1.0f); // to each side of the centre
            for (int y = -count.y; y <= count.y; ++y)
                for (int x = -count.x; x <= count.x; ++x)
                {
                    const glm::vec2 position =
                        field.area.centre + right * (float(x) * spacing.x) + down * (float(y) * spacing.y);
                    // Turned against the field, so the vines of a turned field don't join into rows. It stays so,
                    // because correcting it would change the look of the maps.
                    if (field.area.DistanceInside(position) > 2 && _sites.HasRoomOutsideFlats(position, 2))
                        AddPlant(name, position, 1, FullTurn - turn);
                }
        }
    }

    void AddRubble()
    {
        for (const MapText::Cover& rubble : _text.covers)
        {
            if (!rubble.Is("rubble")) continue;
            Scatter(rubble.area, rubble.description.Number("every", 90), [&](glm::vec2 position, float distanceInside) {
                if (distanceInside > 0 && _sites.HasRoomOutsideFlats(position, 1.5f))
                    AddPlant("rock", position,
                             rubble.description.Number("size", 1) * (0.5f + 1.1f * Random() * Random()));
            });
        }
    }

    // Adds small groups of plants and rocks beside roads and rivers.
    void AddVerges()
    {
        constexpr float Margin = 3; // units
        // AddVerge() chooses one of four groups: two with the same plant make it more frequent.
        for (const MapText::Road& road : _text.roads)
            AddVerge(road.path, road.width / 2 + Margin, {{"rock", 3}, {"bush", 3}, {"flowers", 9}, {"birch", 1}});
        for (const MapText::River& river : _text.rivers)
            AddVerge(river.path, river.width / 2 + Margin, {{"rock", 3}, {"bush", 2}, {"rock", 4}, {"birch", 1}});
    }

    // Adds single trees, bushes and rocks outside the woods, more rocks on slopes.
    void AddSinglePlants()
    {
        Scatter(WholeMap(), 420, [&](glm::vec2 position, float) {
            if (!_sites.IsNaturalGround(position) || !_sites.HasRoomOutsideFlats(position, TreeRoom)) return;
            const float slope = _land.Slope(position), roll = Random();
            if (slope > 0.6f) return;                  // a rock would seem to hang in the air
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
            const float shore = _ground.NearestShore(position).distance;
            const bool hasReeds = shore > -1.6f && shore < 0.9f && Noise(position.x * 0.08f, position.y * 0.08f) > 0.5f;
            if (hasReeds && Random() < 0.5f)
            {
                if (!_sites.IsOccupied(position) && !_sites.IsBelowDeck(position))
                    AddPlant("reeds", position, 0.7f + 0.5f * Random());
                return;
            }
            if (shore < 2.5f || !_sites.IsNaturalGround(position) || _land.Slope(position) > 0.62f ||
                _ground.NearestRoad(position).distance < 0.4f || _sites.IsOccupied(position) ||
                _sites.IsUnderStoneOrBush(position))
                return;
            const float patch = Noise(position.x * 0.09f + 4, position.y * 0.09f); // 0 to 1, how densely plants grow
            if (!_sites.IsInHeath(position))
                AddMeadowPlant(position, patch);
            else if (Random() < 0.3f + 0.5f * patch)
                AddPlant("heather", position, 0.8f + 0.6f * Random());
        });
    }

    // Continues the woods beyond the border.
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
                    _sites.IsTooSteep(position, 0.75f) || _ground.NearestShore(position).distance < 3 ||
                    _ground.NearestRoad(position).distance < 4)
                    continue;
                AddPlant(GetWildTree(position), position, 0.75f + 0.6f * Random());
            }
    }

private:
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
            if (!_land.Contains(centre, /*margin=*/12) || !_sites.IsNaturalGround(centre)) continue;
            const Group& group = groups[size_t(Random() * 3.99f)];
            // In the groups of AddVerges(), the count also tells the kind.
            const bool isTree = group.maxCount == 1, areFlowers = group.maxCount > 4;
            const int count = areFlowers ? group.maxCount : 1 + int(Random() * float(group.maxCount));
            for (int i = 0; i < count; ++i)
            {
                const glm::vec2 position = centre + (RandomVector() - 0.5f) * (areFlowers ? 6.0f : 4.5f);
                const float size = i ? 0.35f + 0.5f * Random() : 0.7f + 0.6f * Random(); // the first is the largest
                if (_sites.HasRoomOutsideFlats(position, isTree ? TreeRoom : areFlowers ? 0.4f : RoomOfBush(size)))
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
        // On plain grass, the density would only be multiplied by 0: this saves the time to compute it.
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

    // Tries positions ever further away, up to half of `spacing`.
    void AddSceneNear(glm::vec2 centre, float spacing, const Mixture& mixture)
    {
        constexpr int Tries = 8;
        for (int i = 0; i < Tries; ++i)
        {
            const std::string& scene = mixture.Choose(Random());
            const glm::vec2 position = centre + (RandomVector() - 0.5f) * spacing * float(i) / float(Tries);
            if (!IsGoodForScene(scene, position)) continue;
            AddScene(scene, position, 0.9f + 0.25f * Random());
            return;
        }
    }
    bool IsGoodForScene(const std::string& scene, glm::vec2 position) const
    {
        constexpr float MinDistance = 17, Room = 3.6f; // units: between two scenes; around one
        const auto isNear = [&](glm::vec2 other) { return glm::distance(position, other) < MinDistance; };
        return std::ranges::none_of(_scenes, isNear) && _land.Contains(position, /*margin=*/8) &&
               _sites.HasRoomForScene(scene, position, Room) && !_sites.IsBattlefield(position) &&
               !_sites.IsInDenseWood(position);
    }
    void AddScene(const std::string& scene, glm::vec2 position, float size, float turn = AnyTurn)
    {
        constexpr float Radius = 2.4f;
        AddPlant(scene, position, size, turn);
        AddShade(position, Radius);
        _scenes.push_back(position);
        _sites.OccupyByScene(position, Radius);
    }

    std::vector<glm::vec2> _scenes; // their positions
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
    // By kind first: DrawnLand needs the plants of each kind side by side.
    for (auto& square : land.drawn.plants)
        std::ranges::sort(square, {}, [](const Landscape::Plant& plant) {
            return std::tuple(plant.kind, plant.y, plant.x, plant.tint);
        });
}
