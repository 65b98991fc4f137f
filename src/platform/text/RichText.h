#pragma once
#include "text/TextStyle.h"
#include <string>
#include <string_view>
#include <vector>

namespace Platform
{
// Text without its tags: its characters, and spans with their style.
struct RichText
{
    struct Span
    {
        int first; // its first character; it ends where the next span begins
        float size;
        Colour colour;
        bool ownColour; // a tag has set `colour`; otherwise the label's colour applies
        bool bold, italic;
        int link; // index in `links`, -1 = none
        bool HasSameStyle(const Span& o) const
        {
            return size == o.size && colour == o.colour && ownColour == o.ownColour && bold == o.bold &&
                   italic == o.italic && link == o.link;
        }
    };
    std::u32string text;            // line breaks are '\n'
    std::vector<Span> spans;        // at least one
    std::vector<std::string> links; // their IDs

    int SpanEnd(size_t span) const { return span + 1 < spans.size() ? spans[span + 1].first : int(text.size()); }

    static RichText Read(std::string_view text, const TextStyle& style);  // with tags
    static RichText Plain(std::string_view text, const TextStyle& style); // without tags: every character shows
};
}
