#pragma once
#include "land/GroundSquares.h"

namespace Platform
{
// A landscape prepared for drawing, on the thread that loads it.
struct DrawnLand
{
    using Instance = RenderQueue::Instance;

    struct Grove // plants of a square
    {
        struct PlantRange // plants of one kind
        {
            uint8_t kind;
            uint32_t first, count;
        };
        glm::vec3 low{0}, high{0}; // bounding box in the scene
        std::vector<PlantRange> ranges{};
        std::vector<Instance> plants{}; // by kind; from afar the first ones of a kind stand for all of it
    };
    // Things of one matter in a square that don't move, merged.
    struct Block
    {
        struct Part
        {
            uint32_t piece;       // index in `pieces`
            size_t from, indices; // range in the mesh
            glm::vec3 low, high;
        };
        struct Detail
        {
            std::shared_ptr<Mesh> mesh{};
            std::vector<Part> parts{};
            size_t casting = 0; // number of parts that cast shadows; they come first
        };
        Detail near{}, simple{};
        Landscape::Matter matter = Landscape::Stone;
        bool isLight = false;
        float reach = 0; // units; it isn't drawn further away
        glm::vec2 middle{0};
        float side = 0;
    };

    // Equal parts of things that wind or water moves.
    struct Mover
    {
        std::shared_ptr<Mesh> mesh;
        Landscape::Matter matter;
        Landscape::Sway sway;
        bool isSimple, isLight;
        float reach;
        std::vector<glm::mat4> things{}; // their places in the scene
        std::vector<uint32_t> pieces{};  // index in `pieces` for each
    };

    struct Piece // part of a thing that fades as a whole
    {
        bool isOfHall = false;        // fades only if it hides the player, however much of the picture it fills
        std::array<uint32_t, 2> on{}; // walls and pillars with which it fades, too; 0 = none
        bool carries = false;         // a bridge without its posts, or a pier: it never fades
    };

    Landscape land;
    GroundSquares squares;
    Asset<Texture> heights, colours;
    std::vector<Grove> groves; // by square, without low plants
    std::vector<Block> blocks;
    std::vector<Mover> movers;
    std::vector<Piece> pieces;    // of the things; index 0 = none
    std::vector<glm::vec3> walls; // triangles of all solid things: three corners each, in the scene

    explicit DrawnLand(Landscape made);
    // Low plants, such as grass, grow out of the ground as the camera approaches.
    static bool IsLow(const Landscape::PlantKind& kind) { return kind.reach[1] <= 0; }
    Grove MakeGrove(int square, bool ofLow) const;

private:
    void PutTogether();
};
template<> struct AssetReader<DrawnLand>
{
    static constexpr std::string_view Kind = "landscape";
    static std::unique_ptr<DrawnLand> Read(AssetFile file);
};
}
