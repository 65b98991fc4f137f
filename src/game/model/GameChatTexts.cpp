#include "core/MathExtensions.h"
#include "core/TextExtensions.h"
#include "core/TextTag.h"
#include "model/GameChat.h"

// Two kinds of markup: tags from the server, such as "|cFF112233|H|h[Ilveth]|h|r", and the rich text of labels, such as
// "<color=red>text</color>".
namespace GameMain
{
namespace
{
// Returns the text between two marks; none if one is missing.
std::optional<std::string_view> FindBetween(std::string_view text, std::string_view begin, std::string_view end)
{
    const size_t beginPosition = text.find(begin);
    if (beginPosition == text.npos) return {};
    text.remove_prefix(beginPosition + begin.size());
    const size_t length = text.find(end);
    if (length == text.npos) return {};
    return text.substr(0, length);
}

// Removes all "<tag=value>".
std::string RemoveTagsWithValue(std::string_view text, const std::string& tag)
{
    const std::string tagBegin = "<" + tag + "=";
    std::string result;
    while (true)
    {
        const size_t begin = text.find(tagBegin);
        const size_t end = text.find('>', begin);
        if (begin == text.npos || end == text.npos) return result.append(text);
        result += text.substr(0, begin);
        text.remove_prefix(end + 1);
    }
}
}

std::pair<std::string, std::string> GameChat::ParseChatMessage(std::string_view src)
{
    const size_t end = src.starts_with("|c") ? FindColorTagEndPosition(src) : 0;
    if (end == 0) return {"", GetTextTagOutputString(src)};
    const auto color = FindBetween(src, "|c", "|");
    const auto name = FindBetween(src, "|H|h", "|h|");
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
    const auto removeWithValue = [&](const char* tag) {
        text = ReplaceAll(RemoveTagsWithValue(text, tag), fmt::format("</{}>", tag), "");
    };
    const auto remove = [&](const char* tag) {
        text = ReplaceAll(ReplaceAll(std::move(text), fmt::format("<{}>", tag), ""), fmt::format("</{}>", tag), "");
    };
    // The order decides what is left of a tag inside another: "<b<i>>" becomes "<b>".
    removeWithValue("color");
    for (const char* tag : {"b", "i"})
        remove(tag);
    for (const char* tag :
         {"align",  "size",        "cspace",       "font",        "indent", "line-height", "line-indent", "link",
          "margin", "margin-left", "margin-right", "mark",        "mspace", "noparse",     "nobr",        "page",
          "pos",    "space",       "sprite index", "sprite name", "sprite", "style",       "voffset",     "width"})
        removeWithValue(tag);
    for (const char* tag : {"u", "s", "sup", "sub", "allcaps", "smallcaps", "uppercase"})
        remove(tag);
    return text;
}
}
