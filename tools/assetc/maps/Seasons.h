#pragma once
#include "drawing/Shapes.h"
#include <array>
#include <fmt/format.h>
#include <string>
#include <string_view>

// Colours and plants of a whole map: `map season=autumn`. All colours are 0xRRGGBB.
struct Season
{
    std::string_view name;
    uint32_t lushGround, paleGround, dryGround; // mixed in patches
    uint32_t slope;
    uint32_t rock, paleRock;          // where nothing grows
    bool hasGrowth;                   // trees and grass outside woods and fields
    float wild;                       // how much of its open ground has flowers, tufts and worn spots, 0 to 1
    std::array<uint32_t, 2> blossoms; // colours of the flowers; 0 = none
};
inline constexpr Season Seasons[] = {
    // name, lush, pale, dry, slope, rock, pale rock, growth, wild, blossoms
    {"spring", 0x52783E, 0xA39C50, 0xBCA661, 0x5E6E3E, 0x74747A, 0x9A948A, true, 1, {0x6C94E8, 0xF4B8CC}},
    {"summer", 0x52783E, 0xA39C50, 0xBCA661, 0x5E6E3E, 0x74747A, 0x9A948A, true, 1, {0xF4EEDC, 0xB080D4}},
    {"autumn", 0x72763A, 0xB4964A, 0xCC9C58, 0x7E6636, 0x94826A, 0xB0A084, true, 1, {0xD8502E, 0xA878B8}},
    {"winter", 0xC4D0DE, 0xF0F4F8, 0xDCE2E8, 0x8C9CB8, 0x5E6880, 0xE8EEF4, true, 0.3f, {}},
    {"desert", 0xBC9A66, 0xDCC08A, 0xE8D2A2, 0xA87C4C, 0x8E5E3E, 0xBC8C5A, false, 0.2f, {0xE07A50, 0xF0D070}},
    {"cave", 0x4A474C, 0x6A6468, 0x5A545A, 0x3E3A40, 0x46424A, 0x5E5862, false, 0, {}},
};

// A kind of plant, stone or small scene. Maps choose at random among kinds with the same name.
struct PlantKind
{
    std::string_view name;
    std::string_view shape; // as a line of a model's text: see models/LandShapes.h
    float trunkRadius;      // of what blocks players; 0 = nothing
    float crownRadius;      // of its shade; 0 = none
    // Units up to which each level of detail is drawn, 0 = never.
    std::array<float, 3> maxDistances;
    float sway;                     // how much wind moves it: 1 as a tree, 4 as grass, 0 not at all
    std::string_view autumnShape{}; // empty if it's the same
    constexpr bool IsScene() const { return shape.starts_with("scene "); }
};
inline constexpr float SceneDistance = 60; // units up to which the small scenes of models/Scenes.cpp are drawn
// The order counts: files refer to a kind by its index.
inline constexpr PlantKind PlantKinds[] = {
    // name, shape, radius of trunk and crown, distances, sway, shape in autumn
    {"pine", "fir high=10 seed=1 colour=#2F5B48", 0.5f, 2.4f, {23, 54, 900}, 1},
    {"pine", "fir high=12 seed=5 colour=#38644A", 0.55f, 2.8f, {23, 54, 900}, 1},
    {"oak", "oak high=8.5 seed=3", 0.7f, 3.2f, {27, 80, 900}, 1, "oak high=8.5 seed=3 gold"},
    {"oak", "oak high=9.5 seed=7", 0.75f, 3.5f, {27, 80, 900}, 1, "oak high=9.5 seed=7 red"},
    {"birch", "birch high=8.5 seed=2", 0.3f, 1.9f, {24, 70, 700}, 1, "birch high=8.5 seed=2 gold"},
    {"wheat", "wheat 4 4", 0, 0, {18, 38, 120}, 4},
    {"vine", "vines long=6", 0.3f, 0, {13, 34, 240}, 0},
    {"rock", "rocks size=1 count=3 seed=1 colour=#A29E98", 0.9f, 0.9f, {34, 130, 0}, 0},
    // Pebbles and shrubs are small rocks and bushes, scattered over open ground.
    {"pebble", "rocks size=1 count=3 seed=1 colour=#A29E98", 0, 0.9f, {0, 42, 0}, 0},
    {"shrub", "bush size=1.1 seed=1", 0, 0.9f, {0, 42, 0}, 1, "bush size=1.1 seed=1 colour=#8E9440"},
    {"bush", "bush size=1.1 seed=1", 0, 0.9f, {34, 100, 0}, 1, "bush size=1.1 seed=1 colour=#8E9440"},
    {"sheep", "scene of=sheep", 0.6f, 0, {0, SceneDistance, 0}, 0},
    {"deer", "scene of=deer", 0.7f, 0, {0, SceneDistance, 0}, 0},
    {"haystacks", "scene of=haystacks", 1.2f, 0, {0, SceneDistance, 0}, 0},
    {"scarecrow", "scene of=scarecrow colour=#E8822C", 0.3f, 0, {0, SceneDistance, 0}, 0},
    {"woodpile", "scene of=woodpile", 1.0f, 0, {0, SceneDistance, 0}, 0},
    {"beehives", "scene of=beehives", 0.5f, 0, {0, SceneDistance, 0}, 0, "scene of=beehives colour=#E8A83C"},
    {"shrine", "scene of=shrine", 0.6f, 0, {0, SceneDistance, 0}, 0},
    {"helmet", "scene of=helmet", 1.4f, 0, {0, SceneDistance, 0}, 0},
    {"statue", "scene of=statue", 0.9f, 0, {0, SceneDistance, 0}, 0},
    {"ravenstone", "scene of=ravenstone", 1.1f, 0, {0, SceneDistance, 0}, 0},
    {"cart", "scene of=cart", 1.0f, 0, {0, SceneDistance, 0}, 0, "scene of=cart colour=#E06A34"},
    {"boat", "scene of=boat", 1.0f, 0, {0, SceneDistance, 0}, 0},
    {"picnic", "scene of=picnic", 0, 0, {0, SceneDistance, 0}, 0},
    {"pond", "scene of=pond", 0, 0, {0, SceneDistance, 0}, 0},
    {"toadstools", "scene of=toadstools", 0, 0, {0, SceneDistance, 0}, 0},
    {"washing", "scene of=washing", 0.2f, 0, {0, SceneDistance, 0}, 0},
    {"garden", "scene of=garden", 0, 0, {0, SceneDistance, 0}, 0},
    {"reeds", "reeds single high=1.7", 0, 0, {22, 70, 0}, 4},
    {"cabbage", "cabbage", 0, 0, {34, 0, 0}, 0},
    {"blossom-1", "flowers single count=4 size=1.5 high=0.42", 0, 0, {32, 0, 0}, 4},
    {"blossom-2", "flowers single count=4 size=1.5 high=0.42", 0, 0, {32, 0, 0}, 4},
    {"tuft",
     "grass single count=10 wide=0.4 high=0.62 colour=#6C8C3E level=1",
     0,
     0,
     {30, 0, 0},
     4,
     "grass single count=10 wide=0.4 high=0.62 colour=#C8A44E level=1"},
    {"heather", "grass single count=7 colour=#9C6E9E high=0.5 seed=4 level=1", 0, 0, {25, 0, 0}, 4},
    {"grass",
     "grass single count=9 wide=0.7 high=0.46 colour=#7F9C46 level=1",
     0,
     0,
     {18.5f, 0, 0},
     4,
     "grass single count=9 wide=0.7 high=0.46 colour=#B09C4C level=1"},
    {"flowers",
     "flowers single count=3 size=1.5 high=0.42 colour=#F2D868",
     0,
     0,
     {17, 0, 0},
     4,
     "flowers single count=3 size=1.5 colour=#E89A5C"},
};

inline std::string GetShape(const PlantKind& kind, const Season& season)
{
    const std::string_view name = kind.name;
    const bool isBush = name == "bush" || name == "shrub";
    if (season.name == "autumn" && !kind.autumnShape.empty()) return std::string(kind.autumnShape);
    if (season.name == "winter")
    {
        if (name == "tuft") return "grass single count=8 wide=0.3 high=0.5 colour=#A8A08C level=1";
        if (name == "grass") return "grass single count=4 high=0.4 colour=#D4DEE6 level=1";
        if (isBush) return "bush size=1.1 seed=1 colour=#B8C8D0";
        if (name == "pine" || name == "rock" || name == "pebble") return std::string(kind.shape) + " snow=0.8";
    }
    if (season.name == "desert")
    {
        if (name == "tuft") return "grass single count=10 wide=0.3 high=0.55 colour=#B09A58 level=1";
        if (name == "shrub") return "bush size=1.1 seed=1 colour=#A09A5C";
    }
    if (name.starts_with("blossom-"))
        return fmt::format("{} colour=#{:06X}", kind.shape, season.blossoms[name == "blossom-2"]);
    return std::string(kind.shape);
}
