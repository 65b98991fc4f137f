#include "inspector/ReadableName.h"
#include "text/Encoding.h"

std::string ReadableName(std::string_view enumerator, std::string_view prefix)
{
    if (enumerator.starts_with(prefix)) enumerator.remove_prefix(prefix.size());
    if (enumerator.empty()) return {};
    std::string name = std::string(enumerator.substr(0, 1)) + Platform::Lower(enumerator.substr(1));
    std::ranges::replace(name, '_', ' ');
    return name;
}
