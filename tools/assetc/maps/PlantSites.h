#pragma once
#include "Land.h"

// Tells where on a map plants, stones and small scenes may be.
class PlantSites
{
public:
    PlantSites(const Land& land, const MapText& text, const Ground& ground);

    // Is there room for something of this radius, outside the areas that the map's text levels (MapText::flats)?
    bool HasRoomOutsideFlats(glm::vec2 position, float radius) const;
    // The same, but also in these areas. Keeps off roads, water, steep slopes, props and scenes.
    bool HasRoom(glm::vec2 position, float radius) const;
    bool HasRoomForScene(std::string_view scene, glm::vec2 position, float radius) const;
    bool IsOccupied(glm::vec2 position) const; // by a prop or a scene
    bool IsBelowDeck(glm::vec2 position) const;
    bool IsUnderStoneOrBush(glm::vec2 position) const { return _underStoneOrBush[_land.CellAt(position)]; }

    bool IsTooSteep(glm::vec2 position, float maxSlope) const;
    bool IsBattlefield(glm::vec2 position) const;   // open ground, where monsters are
    bool IsMeadow(glm::vec2 position) const;        // open ground away from roads, water, woods and named places
    bool IsNaturalGround(glm::vec2 position) const; // no field, bare or paved ground; maybe a wood
    bool IsInDenseWood(glm::vec2 position) const;
    bool IsInHeath(glm::vec2 position) const;
    float FlowerDensity(glm::vec2 position) const; // share of flowers in dense grass
    float WildDensity(glm::vec2 position) const;   // share of the wild plants that remains near houses and other props

    void OccupyByScene(glm::vec2 position, float radius) { Mark(_inScene, position, radius); }
    void CoverByStoneOrBush(glm::vec2 position, float radius) { Mark(_underStoneOrBush, position, radius); }

private:
    // Marks the cells whose centre lies within the radius.
    void Mark(std::vector<bool>& cells, glm::vec2 position, float radius) const;

    const Land& _land;
    const MapText& _text;
    const Ground& _ground;
    std::vector<bool> _inScene, _underStoneOrBush; // one per unit
};
