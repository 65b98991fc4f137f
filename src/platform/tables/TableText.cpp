#include "tables/TableText.h"
#include "tables/Csv.h"
#include "tables/TableFile.h"
#include "text/ReadNumber.h"
#include "text/TrimAscii.h"
#include <algorithm>
#include <bit>
#include <fmt/format.h>

namespace Platform
{
namespace
{
// Splits a list such as "1|16|1024".
std::vector<std::string_view> SplitList(std::string_view list)
{
    std::vector<std::string_view> entries;
    list = TrimAscii(list);
    while (!list.empty())
        entries.push_back(TrimAscii(Detail::TakeListEntry(list).text));
    return entries;
}

// ---- reading cells: these functions throw std::runtime_error with what is wrong in the cell

// Reads a number or a member of one of the column's enumerations.
int64_t ParseNumber(const TableColumn& column, std::string_view text)
{
    for (const EnumNames names : column.names)
        for (const EnumEntry& entry : names())
            if (entry.name == text) return entry.value;
    int64_t number = 0;
    if (!ReadNumber(text, number))
        throw std::runtime_error(
            fmt::format("\"{}\" is {} whole number", text, column.names.empty() ? "no" : "neither a member nor a"));
    if (number < column.min || number > column.max)
        throw std::runtime_error(fmt::format("{} is outside {} to {}", text, column.min, column.max));
    return number;
}

// Returns the colour as "#RRGGBBAA".
std::string ParseColour(std::string_view text)
{
    if (text.empty()) return "";
    constexpr size_t Opaque = std::string_view("#RRGGBB").size(), WithAlpha = std::string_view("#RRGGBBAA").size();
    const bool isColour = (text.size() == Opaque || text.size() == WithAlpha) && text[0] == '#' &&
                          text.find_first_not_of("0123456789abcdefABCDEF", 1) == std::string_view::npos;
    if (!isColour) throw std::runtime_error(fmt::format("\"{}\" is no colour such as #FFCC00", text));
    return std::string(text) + (text.size() == Opaque ? "FF" : "");
}

// Changes `text` to the form that the database stores. The returned cell may point into it.
TableCell ParseCell(const TableColumn& column, std::string& text)
{
    TableCell cell;
    switch (column.kind)
    {
    case ColumnKind::Number:
        for (std::string_view entry : SplitList(text)) // several are flags, such as "ONE|FOUR"
            cell.number |= ParseNumber(column, entry);
        return cell;
    case ColumnKind::Numbers:
    {
        std::string numbers;
        for (std::string_view entry : SplitList(text))
            numbers += fmt::format("{}{}", numbers.empty() ? "" : "|", ParseNumber(column, entry));
        text = numbers;
        break;
    }
    case ColumnKind::Colour: text = ParseColour(TrimAscii(text)); break;
    case ColumnKind::Text: break;
    }
    cell.text = text;
    return cell;
}

// Returns the enumeration's member with this value, or the members that are its bits ("ONE|FOUR"), or the number.
std::string FormatNumber(const TableColumn& column, int64_t number)
{
    if (column.names.size() != 1) return fmt::to_string(number); // which enumeration is meant depends on other columns
    std::string flags;
    int64_t unnamedBits = number;
    for (const EnumEntry& entry : column.names[0]())
    {
        if (entry.value == number) return std::string(entry.name);
        const bool isFlag = std::has_single_bit(uint64_t(entry.value));
        if (!isFlag || !(unnamedBits & entry.value)) continue;
        flags += (flags.empty() ? "" : "|") + std::string(entry.name);
        unnamedBits &= ~entry.value;
    }
    return unnamedBits || flags.empty() ? fmt::to_string(number) : flags;
}

struct TextTable
{
    std::vector<std::string> header;            // names of the columns
    std::vector<std::vector<std::string>> rows; // each has an extra cell after its columns, which is always empty
    std::vector<int> lines;                     // number of the line on which each row begins

    // Returns the index of the column's cells; for a missing column that of the extra empty cell.
    size_t ColumnIndex(std::string_view column) const
    {
        return size_t(std::find(header.begin(), header.end(), column) - header.begin());
    }
};

// Writes text tables into the database and into a file for each language.
class Compiler
{
public:
    void Add(const TableType& type, std::string_view text)
    {
        const TextTable table = ParseTable(type, text);
        AddRows(type, table);
        for (std::string_view language : type.languages)
            AddTexts(type, table, language);
    }
    void AddError(std::string_view table, int line, std::string_view error)
    {
        _result.errors.push_back(fmt::format("{}.csv:{}: {}", table, line, error));
    }
    CompiledTables Finish()
    {
        _result.database = _database.Finish();
        for (auto& [code, writer] : _languages)
            _result.languages[code] = writer.Finish();
        return std::move(_result);
    }

private:
    TextTable ParseTable(const TableType& type, std::string_view text)
    {
        std::vector<std::string_view> known{"name"};
        for (const TableColumn& column : *type.columns)
            known.push_back(column.name);
        known.insert(known.end(), type.languages.begin(), type.languages.end());

        TextTable table;
        CsvReader csv(text);
        csv.Next(table.header);
        for (const std::string& name : table.header)
            if (std::ranges::count(known, name) == 0)
                AddError(type.name, 1, fmt::format("there is no column \"{}\"", name));
        for (std::vector<std::string> row; csv.Next(row);)
        {
            if (row.size() > table.header.size())
                AddError(type.name, csv.Line(),
                         fmt::format("{} cells for {} columns", row.size(), table.header.size()));
            row.resize(table.header.size());
            row.emplace_back(); // the extra empty cell
            table.rows.push_back(row);
            table.lines.push_back(csv.Line());
        }
        return table;
    }
    void AddRows(const TableType& type, TextTable table) // works on a copy: reading a cell changes its text
    {
        const std::vector<TableColumn>& columns = *type.columns;
        std::vector<std::string_view> names;
        std::vector<size_t> indices; // of each column in the text table
        for (const TableColumn& column : columns)
        {
            names.push_back(column.name);
            indices.push_back(table.ColumnIndex(column.name));
        }
        _database.BeginTable(type, names);
        const size_t nameIndex = table.ColumnIndex("name");
        std::vector<TableCell> cells(1 + columns.size()); // the row's name, then its columns
        for (size_t row = 0; row < table.rows.size(); ++row)
        {
            std::vector<std::string>& texts = table.rows[row];
            cells[0].text = texts[nameIndex];
            for (size_t i = 0; i < columns.size(); ++i)
                cells[1 + i] = ParseCellOrAddError(type, table.lines[row], columns[i], texts[indices[i]]);
            _database.AddRow(cells);
        }
    }
    TableCell ParseCellOrAddError(const TableType& type, int line, const TableColumn& column, std::string& text)
    {
        try
        {
            return ParseCell(column, text);
        }
        catch (const std::runtime_error& e)
        {
            AddError(type.name, line, fmt::format("{}: {}", column.name, e.what()));
            return {};
        }
    }
    void AddTexts(const TableType& type, const TextTable& table, std::string_view language)
    {
        TableFileWriter& file = _languages[std::string(language)];
        file.BeginTable(type, std::array{std::string_view("text")});
        const size_t name = table.ColumnIndex("name"), translation = table.ColumnIndex(language);
        const size_t original = name == 0 ? 1 : 0; // the first column beside the name: see CompileTables
        for (const std::vector<std::string>& row : table.rows)
        {
            const std::string& text = row[translation].empty() ? row[original] : row[translation];
            if (text.empty()) continue;
            file.AddRow(std::array{TableCell{.number = 0, .text = row[name]}, TableCell{.number = 0, .text = text}});
        }
    }

    CompiledTables _result;
    TableFileWriter _database;
    std::map<std::string, TableFileWriter> _languages;
};
}

CompiledTables CompileTables(const std::map<std::string, std::string, std::less<>>& texts)
{
    Compiler compiler;
    for (const TableType& type : TableDatabase::Types())
    {
        const auto text = texts.find(type.name);
        compiler.Add(type, text == texts.end() ? std::string_view() : text->second);
    }
    for (const auto& [name, text] : texts)
        if (std::ranges::count(TableDatabase::Types(), name, &TableType::name) == 0)
            compiler.AddError(name, 1, "there is no such table");
    return compiler.Finish();
}

std::string FormatCell(const TableColumn& column, const TableCell& cell)
{
    if (column.kind == ColumnKind::Numbers)
    {
        std::string list;
        std::string_view rest = cell.text;
        while (!rest.empty())
            list += (list.empty() ? "" : "|") + FormatNumber(column, Detail::TakeListEntry(rest).number);
        return list;
    }
    return column.kind == ColumnKind::Number ? FormatNumber(column, cell.number) : std::string(cell.text);
}
}
