#pragma once
#include <charconv>
#include <string_view>

namespace Platform
{
// For a text that is a number and nothing else, not even blanks. False, and `value` stays, if it isn't one that fits.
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
