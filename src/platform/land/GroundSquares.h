#pragma once
#include "drawing/World.h"
#include "land/Landscape.h"

namespace Platform
{
// The space that a camera sees, without a far end.
struct ViewFrustum
{
    glm::vec3 from; // the eye in the scene
    glm::vec2 eye;  // on the map
    float up;       // height of the eye above a player's
    glm::vec4 planes[5];

    ViewFrustum(const Landscape& land, const Camera& camera, glm::vec2 size);
    bool Sees(glm::vec3 low, glm::vec3 high) const;
    bool Sees(glm::vec2 low, glm::vec2 high, glm::vec2 heights) const // a box on the map
    {
        return Sees({-high.x, heights.x, low.y}, {-low.x, heights.y, high.y});
    }
};

// Ground and water in squares of 16 x 16 parts, which are smaller near the eye. One mesh serves all of them: the
// graphics card looks up heights and colours in two pictures, so nothing is built when the eye moves. Neighbours meet
// without gaps.
class GroundSquares
{
public:
    static constexpr int Side = 16; // parts of a square
    using Instance = RenderQueue::Instance;

    explicit GroundSquares(const Landscape& land);
    void Choose(const ViewFrustum& frustum);
    int StepAt(glm::ivec2 at) const; // units between the corners that are drawn there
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
        glm::ivec2 low;
        int step; // units of a part
        int region;
        bool isSparse = false, hasSparseWater = false; // every other corner is enough
    };
    struct Span // range of heights in a square
    {
        float least = 1e9f, most = -1e9f;
        bool hasWater = false, isWater = true; // somewhere, everywhere
        bool isSea = false;                    // the bed is too deep to be painted as water
    };
    struct Level // of one region and step: a span for each square
    {
        glm::ivec2 count;
        std::vector<Span> spans;
    };
    void Divide(const ViewFrustum& frustum, glm::ivec2 low, int size, bool isForRiver = false);
    const Span& SpanOf(const Square& square) const;
    Instance InstanceOf(const Square& square) const;

    const Landscape& _land;
    glm::ivec2 _heightColumns{0}, _colourColumns{0}; // where the second and third region begin in the pictures
    std::vector<Level> _levels[Landscape::Parts];    // by their steps, finest first
    std::vector<Square> _squares;
    std::vector<uint8_t> _steps; // log2 of the units between corners, for each smallest square
    std::vector<Instance> _ground, _farGround, _water, _farWater;
};
}
