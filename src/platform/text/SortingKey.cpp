#include "text/SortingKey.h"
#include "text/Encoding.h"
#include <hb.h>

namespace Platform
{
static char32_t BaseOf(char32_t letter)
{
    if (letter == U'ł') return U'l'; // the stroke and the missing dot are no accents in Unicode
    if (letter == U'ı') return U'i';
    hb_codepoint_t base = letter, accent = 0;
    while (base != U'å' && hb_unicode_decompose(hb_unicode_funcs_get_default(), base, &base, &accent)) // one at a time
    {
    }
    return base;
}

std::string SortingKey(std::string_view text)
{
    std::u32string points = ToCodePoints(Lower(text));
    for (char32_t& point : points)
        point = BaseOf(point);
    return FromCodePoints(points);
}
}
