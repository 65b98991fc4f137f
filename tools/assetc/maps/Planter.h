#pragma once
#include "PlantSites.h"

// Adds single plants and stones to a land, with random numbers that are the same in every build.
class Planter
{
protected:
    static constexpr float AnyTurn = -1;

    Planter(Land& land, const MapText& text, const Ground& ground);

    // Starts the random numbers of a position, so that a change of the map moves nothing elsewhere.
    void StartRandom(glm::vec2 position);
    float Random(); // 0 to 1
    glm::vec2 RandomVector();

    // Adds a plant of one of the kinds with this name, with its shade, and blocks the cells of its trunk. turn:
    // radians, not negative; with AnyTurn the plant is wild, and its turn and colour are random.
    void AddPlant(std::string_view name, glm::vec2 position, float size, float turn = AnyTurn);
    void AddShade(glm::vec2 position, float radius);

    Land& _land;
    const MapText& _text;
    const Ground& _ground;
    PlantSites _sites;

private:
    size_t ChooseKind(std::string_view name); // index in PlantKinds
    // turnFraction: of a full turn.
    void StorePlant(size_t kind, glm::vec2 position, float size, float turnFraction, float tint);
    void BlockTrunk(glm::vec2 position, float radius);
    void BlockStones(const Platform::Mesh& rock, glm::vec2 position, float size, float turn, float maxStep);

    uint32_t _seed = 77;
};
