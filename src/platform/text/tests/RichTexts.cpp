#include "testing/Testing.h"
#include "text/RichText.h"
#include "text/TextLayout.h"

#include <fmt/format.h>

namespace Platform
{
namespace
{
// Writes spans as "a|b", each with its style before its text: {colour b i size link}, only what differs from a plain
// label of size 20.
std::string Told(std::string_view text)
{
    const RichText rich = RichText::Read(text, {});
    std::string told;
    for (size_t i = 0; i < rich.spans.size(); ++i)
    {
        const RichText::Span& span = rich.spans[i];
        const size_t end = i + 1 < rich.spans.size() ? size_t(rich.spans[i + 1].first) : rich.text.size();
        std::string look;
        if (span.ownColour)
            look +=
                fmt::format(" #{:02X}{:02X}{:02X}{:02X}", span.colour.r, span.colour.g, span.colour.b, span.colour.a);
        if (span.bold) look += " b";
        if (span.italic) look += " i";
        if (span.size != 20) look += fmt::format(" {}", span.size);
        if (span.link >= 0) look += " @" + rich.links[size_t(span.link)];
        if (!look.empty()) told += "{" + look.substr(1) + "}";
        for (size_t k = size_t(span.first); k < end; ++k)
            told += rich.text[k] < 128 ? std::string(1, char(rich.text[k]))
                                       : fmt::format("U+{:04X}", uint32_t(rich.text[k]));
        if (i + 1 < rich.spans.size()) told += "|";
    }
    return told;
}
}

TEST(RichTexts, TagsBecomeStyledSpans)
{
    const std::pair<const char*, const char*> rows[] = {
        {"plain", "plain"},
        {"a <b>bold</b> word", "a |{b}bold| word"},
        {"<color=#10203040>x</color>y", "{#10203040}x|y"},
        {"<color=#10203f>x", "{#10203FFF}x"},
        {"<size=30>x<i>y</size>z", "{30}x|{i 30}y|{i}z"},
        {"<link=player 7>Odrin</link>!", "{@player 7}Odrin|!"},
        {"<color=#000001>a<color=#000002>b</color>c</color>d", "{#000001FF}a|{#000002FF}b|{#000001FF}c|d"},
        {"a<br>b\nc\\nd", "a\nb\nc\nd"},
        {"&lt;b&gt; & &amp;", "<b> & &amp;"},
        {"<size=%15>x</size>y", "xy"}, // unreadable: removed with its closing tag
        {"<color=#12>x<color=#000001>y<color=pink>z</color>w", "x|{#000001FF}yzw"},
        {"<sprite index=3><u>x</u></align><mark=#fff>y", "xy"}, // tags of other text systems
        {"1 < 2 <3 <B>x</B> <unknown=1> <color> <b", "1 < 2 <3 <B>x</B> <unknown=1> <color> <b"},
        {"<color=red", "<color=red"},
        {"</b></color>x", "x"},
        {"\xC3\xA4\xFF\xE2\x82", "U+00E4U+FFFDU+FFFD"},
    };
    for (const auto& [text, told] : rows)
        EXPECT_EQ(Told(text), told) << text;
}

TEST(RichTexts, EscapedTextShowsAsItIs)
{
    for (const std::string text : {"<b>&lt;", "a\\nb", "&gt;<color=red>\\", "\\\\n"})
    {
        const RichText read = RichText::Read(Escape(text) + "n", {});
        std::string shown;
        for (const char32_t c : read.text)
            if (c != 0x2060) shown += char(c);
        EXPECT_EQ(shown, text + "n");
    }
}
}
