#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace GameMain
{
// Where a translation has other placeholders than the English text, a line each. `table` is a text table as people write it.
std::vector<std::string> CheckTranslations(std::string_view name, std::string_view table);
}
