#include "runtime/Enumeration.h"
#include "text/TrimAscii.h"
#include <charconv>
#include <cstdio>
#include <cstdlib>
#include <vector>

namespace Platform::Detail
{
namespace
{
// Returns the value of a number or of an earlier member.
int64_t EvaluateTerm(std::string_view text, const std::vector<EnumEntry>& earlier)
{
    for (const EnumEntry& e : earlier)
        if (e.name == text) return e.value;
    const bool hex = text.starts_with("0x") || text.starts_with("0X");
    uint64_t value = 0;
    const auto [end, error] =
        std::from_chars(text.data() + (hex ? 2 : 0), text.data() + text.size(), value, hex ? 16 : 10);
    const std::string_view rest(end, size_t(text.data() + text.size() - end));
    if (error != std::errc() || rest.find_first_not_of("uUlL") != std::string_view::npos)
    {
        std::fprintf(stderr, "Enumeration value not understood: %.*s\n", int(text.size()), text.data());
        std::abort(); // a mistake in the source code, which the first run finds
    }
    return int64_t(value);
}

// Evaluates from left to right, without precedence. Enumerations are written so that the compiler gets the same result.
int64_t Evaluate(std::string_view text, const std::vector<EnumEntry>& earlier)
{
    int64_t result = 0;
    char operation = '+';
    while (!text.empty())
    {
        text = TrimAscii(text);
        if (text.front() == '-' && operation == '+')
        {
            operation = '-';
            text.remove_prefix(1);
            continue;
        }
        const size_t end = text.find_first_of("|+-<");
        const int64_t term = EvaluateTerm(TrimAscii(text.substr(0, end)), earlier);
        switch (operation)
        {
        case '+': result += term; break;
        case '-': result -= term; break;
        case '|': result |= term; break;
        default: result = int64_t(uint64_t(result) << term);
        }
        if (end == std::string_view::npos) break;
        operation = text[end];
        text.remove_prefix(end + (operation == '<' ? 2 : 1));
    }
    return result;
}

// Returns the value that is left when it is stored in the enumeration's underlying type.
int64_t Truncate(int64_t value, bool isSigned, int bytes)
{
    const int unused = 64 - 8 * bytes;
    return isSigned ? int64_t(uint64_t(value) << unused) >> unused : int64_t(uint64_t(value) << unused >> unused);
}
}

const std::vector<EnumEntry>& ParseEnum(std::string_view text, bool isSigned, int bytes)
{
    auto& entries = *new std::vector<EnumEntry>; // never freed: callers keep references
    int64_t next = 0;
    for (size_t from = 0; from < text.size();)
    {
        const size_t comma = std::min(text.find(',', from), text.size());
        const std::string_view member = TrimAscii(text.substr(from, comma - from));
        from = comma + 1;
        if (member.empty()) continue;
        const size_t equals = member.find('=');
        if (equals != std::string_view::npos) next = Evaluate(member.substr(equals + 1), entries);
        entries.push_back({TrimAscii(member.substr(0, equals)), Truncate(next, isSigned, bytes)});
        ++next;
    }
    return entries;
}
}
