#pragma once
#include "land/GroundSquares.h"

namespace Platform
{
// A landscape prepared for drawing, on the thread that loads it.
struct DrawnLand
{
    using Instance = RenderQueue::Instance;

    struct Grove // the plants of a square
    {
        struct PlantRange // plants of one kind
        {
            uint8_t kind;
            uint32_t first, count; // in `plants`
        };
        glm::vec3 low{0}, high{0}; // bounding box in the scene
        std::vector<PlantRange> ranges{};
        std::vector<Instance> plants{}; // by kind; from afar only the first ones of each kind are drawn
    };
    // The props of a square that don't move, merged. Each has one material.
    struct Block
    {
        struct Part
        {
            uint32_t piece;                // index in `pieces`
            size_t firstIndex, indexCount; // of the mesh
            glm::vec3 low, high;           // bounding box
        };
        struct Detail // a level of detail
        {
            std::shared_ptr<Mesh> mesh{}; // null if it has no triangles
            std::vector<Part> parts{};
            size_t shadowPartCount = 0; // parts that cast shadows; they come first
        };
        Detail near{}, simple{};
        Landscape::MaterialKind material = Landscape::Plain;
        bool isOnlyInDark = false;
        float maxDistance = 0; // units; it isn't drawn further away
        glm::vec2 centre{0};   // on the map
        float size = 0;        // length of the square's sides
    };

    // A part of one or more equal props that wind or water moves.
    struct Mover
    {
        std::shared_ptr<Mesh> mesh;
        Landscape::MaterialKind material;
        Landscape::Motion motion;
        bool isSimple; // for far views
        bool isOnlyInDark;
        float maxDistance;
        std::vector<glm::mat4> props{}; // transforms to the scene
        std::vector<uint32_t> pieces{}; // index in `pieces` for each prop
    };

    struct Piece // a part of a prop, or a whole one, that fades as one
    {
        bool isOfHall = false;              // fades only if it hides the player, however much of the picture it fills
        std::array<uint32_t, 2> carriers{}; // walls and pillars with which it fades, too; 0 = none
        bool isWalkable = false;            // a bridge without its posts, or a pier: it never fades
    };

    Landscape land; // without its props, shapes, colours and water, which the members below replace
    GroundSquares squares;
    Asset<Texture> heights, colours;
    std::vector<Grove> groves; // by square, without low plants
    std::vector<Block> blocks;
    std::vector<Mover> movers;
    std::vector<Piece> pieces;             // of the props; index 0 = none, then the IDs of walls and pillars
    std::vector<glm::vec3> solidTriangles; // triangles of all solid props: three corners each, in the scene

    explicit DrawnLand(Landscape source);
    // Low plants, such as grass, have only the first level of detail: they grow out of the ground as the camera
    // approaches.
    static bool IsLow(const Landscape::PlantKind& kind) { return kind.maxDistances[1] <= 0; }
    Grove MakeGrove(int square, bool ofLowPlants) const;

private:
    void MergeProps();
};
template<> struct AssetReader<DrawnLand>
{
    static constexpr std::string_view Kind = "landscape";
    static std::unique_ptr<DrawnLand> Read(AssetFile file);
};
}
