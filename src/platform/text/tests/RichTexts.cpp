#include "testing/Testing.h"
#include "text/RichText.h"
#include "text/TextLayout.h"

#include <fmt/format.h>

namespace Platform
{
namespace
{
// Lists what differs from a plain label of size 20: " #RRGGBBAA b i 30 @link".
std::string DescribeStyle(const RichText& rich, const RichText::Span& span)
{
    std::string style;
    if (span.ownColour)
        style += fmt::format(" #{:02X}{:02X}{:02X}{:02X}", span.colour.r, span.colour.g, span.colour.b, span.colour.a);
    if (span.bold) style += " b";
    if (span.italic) style += " i";
    if (span.size != 20) style += fmt::format(" {}", span.size);
    if (span.link >= 0) style += " @" + rich.links[size_t(span.link)];
    return style;
}

// Writes the spans as "a |{b}bold| c": those that differ from a plain label have their style before their text.
std::string DescribeSpans(std::string_view text)
{
    const RichText rich = RichText::Read(text, {});
    std::string spans;
    for (size_t i = 0; i < rich.spans.size(); ++i)
    {
        if (i > 0) spans += "|";
        const std::string style = DescribeStyle(rich, rich.spans[i]);
        if (!style.empty()) spans += "{" + style.substr(1) + "}";
        for (int k = rich.spans[i].first; k < rich.SpanEnd(i); ++k)
        {
            const char32_t c = rich.text[size_t(k)];
            spans += c < 128 ? std::string(1, char(c)) : fmt::format("U+{:04X}", uint32_t(c));
        }
    }
    return spans;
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
    for (const auto& [text, spans] : rows)
        EXPECT_EQ(DescribeSpans(text), spans) << text;
}

TEST(RichTexts, EscapedTextShowsAsItIs)
{
    constexpr char32_t WordJoiner = 0x2060; // invisible
    for (const std::string text : {"<b>&lt;", "a\\nb", "&gt;<color=red>\\", "\\\\n"})
    {
        // The "n" must not form a line break with a "\" before it.
        const RichText read = RichText::Read(Escape(text) + "n", {});
        std::string shown;
        for (const char32_t c : read.text)
            if (c != WordJoiner) shown += char(c);
        EXPECT_EQ(shown, text + "n");
    }
}
}
