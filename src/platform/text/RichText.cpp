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

// Tags of other text systems. They are removed with their value and have no effect.
constexpr std::string_view IgnoredWithValue[] = {
    "align",        "cspace",      "font",   "indent",  "line-height", "line-indent", "margin", "margin-left",
    "margin-right", "mark",        "mspace", "noparse", "nobr",        "page",        "pos",    "space",
    "sprite index", "sprite name", "sprite", "style",   "voffset",     "width"};
constexpr std::string_view IgnoredPlain[] = {"u", "s", "sup", "sub", "allcaps", "smallcaps", "uppercase"};
constexpr size_t LongestName = 12;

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

// A closing tag takes back what its opening tag set; outside of all tags the label's style applies.
class Reader
{
public:
    Reader(RichText& out, const TextStyle& style) : _out(out), _style(style) {}

    void Run(std::string_view text)
    {
        Mark();
        while (!text.empty())
            if (!Special(text)) _out.text += TakeCodePoint(text);
    }

private:
    bool Special(std::string_view& text)
    {
        if (text[0] == '<') return Tag(text);
        for (const auto& [form, character] :
             {std::pair<std::string_view, char32_t>{"\\n", '\n'}, {"&lt;", '<'}, {"&gt;", '>'}})
            if (text.starts_with(form))
            {
                text.remove_prefix(form.size());
                _out.text += character;
                return true;
            }
        return false;
    }

    bool Tag(std::string_view& text)
    {
        const std::string_view head = text.substr(1, LongestName + 2);
        const size_t nameEnd = head.find_first_of("=>", 0);
        if (nameEnd == std::string_view::npos) return false;
        const std::string_view name = head.substr(0, nameEnd);
        const bool hasValue = head[nameEnd] == '=';
        if (hasValue ? !TakesValue(name) : !Stands(name)) return false;

        const size_t valueStart = nameEnd + 2;
        if (hasValue && _noMoreEnds) return false; // otherwise many open tags would each search the whole rest
        const size_t end = hasValue ? text.find('>', valueStart) : nameEnd + 1;
        if (end == std::string_view::npos)
        {
            _noMoreEnds = true;
            return false;
        }
        Apply(name, hasValue ? text.substr(valueStart, end - valueStart) : std::string_view{});
        text.remove_prefix(end + 1);
        return true;
    }

    static bool TakesValue(std::string_view name)
    {
        return name == "color" || name == "size" || name == "link" ||
               std::ranges::find(IgnoredWithValue, name) != std::end(IgnoredWithValue);
    }
    static bool Stands(std::string_view name)
    {
        if (name == "br") return true;
        const bool closes = name.starts_with('/');
        if (closes) name.remove_prefix(1);
        return name == "b" || name == "i" || std::ranges::find(IgnoredPlain, name) != std::end(IgnoredPlain) ||
               (closes && TakesValue(name));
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
            _colours.push_back(ReadColour(value).has_value() ? ReadColour(value) : Last(_colours));
        else if (name == "size")
            _sizes.push_back(ReadSize(value).value_or(_sizes.empty() ? _style.size : _sizes.back()));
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
        Mark();
    }

    static std::optional<Colour> Last(const std::vector<std::optional<Colour>>& all)
    {
        return all.empty() ? std::nullopt : all.back();
    }

    void Mark()
    {
        const std::optional<Colour> colour = Last(_colours);
        const RichText::Span span{int(_out.text.size()),
                                  _sizes.empty() ? _style.size : _sizes.back(),
                                  colour.value_or(Colour{}),
                                  colour.has_value(),
                                  _style.bold || _bold > 0,
                                  _style.italic || _italic > 0,
                                  _links.empty() ? -1 : _links.back()};
        if (!_out.spans.empty() && _out.spans.back().first == span.first) _out.spans.pop_back();
        if (_out.spans.empty() || !_out.spans.back().LooksLike(span)) _out.spans.push_back(span);
    }

    RichText& _out;
    const TextStyle& _style;
    std::vector<std::optional<Colour>> _colours;
    std::vector<float> _sizes;
    std::vector<int> _links;
    int _bold = 0, _italic = 0;
    bool _noMoreEnds = false;
};
}

RichText RichText::Read(std::string_view text, const TextStyle& style)
{
    RichText result;
    Reader(result, style).Run(text);
    return result;
}

RichText RichText::Plain(std::string_view text, const TextStyle& style)
{
    RichText result;
    Reader(result, style).Run({});
    while (!text.empty())
        result.text += TakeCodePoint(text);
    return result;
}

// Adds a word joiner, which has no width, after "\" and "&", so that they don't form a line break or a sign with what
// follows.
std::string Escape(std::string_view text)
{
    constexpr std::string_view Joiner = "\u2060";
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
        if (c == '\\' || c == '&') result += Joiner;
    }
    return result;
}
}
