// The props of a map: houses, fences, bridges, lamps and everything else that stands on it. Plants are in Growth.cpp.
#include "Barriers.h"
#include "CoveredCells.h"
#include "Decks.h"
#include "models/LandShapes.h"
#include <glm/ext/matrix_transform.hpp>
#include <glm/geometric.hpp>
#include <map>

using namespace Platform;

namespace
{
Model MakeModel(const ShapeDescription& line)
{
    ModelBuilder sketch;
    if (const auto shape = LandShapes.find(line.shape); shape != LandShapes.end())
        shape->second(sketch, line);
    else if (line.shape == "fire")
    {
        ShapeDescription withPosition = line; // which AddFire() expects in front of the other numbers
        withPosition.numbers.insert(withPosition.numbers.begin(), {0, 0});
        AddFire(sketch, withPosition);
    }
    else
        throw std::runtime_error(fmt::format("no shape is called \"{}\"", line.shape));
    return sketch.Take();
}

std::shared_ptr<Mesh> Transform(const Mesh& mesh, const glm::mat4& transform)
{
    std::vector<MeshVertex> vertices = mesh.Vertices();
    for (MeshVertex& vertex : vertices)
    {
        vertex = TransformVertex(vertex, transform);
        if (!std::isfinite(vertex.position.x + vertex.position.y + vertex.position.z))
            throw std::runtime_error("it has corners that are nowhere");
    }
    return std::make_shared<Mesh>("Prop", std::move(vertices), mesh.Indices());
}

bool IsBridgeOrPier(const ShapeDescription& line) { return line.shape.ends_with("bridge") || line.shape == "pier"; }

glm::vec2 AxisOf(const MapText::Prop& prop) { return {std::cos(prop.turn), std::sin(prop.turn)}; } // from side to side

// Adds the shapes of props to a landscape. Equal props share one.
class ShapeLibrary
{
public:
    explicit ShapeLibrary(Landscape& landscape) : _landscape(landscape) {}

    uint32_t FindOrAdd(ShapeDescription line)
    {
        std::string key = line.shape;
        for (const float number : line.numbers)
            key += fmt::format(" {}", number);
        for (const auto& [name, value] : line.named)
            key += fmt::format(" {}={}", name, value);
        const auto [found, isNew] = _shapes.try_emplace(key, uint32_t(_landscape.shapes.size()));
        if (!isNew) return found->second;
        std::vector<Landscape::ShapePart> parts;
        AddParts(parts, MakeModel(line), 0);
        line.named["level"] = "1";
        AddParts(parts, MakeModel(line), Landscape::Simple);
        _landscape.shapes.push_back(std::move(parts));
        return found->second;
    }

private:
    void AddParts(std::vector<Landscape::ShapePart>& parts, const Model& model, uint8_t flags)
    {
        static const std::map<std::string, Landscape::MaterialKind> materials{{"Stone", Landscape::Plain},
                                                                              {"Alive", Landscape::Rimmed},
                                                                              {"Glow", Landscape::Glowing},
                                                                              {"Air", Landscape::Transparent},
                                                                              {"Light", Landscape::Halo}};
        // These lists have an element for each part of the model.
        std::vector<glm::mat4> toModel;
        std::vector<int16_t> motions; // index of its own motion or that of a parent; -1 = none
        uint16_t piece = 0;
        for (const Model::Part& part : model.parts)
        {
            const glm::mat4 toParent =
                glm::scale(glm::translate(glm::mat4(1), part.position) * glm::mat4_cast(part.rotation), part.scale);
            const bool hasParent = part.parent >= 0;
            toModel.push_back(hasParent ? toModel[size_t(part.parent)] * toParent : toParent);
            motions.push_back(hasParent ? motions[size_t(part.parent)] : int16_t(-1));
            if (part.swing.Moves())
            {
                motions.back() = int16_t(_landscape.motions.size());
                _landscape.motions.push_back({part.swing, toModel.back()});
            }
            const int16_t motion = motions.back();
            // The mesh of a moving part begins at its pivot.
            const glm::mat4 transform =
                motion < 0 ? toModel.back() : glm::inverse(_landscape.motions[size_t(motion)].pivot) * toModel.back();
            if (part.name == "Piece") ++piece; // the parts after it, such as its lights, belong to it
            for (const Model::Primitive& primitive : part.primitives)
            {
                const Landscape::MaterialKind material = materials.at(primitive.material->name);
                int flagsOfPart = flags;
                // Parts with such a name, as LightOfGlass, are only visible at night.
                if (part.name.starts_with("Light") || material == Landscape::Halo) flagsOfPart |= Landscape::AtNight;
                if (part.name == "Lights on the ground") flagsOfPart |= Landscape::OnGround;
                parts.push_back({.mesh = uint16_t(_landscape.meshes.size()),
                                 .material = material,
                                 .flags = uint8_t(flagsOfPart),
                                 .motion = motion,
                                 .piece = piece});
                _landscape.meshes.push_back(Transform(*primitive.mesh, transform));
            }
        }
    }

    Landscape& _landscape;
    std::map<std::string, uint32_t> _shapes; // indices by description
};

// The walls and pillars of halls. They have IDs, so that whatever is fixed to one can fade with it.
class HallWalls
{
public:
    // Returns the ID of a wall, 0 for other props. A row of wall counts as one, and so does each column and gatehouse.
    uint32_t Add(const MapText::Prop& prop)
    {
        const bool isWall = prop.description.shape == "townwall" && !prop.description.Has("broken");
        if (!isWall && prop.description.shape != "column" && prop.description.shape != "towngate") return 0;
        if (!isWall || _lastLine != prop.lineNumber) ++_lastId;
        _lastLine = prop.lineNumber;
        const glm::vec2 half = AxisOf(prop) * (isWall ? prop.description.Number("long", 10) / 2 : 0.0f);
        _walls.push_back({prop.position - half, prop.position + half, _lastId});
        return _lastId;
    }

    // Returns the IDs of the walls and pillars that a prop is fixed to; 0 = none.
    std::array<uint32_t, 2> FindCarriers(const MapText::Prop& prop) const
    {
        static constexpr std::string_view OnWalls[] = {"window", "tapestry", "cage", "bookshelf"};
        const std::string& shape = prop.description.shape;
        if (shape == "vault") // from one pillar to another
        {
            const glm::vec2 half = AxisOf(prop) * prop.description.Number("wide", 34) / 2.0f;
            return {FindWall(prop.position - half), FindWall(prop.position + half)};
        }
        if (!std::ranges::count(OnWalls, shape) && !prop.description.Has("niche")) return {};
        return {FindWall(prop.position), 0};
    }

private:
    struct Wall
    {
        glm::vec2 start, end;
        uint32_t id;
    };
    uint32_t FindWall(glm::vec2 position) const
    {
        constexpr float MaxDistance = 1.5f; // from the middle of a wall to whatever hangs on it
        for (const Wall& wall : _walls)
            if (DistanceToSegment(position, wall.start, wall.end) < MaxDistance) return wall.id;
        throw std::runtime_error(
            fmt::format("no wall or column before this line carries it at {} {}", position.x, position.y));
    }

    std::vector<Wall> _walls; // those added so far
    uint32_t _lastId = 0;
    int _lastLine = 0; // of the map's text
};

class PropPlacer
{
public:
    PropPlacer(Land& land, const Ground& ground) : _land(land), _ground(ground), _shapes(land.drawn) {}

    void Place(const MapText::Prop& prop)
    {
        const uint32_t shape = _shapes.FindOrAdd(prop.description);
        const glm::mat4 transform = GetTransform(prop);
        const bool hasDeck = IsBridgeOrPier(prop.description);
        const uint32_t wall = _walls.Add(prop);
        _land.drawn.props.push_back({.shape = shape,
                                     .isSolid = !hasDeck && !prop.blocksNothing && IsHigherThanStep(shape),
                                     .wall = wall,
                                     .carriers = _walls.FindCarriers(prop),
                                     .transform = transform});
        if (hasDeck) AddDeck(_land, shape, transform);
        CoveredCells covered(_land);
        for (const Landscape::ShapePart& part : _land.drawn.shapes[shape])
            if (part.flags == 0 && part.material <= Landscape::Rimmed && part.motion < 0)
                covered.Add(*_land.drawn.meshes[part.mesh], transform);
        if (hasDeck || prop.blocksNothing) return;
        covered.Block();
        if (BlocksCellsBeside(prop.description.shape)) covered.BlockBeside(_ground);
    }

private:
    static constexpr float AboveGround = 0.05f; // so that the lower side isn't hidden

    // People may stand close to stalls and small props, but not to these.
    static bool BlocksCellsBeside(std::string_view shape)
    {
        static constexpr std::string_view Shapes[] = {
            "townwall",  "stonewall", "fence",   "towngate",  "archway",   "column", "window",     "cage",
            "bookshelf", "statue",    "tomb",    "crag",      "keep",      "chapel", "watchtower", "lighthouse",
            "windmill",  "watermill", "cottage", "townhouse", "farmhouse", "inn",    "barn",       "smithy"};
        return std::ranges::count(Shapes, shape);
    }

    glm::mat4 GetTransform(const MapText::Prop& prop) const
    {
        glm::vec2 position = prop.position;
        float turn = prop.turn;
        if (prop.isOnRoad)
        {
            const Ground::RoadMatch match = _ground.NearestRoad(position);
            if (!match.road) throw std::runtime_error("there is no road near " + prop.description.shape);
            const glm::vec2 direction = match.road->path.DirectionAt(match.along);
            position = match.road->path.PositionAt(match.along);
            turn += std::atan2(direction.x, -direction.y);
        }
        float height = GetHeight(prop, position);

        // Rows and bridges follow the ground from end to end, but stay upright: they are sheared.
        const bool isBridge = IsBridgeOrPier(prop.description) && prop.isOnRoad;
        const float defaultLength = prop.description.shape == "stonebridge" ? 16 : 12; // as in Crossings.cpp
        const float length = isBridge ? prop.description.Number("long", defaultLength) : prop.lengthInRow;
        glm::mat4 shear(1);
        if (length > 0)
        {
            const glm::vec2 axis =
                isBridge ? glm::vec2(-std::sin(turn), std::cos(turn)) : glm::vec2(-std::cos(turn), -std::sin(turn));
            const glm::vec2 half = axis * length / 2.0f;
            const float startHeight = _land.Height(position - half), endHeight = _land.Height(position + half);
            // Bridges are long along z, rows along x.
            shear[isBridge ? 2 : 0].y = (endHeight - startHeight) / length;
            if (isBridge) height = (startHeight + endHeight) / 2 + AboveGround;
        }
        const glm::mat4 moved = glm::translate(glm::mat4(1), ToScene(position, height + prop.aboveGround));
        return glm::scale(glm::rotate(moved, turn, {0, 1, 0}), glm::vec3(prop.size)) * shear;
    }
    float GetHeight(const MapText::Prop& prop, glm::vec2 position) const
    {
        const Ground::Shore shore = _ground.NearestShore(position);
        if (prop.description.shape == "boat" && shore.distance < 0) return shore.level;
        float height = _land.Height(position);
        if (prop.description.shape == "crates") // they have no foot that goes on below the ground
            for (const glm::vec2 corner : {glm::vec2(1, 1), {1, -1}, {-1, 1}, {-1, -1}})
                height = std::min(height, _land.Height(position + corner * prop.size) + AboveGround);
        return height;
    }

    bool IsHigherThanStep(uint32_t shape) const
    {
        constexpr float StepHeight = 0.5f;
        return std::ranges::any_of(_land.drawn.shapes[shape], [&](const Landscape::ShapePart& part) {
            return std::ranges::any_of(_land.drawn.meshes[part.mesh]->Vertices(),
                                       [](const MeshVertex& vertex) { return vertex.position.y > StepHeight; });
        });
    }

    Land& _land;
    const Ground& _ground;
    ShapeLibrary _shapes;
    HallWalls _walls;
};

// Squares may be full of stalls, but these props have to stand beside a road.
bool BlocksRoad(const MapText::Prop& prop, const Ground& ground)
{
    static constexpr std::string_view Shapes[] = {"lamp",  "signpost", "brazier", "bush",
                                                  "birch", "oak",      "rocks",   "cactus"};
    return std::ranges::count(Shapes, prop.description.shape) && ground.NearestRoad(prop.position).distance < 0.3f;
}

// Returns the map's props without the pieces of fences and walls that are on a road.
std::vector<MapText::Prop> OpenRoads(Land& land, const MapText& text, const Ground& ground)
{
    std::vector<MapText::Prop> props = text.props;
    std::erase_if(props, [&](const MapText::Prop& prop) {
        if (prop.description.shape != "fence" && prop.description.shape != "stonewall") return false;
        const Ground::RoadMatch match = ground.NearestRoad(prop.position);
        if (match.distance >= 0) return false;
        land.gaps.push_back(match.road->path.PositionAt(match.along));
        return true;
    });
    return props;
}
}

void PlaceProps(Land& land, const MapText& text, const Ground& ground)
{
    std::vector<MapText::Prop> props = OpenRoads(land, text, ground);
    const Barriers barriers(props);
    PropPlacer placer(land, ground);
    for (size_t i = 0; i < props.size(); ++i)
    {
        MapText::Prop& prop = props[i];
        try
        {
            if (BlocksRoad(prop, ground))
                throw std::runtime_error(fmt::format("{} stands on a road", prop.description.shape));
            barriers.RefuseCrossing(i);
            if (prop.description.shape == "fence" && barriers.IsLastInRow(i))
                prop.description.named["last"]; // adds a post
            placer.Place(prop);
        }
        catch (const std::exception& failure)
        {
            throw std::runtime_error(fmt::format("line {}: {}", prop.lineNumber, failure.what()));
        }
    }
}
