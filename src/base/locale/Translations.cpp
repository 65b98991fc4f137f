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

// Returns all parts of the text from `first` to `last`, including both characters, in alphabetical order. A part that
// isn't closed goes to the end of the text.
Cells FindEnclosed(std::string_view text, char first, char last)
{
    Cells parts;
    size_t begin = text.find(first);
    while (begin != text.npos)
    {
        const size_t end = std::min(text.find(last, begin), text.size() - 1);
        parts.emplace_back(text.substr(begin, end + 1 - begin));
        begin = text.find(first, end + 1);
    }
    std::ranges::sort(parts);
    return parts;
}

Cells FindBraced(std::string_view text) { return FindEnclosed(ConvertPlaceholders(text), '{', '}'); }
Cells FindTags(std::string_view text) { return FindEnclosed(text, '<', '>'); }
Cells FindQuestCommands(std::string_view text) { return FindEnclosed(text, '[', ']'); }

// Returns the placeholders that take the arguments in order, such as "%s" and "%d". For another order, translators use
// {1} and {0}.
Cells FindOrderedPlaceholders(std::string_view text)
{
    Cells placeholders;
    while (!text.empty())
    {
        const size_t length = PlaceholderLength(text);
        if (length) placeholders.emplace_back(text.substr(0, length));
        text.remove_prefix(std::max<size_t>(length, 1));
    }
    return placeholders;
}

// Finds letters in their joined forms. Translations have plain letters, which the game joins itself.
bool HasJoinedArabic(std::string_view text)
{
    while (!text.empty())
    {
        const char32_t letter = TakeCodePoint(text);
        if ((letter >= 0xFB50 && letter < 0xFE00) || (letter >= 0xFE70 && letter < 0xFEFF)) return true;
    }
    return false;
}

std::string WriteCsv(const std::vector<Cells>& rows)
{
    const auto quoteIfNeeded = [](const std::string& cell) {
        const bool isPlain = cell.find_first_of(",\"\r\n") == cell.npos;
        return isPlain ? cell : '"' + ReplaceAll(cell, "\"", "\"\"") + '"';
    };
    std::string csv;
    for (const Cells& row : rows)
        for (size_t i = 0; i < row.size(); ++i)
            csv += quoteIfNeeded(row[i]) + (i + 1 < row.size() ? ',' : '\n');
    return csv;
}

// Reads the keys and texts of a CSV file, without its header. Reports mistakes with their line.
class TextFileReader
{
public:
    TextFileReader(std::string_view content, std::string name, size_t columns, std::vector<std::string>& faults)
        : _reader(content), _name(std::move(name)), _columns(columns), _faults(faults)
    {
        _reader.Next(_cells);
    }

    bool Next() // false at the end
    {
        if (!_reader.Next(_cells)) return false;
        if (_cells.size() > _columns) // a text with a comma lacks its quotation marks
            AddFault(fmt::format("{} cells for {} columns", _cells.size(), _columns));
        _cells.resize(_columns);
        return true;
    }
    const std::string& Key() const { return _cells[0]; }
    const std::string& Text() const { return _cells[1]; }
    void AddFault(std::string_view fault)
    {
        _faults.push_back(fmt::format("{}.csv:{}: {}", _name, _reader.Line(), fault));
    }

private:
    CsvReader _reader;
    Cells _cells;
    std::string _name;
    size_t _columns;
    std::vector<std::string>& _faults;
};

// The rows of a joined table, beginning with its header: the key, the English text, then the other languages.
struct JoinedTable
{
    std::vector<Cells> rows{{"name", "en"}};
    std::map<std::string, size_t, std::less<>> rowOfKey;

    void AddEnglish(TextFileReader file)
    {
        while (file.Next())
        {
            if (!rowOfKey.emplace(file.Key(), rows.size()).second) file.AddFault(file.Key() + " stands twice");
            rows.push_back({file.Key(), file.Text()});
        }
    }

    // A missing text stays empty; one that is there but empty becomes the English text.
    void AddTranslation(const std::string& code, TextFileReader file, bool isQuest)
    {
        for (Cells& row : rows)
            row.emplace_back();
        rows[0].back() = code;
        while (file.Next())
        {
            const auto found = rowOfKey.find(file.Key());
            if (found == rowOfKey.end())
            {
                file.AddFault(file.Key() + " has no English text");
                continue;
            }
            Cells& row = rows[found->second];
            const std::string &english = row[1], &text = file.Text();
            if (!row.back().empty()) file.AddFault(file.Key() + " stands twice");
            const std::string fault = text.empty() ? "" : CheckTranslation(english, text, isQuest);
            if (text.empty()) file.AddFault(file.Key() + " is empty");
            if (!fault.empty()) file.AddFault(file.Key() + ": " + fault);
            row.back() = text.empty() ? english : text;
        }
    }
};
}

std::string CheckTranslation(std::string_view english, std::string_view translation, bool isQuest)
{
    const auto differ = [&](Cells (*find)(std::string_view text)) { return find(english) != find(translation); };
    const bool hasOrdered = !FindOrderedPlaceholders(translation).empty();
    if ((hasOrdered && differ(&FindOrderedPlaceholders)) || differ(&FindBraced))
        return "the placeholders differ from the English text";
    if (differ(&FindTags) || (isQuest && differ(&FindQuestCommands))) return "the tags differ from the English text";
    return HasJoinedArabic(translation) ? "Arabic is written in joined forms" : "";
}

std::string Translations::Join(std::vector<std::string>& faults) const
{
    constexpr size_t EnglishColumns = 3; // key, text, notes for translators
    constexpr size_t TranslationColumns = 2;
    JoinedTable table;
    table.AddEnglish({english, name, EnglishColumns, faults});
    for (const auto& [code, content] : texts)
    {
        table.AddTranslation(code, {content, code + '/' + name, TranslationColumns, faults}, name == "LocaleQuest");
        for (const Cells& row : table.rows)
            if (row.back().empty() && !row[1].empty())
                faults.push_back(fmt::format("{}/{}.csv: {} is missing", code, name, row[0]));
    }
    return WriteCsv(table.rows);
}

std::string DescribeProgress(std::string_view name, std::string_view joined)
{
    Cells header, cells;
    CsvReader reader(joined);
    reader.Next(header);
    size_t rowCount = 0;
    std::vector<size_t> textCounts(header.size());
    while (reader.Next(cells))
    {
        ++rowCount;
        for (size_t i = 0; i < header.size(); ++i)
            textCounts[i] += !cells[i].empty();
    }
    std::string progress;
    for (size_t i = 1; rowCount && i < header.size(); ++i)
        progress += fmt::format("{} {} {} %", progress.empty() ? ":" : ",", header[i], textCounts[i] * 100 / rowCount);
    return std::string(name) + progress;
}

std::map<std::string, std::string, std::less<>> ReadTables(const std::vector<std::filesystem::path>& files,
                                                           std::vector<std::string>& errors)
{
    std::map<std::string, std::string, std::less<>> tables;
    std::map<std::string, Translations> translated;
    for (const auto& file : files)
    {
        const std::string folder = file.parent_path().stem(), table = file.stem();
        const bool isTranslation = folder != "tables"; // then the folder is named after the language
        std::string& content = isTranslation ? translated[table].texts[folder] : tables[table];
        content = Files::Read(file).value_or("");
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
