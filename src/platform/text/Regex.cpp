#include "text/Regex.h"
#include "text/Encoding.h"
#define PCRE2_CODE_UNIT_WIDTH 8
#include <pcre2.h>

namespace Platform
{
namespace
{
constexpr int MaxSteps = 100'000;    // for a whole text, over all positions where a match may begin
constexpr uint32_t MaxMemory = 1024; // KB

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
        pcre2_set_heap_limit(_context, MaxMemory);
    }
    ~Search()
    {
        pcre2_match_context_free(_context);
        pcre2_match_data_free(_match);
    }
    Search(const Search&) = delete;

    bool Next()
    {
        if (_next > _text.size()) return false;
        // After an empty match the next one must be longer or begin later.
        const bool empty = matched && from == to;
        const uint32_t options = PCRE2_NO_UTF_CHECK | (empty ? PCRE2_NOTEMPTY_ATSTART : 0);
        matched = pcre2_match(_code, reinterpret_cast<PCRE2_SPTR>(_text.data()), _text.size(), _next, options, _match,
                              _context) >= 0;
        if (!matched) return false;
        from = pcre2_get_ovector_pointer(_match)[0];
        to = _next = pcre2_get_ovector_pointer(_match)[1];
        return true;
    }
    bool WasCutShort() const { return _steps > MaxSteps; }

    bool matched = false;
    size_t from = 0, to = 0;

private:
    const pcre2_code* _code;
    std::string_view _text;
    pcre2_match_data* _match;
    pcre2_match_context* _context;
    size_t _next = 0;
    int _steps = 0;
};
}

Regex::Regex(pcre2_real_code_8* code) : _code(code, [](auto* old) { pcre2_code_free(old); }) {}

std::optional<Regex> Regex::Compile(std::string_view pattern, bool ignoreCase, bool dotAll)
{
    const uint32_t options =
        PCRE2_UTF | PCRE2_UCP | PCRE2_AUTO_CALLOUT | (ignoreCase ? PCRE2_CASELESS : 0) | (dotAll ? PCRE2_DOTALL : 0);
    int error = 0;
    size_t where = 0;
    pcre2_code* code =
        pcre2_compile(reinterpret_cast<PCRE2_SPTR>(pattern.data()), pattern.size(), options, &error, &where, nullptr);
    if (!code) return {};
    return Regex(code);
}

bool Regex::Matches(std::string_view text) const { return Search(_code.get(), RepairUtf8(text)).Next(); }

std::string Regex::Replace(std::string_view text, std::string_view with) const
{
    const std::string whole = RepairUtf8(text);
    Search search(_code.get(), whole);
    std::string result;
    size_t done = 0;
    while (search.Next())
    {
        result.append(whole, done, search.from - done).append(with);
        done = search.to;
    }
    return search.WasCutShort() ? whole : result.append(whole, done);
}
}
