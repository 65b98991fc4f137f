#pragma once
#include "core/Namespaces.h"
#include "runtime/Fields.h"
#include <string>
#include <vector>

namespace VuriZaz
{
// A command between client and server, split at spaces: its name, then the arguments. Missing arguments are empty.
class CommandWords
{
public:
    explicit CommandWords(std::string_view line);
    const std::vector<std::string>& All() const { return _all; }
    size_t Count() const { return _all.size(); }
    const std::string& operator[](size_t i) const;
    const std::string& Last() const { return _all.back(); }
    template<class... Numbers> bool Read(size_t first, Numbers&... numbers) const // false if one is missing or invalid
    {
        return Count() >= first + sizeof...(numbers) && (ReadField(_all[first++], numbers) && ...);
    }
    template<class... Numbers> bool ReadRest(size_t first, Numbers&... numbers) const // also false if more follow
    {
        return Count() == first + sizeof...(numbers) && Read(first, numbers...);
    }

private:
    std::vector<std::string> _all;
};
}
