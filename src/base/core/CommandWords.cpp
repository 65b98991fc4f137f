#include "core/CommandWords.h"

namespace VuriZaz
{
CommandWords::CommandWords(std::string_view line)
{
    for (size_t from = 0, end = 0; end != line.npos; from = end + 1)
    {
        end = line.find(' ', from);
        _all.emplace_back(line.substr(from, end - from));
    }
}

const std::string& CommandWords::operator[](size_t i) const
{
    static const std::string missing;
    return i < _all.size() ? _all[i] : missing;
}
}
