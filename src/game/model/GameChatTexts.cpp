#include "core/MathExtensions.h"
#include "core/TextExtensions.h"
#include "core/TextTag.h"
#include "model/GameChat.h"

namespace GameMain
{
namespace
{
// Returns the text between the two marks; none if one is missing.
std::optional<std::string_view> Between(std::string_view text, std::string_view begin, std::string_view end)
{
    const size_t from = text.find(begin);
    if (from == text.npos) return {};
    text.remove_prefix(from + begin.size());
    const size_t to = text.find(end);
    if (to == text.npos) return {};
    return text.substr(0, to);
}

std::string WithoutTagsWithValue(std::string_view text, const std::string& tag)
{
    const std::string begin = "<" + tag + "=";
    std::string rest;
    while (true)
    {
        const size_t from = text.find(begin), to = text.find('>', from);
        if (from == text.npos || to == text.npos) return rest.append(text);
        rest += text.substr(0, from);
        text.remove_prefix(to + 1);
    }
}
}

std::pair<std::string, std::string> GameChat::ParseChatMessage(std::string_view src)
{
    const size_t end = src.starts_with("|c") ? FindColorTagEndPosition(src) : 0;
    if (end == 0) return {"", GetTextTagOutputString(src)};
    const auto color = Between(src, "|c", "|"), name = Between(src, "|H|h", "|h|");
    if (!color || color->size() < 2 || !name) return {"", std::string(src)};
    return {"<color=#" + ConvertARGBtoRGBA(*color) + ">" + std::string(*name) + "</color>",
            std::string(src.substr(end + 1))};
}

std::string GameChat::RemoveRichText(std::string text)
{
    text = ReplaceAll(ReplaceAll(std::move(text), "<", "&lt;"), ">", "&gt;");
    std::ranges::replace_if(text, [](char letter) { return letter == '\n' || letter == '\r'; }, ' ');
    return ReplaceAll(std::move(text), "\\n", " "); // labels treat this as a line break, too
}

std::string GameChat::RemoveRichText2(std::string text)
{
    const auto withValue = [&](const char* tag) {
        text = ReplaceAll(WithoutTagsWithValue(text, tag), fmt::format("</{}>", tag), "");
    };
    const auto plain = [&](const char* tag) {
        text = ReplaceAll(ReplaceAll(std::move(text), fmt::format("<{}>", tag), ""), fmt::format("</{}>", tag), "");
    };
    withValue("color");
    for (const char* tag : {"b", "i"})
        plain(tag);
    for (const char* tag :
         {"align",  "size",        "cspace",       "font",        "indent", "line-height", "line-indent", "link",
          "margin", "margin-left", "margin-right", "mark",        "mspace", "noparse",     "nobr",        "page",
          "pos",    "space",       "sprite index", "sprite name", "sprite", "style",       "voffset",     "width"})
        withValue(tag);
    for (const char* tag : {"u", "s", "sup", "sub", "allcaps", "smallcaps", "uppercase"})
        plain(tag);
    return text;
}
}
