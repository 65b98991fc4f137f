#include "core/CommandWords.h"

namespace VuriZaz
{
CommandWords::CommandWords(std::string_view line)
{
    size_t end = line.find(' ');
    while (end != line.npos)
    {
        _words.emplace_back(line.substr(0, end));
        line.remove_prefix(end + 1);
        end = line.find(' ');
    }
    _words.emplace_back(line);
}

const std::string& CommandWords::operator[](size_t index) const
{
    static const std::string missing;
    return index < _words.size() ? _words[index] : missing;
}
}
