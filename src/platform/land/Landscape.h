#pragma once
#include "assets/Asset.h"
#include "drawing/Mesh.h"
#include "drawing/Sway.h"
#include <array>
#include <glm/mat4x4.hpp>

namespace Platform
{
// The land of a map as it is drawn: ground, water, plants and props, with the scenery around. Positions on the map are
// x and y in units from its corner; in the scene x has the opposite sign.
struct Landscape
{
    // Heights in rows, `step` units apart, and colours in rows, `pixel` units apart.
    struct Region
    {
        glm::ivec2 low{0}, count{0}; // its corner; steps along both axes
        int step = 1, pixel = 1;
        std::vector<uint16_t> heights{}; // hundredths of a unit, count + 1 in each row
        std::vector<uint16_t> water{};   // height of its surface, hundredths, also below its banks; 0 = none
        std::vector<uint16_t> colours{}; // 5, 6 and 5 bits for red, green and blue

        glm::ivec2 High() const { return low + count * step; }
        glm::ivec2 Pixels() const { return count * step / pixel; }
        size_t IndexOf(int x, int y) const { return size_t(y * (count.x + 1) + x); }
        float Height(int x, int y) const { return float(heights[IndexOf(x, y)]) / 100; }
        // Interpolates within the two triangles of a square, which is cut from upper left to lower right. stride: 2
        // uses only every other height, as far ground is drawn.
        float Height(glm::vec2 position, int stride = 1) const;
    };
    enum RegionIndex { Map, Around, Far, RegionCount }; // each surrounds the one before
    static constexpr int PlantMargin = 512;             // units around the map that have plants

    // The structs from here to Prop are stored in files as in memory. `isStone` and `isSolid` aren't bool, as that
    // would leave gaps.
    struct Plant // a plant or a stone
    {
        static constexpr int SquareSize = 32; // units; plants are stored by squares
        static constexpr float PositionsPerUnit = 2048;
        static constexpr float NormalSize = 64;
        uint16_t x, y; // in its square
        uint8_t kind;  // index in `kinds`
        uint8_t size;
        uint8_t turn; // 256 = once around
        uint8_t tint; // one of many slightly different colours

        glm::vec2 PositionInSquare() const { return glm::vec2(x, y) / PositionsPerUnit; }
        float Scale() const { return float(size) / NormalSize; }
    };
    struct PlantKind
    {
        std::array<float, 3> maxDistances{}; // units up to which each level of detail is drawn; 0 = never
        std::array<int32_t, 3> meshes{};     // of the levels of detail: indices in Landscape::meshes, -1 = none
        float shadowDistance = 0;            // units up to which it casts a shadow
        float trunkRadius = 0;               // of what blocks players, at scale 1; 0 = nothing
        float trunkHeight = 0;
        float sway = 0;       // how much wind moves it: 0 not at all, 1 as a tree, more for crops and grass
        uint32_t isStone = 0; // 1: tilted as the slope is
    };

    // Rimmed: with light around its edges. Halo: added to what is behind it.
    enum MaterialKind : uint8_t { Plain, Rimmed, Glowing, Transparent, Halo, MaterialCount };
    // Simple: for far views and for colliders. AtNight: only shown in the dark. OnGround: light on the ground.
    enum PartFlags : uint8_t { Simple = 1, AtNight = 2, OnGround = 4 };
    struct ShapePart
    {
        uint16_t mesh = 0; // index in `meshes`
        MaterialKind material = Plain;
        uint8_t flags = 0;
        int16_t motion = -1; // index in `motions`, its mesh begins at the pivot; -1 = doesn't move
        uint16_t piece = 0;  // number of the piece of a large prop that it belongs to; each piece fades on its own
    };
    struct Motion // of sails, wheels and flags
    {
        Swing swing{};
        glm::mat4 pivot{1}; // relative to the shape
    };
    struct Prop // an object that stands still: a house, a fence, a lamp
    {
        uint32_t shape = 0;   // index in `shapes`
        uint32_t isSolid = 0; // 1: nobody can walk through it
        // ID of the hall's wall or pillar that it belongs to. Props with the same one fade together; 0 = fades alone.
        uint32_t wall = 0;
        std::array<uint32_t, 2> carriers{}; // IDs of the walls and pillars that it is fixed to; 0 = none
        glm::mat4 transform{1};             // to the scene
    };

    glm::ivec2 size{0}; // of the map, units
    std::array<Region, RegionCount> regions;
    std::vector<PlantKind> kinds;
    std::vector<std::vector<Plant>> plants;     // by square, in rows that include PlantMargin; in each by kind
    std::vector<std::vector<ShapePart>> shapes; // of props
    std::vector<Motion> motions;
    std::vector<Prop> props;
    // Walkable triangles of bridges and piers: three corners each, in scene coordinates.
    std::vector<std::vector<glm::vec3>> decks;
    std::vector<std::shared_ptr<Mesh>> meshes;
    int32_t clouds = -1; // index in `meshes`, drawn around the camera; -1 = none

    glm::ivec2 PlantSquares() const { return (size + 2 * PlantMargin) / Plant::SquareSize; }
    // Returns the height of the ground, also outside the map, from samples that are `spacing` units apart.
    float Height(glm::vec2 position, int spacing = 1) const;
    std::string Write() const; // returns the file's content
};
uint16_t PackColour(Colour colour);
Colour UnpackColour(uint16_t colour);

MeshVertex TransformVertex(MeshVertex vertex, const glm::mat4& transform); // its position and normal

inline glm::vec3 ToScene(glm::vec2 position, float height) { return {-position.x, height, position.y}; }

template<> struct AssetReader<Landscape>
{
    static constexpr std::string_view Kind = "landscape";
    static std::unique_ptr<Landscape> Read(AssetFile file);
};
}
