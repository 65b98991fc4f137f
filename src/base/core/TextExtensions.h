#pragma once
#include "text/Encoding.h"

namespace VuriZaz
{
// Breaks lines with "<br>" at the first white space after `lineLength` characters; words are never split.
std::string InsertBreaks(std::string_view text, int lineLength);

bool IsArabic(char32_t character);
// Replaces Arabic letters by their joined forms. They stay in logical order: labels reverse it.
inline std::string ToArabic(std::string_view text) { return Platform::ShapeArabic(text); }
std::string Reverse(std::string_view text);
std::string ReplaceAll(std::string text, std::string_view search, std::string_view replacement);
}
