#pragma once
#include "ui/Autocomplete.h"
#include <unordered_map>

namespace GameMain
{
// What all items are called in the player's language, each name once. A whole game has 20,000: they are collected once.
struct ItemNames
{
    static std::shared_ptr<const ItemNames> Current();

    std::string language;
    std::unordered_map<std::string, int32_t> ids;
    ChoiceOfTexts choice;
};
}
