#include "PlantSites.h"
#include "models/MeshShapes.h"
#include <glm/common.hpp>
#include <glm/geometric.hpp>

static bool IsField(const MapText::Place& place) { return place.name.starts_with("field-"); } // with monsters
static bool IsSound(const MapText::Place& place) { return place.name.starts_with("sound-"); }

PlantSites::PlantSites(const Land& land, const MapText& text, const Ground& ground)
    : _land(land), _text(text), _ground(ground), _inScene(land.cells.size()), _underStoneOrBush(land.cells.size())
{
}

void PlantSites::Mark(std::vector<bool>& cells, glm::vec2 position, float radius) const
{
    for (int y = int(position.y - radius); y <= int(position.y + radius); ++y)
        for (int x = int(position.x - radius); x <= int(position.x + radius); ++x)
            if (_land.Contains(x, y) && glm::distance(glm::vec2(x, y) + 0.5f, position) < radius)
                cells[_land.CellAt(x, y)] = true;
}

bool PlantSites::HasRoomOutsideFlats(glm::vec2 position, float radius) const
{
    for (const MapText::Flat& flat : _text.flats)
        if (glm::distance(position, flat.position) < std::max(flat.halfSize.x, flat.halfSize.y) + 1) return false;
    return HasRoom(position, radius);
}

bool PlantSites::HasRoom(glm::vec2 position, float radius) const
{
    if (_ground.NearestRoad(position).distance < radius || _ground.NearestShore(position).distance < radius ||
        IsTooSteep(position, 1))
        return false;
    for (int y = int(position.y - radius); y <= int(position.y + radius); ++y)
        for (int x = int(position.x - radius); x <= int(position.x + radius); ++x)
            if (!_land.Contains(x, y) || IsOccupied({x, y})) return false;
    return true;
}

bool PlantSites::HasRoomForScene(std::string_view scene, glm::vec2 position, float radius) const
{
    const bool liesFlat = std::ranges::find(PlantKinds, scene, &PlantKind::name)->trunkRadius == 0;
    const float maxSlope = scene == "shrine" ? 0.08f : liesFlat ? 0.15f : 0.22f; // a shrine's roof would slant
    if (!IsNaturalGround(position) || _land.Slope(position) >= maxSlope || !HasRoom(position, radius)) return false;
    return std::ranges::none_of(_text.places, [&](const MapText::Place& place) {
        constexpr float CornerOfSquare = 1.42f; // of the radius; guilds build up to there
        return !IsField(place) && !IsSound(place) &&
               glm::distance(position, place.position) < place.radius * CornerOfSquare + radius;
    });
}

bool PlantSites::IsOccupied(glm::vec2 position) const
{
    return _land.occupied[_land.CellAt(position)] || _inScene[_land.CellAt(position)];
}

bool PlantSites::IsBelowDeck(glm::vec2 position) const
{
    constexpr float Railing = 1.2f; // units, with the width of reeds
    return std::ranges::any_of(_land.decks, [&](const Land::Deck& deck) { return deck.Contains(position, Railing); });
}

// Around a field with monsters, players look up the slopes, where trees and rocks would seem to hang in the air.
bool PlantSites::IsTooSteep(glm::vec2 position, float maxSlope) const
{
    constexpr float MaxSlopeAroundField = 0.6f, AroundField = 50; // units
    const float slope = _land.Slope(position);
    if (slope > maxSlope) return true;
    return slope > MaxSlopeAroundField && std::ranges::any_of(_text.places, [&](const MapText::Place& place) {
               return IsField(place) && glm::distance(position, place.position) < place.radius + AroundField;
           });
}

bool PlantSites::IsBattlefield(glm::vec2 position) const
{
    return std::ranges::any_of(_text.places, [&](const MapText::Place& place) {
        if (!IsField(place)) return false;
        const float wavyRadius = place.radius * (0.75f + 0.4f * Noise(position.x * 0.1f, position.y * 0.1f));
        return glm::distance(position, place.position) < wavyRadius;
    });
}

bool PlantSites::IsMeadow(glm::vec2 position) const
{
    constexpr float Margin = 1; // units
    if (!_land.Contains(position, 2) || !IsNaturalGround(position) || _land.Slope(position) > 0.5f ||
        _ground.NearestRoad(position).distance < Margin || _ground.NearestShore(position).distance < 3)
        return false;
    for (const glm::vec2 offset : {glm::vec2(0), {Margin, 0}, {-Margin, 0}, {0, Margin}, {0, -Margin}})
        if (IsOccupied(position + offset)) return false;
    for (const MapText::Cover& cover : _text.covers)
        if (cover.Is("wood") && cover.area.DistanceInside(position) > 0) return false;
    return std::ranges::none_of(_text.places, [&](const MapText::Place& place) {
        const bool canHavePlants = IsField(place) || IsSound(place) || place.name.starts_with("guild-");
        return !canHavePlants && glm::distance(position, place.position) < place.radius + Margin;
    });
}

bool PlantSites::IsNaturalGround(glm::vec2 position) const
{
    return std::ranges::none_of(_text.covers, [&](const MapText::Cover& cover) {
        return (cover.Is("field") || cover.Is("bare") || cover.Is("paved")) && cover.area.DistanceInside(position) > -1;
    });
}

bool PlantSites::IsInDenseWood(glm::vec2 position) const
{
    constexpr float MaxSpacing = 62, Edge = 5; // square units per tree; units
    return std::ranges::any_of(_text.covers, [&](const MapText::Cover& cover) {
        return cover.Is("wood") && cover.description.Number("every", 45) < MaxSpacing &&
               cover.area.DistanceInside(position) > Edge;
    });
}

bool PlantSites::IsInHeath(glm::vec2 position) const
{
    for (const MapText::Cover& cover : _text.covers)
        if (cover.Is("heath") && cover.area.DistanceInside(position) > 3)
            return Hills(position.x * 0.07f, position.y * 0.07f) > 0.44f; // heather grows in spots
    return false;
}

float PlantSites::FlowerDensity(glm::vec2 position) const
{
    for (const MapText::Cover& cover : _text.covers)
        if (cover.Is("meadow") && cover.area.DistanceInside(position) > 2)
            return 0.2f * cover.description.Number("flowers", 2);
    return 0.04f;
}

float PlantSites::WildDensity(glm::vec2 position) const
{
    constexpr int Directions = 8;
    for (int i = 0; i < 2 * Directions; ++i)
    {
        const float distance = i < Directions ? 5 : 10; // units
        const glm::vec3 offset = OnCircle(float(i) * FullTurn / Directions, distance);
        const glm::vec2 nearby = position + glm::vec2(offset.x, offset.z);
        if (_land.Contains(nearby) && IsOccupied(nearby)) return 0.3f;
    }
    return 1;
}
