#pragma once
#include <string_view>

namespace Platform
{
// Returns the text without the blanks and line ends around it, as a part of it. It is for the game's own files; what
// players type goes through Trim, which knows the white space of all languages.
constexpr std::string_view TrimAscii(std::string_view text)
{
    constexpr std::string_view Blanks = " \t\r\n";
    const size_t first = text.find_first_not_of(Blanks);
    return first == text.npos ? std::string_view() : text.substr(first, text.find_last_not_of(Blanks) + 1 - first);
}
}
