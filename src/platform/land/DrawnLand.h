#pragma once
#include "land/GroundSquares.h"

namespace Platform
{
// A landscape made ready for the graphics card, on the thread that loads it.
struct DrawnLand
{
    using Instance = WorldList::Instance;

    struct Grove // plants of a square
    {
        struct Some // of one kind
        {
            uint8_t kind;
            uint32_t first, count;
        };
        glm::vec3 low{0}, high{0}; // in the scene
        std::vector<Some> some{};
        std::vector<Instance> plants{}; // those of a kind in any order: far off the first ones stand for all
    };
    // Things of one matter that stand still in a square, put together.
    struct Block
    {
        struct Part
        {
            uint32_t piece;       // of `pieces`
            size_t from, indices; // of the mesh
            glm::vec3 low, high;
        };
        struct Detail
        {
            std::shared_ptr<Mesh> mesh{};
            std::vector<Part> parts{};
            size_t casting = 0; // so many of them throw shadows
        };
        Detail near{}, simple{};
        Landscape::Matter matter = Landscape::Stone;
        bool isLight = false;
        float reach = 0; // nobody misses it further away
        glm::vec2 middle{0};
        float side = 0;
    };

    // Equal parts of things that wind and water move.
    struct Mover
    {
        std::shared_ptr<Mesh> mesh;
        Landscape::Matter matter;
        Landscape::Sway sway;
        bool isSimple, isLight;
        float reach;
        std::vector<glm::mat4> things{}; // where they stand
        std::vector<uint32_t> pieces{};  // to which each belongs
    };

    struct Piece // what comes and goes as a whole
    {
        bool isOfHall = false;        // it stays until it hides somebody, however much of the picture it fills
        std::array<uint32_t, 2> on{}; // it goes with these, too
        bool carries = false;         // a bridge without its posts, or a pier: it never goes
    };

    Landscape land;
    GroundSquares squares;
    Asset<Texture> heights, colours;
    std::vector<Grove> groves; // of each square, without what is low
    std::vector<Block> blocks;
    std::vector<Mover> movers;
    std::vector<Piece> pieces;    // of the things; the first is none
    std::vector<glm::vec3> walls; // of all that nobody walks through: three corners for each triangle, in the scene

    explicit DrawnLand(Landscape made);
    static bool IsLow(const Landscape::PlantKind& kind) { return kind.reach[1] <= 0; } // it grows out of the ground as one comes near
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
