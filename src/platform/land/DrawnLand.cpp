#include "land/DrawnLand.h"
#include <glm/common.hpp>
#include <glm/ext/matrix_transform.hpp>
#include <glm/geometric.hpp>
#include <glm/gtx/quaternion.hpp>
#include <glm/matrix.hpp>
#include <map>

namespace Platform
{
namespace
{
// Merges the meshes of props into one.
class MeshMerger
{
public:
    void Add(const Mesh& mesh, const glm::mat4& transform, uint32_t piece)
    {
        std::vector<MeshVertex>& corners = _corners[piece];
        for (const uint32_t index : mesh.Indices())
            corners.push_back(TransformVertex(mesh.Vertices()[index], transform));
    }
    // Returns the merged mesh. Triangles that cast shadows come first: all but the small ones of each piece.
    DrawnLand::Block::Detail Merge() const
    {
        DrawnLand::Block::Detail detail;
        std::vector<MeshVertex> merged;
        AppendParts(true, merged, detail.parts);
        detail.shadowPartCount = detail.parts.size();
        AppendParts(false, merged, detail.parts);
        detail.mesh = MakeMesh(std::move(merged));
        return detail;
    }

private:
    void AppendParts(bool castsShadow, std::vector<MeshVertex>& merged,
                     std::vector<DrawnLand::Block::Part>& parts) const
    {
        for (const auto& [piece, corners] : _corners)
        {
            DrawnLand::Block::Part part{piece, merged.size(), 0, glm::vec3(1e9f), glm::vec3(-1e9f)};
            for (const MeshVertex& corner : corners)
            {
                part.low = glm::min(part.low, corner.position);
                part.high = glm::max(part.high, corner.position);
            }
            const float radius = glm::distance(part.low, part.high) / 2;
            const float minShadowArea = std::min(0.25f, 0.004f * radius * radius); // square units
            for (size_t i = 0; i < corners.size(); i += 3)
                if ((AreaOf(&corners[i]) > minShadowArea) == castsShadow)
                    merged.insert(merged.end(), &corners[i], &corners[i] + 3);
            part.indexCount = merged.size() - part.firstIndex;
            if (part.indexCount) parts.push_back(part);
        }
    }
    static float AreaOf(const MeshVertex* corners)
    {
        const glm::vec3 a = corners[0].position;
        return glm::length(glm::cross(corners[1].position - a, corners[2].position - a)) / 2;
    }
    static std::shared_ptr<Mesh> MakeMesh(std::vector<MeshVertex> corners)
    {
        if (corners.empty()) return nullptr;
        std::vector<uint32_t> indices(corners.size());
        for (uint32_t i = 0; i < indices.size(); ++i)
            indices[i] = i;
        return std::make_shared<Mesh>("Props", std::move(corners), std::move(indices));
    }

    std::map<uint32_t, std::vector<MeshVertex>> _corners; // of the triangles, by piece
};

// Returns by how much the ground rises per unit along the map's axes.
glm::vec2 SlopeAt(const Landscape& land, glm::vec2 position)
{
    const glm::vec2 right(0.5f, 0), down(0, 0.5f);
    return {land.Height(position + right) - land.Height(position - right),
            land.Height(position + down) - land.Height(position - down)};
}

// Fits a plant to the slope. Stones are tilted and sunk into it. Fields and things that people have set up follow it,
// but stay upright. Other plants are lowered, so that no root hangs in the air.
void FitToSlope(glm::mat4& transform, const Landscape::PlantKind& kind, float scale, glm::vec2 slope)
{
    constexpr float StoneDepth = 0.6f; // units, for a stone of scale 1 on a slope of 45 degrees
    const bool isField = kind.sway > 1, isSetUp = kind.sway == 0;
    if (kind.isStone)
    {
        const glm::vec3 normal = glm::normalize(glm::vec3(slope.x, 1, -slope.y));
        transform *= glm::mat4_cast(glm::rotation(glm::vec3(0, 1, 0), normal));
        transform = glm::translate(transform, {0, -StoneDepth * scale * std::min(glm::length(slope), 1.0f), 0});
    }
    else if (isSetUp || isField)
    {
        // A shear: the height changes with x and z.
        transform[0].y = -slope.x;
        transform[2].y = slope.y;
    }
    else
        transform[3].y -= glm::length(slope) * kind.trunkRadius * scale;
}

// Returns a nearly white colour, by which plants of one kind differ a little.
Colour TintOf(const Landscape::Plant& plant)
{
    const float tint = float(plant.tint) / 255;
    return {uint8_t(215 + 40 * tint), uint8_t(222 + 33 * std::fmod(tint * 7, 1.0f)), uint8_t(235 - 25 * tint)};
}

// Returns the radius of a prop without its moving parts.
float GetRadius(const Landscape& land, const Landscape::Prop& prop)
{
    const float scale = glm::length(glm::vec3(prop.transform[0]));
    float radius = 0;
    for (const Landscape::ShapePart& part : land.shapes[prop.shape])
        if (part.motion < 0) radius = std::max(radius, land.meshes[part.mesh]->Radius() * scale);
    return radius;
}

// Does this deck belong to the prop at `position`? That of a bridge is in the middle of its deck, that of a pier at one
// end.
bool IsDeckAt(const std::vector<glm::vec3>& deck, glm::vec3 position)
{
    constexpr size_t CornersPerSegment = 6; // two triangles, which begin with the left and right corner
    for (size_t i = 0; i + CornersPerSegment <= deck.size(); i += CornersPerSegment)
    {
        const glm::vec3 middle = (deck[i] + deck[i + 1]) * 0.5f;
        if (glm::distance(glm::vec2(middle.x, middle.z), glm::vec2(position.x, position.z)) < 1) return true;
    }
    return false;
}

// Is the prop a bridge or pier that characters walk on?
bool HasDeck(const Landscape& land, const Landscape::Prop& prop)
{
    return !prop.isSolid && std::ranges::any_of(land.decks, [&](const std::vector<glm::vec3>& deck) {
        return IsDeckAt(deck, prop.transform[3]);
    });
}

struct DrawRange // units
{
    float maxDistance; // up to which a shape is drawn
    float blockSize;   // of the blocks that unite such shapes
};
DrawRange GetDrawRange(float radius, bool isHalo, bool isOnlyInDark)
{
    if (isHalo) return {90, 64};
    if (radius < 3) return {48, 64};
    // Small blocks, so that few props around the camera are drawn in full detail. Lights have few triangles anyway.
    if (radius < 9) return {330, isOnlyInDark ? 256.0f : 44.0f};
    return {2000, 256};
}
}

DrawnLand::DrawnLand(Landscape source)
    : land(std::move(source)), squares(land), heights(squares.MakeHeights()), colours(squares.MakeColours())
{
    for (Landscape::Region& region : land.regions)
    {
        region.colours = {};
        region.water = {};
    }
    for (size_t i = 0; i < land.plants.size(); ++i)
        groves.push_back(MakeGrove(int(i), false));
    MergeProps();
}

DrawnLand::Grove DrawnLand::MakeGrove(int square, bool ofLowPlants) const
{
    constexpr int SquareSize = Landscape::Plant::SquareSize;
    constexpr float MaxHeight = 16; // units, of a plant
    const int columns = land.PlantSquares().x;
    const glm::vec2 corner(glm::ivec2(square % columns, square / columns) * SquareSize - Landscape::PlantMargin);
    Grove grove{.low = ToScene({corner.x + float(SquareSize), corner.y}, 1e9f),
                .high = ToScene({corner.x, corner.y + float(SquareSize)}, -1e9f)};
    for (const Landscape::Plant& plant : land.plants[size_t(square)])
    {
        const Landscape::PlantKind& kind = land.kinds[plant.kind];
        if (IsLow(kind) != ofLowPlants) continue;
        if (grove.ranges.empty() || grove.ranges.back().kind != plant.kind)
            grove.ranges.push_back({plant.kind, uint32_t(grove.plants.size()), 0});
        ++grove.ranges.back().count;

        const glm::vec2 position = corner + plant.PositionInSquare();
        const float height = land.Height(position), scale = plant.Scale();
        grove.low.y = std::min(grove.low.y, height - 1);
        grove.high.y = std::max(grove.high.y, height + MaxHeight);
        glm::mat4 transform = glm::translate(glm::mat4(1), ToScene(position, height));
        // Not for grass and flowers: there are very many, and finding the slope takes time.
        if (!ofLowPlants || kind.sway == 0) FitToSlope(transform, kind, scale, SlopeAt(land, position));
        const float angle = float(plant.turn) * 0.0245437f; // radians: 2 pi / 256
        transform = glm::scale(glm::rotate(transform, angle, {0, 1, 0}), glm::vec3(scale));
        const glm::mat4 rows = glm::transpose(transform);
        grove.plants.push_back({{rows[0], rows[1], rows[2]}, TintOf(plant)});
    }
    return grove;
}

namespace
{
// Sorts the parts of props into blocks, movers and solid triangles.
class PropMerger
{
public:
    explicit PropMerger(DrawnLand& drawn) : _drawn(drawn), _land(drawn.land)
    {
        uint32_t lastWall = 0;
        for (const Landscape::Prop& prop : _land.props)
            lastWall = std::max({lastWall, prop.wall, prop.carriers[0], prop.carriers[1]});
        _drawn.pieces.resize(lastWall + 1);
    }

    void Add(const Landscape::Prop& prop)
    {
        const float radius = GetRadius(_land, prop);
        const bool hasDeck = HasDeck(_land, prop);
        const uint32_t firstPiece = prop.wall ? prop.wall : uint32_t(_drawn.pieces.size());
        for (const Landscape::ShapePart& part : _land.shapes[prop.shape])
        {
            uint32_t piece = firstPiece + part.piece;
            _drawn.pieces.resize(std::max(_drawn.pieces.size(), size_t(piece) + 1));
            _drawn.pieces[piece] = {.isOfHall = prop.wall || prop.carriers[0],
                                    .carriers = prop.carriers,
                                    .isWalkable = hasDeck && part.piece == 0};
            if (part.flags & Landscape::OnGround) piece = 0; // a lamp that has faded still lights the ground
            const DrawRange range =
                GetDrawRange(radius, part.material == Landscape::Halo, part.flags & Landscape::AtNight);
            if (part.motion >= 0)
                AddToMover(prop, part, piece, range.maxDistance);
            else
            {
                AddToBlock(prop, part, piece, range);
                AddSolidTriangles(prop, part);
            }
        }
    }

    void MakeBlocks()
    {
        for (auto& [key, details] : _mergers)
        {
            DrawnLand::Block& block = _drawn.blocks.emplace_back();
            block.near = details.near.Merge();
            block.simple = details.simple.Merge();
            block.material = key.material;
            block.isOnlyInDark = key.isOnlyInDark;
            block.maxDistance = key.maxDistance;
            block.centre = (glm::vec2(key.x, key.y) + 0.5f) * key.size;
            block.size = key.size;
        }
    }

private:
    struct BlockKey
    {
        int x, y; // column and row of the square
        float maxDistance, size;
        Landscape::MaterialKind material;
        bool isOnlyInDark;
        auto operator<=>(const BlockKey&) const = default;
    };
    struct Details
    {
        MeshMerger near, simple;
    };

    void AddToMover(const Landscape::Prop& prop, const Landscape::ShapePart& part, uint32_t piece, float maxDistance)
    {
        const auto [found, isNew] = _moverOfMesh.try_emplace(part.mesh, _drawn.movers.size());
        if (isNew)
            _drawn.movers.push_back({.mesh = _land.meshes[part.mesh],
                                     .material = part.material,
                                     .motion = _land.motions[size_t(part.motion)],
                                     .isSimple = bool(part.flags & Landscape::Simple),
                                     .isOnlyInDark = bool(part.flags & Landscape::AtNight),
                                     .maxDistance = maxDistance});
        DrawnLand::Mover& mover = _drawn.movers[found->second];
        mover.props.push_back(prop.transform);
        mover.pieces.push_back(piece);
    }
    void AddToBlock(const Landscape::Prop& prop, const Landscape::ShapePart& part, uint32_t piece, DrawRange range)
    {
        const glm::vec3 position = prop.transform[3];
        Details& details = _mergers[{.x = int(-position.x / range.blockSize),
                                     .y = int(position.z / range.blockSize),
                                     .maxDistance = range.maxDistance,
                                     .size = range.blockSize,
                                     .material = part.material,
                                     .isOnlyInDark = bool(part.flags & Landscape::AtNight)}];
        MeshMerger& merger = part.flags & Landscape::Simple ? details.simple : details.near;
        merger.Add(*_land.meshes[part.mesh], prop.transform, piece);
    }
    void AddSolidTriangles(const Landscape::Prop& prop, const Landscape::ShapePart& part)
    {
        // Colliders have only the simple parts, without those that glow or are transparent.
        const bool isFirm = part.material <= Landscape::Rimmed;
        if (!prop.isSolid || part.flags != Landscape::Simple || !isFirm) return;
        const Mesh& mesh = *_land.meshes[part.mesh];
        for (const uint32_t index : mesh.Indices())
            _drawn.solidTriangles.emplace_back(prop.transform * glm::vec4(mesh.Vertices()[index].position, 1));
    }

    DrawnLand& _drawn;
    const Landscape& _land;
    std::map<BlockKey, Details> _mergers;
    std::map<uint16_t, size_t> _moverOfMesh; // index in `movers`
};
}

void DrawnLand::MergeProps()
{
    PropMerger merger(*this);
    for (const Landscape::Prop& prop : land.props)
        merger.Add(prop);
    merger.MakeBlocks();
    land.props = {};
    land.shapes = {};
}

std::unique_ptr<DrawnLand> AssetReader<DrawnLand>::Read(AssetFile file)
{
    return std::make_unique<DrawnLand>(std::move(*AssetReader<Landscape>::Read(std::move(file))));
}
}
