#pragma once
#include "core/Namespaces.h"
#include "runtime/Enumeration.h"
#include <string>

// The markup of chat lines: |cAARRGGBB colours, |r ends the colour, |H hides what follows up to |h, || is one bar.
namespace VuriZaz
{
// TEXT_TAG_PLAIN is an ordinary character, TEXT_TAG_TAG the bar that "||" stands for.
OPEN_ENUMERATION(EnumTextTag, int32_t, TEXT_TAG_PLAIN, TEXT_TAG_TAG, TEXT_TAG_COLOR, TEXT_TAG_HYPERLINK_START,
                 TEXT_TAG_HYPERLINK_END, TEXT_TAG_RESTORE_COLOR)

struct TextTag
{
    EnumTextTag tag = TEXT_TAG_PLAIN;
    size_t length = 1;           // in bytes, with its markup
    std::string_view color = {}; // eight hexadecimal digits, alpha first
};

TextTag GetTextTag(std::string_view text);                 // the tag or character at the start
std::string GetTextTagOutputString(std::string_view text); // the visible text, without markup

// Where to cut a coloured link out of a line. Both return 1 if the line begins with "||", and 0 for lines that aren't
// described here.
// Start: for the rest of a line from the r of a "|r" on. If it begins with "r|", behind the next "|c", or the end of
// the line. 1 for "r||".
size_t FindColorTagStartPosition(std::string_view text);
// End: for a line that begins with "|c", the r of the first "|r".
size_t FindColorTagEndPosition(std::string_view text);
}
