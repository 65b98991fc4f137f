#include "core/TextTag.h"

namespace VuriZaz
{
TextTag GetTextTag(std::string_view text)
{
    if (text.size() < 2 || text[0] != '|') return {};
    switch (text[1])
    {
    case '|': return {TEXT_TAG_TAG, 2};
    case 'r': return {TEXT_TAG_RESTORE_COLOR, 2};
    case 'H': return {TEXT_TAG_HYPERLINK_START, 2};
    case 'h': return {TEXT_TAG_HYPERLINK_END, 2};
    case 'c':
        // The digits go into the markup of labels, so anything else that a player sends remains plain text.
        if (const auto digits = text.substr(2, 8);
            digits.size() == 8 && digits.find_first_not_of("0123456789abcdefABCDEF") == std::string_view::npos)
            return {TEXT_TAG_COLOR, 10, digits};
    }
    return {};
}

std::string GetTextTagOutputString(std::string_view text)
{
    std::string visible;
    bool isHidden = false; // inside the target of a link
    while (!text.empty())
    {
        const TextTag next = GetTextTag(text);
        if (next.tag == TEXT_TAG_HYPERLINK_START) isHidden = true;
        if (next.tag == TEXT_TAG_HYPERLINK_END) isHidden = false;
        const bool isCharacter = next.tag == TEXT_TAG_PLAIN || next.tag == TEXT_TAG_TAG;
        if (isCharacter && !isHidden) visible += text[0];
        text.remove_prefix(next.length);
    }
    return visible;
}

size_t FindColorTagStartPosition(std::string_view text)
{
    if (text.starts_with("||")) return 1;
    if (!text.starts_with("r|")) return 0;
    if (text.size() > 2 && text[2] == '|') return 1;
    const size_t tag = text.find("|c", 1);
    return tag == std::string_view::npos || tag + 2 >= text.size() ? text.size() : tag + 2;
}

size_t FindColorTagEndPosition(std::string_view text)
{
    if (text.starts_with("||")) return 1;
    const size_t tag = text.starts_with("|c") ? text.find("|r", 2) : std::string_view::npos;
    return tag == std::string_view::npos ? 0 : tag + 1;
}
}
