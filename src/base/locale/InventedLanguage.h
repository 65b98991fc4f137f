#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace GameMain
{
// A language that nobody speaks, made from the English texts while the program runs: ⁅Wéélcöömé⁆. What shows without the
// brackets stands in no table, and what is cut has no room for longer languages. `--language invented` shows it.
inline constexpr std::string_view Invented = "invented";

std::string Invent(std::string_view english);       // placeholders and tags stay as they are
std::string InventTexts(std::string_view language); // all texts of a language's file
bool IsInventedSpoken();                            // until the program ends

// Words that `Invent` hasn't made: with a plain vowel, or without one outside the brackets.
std::vector<std::string> FindOtherWords(std::string_view shown);
}
