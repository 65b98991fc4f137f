#pragma once
#include "core/Enumerations.h"
#include <string>

namespace GameMain::MetaData
{
// What rows ask of rooms that are built on them. Those hand their functions in at start-up.
struct DataLinks
{
    uint32_t (*GetRace)() = [] { return 0u; }; // of the local player
    int32_t (*GetStatus)(EnumPointTypes) = [](EnumPointTypes) { return 0; };
    // The text of the key with both numbers filled in; the key itself if there is none.
    std::string (*LocalizeSkill)(const std::string& key, float, float) = [](const std::string& key, float, float) { return key; };
};
inline DataLinks Links;
}
