#include "locale/Translations.h"
#include "core/TextExtensions.h"
#include "data/Tables.h"
#include "locale/LocalizationProvider.h"
#include "machine/Files.h"
#include "tables/Csv.h"
#include "text/Encoding.h"
#include <algorithm>
#include <fmt/format.h>

namespace GameMain
{
namespace
{
using Cells = std::vector<std::string>;

// Returns all parts of the text from `first` to `last`, with both signs, in alphabetical order.
Cells Marked(std::string_view text, char first, char last)
{
    Cells marks;
    for (size_t at = 0; (at = text.find(first, at)) != text.npos;)
    {
        const size_t end = std::min(text.find(last, at), text.size() - 1);
        marks.emplace_back(text.substr(at, end + 1 - at));
        at = end;
    }
    std::ranges::sort(marks);
    return marks;
}

// Returns the placeholders that take the arguments in order, such as "%s" and "%d". For another order, translators use
// {1} and {0}.
Cells InTurn(std::string_view text)
{
    Cells places;
    for (size_t at = 0; (at = text.find('%', at)) != text.npos;)
    {
        const size_t length = PlaceholderLength(text.substr(at));
        if (length) places.emplace_back(text.substr(at, length));
        at += std::max<size_t>(length, 1);
    }
    return places;
}

// Finds joined letters, which the game would join a second time.
bool HasJoinedArabic(std::string_view text)
{
    while (!text.empty())
        if (const char32_t letter = TakeCodePoint(text);
            (letter >= 0xFB50 && letter < 0xFE00) || (letter >= 0xFE70 && letter < 0xFEFF))
            return true;
    return false;
}

std::string Quoted(const std::string& cell)
{
    return cell.find_first_of(",\"\r\n") == cell.npos ? cell : '"' + ReplaceAll(cell, "\"", "\"\"") + '"';
}

// Reads rows of at most `most` cells. A row with more lacks quotation marks.
struct Rows
{
    template<class Use> void Each(Use use)
    {
        Cells cells;
        for (reader.Next(cells); reader.Next(cells);)
        {
            if (cells.size() > most) Complain(fmt::format("{} cells for {} columns", cells.size(), most));
            cells.resize(most);
            use(cells[0], cells[1]);
        }
    }
    void Complain(std::string_view what) { faults.push_back(fmt::format("{}.csv:{}: {}", name, reader.Line(), what)); }

    CsvReader reader;
    std::string name;
    size_t most;
    std::vector<std::string>& faults;
};
}

std::string CheckTranslation(std::string_view english, std::string_view translation, bool isQuest)
{
    const auto differ = [&](auto part) { return part(english) != part(translation); };
    const bool isOutOfTurn = !InTurn(translation).empty() && differ(&InTurn);
    if (isOutOfTurn || differ([](std::string_view text) { return Marked(ConvertPlaceholders(text), '{', '}'); }))
        return "the placeholders differ from the English text";
    if (differ([](std::string_view text) { return Marked(text, '<', '>'); }) ||
        (isQuest && differ([](std::string_view text) { return Marked(text, '[', ']'); })))
        return "the tags differ from the English text";
    return HasJoinedArabic(translation) ? "Arabic is written in joined forms" : "";
}

std::string Translations::Join(std::vector<std::string>& faults) const
{
    std::map<std::string, size_t, std::less<>> places;
    std::vector<Cells> rows{{"name", "en"}};
    Rows written{CsvReader(english), name, 3, faults};
    written.Each([&](const std::string& key, const std::string& text) {
        if (!places.emplace(key, rows.size()).second) written.Complain(key + " stands twice");
        rows.push_back({key, text});
    });
    for (const auto& [code, table] : texts)
    {
        for (Cells& row : rows)
            row.emplace_back();
        rows[0].back() = code;
        Rows translated{CsvReader(table), code + '/' + name, 2, faults};
        translated.Each([&](const std::string& key, const std::string& text) {
            const auto place = places.find(key);
            if (place == places.end()) return translated.Complain(key + " has no English text");
            Cells& row = rows[place->second];
            if (!row.back().empty()) translated.Complain(key + " stands twice");
            if (text.empty())
                translated.Complain(key + " is empty");
            else if (const std::string fault = CheckTranslation(row[1], text, name == "LocaleQuest"); !fault.empty())
                translated.Complain(key + ": " + fault);
            row.back() = text.empty() ? row[1] : text;
        });
        for (const Cells& row : rows)
            if (row.back().empty() && !row[1].empty())
                faults.push_back(fmt::format("{}/{}.csv: {} is missing", code, name, row[0]));
    }
    std::string joined;
    for (const Cells& row : rows)
        for (size_t i = 0; i < row.size(); ++i)
            joined += Quoted(row[i]) + (i + 1 < row.size() ? ',' : '\n');
    return joined;
}

std::string ShowTranslated(std::string_view name, std::string_view joined)
{
    Cells head, cells;
    CsvReader reader(joined);
    reader.Next(head);
    size_t rows = 0;
    std::vector<size_t> counts(head.size());
    for (; reader.Next(cells); ++rows)
        for (size_t i = 0; i < head.size(); ++i)
            counts[i] += !cells[i].empty();
    std::string shown;
    for (size_t i = 1; rows && i < head.size(); ++i)
        shown += fmt::format("{} {} {} %", shown.empty() ? ":" : ",", head[i], counts[i] * 100 / rows);
    return std::string(name) + shown;
}

std::map<std::string, std::string, std::less<>> ReadTables(const std::vector<std::filesystem::path>& files,
                                                           std::vector<std::string>& errors)
{
    std::map<std::string, std::string, std::less<>> tables;
    std::map<std::string, Translations> translated;
    for (const auto& file : files)
    {
        const std::string folder = file.parent_path().stem(), table = file.stem();
        (folder == "tables" ? tables[table] : translated[table].texts[folder]) = Files::Read(file).value_or("");
    }
    for (auto& [table, translations] : translated)
    {
        translations.name = table;
        translations.english = tables[table];
        tables[table] = translations.Join(errors);
    }
    return tables;
}
}
