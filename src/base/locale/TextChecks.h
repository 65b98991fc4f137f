#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace GameMain
{
// Where a translation has other placeholders than the English text, a line each. `table` is a text table as people write it.
std::vector<std::string> CheckTranslations(std::string_view name, std::string_view table);

// How much of a text table each language has: "LocaleGame: ae 12 %, cz 7 %, ...". Empty for other tables.
std::string ShowTranslated(std::string_view name, std::string_view table);
}
