// Plants and stones on a map.
#include "Land.h"
#include "Scenery.h"
#include "models/LandShapes.h"
#include <glm/common.hpp>
#include <glm/geometric.hpp>

using namespace Platform;

namespace
{
class Gardener
{
public:
    Gardener(Land& land, const MapText& text, const Ground& ground) : _land(land), _text(text), _ground(ground)
    {
        const glm::ivec2 squares = land.drawn.PlantSquares(), shade = land.size / 2 + Landscape::PlantMargin;
        land.drawn.plants.resize(size_t(squares.x * squares.y));
        land.shade.resize(size_t(shade.x * shade.y));
        _inScene.resize(land.taken.size());
        _underStones.resize(land.taken.size());
    }

    // Adds small scenes in the open, wherever a player looks. Nothing else grows there.
    void Scenes()
    {
        constexpr float Apart = 17, Room = 3.6f;
        constexpr int Tries = 8;
        for (const MapText::Cover& scenes : _text.covers)
        {
            if (scenes.line.shape != "scenes") continue;
            const std::vector<std::pair<std::string, float>> mix = Mixture(scenes.line, SceneNames());
            const float every = scenes.line.Number("every", 700);
            Scatter(scenes.area, every, [&](glm::vec2 at, float) {
                for (int i = 0; i < Tries; ++i)
                {
                    const std::string& scene = Choose(mix);
                    const glm::vec2 place =
                        at + (glm::vec2(Chance(), Chance()) - 0.5f) * std::sqrt(every) * float(i) / float(Tries);
                    const bool isNear = std::ranges::any_of(
                        _scenes, [&](glm::vec2 other) { return glm::distance(place, other) < Apart; });
                    if (isNear || !_land.Holds(place, 8) || !HasRoomForScene(scene, place, Room) ||
                        IsBattlefield(place) || InThicket(place))
                        continue;
                    return PutScene(scene, place, 0.9f + 0.25f * Chance());
                }
            });
        }
    }

    // Adds gardens behind the houses.
    void Gardens()
    {
        constexpr float Behind = 7.5f, Room = 2;
        for (const MapText::Cover& gardens : _text.covers)
        {
            if (gardens.line.shape != "gardens") continue;
            const std::vector<std::pair<std::string, float>> mix = Mixture(gardens.line, SceneNames());
            for (const MapText::Prop& house : _text.props)
            {
                if (house.line.shape != "cottage" && house.line.shape != "townhouse" && house.line.shape != "farmhouse")
                    continue;
                ThrowAt(house.at);
                for (const float aside : {0.0f, 0.5f, -0.5f, 1.57f, -1.57f})
                {
                    const glm::vec3 away = ::Around(house.turn + aside, -Behind - std::abs(aside));
                    const glm::vec2 place = house.at + glm::vec2(away.x, away.z);
                    const std::string& scene = Choose(mix);
                    if (gardens.area.Inside(place) < 0 || !HasRoomForScene(scene, place, Room)) continue;
                    PutScene(scene, place, 1, std::fmod(house.turn + aside + Round, Round));
                    break;
                }
            }
        }
    }

    void Woods()
    {
        for (const MapText::Cover& wood : _text.covers)
        {
            if (wood.line.shape != "wood") continue;
            const std::vector<std::pair<std::string, float>> mix =
                Mixture(wood.line, {"pine", "birch", "oak", "bush", "rock"});
            const float size = wood.line.Number("size", 1);
            Scatter(wood.area, wood.line.Number("every", 45), [&](glm::vec2 at, float inside) {
                const float clearing = Noise(at.x * 0.03f + 9, at.y * 0.03f);
                if (inside < Noise(at.x * 0.1f, at.y * 0.1f) * 9 || clearing > 0.74f) return;
                const std::string& name = Choose(mix);
                const bool isTree = name != "bush" && name != "rock";
                if (isTree && IsBattlefield(at)) return;
                const float own = size * (0.72f + 0.5f * Chance()) * (isTree && inside < 12 ? 0.8f : 1);
                if (IsFree(at, isTree ? 4.5f * own : Room(own))) Plant(name, at, own);
            });
        }
    }

    void Fields()
    {
        const std::map<std::string, glm::vec2> rooms{{"wheat", {4, 4}}, {"vine", {6, 3}}, {"cabbage", {1.5f, 3}}};
        for (const MapText::Cover& field : _text.covers)
        {
            if (field.line.shape != "field") continue;
            const auto room = rooms.find(field.line.Has("of") ? field.line.named.at("of") : "wheat");
            if (room == rooms.end()) throw std::runtime_error("no field is of " + field.line.named.at("of"));
            const float turn = field.line.Number("turn", 0) / 57.29578f;
            const glm::vec2 right(std::cos(turn), std::sin(turn)), down(-right.y, right.x);
            const glm::ivec2 reach(field.area.radius / room->second + 1.0f);
            for (int y = -reach.y; y <= reach.y; ++y)
                for (int x = -reach.x; x <= reach.x; ++x)
                {
                    const glm::vec2 at =
                        field.area.middle + right * (float(x) * room->second.x) + down * (float(y) * room->second.y);
                    if (field.area.Inside(at) > 2 && IsFree(at, 2)) Plant(room->first, at, 1, 6.2831853f - turn);
                }
        }
    }

    void Stones()
    {
        for (const MapText::Cover& stones : _text.covers)
            if (stones.line.shape == "rubble")
                Scatter(stones.area, stones.line.Number("every", 90), [&](glm::vec2 at, float inside) {
                    if (inside > 0 && IsFree(at, 1.5f))
                        Plant("rock", at, stones.line.Number("size", 1) * (0.5f + 1.1f * Chance() * Chance()));
                });
    }

    // Adds small groups of plants and rocks beside roads and rivers.
    void Verges()
    {
        for (const MapText::Road& road : _text.roads)
            Verge(road.way, road.wide / 2 + 3, {{"rock", 3}, {"bush", 3}, {"flowers", 9}, {"birch", 1}});
        for (const MapText::River& river : _text.rivers)
            Verge(river.way, river.wide / 2 + 3, {{"rock", 3}, {"bush", 2}, {"rock", 4}, {"birch", 1}});
    }
    struct Group
    {
        const char* name;
        int most;
    };
    void Verge(const Curve& way, float away, const std::vector<Group>& groups)
    {
        for (float along = 8; along < way.Length(); along += 11)
        {
            ThrowAt(way.At(along));
            const glm::vec2 ahead = way.Way(along),
                            side = glm::vec2(-ahead.y, ahead.x) * (Chance() < 0.5f ? -1.0f : 1.0f);
            const glm::vec2 middle = way.At(along) + side * (away + 7 * Chance() * Chance());
            if (!_land.Holds(middle, 12) || !IsOpen(middle)) continue;
            const Group& group = groups[size_t(Chance() * 3.99f)];
            const bool isTree = group.most == 1, isLow = group.most > 4;
            for (int i = 0, count = isLow ? group.most : 1 + int(Chance() * float(group.most)); i < count; ++i)
            {
                const glm::vec2 at = middle + (glm::vec2(Chance(), Chance()) - 0.5f) * (isLow ? 6.0f : 4.5f);
                const float size = i ? 0.35f + 0.5f * Chance() : 0.7f + 0.6f * Chance();
                if (IsFree(at, isTree ? 4.5f : isLow ? 0.4f : Room(size))) Plant(group.name, at, size);
            }
        }
    }

    // Adds single trees, bushes and rocks outside the woods, more on slopes. On steep slopes, a rock would seem to hang
    // in the air.
    void Loners()
    {
        Scatter(Whole(), 420, [&](glm::vec2 at, float) {
            if (!IsOpen(at) || !IsFree(at, 4.5f)) return;
            const float slope = _land.Slope(at), roll = Chance();
            if (slope > 0.6f && roll < 0.8f) return;
            if (slope > 0.35f && roll >= 0.8f) return; // a single crown seems to hang before a hill
            if (slope > 0.35f || roll < 0.25f)
                Plant("rock", at, 0.5f + 1.1f * Chance());
            else if (roll < 0.6f)
                Plant("bush", at, 0.7f + 0.6f * Chance());
            else if (roll < 0.75f)
                Plant("birch", at, 0.8f + 0.4f * Chance());
            else if (roll < 0.9f)
                Plant(Wild(at), at, 0.6f + 0.5f * Chance());
        });
    }

    // Adds small stones and low bushes in the open, which don't block anybody.
    void Groups()
    {
        Scatter(Whole(), 150, [&](glm::vec2 middle, float) {
            if (Chance() > _text.season->wild * LeftByHouses(middle)) return;
            const float roll = Chance();
            const int stones = roll < 0.6f ? 1 + int(Chance() * 2) : 0,
                      bushes = roll > 0.3f ? 1 + int(Chance() * 3) : 0;
            for (int i = 0; i < stones + bushes; ++i)
            {
                const glm::vec2 at = middle + (glm::vec2(Chance(), Chance()) - 0.5f) * 3.4f;
                if (IsMeadow(at)) Plant(i < stones ? "pebble" : "shrub", at, 0.25f + 0.3f * Chance());
            }
        });
    }

    void Low()
    {
        Scatter(Whole(), 2.0f, [&](glm::vec2 at, float) {
            const Ground::Shore shore = _ground.Water(at);
            if (shore.away > -1.6f && shore.away < 0.9f && Noise(at.x * 0.08f, at.y * 0.08f) > 0.5f && Chance() < 0.5f)
                return IsTaken(at) || IsBelowDeck(at) ? void() : Plant("reeds", at, 0.7f + 0.5f * Chance());
            if (shore.away < 2.5f || !IsOpen(at) || _land.Slope(at) > 0.62f || _ground.Road(at).beyond < 0.4f ||
                IsTaken(at) || _underStones[_land.CellAt(at)])
                return;
            const float patch = Noise(at.x * 0.09f + 4, at.y * 0.09f), flowers = Flowers(at);
            if (InHeath(at))
                return Chance() < 0.3f + 0.5f * patch ? Plant("heather", at, 0.8f + 0.6f * Chance()) : void();
            const Meadow meadow(*_text.season, at);
            const float share = meadow.worn + meadow.bloom + meadow.lush > 0 ? LeftByHouses(at) : 0;
            if (Chance() < meadow.worn * share) return;
            if (Chance() < meadow.bloom * share)
                return Plant(meadow.blossom ? "blossom-2" : "blossom-1", at, 0.7f + 0.6f * Chance());
            if (Chance() < meadow.lush * share * 0.7f) return Plant("tuft", at, 0.6f + 0.6f * Chance());
            if (!_text.season->hasGrowth || (patch < 0.35f && Chance() < 0.6f)) return;
            Chance() < flowers* patch ? Plant("flowers", at, 0.8f + 0.5f * Chance())
                                      : Plant("grass", at, 0.7f + 0.7f * Chance());
        });
    }

    // Continues the woods behind the border.
    void Around()
    {
        const glm::vec2 size(_land.size);
        const float out = float(Landscape::PlantMargin);
        for (float y = 4 - out; y < size.y + out - 8; y += 9)
            for (float x = 4 - out; x < size.x + out - 8; x += 9)
            {
                ThrowAt({x, y});
                const glm::vec2 at(x + 8 * Chance(), y + 8 * Chance());
                if (_land.Holds(at)) continue;
                const float beyond = glm::length(glm::max(glm::max(-at, at - size), 0.0f));
                if (Noise(at.x * 0.014f, at.y * 0.014f) + Chance() * 0.3f < 0.42f + beyond * 0.0006f ||
                    _land.Height(at) > 105 || IsTooSteep(at, 0.75f) || _ground.Water(at).away < 3 ||
                    _ground.Road(at).beyond < 4)
                    continue;
                Plant(Wild(at), at, 0.75f + 0.6f * Chance());
            }
    }

private:
    // Returns the kind of a wild tree: in autumn mostly one that has changed its colour.
    const char* Wild(glm::vec2 at) const
    {
        const bool isLeafy = _text.season->name == "autumn" && Noise(at.x * 0.02f + 7, at.y * 0.02f) < 0.7f;
        return !isLeafy ? "pine" : Hash(at.x, at.y) < 0.6f ? "oak" : "birch";
    }
    static float Room(float size) { return 0.6f + size; } // for a bush or a rock beside a post or a road
    Area Whole() const { return Area({glm::vec2(_land.size) / 2.0f}, glm::length(glm::vec2(_land.size)) / 2 + 1); }
    // Starts the random numbers of a position, so that a change of the map moves nothing elsewhere.
    void ThrowAt(glm::vec2 at)
    {
        _seed = 1 + uint32_t(Hash(at.x * 0.731f, at.y * 0.917f) * 2.1e9f);
        Chance();
    }
    float Chance() { return float(_seed = uint32_t(uint64_t(_seed) * 16807 % 2147483647)) / 2147483647.0f; }

    // Calls `put` with a random position in each square of `every` square units.
    template<class F> void Scatter(const Area& area, float every, F put)
    {
        const float step = std::sqrt(every);
        const glm::vec2 low = glm::max(area.middle - area.radius, 0.0f),
                        high = glm::min(area.middle + area.radius, glm::vec2(_land.size));
        for (float y = low.y; y < high.y; y += step)
            for (float x = low.x; x < high.x; x += step)
            {
                ThrowAt({x, y});
                const glm::vec2 at = glm::vec2(x, y) + glm::vec2(Chance(), Chance()) * step * 0.9f;
                if (!_land.Holds(at, 1)) continue;
                if (const float inside = area.Inside(at); inside > 0) put(at, inside);
            }
    }

    static std::vector<std::pair<std::string, float>> Mixture(const ShapeDescription& line,
                                                              const std::vector<std::string>& names)
    {
        std::vector<std::pair<std::string, float>> mix;
        float sum = 0;
        for (const std::string& name : names)
            if (line.Has(name)) mix.emplace_back(name, sum += line.Number(name, 1));
        if (mix.empty()) mix.emplace_back("pine", sum = 1);
        for (auto& [name, share] : mix)
            share /= sum;
        return mix;
    }
    const std::string& Choose(const std::vector<std::pair<std::string, float>>& mix)
    {
        const float roll = Chance();
        for (const auto& [name, share] : mix)
            if (roll <= share) return name;
        return mix.back().first;
    }

    static std::vector<std::string> SceneNames()
    {
        std::vector<std::string> names;
        for (const PlantKind& kind : PlantKinds)
            if (kind.IsScene()) names.emplace_back(kind.name);
        return names;
    }
    void PutScene(const std::string& scene, glm::vec2 at, float size, float turn = -1)
    {
        constexpr float Wide = 2.4f;
        Plant(scene, at, size, turn);
        Darken(at, Wide);
        _scenes.push_back(at);
        Mark(_inScene, at, Wide);
    }
    void Mark(std::vector<bool>& cells, glm::vec2 at, float radius) const // cells whose middle lies within the radius
    {
        for (int y = int(at.y - radius); y <= int(at.y + radius); ++y)
            for (int x = int(at.x - radius); x <= int(at.x + radius); ++x)
                if (_land.Holds(x, y) && glm::distance(glm::vec2(x, y) + 0.5f, at) < radius)
                    cells[_land.CellAt(x, y)] = true;
    }
    bool HasRoomForScene(std::string_view scene, glm::vec2 at, float radius) const
    {
        const bool liesFlat = std::ranges::find(PlantKinds, scene, &PlantKind::name)->trunk == 0;
        const float steepest = scene == "shrine" ? 0.08f : liesFlat ? 0.15f : 0.22f; // its roof would slant
        return IsOpen(at) && _land.Slope(at) < steepest && HasRoom(at, radius) &&
               std::ranges::none_of(
                   _text.places,
                   [&](const MapText::Place& place) {
                       constexpr float Corner = 1.42f; // guilds build up to there
                       return !place.name.starts_with("field-") && !place.name.starts_with("sound-") &&
                              glm::distance(at, place.at) < place.radius * Corner + radius;
                   });
    }
    bool InThicket(glm::vec2 at) const
    {
        constexpr float Thick = 62, Rim = 5;
        return std::ranges::any_of(_text.covers, [&](const MapText::Cover& cover) {
            return cover.line.shape == "wood" && cover.line.Number("every", 45) < Thick && cover.area.Inside(at) > Rim;
        });
    }

    bool IsTaken(glm::vec2 at) const { return _land.taken[_land.CellAt(at)] || _inScene[_land.CellAt(at)]; }
    bool IsBelowDeck(glm::vec2 at) const
    {
        constexpr float Railing = 1.2f; // and the width of reeds
        return std::ranges::any_of(_land.decks, [&](const Land::Deck& deck) { return deck.Has(at, Railing); });
    }
    bool IsFree(glm::vec2 at, float radius) const
    {
        for (const MapText::Flat& flat : _text.flats)
            if (glm::distance(at, flat.at) < std::max(flat.half.x, flat.half.y) + 1) return false;
        return HasRoom(at, radius);
    }
    bool HasRoom(glm::vec2 at, float radius) const
    {
        if (_ground.Road(at).beyond < radius || _ground.Water(at).away < radius || IsTooSteep(at, 1)) return false;
        for (int y = int(at.y - radius); y <= int(at.y + radius); ++y)
            for (int x = int(at.x - radius); x <= int(at.x + radius); ++x)
                if (!_land.Holds(x, y) || IsTaken({x, y})) return false;
        return true;
    }
    bool IsBattlefield(glm::vec2 at) const // open ground, where monsters are
    {
        for (const MapText::Place& place : _text.places)
            if (place.name.starts_with("field-") &&
                glm::distance(at, place.at) < place.radius * (0.75f + 0.4f * Noise(at.x * 0.1f, at.y * 0.1f)))
                return true;
        return false;
    }
    // Around a field, players look up the slopes, where trees and rocks would seem to hang in the air.
    bool IsTooSteep(glm::vec2 at, float elsewhere) const
    {
        constexpr float Near = 50, There = 0.6f;
        const float slope = _land.Slope(at);
        return slope > elsewhere ||
               (slope > There && std::ranges::any_of(_text.places, [&](const MapText::Place& place) {
                    return place.name.starts_with("field-") && glm::distance(at, place.at) < place.radius + Near;
                }));
    }
    float LeftByHouses(glm::vec2 at) const // share of the wild plants that remains near houses and other things
    {
        constexpr int Ways = 8;
        for (int i = 0; i < 2 * Ways; ++i)
        {
            const glm::vec3 away = ::Around(float(i) * Round / Ways, i < Ways ? 5.0f : 10.0f);
            if (const glm::vec2 beside = at + glm::vec2(away.x, away.z); _land.Holds(beside) && IsTaken(beside))
                return 0.3f;
        }
        return 1;
    }
    bool IsMeadow(glm::vec2 at) const // open ground away from roads, water, woods and named places
    {
        constexpr float Around = 1;
        if (!_land.Holds(at, 2) || !IsOpen(at) || _land.Slope(at) > 0.5f || _ground.Road(at).beyond < Around ||
            _ground.Water(at).away < 3)
            return false;
        for (const glm::vec2 side : {glm::vec2(0), {Around, 0}, {-Around, 0}, {0, Around}, {0, -Around}})
            if (IsTaken(at + side)) return false;
        for (const MapText::Cover& cover : _text.covers)
            if (cover.line.shape == "wood" && cover.area.Inside(at) > 0) return false;
        return std::ranges::none_of(_text.places, [&](const MapText::Place& place) {
            const bool isWide = place.name.starts_with("field-") || place.name.starts_with("guild-") ||
                                place.name.starts_with("sound-");
            return !isWide && glm::distance(at, place.at) < place.radius + Around;
        });
    }
    bool IsOpen(glm::vec2 at) const
    {
        for (const MapText::Cover& cover : _text.covers)
            if ((cover.line.shape == "field" || cover.line.shape == "bare" || cover.line.shape == "paved") &&
                cover.area.Inside(at) > -1)
                return false;
        return true;
    }
    bool InHeath(glm::vec2 at) const
    {
        for (const MapText::Cover& cover : _text.covers)
            if (cover.line.shape == "heath" && cover.area.Inside(at) > 3)
                return Hills(at.x * 0.07f, at.y * 0.07f) > 0.44f;
        return false;
    }
    float Flowers(glm::vec2 at) const
    {
        for (const MapText::Cover& cover : _text.covers)
            if (cover.line.shape == "meadow" && cover.area.Inside(at) > 2)
                return 0.2f * cover.line.Number("flowers", 2);
        return 0.04f;
    }
    void Plant(std::string_view name, glm::vec2 at, float size, float turn = -1) // -1: any
    {
        if (name == "birch" && _text.season->name == "winter") name = "pine"; // it would have no leaves
        if (name == "bush" && IsBattlefield(at))
            size = std::min(size, 0.45f); // players shouldn't fight waist-deep in it
        size_t first = 0, count = 0;
        for (size_t i = 0; i < std::size(PlantKinds); ++i)
            if (name == PlantKinds[i].name) first = count++ ? first : i;
        const size_t kind = first + size_t(Chance() * float(count)) % count;
        const glm::vec2 place = at + float(Landscape::PlantMargin);
        const glm::ivec2 square = glm::ivec2(place) / Landscape::Plant::SquareSize;
        const glm::vec2 rest = (place - glm::vec2(square * Landscape::Plant::SquareSize)) * 2048.0f;
        const bool isInRow = turn >= 0; // of a field, which is of one colour
        const float turned = isInRow ? turn / 6.2831853f : Chance(),
                    tint = isInRow ? 120 + 16 * Chance() : 255 * Chance();
        _land.drawn.plants[size_t(square.y * _land.drawn.PlantSquares().x + square.x)].push_back(
            {uint16_t(rest.x), uint16_t(rest.y), uint8_t(kind), uint8_t(std::min(size * 64, 255.0f)),
             uint8_t(int(turned * 256) & 255), uint8_t(tint)});

        const PlantKind& own = PlantKinds[kind];
        constexpr float Rock = 0.8f, Knee = 0.5f; // height of a rock of size 1, and the height that people step over
        if (own.trunk > 0 && _land.Holds(at, 3) && !(own.name == "rock" && Rock * size < Knee))
            Block(at, own.trunk * size);
        if (own.name == "rock")
            BlockStones(*_land.drawn.meshes[size_t(_land.drawn.kinds[kind].meshes[0])], at, size, turned * 6.2831853f,
                        Knee);
        if (own.crown > 0) Darken(at, own.crown * size * 1.25f);
        constexpr float Around = 0.9f; // for the smaller ones beside it, and for half a cell
        if (own.crown > 0 && own.crown < 1) Mark(_underStones, at, own.crown * size + Around);
    }
    void Block(glm::vec2 at, float radius) // the cell it stands in, and those whose middle it covers
    {
        _land.cells[_land.CellAt(at)] |= Land::Blocked;
        for (int y = int(at.y - radius); y <= int(at.y + radius); ++y)
            for (int x = int(at.x - radius); x <= int(at.x + radius); ++x)
                if (glm::distance(glm::vec2(x, y) + 0.5f, at) < radius)
                    _land.cells[_land.CellAt(x, y)] |= Land::Blocked;
    }
    // The smaller ones around it, too.
    void BlockStones(const Mesh& rock, glm::vec2 at, float size, float turn, float knee)
    {
        for (const MeshVertex& vertex : rock.Vertices())
        {
            const glm::vec3 corner = vertex.position * size;
            const glm::vec2 place = at + glm::vec2(-corner.x * std::cos(turn) - corner.z * std::sin(turn),
                                                   corner.z * std::cos(turn) - corner.x * std::sin(turn));
            if (corner.y > knee && _land.Holds(place, 3)) _land.cells[_land.CellAt(place)] |= Land::Blocked;
        }
    }
    void Darken(glm::vec2 at, float radius)
    {
        const glm::ivec2 size = _land.size / 2 + Landscape::PlantMargin;
        const glm::vec2 place = (at + float(Landscape::PlantMargin)) / 2.0f;
        radius /= 2;
        for (int y = std::max(0, int(place.y - radius)); y <= std::min(size.y - 1, int(place.y + radius)); ++y)
            for (int x = std::max(0, int(place.x - radius)); x <= std::min(size.x - 1, int(place.x + radius)); ++x)
                if (const float share = 1 - glm::distance(glm::vec2(x, y) + 0.5f, place) / (radius + 0.5f); share > 0)
                    _land.shade[size_t(y * size.x + x)] += share * 0.9f;
    }

    Land& _land;
    const MapText& _text;
    const Ground& _ground;
    std::vector<glm::vec2> _scenes; // where they are
    std::vector<bool> _inScene;     // one a unit
    std::vector<bool> _underStones; // and bushes, where no flower grows; one a unit, too
    uint32_t _seed = 77;
};

void MakeKinds(Landscape& land, const MapText& text)
{
    const Season& season = *text.season;
    const auto isSeen = [&](const PlantKind& kind) {
        return !kind.IsScene() || std::ranges::any_of(text.covers, [&](const MapText::Cover& cover) {
            return (cover.line.shape == "scenes" || cover.line.shape == "gardens") &&
                   cover.line.Has(std::string(kind.name));
        });
    };
    const auto add = [&](std::shared_ptr<Mesh> mesh) {
        land.meshes.push_back(std::move(mesh));
        return int32_t(land.meshes.size() - 1);
    };
    // By shape and level, as small stones look like larger ones further away.
    std::map<std::pair<std::string, std::string>, int32_t> known;
    for (const PlantKind& kind : PlantKinds)
    {
        Landscape::PlantKind made{.maxDistances = kind.to,
                                  .meshes = {-1, -1, -1},
                                  .shadowDistance = kind.crown > 0 ? 55.0f : 0,
                                  .trunkRadius = kind.trunk,
                                  .trunkHeight = kind.crown > 1 ? 5.0f : 1.0f,
                                  .sway = kind.sway,
                                  .isStone = kind.shape.starts_with("rocks ")};
        const bool isBroad = kind.crown > 1 && kind.name != "pine";
        for (size_t level = 0; level < 3; ++level)
        {
            if (kind.to[level] <= 0 || !isSeen(kind)) continue;
            const std::string shape = ShapeOf(kind, season);
            ShapeDescription line(shape);
            if (level || !line.Has("level")) line.named["level"] = std::to_string(level);
            int32_t& own = known.try_emplace({shape, line.named["level"]}, -1).first->second;
            if (own < 0)
            {
                Sketch sketch;
                LandShapes.at(line.shape)(sketch, line);
                const std::shared_ptr<Mesh> mesh = sketch.Take().parts.at(0).primitives.at(0).mesh;
                own = add(level == 2 && isBroad ? FarTree(*land.meshes[size_t(made.meshes[1])]) : mesh);
            }
            made.meshes[level] = own;
        }
        land.kinds.push_back(made);
    }
    if (season.name != "cave") land.clouds = add(MakeClouds());
}
}

void Grow(Land& land, const MapText& text, const Ground& ground)
{
    MakeKinds(land.drawn, text);
    Gardener gardener(land, text, ground);
    gardener.Gardens();
    gardener.Scenes();
    gardener.Woods();
    gardener.Fields();
    gardener.Stones();
    if (text.season->hasGrowth)
    {
        gardener.Verges();
        gardener.Loners();
        gardener.Around();
    }
    if (text.season->wild > 0)
    {
        gardener.Groups();
        gardener.Low();
    }
    for (auto& square : land.drawn.plants)
        std::ranges::sort(square, {},
                          [](const Landscape::Plant& one) { return std::tuple(one.kind, one.y, one.x, one.tint); });
}
