#include "land/LandColliders.h"
#include "drawing/Model.h"
#include "physics/Collider.h"
#include "runtime/Layers.h"
#include <glm/common.hpp>

namespace Platform
{
namespace
{
// Trunks and stones as square columns. Each search computes them from the land's plants, which saves memory.
class Trunks final : public HitSurface
{
public:
    explicit Trunks(Asset<DrawnLand> land) : _land(std::move(land))
    {
        constexpr float AboveAll = 660; // units; the highest ground that a landscape can store, and a tree
        const glm::vec2 size(_land->land.size);
        Low = {-size.x, 0, 0};
        High = {0, AboveAll, size.y};
        for (const std::vector<Landscape::Plant>& square : _land->land.plants)
            for (const Landscape::Plant& plant : square)
                _maxRadius = std::max(_maxRadius, RadiusOf(plant));
    }

    void FindTriangles(const SweptBounds& bounds, std::vector<Triangle>& found) const override
    {
        constexpr int SquareSize = Landscape::Plant::SquareSize;
        constexpr int FirstSquare = Landscape::PlantMargin / SquareSize; // of the map; plants around have no colliders
        const Landscape& land = _land->land;
        const glm::ivec2 firstCell(-land.size.x / SquareSize, 0), lastCell(-1, land.size.y / SquareSize - 1);
        SweptBounds search = bounds; // also finds trunks that reach into the next square
        search.halfSize += glm::vec3(_maxRadius, 0, _maxRadius);
        search.ForEachCell(float(SquareSize), firstCell, lastCell, [&](int x, int z) {
            const int column = -1 - x; // in the scene, x has the opposite sign
            const int square = (FirstSquare + z) * land.PlantSquares().x + FirstSquare + column;
            const glm::vec2 corner(column * SquareSize, z * SquareSize);
            for (const Landscape::Plant& plant : land.plants[size_t(square)])
                AddColumn(bounds, plant, corner, found);
        });
    }

private:
    float RadiusOf(const Landscape::Plant& plant) const // 0 = doesn't block
    {
        return _land->land.kinds[plant.kind].trunkRadius * plant.Scale();
    }
    // Adds the sides of a plant's column if the bounds touch it.
    void AddColumn(const SweptBounds& bounds, const Landscape::Plant& plant, glm::vec2 cornerOfSquare,
                   std::vector<Triangle>& found) const
    {
        constexpr float Root = 0.5f; // units that a column reaches into the ground
        const Landscape& land = _land->land;
        const Landscape::PlantKind& kind = land.kinds[plant.kind];
        const float radius = RadiusOf(plant);
        if (radius <= 0) return;
        const glm::vec2 position = cornerOfSquare + plant.PositionInSquare();
        const glm::vec3 foot = ToScene(position, land.Height(position));
        const glm::vec3 low = foot - glm::vec3(radius, Root, radius);
        const glm::vec3 high = foot + glm::vec3(radius, kind.trunkHeight * plant.Scale(), radius);
        if (!bounds.Touches(low, high)) return;
        const glm::vec2 corners[] = {{low.x, low.z}, {high.x, low.z}, {high.x, high.z}, {low.x, high.z}};
        for (size_t i = 0; i < 4; ++i)
        {
            const glm::vec2 a = corners[i], b = corners[(i + 1) % 4];
            found.push_back({glm::vec3(a.x, low.y, a.y), {b.x, low.y, b.y}, {b.x, high.y, b.y}});
            found.push_back({glm::vec3(a.x, low.y, a.y), {b.x, high.y, b.y}, {a.x, high.y, a.y}});
        }
    }
    const Asset<DrawnLand> _land;
    float _maxRadius = 0; // units
};

// `corners` has three for each triangle.
std::shared_ptr<const HitSurface> MakeSurface(const std::vector<glm::vec3>& corners)
{
    std::vector<uint32_t> indices(corners.size());
    for (uint32_t i = 0; i < indices.size(); ++i)
        indices[i] = i;
    return std::make_shared<TriangleMesh>(corners, indices);
}

// Returns the triangles of a bridge's deck with sides added, from the railing down into the ground. Bridges never fade,
// so the camera must not look through them.
std::vector<glm::vec3> AddSides(std::vector<glm::vec3> deck, const Landscape& land)
{
    constexpr float Railing = 0.3f; // units; lower than it looks, so that the player is seen over it
    // Units; decks up to this height have no railing, because players step onto them from the side.
    constexpr float MaxStep = 1.6f;
    constexpr glm::vec3 Down(0, -6, 0);
    constexpr size_t CornersPerSegment = 6; // left, right, next left; right, next right, next left
    const auto topOfRailing = [&](glm::vec3 edge) {
        const float aboveGround = edge.y - land.Height({-edge.x, edge.z});
        return edge + glm::vec3(0, glm::clamp(aboveGround - MaxStep, 0.0f, Railing), 0);
    };
    const auto addSide = [&](glm::vec3 from, glm::vec3 to) {
        deck.insert(deck.end(), {from, to, from + Down, to, from + Down, to + Down});
    };
    const size_t end = deck.size();
    for (size_t i = 0; i + CornersPerSegment <= end; i += CornersPerSegment)
    {
        const glm::vec3 left = topOfRailing(deck[i]), nextLeft = topOfRailing(deck[i + 2]);
        const glm::vec3 right = topOfRailing(deck[i + 1]), nextRight = topOfRailing(deck[i + 4]);
        addSide(left, nextLeft);
        addSide(right, nextRight);
    }
    return deck;
}

void AddCollider(Ref<Object> object, const char* layer, const std::shared_ptr<const HitSurface>& surface)
{
    object->Layer = Layers::Find(layer).value_or(0);
    object->Add<MeshCollider>()->SetSurface(surface);
}
}

void LandColliders::Created()
{
    if (!_land) return;
    const Landscape& land = _land->land;
    AddCollider(Object::Create("Trunks", Host()), "Object_Collider", std::make_shared<Trunks>(_land));
    if (!_land->solidTriangles.empty())
        AddCollider(Object::Create("Walls", Host()), "Object_Collider", MakeSurface(_land->solidTriangles));
    for (const std::vector<glm::vec3>& deck : land.decks)
    {
        // GameMap::GetStandingObject() expects the root of a model three levels above its colliders.
        const Ref<Object> bridge = Object::Create("Bridge", Host());
        const Ref<Object> span = Object::Create("Span", bridge);
        const Ref<Object> boards = Object::Create("Boards", span);
        if (!deck.empty())
            AddCollider(Object::Create("Deck", boards), "Object_Terrain", MakeSurface(AddSides(deck, land)));
    }
}
}
