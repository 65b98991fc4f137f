#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace GameMain
{
// A pseudo-language for tests, made from the English texts at run time: ⁅Wéélcöömé⁆. Text without the brackets comes
// from no table, and text that is cut off has no room for longer languages. `--language invented` selects it.
inline constexpr std::string_view PseudoLocale = "invented";

std::string PseudoLocalize(std::string_view english);    // placeholders and tags stay as they are
std::string PseudoLocalizeTables(std::string_view file); // all texts in the content of a language's file
bool IsPseudoLocaleActive();                             // never changes while the program runs

// Returns the words of a displayed text that don't come from PseudoLocalize(): all words with a vowel without an
// accent, and outside the brackets also those without vowels.
std::vector<std::string> FindUntranslatedWords(std::string_view displayed);
}
