#pragma once
#include "core/Enumerations.h"
#include <string>

namespace GameMain::MetaData
{
// Functions of higher layers that table rows call. Their modules set them at start-up.
struct DataCallbacks
{
    uint32_t (*GetRace)() = [] { return 0u; }; // of the local player
    int32_t (*GetStatus)(EnumPointTypes) = [](EnumPointTypes) { return 0; };
    // Returns the text of `key` with the lowest and highest value filled in; the key itself if there is no text.
    std::string (*LocalizeSkill)(const std::string& key, float min, float max) = [](const std::string& key, float,
                                                                                    float) { return key; };
};
inline DataCallbacks Callbacks;
}
