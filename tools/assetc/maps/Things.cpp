// What stands on the land, and the cells that it blocks.
#include "Land.h"
#include "models/LandShapes.h"
#include <glm/ext/matrix_transform.hpp>
#include <glm/geometric.hpp>
#include <map>

using namespace Platform;

namespace
{
const std::map<std::string, AddShape> Others{{"person", &AddPerson}, {"wolf", &AddWolf}, {"fire", &AddFire}}; // the last wants a place first

Model MakeShape(const Line& line)
{
    Sketch sketch;
    Line placed = line;
    if (line.shape == "fire") placed.numbers.insert(placed.numbers.begin(), {0, 0});
    if (const auto shape = LandShapes.find(line.shape); shape != LandShapes.end()) shape->second(sketch, line);
    else if (const auto other = Others.find(line.shape); other != Others.end()) other->second(sketch, placed);
    else throw std::runtime_error(fmt::format("no shape is called \"{}\"", line.shape));
    return sketch.Take();
}

// Its triangles where they stand in the shape.
std::shared_ptr<Mesh> Placed(const Mesh& mesh, const glm::mat4& place)
{
    std::vector<MeshVertex> vertices = mesh.Vertices();
    for (MeshVertex& vertex : vertices)
    {
        vertex.position = place * glm::vec4(vertex.position, 1);
        const glm::vec3 normal = glm::normalize(glm::mat3(place) * (glm::vec3(vertex.normal[0], vertex.normal[1], vertex.normal[2]) + 1e-4f)) * 127.0f;
        for (int i = 0; i < 3; ++i) vertex.normal[i] = int8_t(std::lround(normal[i]));
    }
    return std::make_shared<Mesh>("Thing", std::move(vertices), mesh.Indices());
}

class Mason
{
public:
    Mason(Land& land, const Ground& ground) : _land(land), _ground(ground) {}

    void Put(const MapText::Thing& thing)
    {
        const uint32_t shape = ShapeOf(thing.line);
        const glm::mat4 place = PlaceOf(thing);
        const bool isDeck = IsDeck(thing.line);
        _land.drawn.things.push_back({shape, !isDeck && !thing.isFree && IsHigh(shape), place});
        if (isDeck) AddDeck(shape, place);
        for (const Landscape::Look& look : _land.drawn.shapes[shape])
            if (look.use == 0 && look.matter <= Landscape::Alive && look.sway < 0) MarkCells(*_land.drawn.meshes[look.mesh], place, isDeck, thing.isFree);
    }

private:
    uint32_t ShapeOf(Line line)
    {
        std::string key = line.shape;
        for (const float number : line.numbers) key += fmt::format(" {}", number);
        for (const auto& [name, value] : line.named) key += fmt::format(" {}={}", name, value);
        const auto [known, isNew] = _shapes.try_emplace(key, uint32_t(_land.drawn.shapes.size()));
        if (!isNew) return known->second;
        std::vector<Landscape::Look> looks;
        AddLooks(looks, MakeShape(line), 0);
        line.named["level"] = "1";
        AddLooks(looks, MakeShape(line), Landscape::Simple);
        _land.drawn.shapes.push_back(std::move(looks));
        return known->second;
    }

    void AddLooks(std::vector<Landscape::Look>& looks, const Model& model, uint8_t use)
    {
        static const std::map<std::string, Landscape::Matter> matters{
            {"Stone", Landscape::Stone}, {"Alive", Landscape::Alive}, {"Glow", Landscape::Glow}, {"Air", Landscape::Air}, {"Light", Landscape::Light}};
        std::vector<glm::mat4> places;
        std::vector<int16_t> sways; // what moves each part
        for (const Model::Part& part : model.parts)
        {
            const glm::mat4 own = glm::scale(glm::translate(glm::mat4(1), part.position) * glm::mat4_cast(part.rotation), part.scale);
            places.push_back(part.above < 0 ? own : places[size_t(part.above)] * own);
            sways.push_back(part.above < 0 ? -1 : sways[size_t(part.above)]);
            if (part.swing.Moves())
            {
                sways.back() = int16_t(_land.drawn.sways.size());
                _land.drawn.sways.push_back({part.swing, places.back()});
            }
            const int16_t sway = sways.back();
            const glm::mat4 inMesh = sway < 0 ? places.back() : glm::inverse(_land.drawn.sways[size_t(sway)].pivot) * places.back();
            for (const auto& [mesh, material, skin] : part.looks)
            {
                const Landscape::Matter matter = matters.at(material->name);
                const bool isLight = part.name.starts_with("Light") || matter == Landscape::Light;
                looks.push_back({uint16_t(_land.drawn.meshes.size()), matter, uint8_t(use | (isLight ? Landscape::AtNight : 0)), sway});
                _land.drawn.meshes.push_back(Placed(*mesh, inMesh));
            }
        }
    }

    static bool IsDeck(const Line& line) { return line.shape.ends_with("bridge") || line.shape == "pier"; }

    // Rows and bridges follow the ground from end to end, but stay upright.
    glm::mat4 PlaceOf(const MapText::Thing& thing) const
    {
        glm::vec2 at = thing.at;
        float turn = thing.turn;
        if (thing.isAlong)
        {
            const Ground::OnRoad road = _ground.Road(at);
            if (!road.road) throw std::runtime_error("there is no road near " + thing.line.shape);
            const glm::vec2 way = road.road->way.Way(road.along);
            at = road.road->way.At(road.along), turn += std::atan2(way.x, -way.y);
        }
        const bool isBridge = IsDeck(thing.line) && thing.isAlong;
        const float length = isBridge ? thing.line.Number("long", 12) : thing.length;
        glm::mat4 lean(1);
        float height = _land.Height(at);
        if (const Ground::Shore shore = _ground.Water(at); thing.line.shape == "boat" && shore.away < 0) height = shore.level;
        if (length > 0)
        {
            const glm::vec2 half = (isBridge ? glm::vec2(-std::sin(turn), std::cos(turn)) : glm::vec2(-std::cos(turn), -std::sin(turn))) * length / 2.0f;
            const float low = _land.Height(at - half), high = _land.Height(at + half);
            lean[isBridge ? 2 : 0][1] = (high - low) / length;
            if (isBridge) height = (low + high) / 2 + 0.05f;
        }
        return glm::scale(glm::rotate(glm::translate(glm::mat4(1), ToScene(at, height + thing.up)), turn, {0, 1, 0}), glm::vec3(thing.size)) * lean;
    }

    bool IsHigh(uint32_t shape) const // higher than a step
    {
        const std::vector<Landscape::Look>& looks = _land.drawn.shapes[shape];
        return std::ranges::any_of(looks, [&](const Landscape::Look& look) {
            return std::ranges::any_of(_land.drawn.meshes[look.mesh]->Vertices(), [](const MeshVertex& vertex) { return vertex.position.y > 0.5f; });
        });
    }

    // How high a shape's upper side is at a place of its own.
    std::optional<float> TopOf(uint32_t shape, float x, float z) const
    {
        std::optional<float> top;
        for (const Landscape::Look& look : _land.drawn.shapes[shape])
        {
            if (look.use != 0 || look.matter != Landscape::Stone) continue;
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

    // What of a bridge carries people: a strip along its middle, between the railings.
    void AddDeck(uint32_t shape, const glm::mat4& place)
    {
        constexpr float Step = 0.5f, Longest = 40;
        std::vector<glm::vec3> deck;
        const auto isLevel = [&](float x, float z) {
            const std::optional<float> middle = TopOf(shape, 0, z), side = TopOf(shape, x, z);
            return middle && side && std::abs(*side - *middle) < 0.25f;
        };
        for (float z = -Longest; z < Longest; z += Step)
        {
            const std::optional<float> from = TopOf(shape, 0.01f, z), to = TopOf(shape, 0.01f, z + Step);
            if (!from || !to) continue;
            float half = 0.5f;
            while (half < 5 && isLevel(half + 0.1f, z + Step / 2) && isLevel(-half - 0.1f, z + Step / 2)) half += 0.1f;
            const auto corner = [&](float x, float y, float at) { return glm::vec3(place * glm::vec4(x, y, at, 1)); };
            const glm::vec3 a = corner(-half, *from, z), b = corner(half, *from, z), c = corner(-half, *to, z + Step), d = corner(half, *to, z + Step);
            deck.insert(deck.end(), {a, b, c, b, d, c});
        }
        _land.drawn.decks.push_back(std::move(deck));
    }

    // Looks at places on the mesh, half a unit apart.
    void MarkCells(const Mesh& mesh, const glm::mat4& place, bool isDeck, bool isFree)
    {
        const std::vector<uint32_t>& indices = mesh.Indices();
        for (size_t i = 0; i + 2 < indices.size(); i += 3)
        {
            const auto corner = [&](size_t k) { return glm::vec3(place * glm::vec4(mesh.Vertices()[indices[i + k]].position, 1)); };
            const glm::vec3 a = corner(0), ab = corner(1) - a, ac = corner(2) - a, normal = glm::cross(ab, ac);
            const bool looksUp = std::abs(normal.y) > 0.7f * glm::length(normal);
            const int steps = 1 + int(2 * std::max({glm::length(ab), glm::length(ac), glm::length(ac - ab)}));
            for (int u = 0; u <= steps; ++u)
                for (int v = 0; u + v <= steps; ++v) Mark(a + (ab * float(u) + ac * float(v)) / float(steps), isDeck && looksUp, !isDeck && !isFree);
        }
    }

    void Mark(glm::vec3 at, bool carries, bool blocks)
    {
        const int x = int(std::floor(-at.x)), y = int(std::floor(at.z));
        if (!_land.Holds(x, y)) return;
        const size_t cell = _land.CellAt(x, y);
        const float above = at.y - _land.Height({-at.x, at.z});
        if (above < 3) _land.taken[cell] = true;
        if (carries) _land.cells[cell] &= uint8_t(~(Land::Blocked | Land::Wet));
        if (blocks && above > 0.5f && above < 2) _land.cells[cell] |= Land::Blocked;
    }

    Land& _land;
    const Ground& _ground;
    std::map<std::string, uint32_t> _shapes;
};
}

void PutThings(Land& land, const MapText& text, const Ground& ground)
{
    Mason mason(land, ground);
    for (const MapText::Thing& thing : text.things) try
        {
            mason.Put(thing);
        }
        catch (const std::exception& failure)
        {
            throw std::runtime_error(fmt::format("line {}: {}", thing.number, failure.what()));
        }
}
