#include "locale/TextChecks.h"
#include "data/Tables.h"
#include "locale/LocalizationProvider.h"
#include "tables/Csv.h"
#include <algorithm>
#include <fmt/format.h>
#include <set>

namespace GameMain
{
namespace
{
// The numbers of the arguments that a text shows, in whatever order.
std::set<int> Placeholders(std::string_view text)
{
    std::set<int> numbers;
    const std::string converted = ConvertPlaceholders(text);
    for (size_t i = 0; i + 1 < converted.size(); ++i)
        if (converted[i] == '{' && converted[i + 1] >= '0' && converted[i + 1] <= '9') numbers.insert(std::atoi(converted.data() + i + 1));
    return numbers;
}
}

std::vector<std::string> CheckTranslations(std::string_view name, std::string_view table)
{
    std::vector<std::string> faults, head, cells;
    CsvReader reader(table);
    reader.Next(head);
    const auto english = size_t(std::ranges::find(head, "en") - head.begin());
    while (english < head.size() && reader.Next(cells))
        for (size_t i = 0; i < std::min(head.size(), cells.size()); ++i)
        {
            const bool isTranslation = !cells[i].empty() && std::ranges::count(MetaData::Languages, head[i]);
            if (isTranslation && Placeholders(cells[i]) != Placeholders(cells[english]))
                faults.push_back(fmt::format("{}.csv:{}: {}: the placeholders differ from the English text", name, reader.Line(), head[i]));
        }
    return faults;
}

std::string ShowTranslated(std::string_view name, std::string_view table)
{
    std::vector<std::string> head, cells;
    CsvReader reader(table);
    reader.Next(head);
    if (!std::ranges::count(head, "en")) return {};
    size_t rows = 0;
    std::vector<size_t> counts(head.size());
    for (; reader.Next(cells); ++rows)
        for (size_t i = 0; i < std::min(head.size(), cells.size()); ++i) counts[i] += !cells[i].empty();
    std::string shown;
    for (size_t i = 0; rows && i < head.size(); ++i)
        if (std::ranges::count(MetaData::Languages, head[i])) shown += fmt::format("{} {} {} %", shown.empty() ? ":" : ",", head[i], counts[i] * 100 / rows);
    return std::string(name) + shown;
}
}
