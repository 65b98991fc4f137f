#pragma once
#include <string>
#include <string_view>

// Converts text to and from code pages that the machine knows, by name: "CP1250", "ISO-8859-7", "SHIFT_JIS". An unknown
// name throws std::invalid_argument. Any thread.
namespace Platform
{
std::string ToCodePage(std::string_view text, const char* page); // characters that the page lacks become "?"
std::string FromCodePage(std::string_view bytes, const char* page);
}
