#pragma once
#include <string>
#include <string_view>

namespace Platform
{
// Returns the text in lower case and without accents, to sort names by it. "å" stays, as it is the last letter of the
// Danish alphabet.
std::string SortingKey(std::string_view text);
}
