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

// These find the ends of a coloured link, to cut it out of a line. Both return 1 for a text that begins with "||", and
// 0 for one that begins otherwise than described.

// Returns the position of the r in the first "|r" of a text that begins with "|c"; 0 without one.
size_t FindColorTagEndPosition(std::string_view text);
// Goes on from there, with a text that begins with this r and another tag. Returns the position after the next "|c",
// or the end of the text; 1 if "||" follows the r.
size_t FindColorTagStartPosition(std::string_view text);
}
