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
        bool ownColour;
        bool bold, italic;
        int link; // index in `links`, -1 = none
        bool LooksLike(const Span& o) const
        {
            return size == o.size && colour == o.colour && ownColour == o.ownColour && bold == o.bold &&
                   italic == o.italic && link == o.link;
        }
    };
    std::u32string text; // line breaks are '\n'
    std::vector<Span> spans;
    std::vector<std::string> links;

    static RichText Read(std::string_view text, const TextStyle& style);  // with tags
    static RichText Plain(std::string_view text, const TextStyle& style); // without tags: every character shows
};
}
