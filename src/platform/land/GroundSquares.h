#pragma once
#include "drawing/World.h"
#include "land/Landscape.h"

namespace Platform
{
// The space that a camera sees, without a far end.
struct ViewFrustum
{
    glm::vec3 eye;       // position of the camera in the scene
    glm::vec2 eyeOnMap;  // the same on the map
    float elevation;     // units by which the camera is higher than one that follows a player
    glm::vec4 planes[5]; // normal and distance; the inner side is positive

    ViewFrustum(const Landscape& land, const Camera& camera, glm::vec2 pictureSize);
    bool Sees(glm::vec3 low, glm::vec3 high) const;                                  // a box in the scene
    bool Sees(glm::vec2 low, glm::vec2 high, float minHeight, float maxHeight) const // a box on the map
    {
        return Sees({-high.x, minHeight, low.y}, {-low.x, maxHeight, high.y});
    }
};

// Ground and water in squares of 16 x 16 cells, which are smaller near the camera. One mesh serves all of them: the
// graphics card looks up heights and colours in two pictures, so nothing is built when the camera moves. Neighbours
// meet without gaps.
class GroundSquares
{
public:
    static constexpr int CellsPerSide = 16;
    using Instance = RenderQueue::Instance;

    explicit GroundSquares(const Landscape& land);
    void Update(const ViewFrustum& frustum); // chooses the squares to draw
    int StepAt(glm::ivec2 position) const;   // units between the corners that are drawn there
    const std::vector<Instance>& Ground() const { return _ground; }
    const std::vector<Instance>& Water() const { return _water; }
    // These two are for the mesh with every other corner.
    const std::vector<Instance>& FarGround() const { return _farGround; }
    const std::vector<Instance>& FarWater() const { return _farWater; }

    static std::shared_ptr<Mesh> MakeMesh(bool isFar);
    Asset<Texture> MakeHeights() const;
    Asset<Texture> MakeColours() const;

private:
    struct Square
    {
        glm::ivec2 low; // its corner
        int step;       // units per cell
        int region;
        bool isSparse = false, hasSparseWater = false; // drawn with every other corner
    };
    struct Content // of a square
    {
        float minHeight = 1e9f, maxHeight = -1e9f; // of the ground
        bool hasWater = false, isAllWater = true;
        bool hasSea = false; // the bed is too deep to be painted as water
    };
    struct Level // the squares of one region and step
    {
        glm::ivec2 count;
        std::vector<Content> contents; // in rows
    };
    static Content ReadContent(const Landscape::Region& region, glm::ivec2 first, int samples);
    void Divide(const ViewFrustum& frustum, glm::ivec2 low, int size, bool isForRiver = false);
    void Add(const Square& square);
    void AddInstance(const ViewFrustum& frustum, const Square& square);
    int FindRegion(glm::ivec2 low, int size) const; // the one that has the whole square; -1 = none
    const Content& ContentOf(const Square& square) const;
    Instance MakeInstance(const Square& square) const;

    const Landscape& _land;
    // First columns of the second and third region in the pictures.
    glm::ivec2 _heightColumns{0}, _colourColumns{0};
    std::vector<Level> _levels[Landscape::RegionCount]; // by step, finest first
    std::vector<Square> _squares;
    std::vector<uint8_t> _steps; // log2 of the units between corners, for each of the smallest squares
    std::vector<Instance> _ground, _farGround, _water, _farWater;
};
}
