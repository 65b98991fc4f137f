#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace GameMain
{
// A pseudo-language for tests, made from the English texts at run time: ⁅Wéélcöömé⁆. Text without the brackets comes
// from no table, and text that is cut off has no room for longer languages. `--language invented` selects it.
inline constexpr std::string_view Invented = "invented";

std::string Invent(std::string_view english);       // placeholders and tags stay as they are
std::string InventTexts(std::string_view language); // all texts of a language's file
bool IsInventedSpoken();                            // never changes while the program runs

// Returns the words that `Invent` hasn't made: those with a plain vowel, and those without one outside the brackets.
std::vector<std::string> FindOtherWords(std::string_view shown);
}
