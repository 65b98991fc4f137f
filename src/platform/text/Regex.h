#pragma once
#include <memory>
#include <optional>
#include <string>
#include <string_view>

struct pcre2_real_code_8; // PCRE2's compiled pattern

namespace Platform
{
struct RegexOptions
{
    bool ignoreCase = false;
    bool dotMatchesNewline = false;
};

// A search pattern in Perl's syntax. Patterns and texts may come from strangers: a search that takes too many steps
// (about 5 ms on a slow phone) or too much memory ends as if nothing had matched. Any thread.
class Regex
{
public:
    // Returns nullopt for an invalid pattern.
    static std::optional<Regex> Compile(std::string_view pattern, RegexOptions options = {});

    bool Matches(std::string_view text) const; // anywhere in the text
    // Replaces all matches. The replacement is plain text: "$1" has no special meaning.
    std::string Replace(std::string_view text, std::string_view replacement) const;

private:
    explicit Regex(pcre2_real_code_8* code);
    std::shared_ptr<const pcre2_real_code_8> _code;
};
}
