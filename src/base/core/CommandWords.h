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
    const std::vector<std::string>& All() const { return _words; }
    size_t Count() const { return _words.size(); }
    const std::string& operator[](size_t index) const;
    const std::string& Last() const { return _words.back(); }

    // Reads the words from the index `first` on. Returns false if one is missing or no number.
    template<class... Numbers> bool Read(size_t first, Numbers&... numbers) const
    {
        return Count() >= first + sizeof...(numbers) && (ReadField(_words[first++], numbers) && ...);
    }
    // The same, but also returns false if more words follow.
    template<class... Numbers> bool ReadRest(size_t first, Numbers&... numbers) const
    {
        return Count() == first + sizeof...(numbers) && Read(first, numbers...);
    }

private:
    std::vector<std::string> _words;
};
}
