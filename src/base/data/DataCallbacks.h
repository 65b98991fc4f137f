#pragma once
#include "core/Enumerations.h"
#include <string>

namespace GameMain::MetaData
{
// Functions that table rows need from modules above them. These modules set them at start-up.
struct DataCallbacks
{
    uint32_t (*GetRace)() = [] { return 0u; }; // of the local player
    int32_t (*GetStatus)(EnumPointTypes) = [](EnumPointTypes) { return 0; };
    // Returns the text of `key` with both numbers filled in; the key itself if there is no text.
    std::string (*LocalizeSkill)(const std::string& key, float, float) = [](const std::string& key, float, float) {
        return key;
    };
};
inline DataCallbacks Callbacks;
}
