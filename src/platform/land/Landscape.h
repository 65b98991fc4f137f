#pragma once
#include "assets/Asset.h"
#include "drawing/Drift.h"
#include "drawing/Mesh.h"
#include <array>
#include <glm/mat4x4.hpp>

namespace Platform
{
// The land of a map as it is drawn: ground, water, plants and things, with the scenery around. Places are x, y in units
// from the map's corner; in the scene x has the opposite sign.
struct Landscape
{
    // Heights in rows, `step` units apart, and colours in rows, `pixel` units apart.
    struct Region
    {
        glm::ivec2 low{0}, count{0}; // its corner; steps along both axes
        int step = 1, pixel = 1;
        std::vector<uint16_t> heights{}; // hundredths, count + 1 a row
        std::vector<uint16_t> water{};   // height of its surface, hundredths, also below its banks; 0 = none
        std::vector<uint16_t> colours{}; // 5, 6 and 5 bits

        glm::ivec2 High() const { return low + count * step; }
        glm::ivec2 Pixels() const { return count * step / pixel; }
        size_t At(int x, int y) const { return size_t(y * (count.x + 1) + x); }
        float Height(int x, int y) const { return float(heights[At(x, y)]) / 100; }
        // Two triangles a square, cut from upper left to lower right; 2 = every other height.
        float Height(glm::vec2 at, int every = 1) const;
    };
    enum Part { Map, Around, Far, Parts }; // each surrounds the one before
    static constexpr int Outside = 512;    // units around the map that have plants

    struct Plant // a plant or a stone
    {
        static constexpr int Square = 32; // units
        uint16_t x, y;                    // in its square, 2048 a unit
        uint8_t kind;
        uint8_t size; // 64 = 1
        uint8_t turn; // 256 = once around
        uint8_t tint; // 128 = unchanged
    };
    struct PlantKind
    {
        std::array<float, 3> reach{};  // units up to which each level of detail is drawn; 0 = never
        std::array<int32_t, 3> mesh{}; // index in `meshes`, -1 = none
        float shadow = 0;              // units up to which it casts one
        float trunk = 0, high = 0;     // radius and height of what blocks players, at size 1; 0 = nothing
        float sway = 0;                // how much wind moves it: 1 as a tree, 0 not at all
        uint32_t isStone = 0;          // 1: tilted as the slope is
    };

    enum Matter : uint8_t { Stone, Alive, Glow, Air, Light, Matters };
    enum Use : uint8_t { Simple = 1, AtNight = 2, OnGround = 4 };
    struct Look
    {
        uint16_t mesh = 0;
        Matter matter = Stone;
        // Simple: for far views and for colliders; AtNight: only shown then; OnGround: light on the ground.
        uint8_t use = 0;
        int16_t sway = -1;  // index in `sways`, its mesh begins at the pivot; -1 = doesn't move
        uint16_t piece = 0; // part of a large thing, which fades on its own
    };
    struct Sway
    {
        Swing swing{};
        glm::mat4 pivot{1}; // relative to its shape
    };
    struct Thing // stands still
    {
        uint32_t shape = 0;
        uint32_t isSolid = 0; // 1: nobody can walk through it
        uint32_t wall = 0;    // of a hall, or its pillar: things with the same number fade as one; 0 = fades alone
        std::array<uint32_t, 2> on{}; // walls and pillars that it is fixed to; 0 = none
        glm::mat4 place{1};           // in the scene
    };

    glm::ivec2 size{0};
    std::array<Region, Parts> regions;
    std::vector<PlantKind> kinds;           // those that are seen farthest come first
    std::vector<std::vector<Plant>> plants; // by square, `Outside` included; in each by kind
    std::vector<std::vector<Look>> shapes;  // of things
    std::vector<Sway> sways;                // of sails, wheels and flags
    std::vector<Thing> things;
    // Walkable triangles of bridges and piers: three corners each, in scene coordinates.
    std::vector<std::vector<glm::vec3>> decks;
    std::vector<std::shared_ptr<Mesh>> meshes;
    int32_t clouds = -1; // index in `meshes`, drawn around the eye; -1 = none

    glm::ivec2 Squares() const { return (size + 2 * Outside) / Plant::Square; }
    // Returns the height of the ground, also outside the map, from samples that are `apart` units apart.
    float Height(glm::vec2 at, int apart = 1) const;
    std::string Write() const;
};
uint16_t PackColour(Colour colour);
Colour UnpackColour(uint16_t colour);

inline glm::vec3 ToScene(glm::vec2 at, float height) { return {-at.x, height, at.y}; }

template<> struct AssetReader<Landscape>
{
    static constexpr std::string_view Kind = "landscape";
    static std::unique_ptr<Landscape> Read(AssetFile file);
};
}
