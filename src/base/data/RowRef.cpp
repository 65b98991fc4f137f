#include "data/RowRef.h"
#include <charconv>
#include <fmt/format.h>

namespace GameMain::MetaData
{
constexpr size_t Digits = 16; // hexadecimal digits of each half of an ID

std::string WriteId(TableId id) { return fmt::format("{:016x}{:016x}", id.first, id.second); }

TableId ReadId(std::string_view text)
{
    if (text.size() != 2 * Digits) return {};
    TableId id;
    const char *begin = text.data(), *middle = begin + Digits, *end = middle + Digits;
    const bool isNumber = std::from_chars(begin, middle, id.first, 16).ptr == middle &&
                          std::from_chars(middle, end, id.second, 16).ptr == end;
    return isNumber ? id : TableId();
}
}
