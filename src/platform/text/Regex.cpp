#include "text/Regex.h"
#include "text/Encoding.h"
#define PCRE2_CODE_UNIT_WIDTH 8
#include <pcre2.h>

namespace Platform
{
namespace
{
constexpr int MaxSteps = 100'000;      // for a whole text, over all positions where a match may begin
constexpr uint32_t MaxHeapSize = 1024; // KB

// PCRE2's own limit starts anew at each position of the text, so the steps are counted here.
int CountStep(pcre2_callout_block*, void* steps)
{
    return ++*static_cast<int*>(steps) > MaxSteps ? PCRE2_ERROR_MATCHLIMIT : 0;
}

// Finds the matches in a text, one by one.
class Search
{
public:
    Search(const pcre2_code* code, std::string_view text)
        : _code(code), _text(text), _match(pcre2_match_data_create(1, nullptr)),
          _context(pcre2_match_context_create(nullptr))
    {
        pcre2_set_callout(_context, CountStep, &_steps);
        pcre2_set_heap_limit(_context, MaxHeapSize);
    }
    ~Search()
    {
        pcre2_match_context_free(_context);
        pcre2_match_data_free(_match);
    }
    Search(const Search&) = delete;

    // Returns false if there is no further match, or if the search has become too expensive.
    bool FindNext()
    {
        // After an empty match the next one must be longer or begin later.
        const bool wasEmpty = _result >= 0 && matchStart == matchEnd;
        const uint32_t options = PCRE2_NO_UTF_CHECK | (wasEmpty ? PCRE2_NOTEMPTY_ATSTART : 0);
        _result = pcre2_match(_code, reinterpret_cast<PCRE2_SPTR>(_text.data()), _text.size(), matchEnd, options,
                              _match, _context);
        if (_result < 0) return false;
        matchStart = pcre2_get_ovector_pointer(_match)[0];
        matchEnd = pcre2_get_ovector_pointer(_match)[1];
        return true;
    }
    bool WasAborted() const { return _result < 0 && _result != PCRE2_ERROR_NOMATCH; }

    size_t matchStart = 0, matchEnd = 0; // of the last match, in bytes

private:
    const pcre2_code* _code;
    std::string_view _text;
    pcre2_match_data* _match;
    pcre2_match_context* _context;
    int _result = PCRE2_ERROR_NOMATCH; // of the last pcre2_match(); negative without a match
    int _steps = 0;
};
}

Regex::Regex(pcre2_real_code_8* code) : _code(code, [](auto* old) { pcre2_code_free(old); }) {}

std::optional<Regex> Regex::Compile(std::string_view pattern, RegexOptions options)
{
    uint32_t flags = PCRE2_UTF | PCRE2_UCP | PCRE2_AUTO_CALLOUT; // callouts count the steps
    if (options.ignoreCase) flags |= PCRE2_CASELESS;
    if (options.dotMatchesNewline) flags |= PCRE2_DOTALL;
    int error = 0;
    size_t errorPosition = 0;
    pcre2_code* code = pcre2_compile(reinterpret_cast<PCRE2_SPTR>(pattern.data()), pattern.size(), flags, &error,
                                     &errorPosition, nullptr);
    if (!code) return {};
    return Regex(code);
}

bool Regex::Matches(std::string_view text) const { return Search(_code.get(), RepairUtf8(text)).FindNext(); }

std::string Regex::Replace(std::string_view text, std::string_view replacement) const
{
    const std::string original = RepairUtf8(text);
    Search search(_code.get(), original);
    std::string result;
    size_t copied = 0; // bytes of the original
    while (search.FindNext())
    {
        result.append(original, copied, search.matchStart - copied).append(replacement);
        copied = search.matchEnd;
    }
    return search.WasAborted() ? original : result.append(original, copied);
}
}
