#include "land/LandColliders.h"
#include "drawing/Model.h"
#include "physics/Collider.h"
#include "runtime/Layers.h"
#include <glm/common.hpp>

namespace Platform
{
namespace
{
// Trunks and stones as columns with four sides. They are computed from the land's plants for each search, to save
// memory.
class Trunks final : public HitSurface
{
public:
    explicit Trunks(Asset<DrawnLand> land) : _land(std::move(land))
    {
        const glm::vec2 size(_land->land.size);
        Low = {-size.x, 0, 0};
        High = {0, 660, size.y};
    }

    void Find(const SweptBounds& bounds, std::vector<Triangle>& found) const override
    {
        constexpr int Side = Landscape::Plant::Square, First = Landscape::Outside / Side;
        const Landscape& land = _land->land;
        bounds.EachCell(float(Side), {-land.size.x / Side, 0}, {-1, land.size.y / Side - 1}, [&](int x, int z) {
            const int square = (First + z) * land.Squares().x + First - 1 - x;
            const glm::vec2 corner((-1 - x) * Side, z * Side);
            for (const Landscape::Plant& plant : land.plants[size_t(square)])
            {
                const Landscape::PlantKind& kind = land.kinds[plant.kind];
                if (kind.trunk <= 0) continue;
                const float size = float(plant.size) / 64, radius = kind.trunk * size;
                const glm::vec2 at = corner + glm::vec2(plant.x, plant.y) / 2048.0f;
                const glm::vec3 foot = ToScene(at, land.Height(at));
                const glm::vec3 low = foot - glm::vec3(radius, 0.5f, radius),
                                high = foot + glm::vec3(radius, kind.high * size, radius);
                if (bounds.Meets(low, high)) Add(low, high, found);
            }
        });
    }

private:
    static void Add(glm::vec3 low, glm::vec3 high, std::vector<Triangle>& found)
    {
        const glm::vec2 corners[] = {{low.x, low.z}, {high.x, low.z}, {high.x, high.z}, {low.x, high.z}};
        for (size_t i = 0; i < 4; ++i)
        {
            const glm::vec2 a = corners[i], b = corners[(i + 1) % 4];
            found.push_back({glm::vec3(a.x, low.y, a.y), {b.x, low.y, b.y}, {b.x, high.y, b.y}});
            found.push_back({glm::vec3(a.x, low.y, a.y), {b.x, high.y, b.y}, {a.x, high.y, a.y}});
        }
    }
    const Asset<DrawnLand> _land;
};

std::shared_ptr<const HitSurface> SurfaceOf(const std::vector<glm::vec3>& corners)
{
    std::vector<uint32_t> indices(corners.size());
    for (uint32_t i = 0; i < indices.size(); ++i)
        indices[i] = i;
    return std::make_shared<TriangleMesh>(corners, indices);
}

// Adds sides to a bridge, from the railing down into the ground. Bridges never fade, so the camera must not look
// through them.
std::vector<glm::vec3> WithFlanks(std::vector<glm::vec3> deck, const Landscape& land)
{
    constexpr float Railing = 0.3f; // units; lower than it looks, so that the player is seen over it
    // Units; decks up to this height have no railing, because players step onto them from the side.
    constexpr float Climbed = 1.6f;
    constexpr glm::vec3 Down(0, -6, 0);
    const auto top = [&](glm::vec3 edge) {
        return edge + glm::vec3(0, glm::clamp(edge.y - land.Height({-edge.x, edge.z}) - Climbed, 0.0f, Railing), 0);
    };
    const size_t end = deck.size();
    for (size_t i = 0; i + 5 < end; i += 6) // each step has two triangles
        for (const auto& [from, to] : {std::pair(top(deck[i]), top(deck[i + 2])), {top(deck[i + 1]), top(deck[i + 4])}})
            deck.insert(deck.end(), {from, to, from + Down, to, from + Down, to + Down});
    return deck;
}
}

Ref<Object> LandColliders::Add(Ref<Object> object, const char* layer, const std::shared_ptr<const HitSurface>& surface)
{
    object->Layer = Layers::Find(layer).value_or(0);
    object->Add<MeshCollider>()->SetSurface(surface);
    return object;
}

void LandColliders::Created()
{
    if (!_land) return;
    const Landscape& land = _land->land;
    Add(Object::Create("Trunks", Host()), "Object_Collider", std::make_shared<Trunks>(_land));
    if (!_land->walls.empty()) Add(Object::Create("Walls", Host()), "Object_Collider", SurfaceOf(_land->walls));
    for (const std::vector<glm::vec3>& deck : land.decks)
    {
        // Code that asks what somebody stands on gets the object three levels above the collider.
        const Ref<Object> bridge = Object::Create("Bridge", Host()), span = Object::Create("Span", bridge),
                          boards = Object::Create("Boards", span);
        if (!deck.empty()) Add(Object::Create("Deck", boards), "Object_Terrain", SurfaceOf(WithFlanks(deck, land)));
    }
}
}
