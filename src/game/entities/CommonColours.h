#pragma once
#include "drawing/Shapes.h"
#include <string_view>

namespace GameMain
{
using Platform::Colour;

// The colours of names over characters.
struct NameColours
{
    static constexpr Colour Enemy{235, 22, 9}, Npc{122, 231, 93}, Player{255, 215, 76}, Killer{180, 100, 0}, Fighting{238, 54, 223}, Party{128, 192, 255},
        Warp{136, 218, 241}, Level{0x98, 0xFF, 0x33};
};

// What is said of a character's deeds, by the grade of his alignment.
struct AlignmentTitle
{
    std::string_view Key; // of its text
    Colour Tint;
};
constexpr AlignmentTitle AlignmentTitles[] = {
    {"PVP_LEVEL0", {0, 204, 255}}, {"PVP_LEVEL1", {0, 144, 255}}, {"PVP_LEVEL2", {92, 110, 255}}, {"PVP_LEVEL3", {155, 155, 255}}, {"PVP_LEVEL4", {}},
    {"PVP_LEVEL5", {207, 117, 0}}, {"PVP_LEVEL6", {235, 83, 0}},  {"PVP_LEVEL7", {227, 0, 0}},    {"PVP_LEVEL8", {255, 0, 0}},
};
}
