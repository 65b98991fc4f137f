#include "text/RichText.h"
#include "runtime/Fields.h"
#include "text/Encoding.h"
#include "text/TextLayout.h"
#include <algorithm>
#include <charconv>
#include <optional>

namespace Platform
{
namespace
{
// These colours are readable on dark windows, and still match their names.
constexpr std::pair<std::string_view, Colour> ColourNames[] = {
    {"black", Colour::Hex(0x06090E)},  {"white", Colour::Hex(0xFFFFFF)},   {"red", Colour::Hex(0xFF6A5A)},
    {"green", Colour::Hex(0x7FD98F)},  {"blue", Colour::Hex(0x6AAEFF)},    {"yellow", Colour::Hex(0xFFE066)},
    {"cyan", Colour::Hex(0x6FE3E0)},   {"magenta", Colour::Hex(0xF07AE0)}, {"orange", Colour::Hex(0xFFA94D)},
    {"purple", Colour::Hex(0xB98AF5)}, {"grey", Colour::Hex(0x9AA6B6)}};

// Tags of other text systems. They are removed with their value and have no effect. An opening tag of the first list is
// only removed if it has a value: <nobr> is shown.
constexpr std::string_view IgnoredWithValue[] = {
    "align",        "cspace",      "font",   "indent",  "line-height", "line-indent", "margin", "margin-left",
    "margin-right", "mark",        "mspace", "noparse", "nobr",        "page",        "pos",    "space",
    "sprite index", "sprite name", "sprite", "style",   "voffset",     "width"};
constexpr std::string_view IgnoredWithoutValue[] = {"u", "s", "sup", "sub", "allcaps", "smallcaps", "uppercase"};
constexpr size_t MaxNameLength = 12; // of all tags, without the slash of a closing one

std::optional<Colour> ReadColour(std::string_view value)
{
    if (!value.starts_with('#'))
    {
        const auto* found = std::ranges::find(ColourNames, value, &std::pair<std::string_view, Colour>::first);
        return found == std::end(ColourNames) ? std::nullopt : std::optional(found->second);
    }
    Colour colour;
    return ReadField(value, colour) ? std::optional(colour) : std::nullopt;
}

std::optional<float> ReadSize(std::string_view value)
{
    float size = 0;
    const char* end = value.data() + value.size();
    if (std::from_chars(value.data(), end, size).ptr != end || !(size > 0)) return {};
    return std::clamp(size, 4.0f, 200.0f);
}

// Reads text with tags. A closing tag ends the effect of its opening tag; outside of all tags the label's style
// applies.
class Reader
{
public:
    Reader(RichText& out, const TextStyle& style) : _out(out), _style(style) {}

    void Read(std::string_view text)
    {
        BeginSpan();
        while (!text.empty())
            if (!TakeTag(text) && !TakeEscape(text)) _out.text += TakeCodePoint(text);
    }

private:
    bool TakeEscape(std::string_view& text)
    {
        for (const auto& [escape, character] :
             {std::pair<std::string_view, char32_t>{"\\n", '\n'}, {"&lt;", '<'}, {"&gt;", '>'}})
            if (text.starts_with(escape))
            {
                text.remove_prefix(escape.size());
                _out.text += character;
                return true;
            }
        return false;
    }

    // Returns false if the text doesn't begin with a known tag; it is shown as it is then.
    bool TakeTag(std::string_view& text)
    {
        if (text[0] != '<') return false;
        const std::string_view start = text.substr(1, MaxNameLength + 2); // with a slash, and "=" or ">"
        const size_t nameEnd = start.find_first_of("=>", 0);
        if (nameEnd == std::string_view::npos) return false;
        const std::string_view name = start.substr(0, nameEnd);
        const bool hasValue = start[nameEnd] == '=';
        const bool isKnown = hasValue ? IsTagWithValue(name) : IsTagWithoutValue(name);
        if (!isKnown) return false;
        if (!hasValue)
        {
            Apply(name, {});
            text.remove_prefix(nameEnd + 2); // with both brackets
            return true;
        }

        const size_t valueStart = nameEnd + 2;
        if (_hasNoMoreEnds) return false;
        const size_t valueEnd = text.find('>', valueStart);
        if (valueEnd == std::string_view::npos)
        {
            _hasNoMoreEnds = true;
            return false;
        }
        Apply(name, text.substr(valueStart, valueEnd - valueStart));
        text.remove_prefix(valueEnd + 1);
        return true;
    }

    static bool IsTagWithValue(std::string_view name)
    {
        return name == "color" || name == "size" || name == "link" ||
               std::ranges::find(IgnoredWithValue, name) != std::end(IgnoredWithValue);
    }
    static bool IsTagWithoutValue(std::string_view name)
    {
        if (name == "br") return true;
        const bool isClosing = name.starts_with('/');
        if (isClosing) name.remove_prefix(1);
        if (isClosing && IsTagWithValue(name)) return true;
        return name == "b" || name == "i" ||
               std::ranges::find(IgnoredWithoutValue, name) != std::end(IgnoredWithoutValue);
    }

    void Apply(std::string_view name, std::string_view value)
    {
        // An unreadable value repeats the current one, so that its closing tag takes back nothing else.
        if (name == "b")
            ++_bold;
        else if (name == "/b")
            _bold = std::max(0, _bold - 1);
        else if (name == "i")
            ++_italic;
        else if (name == "/i")
            _italic = std::max(0, _italic - 1);
        else if (name == "color")
        {
            const std::optional<Colour> colour = ReadColour(value);
            _colours.push_back(colour ? colour : CurrentColour());
        }
        else if (name == "size")
            _sizes.push_back(ReadSize(value).value_or(CurrentSize()));
        else if (name == "link")
        {
            _out.links.emplace_back(value);
            _links.push_back(int(_out.links.size()) - 1);
        }
        else if (name == "/color" && !_colours.empty())
            _colours.pop_back();
        else if (name == "/size" && !_sizes.empty())
            _sizes.pop_back();
        else if (name == "/link" && !_links.empty())
            _links.pop_back();
        else
        {
            if (name == "br") _out.text += '\n';
            return;
        }
        BeginSpan();
    }

    // Returns nullopt for the label's own colour.
    std::optional<Colour> CurrentColour() const { return _colours.empty() ? std::nullopt : _colours.back(); }
    float CurrentSize() const { return _sizes.empty() ? _style.size : _sizes.back(); }

    void BeginSpan()
    {
        const std::optional<Colour> colour = CurrentColour();
        const RichText::Span span{.first = int(_out.text.size()),
                                  .size = CurrentSize(),
                                  .colour = colour.value_or(Colour{}),
                                  .ownColour = colour.has_value(),
                                  .bold = _style.bold || _bold > 0,
                                  .italic = _style.italic || _italic > 0,
                                  .link = _links.empty() ? -1 : _links.back()};
        const bool isLastEmpty = !_out.spans.empty() && _out.spans.back().first == span.first;
        if (isLastEmpty) _out.spans.pop_back();
        if (_out.spans.empty() || !_out.spans.back().HasSameStyle(span)) _out.spans.push_back(span);
    }

    RichText& _out;
    const TextStyle& _style;
    // The values of all open tags, the innermost last.
    std::vector<std::optional<Colour>> _colours;
    std::vector<float> _sizes;
    std::vector<int> _links;
    int _bold = 0, _italic = 0; // number of open tags
    // No ">" follows any more. Without this, each of many unfinished tags would search the whole rest of the text.
    bool _hasNoMoreEnds = false;
};
}

RichText RichText::Read(std::string_view text, const TextStyle& style)
{
    RichText result;
    Reader(result, style).Read(text);
    return result;
}

RichText RichText::Plain(std::string_view text, const TextStyle& style)
{
    RichText result;
    Reader(result, style).Read({}); // adds the only span
    while (!text.empty())
        result.text += TakeCodePoint(text);
    return result;
}

// Adds a word joiner, which has no width, after "\" and "&": otherwise a typed "\n" or "&lt;" would be read as an
// escape.
std::string Escape(std::string_view text)
{
    constexpr std::string_view WordJoiner = "\u2060";
    std::string result;
    result.reserve(text.size());
    for (const char c : text)
    {
        if (c == '<')
            result += "&lt;";
        else if (c == '>')
            result += "&gt;";
        else
            result += c;
        if (c == '\\' || c == '&') result += WordJoiner;
    }
    return result;
}
}
