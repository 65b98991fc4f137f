#pragma once
#include "ui/Autocomplete.h"
#include <unordered_map>

namespace GameMain
{
// The names of all items in one language. If several items share a name, it stands for the first of them.
struct ItemNames
{
    // Returns the names in the player's language. They are cached, because the full game has 20,000.
    static std::shared_ptr<const ItemNames> Current();

    std::string language;
    std::unordered_map<std::string, int32_t> ids; // item IDs by name
    ChoiceOfTexts choice;                         // the same names, for text fields that complete them
};
}
