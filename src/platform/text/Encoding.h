#pragma once
#include <string>
#include <string_view>

// Text is UTF-8 and is counted in code points. Damaged bytes read as U+FFFD. Any thread.
namespace Platform
{
// Takes the first code point off the text, which must not be empty.
char32_t TakeCodePoint(std::string_view& text);
void AppendCodePoint(std::string& text, char32_t point);

std::u32string ToCodePoints(std::string_view text);
std::string FromCodePoints(std::u32string_view points);
std::string RepairUtf8(std::string_view text);

size_t Length(std::string_view text);
std::string Cut(std::string_view text, size_t from, size_t count = std::string_view::npos); // what lies outside is left out
}
