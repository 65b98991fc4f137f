#pragma once
#include <charconv>
#include <string_view>

namespace Platform
{
// Reads a text that is a number and nothing else, not even blanks. Returns false, and leaves `value`, if it isn't a
// number that fits.
template<class T> bool ReadNumber(std::string_view text, T& value)
{
    T number{};
    const char* end = text.data() + text.size();
    const auto read = std::from_chars(text.data(), end, number);
    if (read.ec != std::errc() || read.ptr != end) return false;
    value = number;
    return true;
}
}
