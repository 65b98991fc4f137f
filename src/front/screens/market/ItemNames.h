#pragma once
#include "ui/Autocomplete.h"
#include <unordered_map>

namespace GameMain
{
// The names of all items in the player's language, without duplicates. Cached, because the full game has 20,000.
struct ItemNames
{
    static std::shared_ptr<const ItemNames> Current();

    std::string language;
    std::unordered_map<std::string, int32_t> ids;
    ChoiceOfTexts choice;
};
}
