// The things that stand on the land, and the cells that they block.
#include "Land.h"
#include "models/LandShapes.h"
#include <glm/ext/matrix_transform.hpp>
#include <glm/geometric.hpp>
#include <map>

using namespace Platform;

namespace
{
Model MakeShape(const ShapeDescription& line)
{
    Sketch sketch;
    if (const auto shape = LandShapes.find(line.shape); shape != LandShapes.end())
        shape->second(sketch, line);
    else if (line.shape == "fire")
    {
        ShapeDescription placed = line;
        placed.numbers.insert(placed.numbers.begin(), {0, 0}); // shapes need a position first
        AddFire(sketch, placed);
    }
    else
        throw std::runtime_error(fmt::format("no shape is called \"{}\"", line.shape));
    return sketch.Take();
}

// Returns a copy of the mesh at its position in the shape.
std::shared_ptr<Mesh> Placed(const Mesh& mesh, const glm::mat4& place)
{
    std::vector<MeshVertex> vertices = mesh.Vertices();
    for (MeshVertex& vertex : vertices)
    {
        vertex.position = place * glm::vec4(vertex.position, 1);
        const glm::vec3 normal =
            glm::normalize(glm::mat3(place) *
                           (glm::vec3(vertex.normal[0], vertex.normal[1], vertex.normal[2]) + 1e-4f)) *
            127.0f;
        for (int i = 0; i < 3; ++i)
            vertex.normal[i] = int8_t(std::lround(normal[i]));
    }
    return std::make_shared<Mesh>("Thing", std::move(vertices), mesh.Indices());
}

float AwayFromLine(glm::vec2 at, glm::vec2 from, glm::vec2 to)
{
    const glm::vec2 way = to - from;
    return glm::distance(
        at, from + way * std::clamp(glm::dot(at - from, way) / std::max(glm::dot(way, way), 1e-6f), 0.0f, 1.0f));
}

class Mason
{
public:
    Mason(Land& land, const Ground& ground) : _land(land), _ground(ground) {}

    void Put(const MapText::Prop& prop)
    {
        const uint32_t shape = ShapeOf(prop.line);
        const glm::mat4 place = PlaceOf(prop);
        const bool isDeck = IsDeck(prop.line);
        _land.drawn.props.push_back(
            {shape, !isDeck && !prop.isFree && IsHigh(shape), WallOf(prop), CarriersOf(prop), place});
        if (isDeck) AddDeck(shape, place);
        Covered covered;
        for (const Landscape::ShapePart& look : _land.drawn.shapes[shape])
            if (look.flags == 0 && look.material <= Landscape::Alive && look.motion < 0)
                Cover(*_land.drawn.meshes[look.mesh], place, covered);
        if (isDeck || prop.isFree) return;
        Block(covered);
        if (KeepsBodiesOut(prop.line.shape)) BlockBeside(covered);
    }

private:
    uint32_t ShapeOf(ShapeDescription line)
    {
        std::string key = line.shape;
        for (const float number : line.numbers)
            key += fmt::format(" {}", number);
        for (const auto& [name, value] : line.named)
            key += fmt::format(" {}={}", name, value);
        const auto [known, isNew] = _shapes.try_emplace(key, uint32_t(_land.drawn.shapes.size()));
        if (!isNew) return known->second;
        std::vector<Landscape::ShapePart> looks;
        AddLooks(looks, MakeShape(line), 0);
        line.named["level"] = "1";
        AddLooks(looks, MakeShape(line), Landscape::Simple);
        _land.drawn.shapes.push_back(std::move(looks));
        return known->second;
    }

    void AddLooks(std::vector<Landscape::ShapePart>& looks, const Model& model, uint8_t flags)
    {
        static const std::map<std::string, Landscape::MaterialKind> materials{{"Stone", Landscape::Stone},
                                                                              {"Alive", Landscape::Alive},
                                                                              {"Glow", Landscape::Glow},
                                                                              {"Air", Landscape::Air},
                                                                              {"Light", Landscape::Light}};
        std::vector<glm::mat4> places;
        std::vector<int16_t> motions; // what moves each part
        uint16_t piece = 0;
        for (const Model::Part& part : model.parts)
        {
            const glm::mat4 own =
                glm::scale(glm::translate(glm::mat4(1), part.position) * glm::mat4_cast(part.rotation), part.scale);
            places.push_back(part.parent < 0 ? own : places[size_t(part.parent)] * own);
            motions.push_back(part.parent < 0 ? -1 : motions[size_t(part.parent)]);
            if (part.swing.Moves())
            {
                motions.back() = int16_t(_land.drawn.motions.size());
                _land.drawn.motions.push_back({part.swing, places.back()});
            }
            const int16_t sway = motions.back();
            const glm::mat4 inMesh =
                sway < 0 ? places.back() : glm::inverse(_land.drawn.motions[size_t(sway)].pivot) * places.back();
            piece = uint16_t(piece + (part.name == "Piece"));
            for (const auto& [mesh, material, skin] : part.primitives)
            {
                const Landscape::MaterialKind materialKind = materials.at(material->name);
                const bool isLight = part.name.starts_with("Light") || materialKind == Landscape::Light;
                const int shines = (isLight ? Landscape::AtNight : 0) |
                                   (part.name == "Lights on the ground" ? Landscape::OnGround : 0);
                looks.push_back(
                    {uint16_t(_land.drawn.meshes.size()), materialKind, uint8_t(flags | shines), sway, piece});
                _land.drawn.meshes.push_back(Placed(*mesh, inMesh));
                const auto isSomewhere = [](const MeshVertex& corner) {
                    return std::isfinite(corner.position.x + corner.position.y + corner.position.z);
                };
                if (!std::ranges::all_of(_land.drawn.meshes.back()->Vertices(), isSomewhere))
                    throw std::runtime_error("it has corners that are nowhere");
            }
        }
    }

    // Returns the number of a wall, 0 for other things. A row of wall counts as one, and so does each column and
    // gatehouse.
    uint32_t WallOf(const MapText::Prop& prop)
    {
        const bool isWall = prop.line.shape == "townwall" && !prop.line.Has("broken");
        if (!isWall && prop.line.shape != "column" && prop.line.shape != "towngate") return 0;
        if (!isWall || _lineOfWall != prop.number) ++_walls;
        _lineOfWall = prop.number;
        const glm::vec2 half = AlongX(prop) * (isWall ? prop.line.Number("long", 10) / 2 : 0.0f);
        _carriers.push_back({prop.at - half, prop.at + half, _walls});
        return _walls;
    }

    // Returns the walls and pillars that a thing is fixed to.
    std::array<uint32_t, 2> CarriersOf(const MapText::Prop& prop) const
    {
        static constexpr std::string_view OnWalls[] = {"window", "tapestry", "cage", "bookshelf"};
        const std::string& shape = prop.line.shape;
        if (shape == "vault")
        {
            const glm::vec2 half = AlongX(prop) * prop.line.Number("wide", 34) / 2.0f;
            return {CarrierAt(prop.at - half), CarrierAt(prop.at + half)};
        }
        if (std::ranges::find(OnWalls, shape) == std::end(OnWalls) && !prop.line.Has("niche")) return {};
        return {CarrierAt(prop.at), 0};
    }
    uint32_t CarrierAt(glm::vec2 at) const
    {
        constexpr float Thick = 1.5f; // from the middle of a wall to things that hang on it
        for (const auto& [from, to, wall] : _carriers)
            if (AwayFromLine(at, from, to) < Thick) return wall;
        throw std::runtime_error(fmt::format("no wall or column before this line carries it at {} {}", at.x, at.y));
    }
    static glm::vec2 AlongX(const MapText::Prop& prop) { return {std::cos(prop.turn), std::sin(prop.turn)}; }

    // Tells whether the cells beside a shape are blocked, too. People may stand close to stalls and small things.
    static bool KeepsBodiesOut(std::string_view shape)
    {
        static constexpr std::string_view Solid[] = {
            "townwall",  "stonewall", "fence",   "towngate",  "archway",   "column", "window",     "cage",
            "bookshelf", "statue",    "tomb",    "crag",      "keep",      "chapel", "watchtower", "lighthouse",
            "windmill",  "watermill", "cottage", "townhouse", "farmhouse", "inn",    "barn",       "smithy"};
        return std::ranges::find(Solid, shape) != std::end(Solid);
    }

    static bool IsDeck(const ShapeDescription& line) { return line.shape.ends_with("bridge") || line.shape == "pier"; }

    // Rows and bridges follow the ground from end to end, but stay upright.
    glm::mat4 PlaceOf(const MapText::Prop& prop) const
    {
        glm::vec2 at = prop.at;
        float turn = prop.turn;
        if (prop.isAlong)
        {
            const Ground::OnRoad road = _ground.Road(at);
            if (!road.road) throw std::runtime_error("there is no road near " + prop.line.shape);
            const glm::vec2 way = road.road->way.Way(road.along);
            at = road.road->way.At(road.along);
            turn += std::atan2(way.x, -way.y);
        }
        const bool isBridge = IsDeck(prop.line) && prop.isAlong;
        const float length =
            isBridge ? prop.line.Number("long", prop.line.shape == "stonebridge" ? 16 : 12) : prop.length;
        glm::mat4 lean(1);
        float height = _land.Height(at);
        if (const Ground::Shore shore = _ground.Water(at); prop.line.shape == "boat" && shore.away < 0)
            height = shore.level;
        if (prop.line.shape == "crates") // they have no foot that goes on below the ground
            for (const glm::vec2 corner : {glm::vec2(1, 1), {1, -1}, {-1, 1}, {-1, -1}})
                height = std::min(height, _land.Height(at + corner * prop.size) + 0.05f);
        if (length > 0)
        {
            const glm::vec2 half =
                (isBridge ? glm::vec2(-std::sin(turn), std::cos(turn)) : glm::vec2(-std::cos(turn), -std::sin(turn))) *
                length / 2.0f;
            const float low = _land.Height(at - half), high = _land.Height(at + half);
            lean[isBridge ? 2 : 0][1] = (high - low) / length;
            if (isBridge) height = (low + high) / 2 + 0.05f;
        }
        return glm::scale(glm::rotate(glm::translate(glm::mat4(1), ToScene(at, height + prop.up)), turn, {0, 1, 0}),
                          glm::vec3(prop.size)) *
               lean;
    }

    bool IsHigh(uint32_t shape) const // higher than a step
    {
        const std::vector<Landscape::ShapePart>& looks = _land.drawn.shapes[shape];
        return std::ranges::any_of(looks, [&](const Landscape::ShapePart& look) {
            return std::ranges::any_of(_land.drawn.meshes[look.mesh]->Vertices(),
                                       [](const MeshVertex& vertex) { return vertex.position.y > 0.5f; });
        });
    }

    // Returns the height of a shape's upper side at a position in its own units.
    std::optional<float> TopOf(uint32_t shape, float x, float z) const
    {
        std::optional<float> top;
        for (const Landscape::ShapePart& look : _land.drawn.shapes[shape])
        {
            if (look.flags != 0 || look.material != Landscape::Stone) continue;
            const Mesh& mesh = *_land.drawn.meshes[look.mesh];
            for (size_t i = 0; i + 2 < mesh.Indices().size(); i += 3)
            {
                const auto corner = [&](size_t k) { return mesh.Vertices()[mesh.Indices()[i + k]].position; };
                const glm::vec3 a = corner(0), ab = corner(1) - a, ac = corner(2) - a;
                const float area = ab.x * ac.z - ab.z * ac.x, dx = x - a.x, dz = z - a.z;
                const float u = (dx * ac.z - dz * ac.x) / area, v = (ab.x * dz - ab.z * dx) / area;
                if (std::abs(area) < 1e-4f || u < 0 || v < 0 || u + v > 1) continue;
                if (const float y = a.y + ab.y * u + ac.y * v; !top || y > *top) top = y;
            }
        }
        return top;
    }

    // The part of a bridge that carries people: a strip along its middle, between the railings.
    struct Strip
    {
        std::vector<glm::vec2> middle{}; // z and height
        float half = 0;                  // half its width
    };
    Strip StripOf(uint32_t shape) const
    {
        constexpr float Step = 0.5f, Longest = 40, Gap = 0.06f, Widest = 5;
        // There are gaps between the boards.
        const auto top = [&](float x, float z) {
            return std::max({TopOf(shape, x, z - Gap), TopOf(shape, x, z), TopOf(shape, x, z + Gap)});
        };
        Strip strip;
        std::vector<float> halves;
        for (float z = -Longest; z < Longest; z += Step)
        {
            const std::optional<float> high = top(0.01f, z);
            if (!high) continue;
            strip.middle.emplace_back(z, *high);
            const auto isLevel = [&](float x) { return std::abs(top(x, z).value_or(99) - *high) < 0.25f; };
            float half = 0.5f;
            while (half < Widest && isLevel(half + 0.1f) && isLevel(-half - 0.1f))
                half += 0.1f;
            halves.push_back(half);
        }
        if (halves.size() < 2) throw std::runtime_error("nobody can walk on it");
        std::ranges::nth_element(halves, halves.begin() + ptrdiff_t(halves.size() / 2)); // things stand at its sides
        strip.half = halves[halves.size() / 2];
        return strip;
    }

    void AddDeck(uint32_t shape, const glm::mat4& place)
    {
        auto [middle, half] = StripOf(shape);
        const auto inScene = [&](float x, glm::vec2 at) { return glm::vec3(place * glm::vec4(x, at.y, at.x, 1)); };
        const glm::vec3 from = inScene(0, middle.front()), to = inScene(0, middle.back());
        _land.decks.push_back(
            {{-from.x, from.z}, {-to.x, to.z}, {from.y, to.y}, half * glm::length(glm::vec3(place[0]))});

        // People in the outermost cells stand on boards, too.
        const glm::vec2 beyond(Land::Deck::Beyond, 0);
        middle.insert(middle.begin(), middle.front() - beyond);
        middle.push_back(middle.back() + beyond);
        half += Land::Deck::Beyond;
        std::vector<glm::vec3> boards;
        for (size_t i = 0; i + 1 < middle.size(); ++i)
        {
            const glm::vec3 a = inScene(-half, middle[i]), b = inScene(half, middle[i]),
                            c = inScene(-half, middle[i + 1]), d = inScene(half, middle[i + 1]);
            boards.insert(boards.end(), {a, b, c, b, d, c});
        }
        _land.drawn.decks.push_back(std::move(boards));
    }

    // The sixteenths of each cell that a thing fills at the height of people, as bits.
    using Covered = std::map<size_t, uint16_t>;

    // Samples the mesh at positions that are at most a fifth of a unit apart.
    void Cover(const Mesh& mesh, const glm::mat4& place, Covered& covered)
    {
        constexpr float TooHigh = 6; // above any ground that may be below a triangle
        const std::vector<uint32_t>& indices = mesh.Indices();
        for (size_t i = 0; i + 2 < indices.size(); i += 3)
        {
            const auto corner = [&](size_t k) {
                return glm::vec3(place * glm::vec4(mesh.Vertices()[indices[i + k]].position, 1));
            };
            const glm::vec3 a = corner(0), ab = corner(1) - a, ac = corner(2) - a;
            if (a.y + std::min({0.0f, ab.y, ac.y}) > _land.Height({-a.x, a.z}) + TooHigh) continue;
            const int steps = 1 + int(5 * std::max({glm::length(ab), glm::length(ac), glm::length(ac - ab)}));
            for (int u = 0; u <= steps; ++u)
                for (int v = 0; u + v <= steps; ++v)
                    Cover(a + (ab * float(u) + ac * float(v)) / float(steps), covered);
        }
    }

    void Cover(glm::vec3 at, Covered& covered)
    {
        const glm::vec2 place(-at.x, at.z);
        if (!_land.Holds(place)) return;
        const size_t cell = _land.CellAt(place);
        const float above = at.y - _land.Height(place);
        if (above < 3) _land.taken[cell] = true;
        const glm::ivec2 quarter = glm::ivec2((place - glm::floor(place)) * 4.0f);
        if (above > 0.5f && above < 2) covered[cell] |= uint16_t(1 << (quarter.y * 4 + quarter.x));
    }

    // Blocks all well covered cells. Of a thinner thing, such as a post, blocks the fullest cell.
    void Block(const Covered& covered)
    {
        constexpr int Well = 2; // a wall that crosses from one row to the next leaves at least this much in one of them
        const auto amount = [&](size_t cell) {
            const auto found = covered.find(cell);
            return found == covered.end() ? 0 : std::popcount(found->second);
        };
        for (const auto& [cell, parts] : covered)
        {
            const int own = std::popcount(parts);
            bool isFullest = true;
            for (const int y : {-1, 0, 1})
                for (const int x : {-1, 0, 1})
                {
                    const size_t other = cell + size_t(y * _land.size.x + x);
                    isFullest = isFullest && (amount(other) < own || (amount(other) == own && other >= cell));
                }
            if (own >= Well || isFullest) _land.cells[cell] |= Land::Blocked;
        }
    }

    // Blocks cells beside a thing, as people at the edge of an open cell need room for arms, clothes and maybe a horse.
    void BlockBeside(const Covered& covered)
    {
        constexpr int Side = 2;       // quarters of a unit
        constexpr float Verge = 0.5f; // where a road leads through a wall it stays as wide as it is
        for (const auto& [cell, parts] : covered)
            for (int i = 0; i < 16; ++i)
                for (const glm::ivec2 way : {glm::ivec2(1, 1), {1, -1}, {-1, 1}, {-1, -1}})
                {
                    const glm::vec2 beside = glm::vec2(cell % size_t(_land.size.x), cell / size_t(_land.size.x)) +
                                             (glm::vec2(i % 4, i / 4) + 0.5f + glm::vec2(way * Side)) / 4.0f;
                    if (parts >> i & 1 && _land.Holds(beside) && _ground.Road(glm::floor(beside) + 0.5f).beyond > Verge)
                        _land.cells[_land.CellAt(beside)] |= Land::Blocked;
                }
    }

    Land& _land;
    const Ground& _ground;
    std::map<std::string, uint32_t> _shapes;
    struct Carrier
    {
        glm::vec2 from, to;
        uint32_t wall;
    };
    std::vector<Carrier> _carriers; // walls and columns so far
    uint32_t _walls = 0;
    int _lineOfWall = 0; // of the map
};

// Fences and dry walls, piece by piece.
class Barriers
{
public:
    explicit Barriers(const std::vector<MapText::Prop>& props) : _things(props) {}

    bool EndsAt(size_t i) const { return _things[i].length > 0 && !Joins(i, i + 1); }

    // Throws where two rows cross. Where they meet, one has to end, and a fence has to end before a wall, not inside
    // it.
    void RefuseCrossing(size_t i) const
    {
        for (const MapText::Prop& wall : _things)
            if (_things[i].line.shape == "fence" && wall.line.shape == "stonewall" && wall.length > 0 &&
                EndsIn(_things[i], wall))
                throw std::runtime_error(
                    fmt::format("an end of this fence sticks in the wall of line {}", wall.number));
        for (size_t k = 0; k < i; ++k)
            if (_things[k].number != _things[i].number && _things[k].length > 0 && _things[i].length > 0 &&
                Cross(PieceOf(i), PieceOf(k)))
                throw std::runtime_error(fmt::format("{} runs through the {} of line {}", _things[i].line.shape,
                                                     _things[k].line.shape, _things[k].number));
    }

private:
    struct Piece
    {
        glm::vec2 from, to;
    };
    bool Joins(size_t i, size_t next) const // roads leave gaps
    {
        return next < _things.size() && _things[i].number == _things[next].number &&
               glm::distance(_things[i].at, _things[next].at) < _things[i].length * 1.3f;
    }
    Piece PieceOf(size_t i) const // an end may lie in the middle of the other one
    {
        constexpr float End = 0.35f, Joint = 0.52f; // of its length; nothing slips through a joint
        const MapText::Prop& prop = _things[i];
        const glm::vec2 ahead = glm::vec2(-std::cos(prop.turn), -std::sin(prop.turn)) * prop.length;
        return {prop.at - ahead * (i > 0 && Joins(i - 1, i) ? Joint : End),
                prop.at + ahead * (Joins(i, i + 1) ? Joint : End)};
    }
    static glm::vec2 HalfOf(const MapText::Prop& prop)
    {
        return glm::vec2(std::cos(prop.turn), std::sin(prop.turn)) * prop.length / 2.0f;
    }
    static bool EndsIn(const MapText::Prop& fence, const MapText::Prop& wall)
    {
        constexpr float Thick = 0.3f; // half of the wall
        const glm::vec2 half = HalfOf(wall);
        return std::ranges::any_of(std::array{fence.at - HalfOf(fence), fence.at + HalfOf(fence)}, [&](glm::vec2 end) {
            return AwayFromLine(end, wall.at - half, wall.at + half) < Thick;
        });
    }
    static bool Cross(const Piece& a, const Piece& b)
    {
        const auto side = [](const Piece& of, glm::vec2 at) {
            return (of.to.x - of.from.x) * (at.y - of.from.y) - (of.to.y - of.from.y) * (at.x - of.from.x);
        };
        return side(a, b.from) * side(a, b.to) < 0 && side(b, a.from) * side(b, a.to) < 0;
    }

    const std::vector<MapText::Prop>& _things;
};
}

void PlaceProps(Land& land, const MapText& text, const Ground& ground)
{
    Mason mason(land, ground);
    const auto isInWay = [&](const MapText::Prop& prop) { // squares may be full of stalls
        static constexpr std::string_view Beside[] = {"lamp",  "signpost", "brazier", "bush",
                                                      "birch", "oak",      "rocks",   "cactus"};
        return std::ranges::find(Beside, prop.line.shape) != std::end(Beside) && ground.Road(prop.at).beyond < 0.3f;
    };
    std::vector<MapText::Prop> props = text.props;
    std::erase_if(props, [&](const MapText::Prop& prop) {
        const Ground::OnRoad road = ground.Road(prop.at);
        const bool isGap = (prop.line.shape == "fence" || prop.line.shape == "stonewall") && road.beyond < 0;
        if (isGap) land.gaps.push_back(road.road->way.At(road.along));
        return isGap;
    });
    const Barriers barriers(props);
    for (size_t i = 0; i < props.size(); ++i)
        try
        {
            if (isInWay(props[i])) throw std::runtime_error(fmt::format("{} stands on a road", props[i].line.shape));
            barriers.RefuseCrossing(i);
            if (props[i].line.shape == "fence" && barriers.EndsAt(i)) props[i].line.named["last"];
            mason.Put(props[i]);
        }
        catch (const std::exception& failure)
        {
            throw std::runtime_error(fmt::format("line {}: {}", props[i].number, failure.what()));
        }
}
