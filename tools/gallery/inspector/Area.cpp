#include "inspector/Area.h"
#include "text/Encoding.h"

std::string ReadableName(std::string_view member, std::string_view prefix)
{
    if (member.starts_with(prefix)) member.remove_prefix(prefix.size());
    std::string name =
        std::string(member.substr(0, 1)) + Platform::Lower(member.substr(std::min<size_t>(member.size(), 1)));
    std::ranges::replace(name, '_', ' ');
    return name;
}
