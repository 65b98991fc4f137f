#pragma once
#include <string>
#include <string_view>

// Texts of others in the code pages that the machine knows, by their names: "CP1250", "ISO-8859-7", "SHIFT_JIS". An unknown one throws
// std::invalid_argument. Any thread.
namespace Platform
{
std::string ToCodePage(std::string_view text, const char* page); // what the page lacks becomes "?"
std::string FromCodePage(std::string_view bytes, const char* page);
}
