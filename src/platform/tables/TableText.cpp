#include "tables/TableText.h"
#include "tables/Csv.h"
#include "tables/TableFile.h"
#include "text/ReadNumber.h"
#include "text/Trimmed.h"
#include <algorithm>
#include <bit>
#include <fmt/format.h>

namespace Platform
{
namespace
{
std::vector<std::string_view> Parts(std::string_view list)
{
    std::vector<std::string_view> parts;
    for (list = Trimmed(list); !list.empty();)
        parts.push_back(Trimmed(Detail::ListCell(list).text));
    return parts;
}

// This and the next functions throw std::runtime_error with what is wrong in a cell.
int64_t ReadWhole(const TableColumn& column, std::string_view part)
{
    for (const EnumNames names : column.names)
        for (const EnumEntry& e : names())
            if (e.name == part) return e.value;
    int64_t number = 0;
    if (!ReadNumber(part, number))
        throw std::runtime_error(
            fmt::format("\"{}\" is {} whole number", part, column.names.empty() ? "no" : "neither a member nor a"));
    if (number < column.least || number > column.most)
        throw std::runtime_error(fmt::format("{} is outside {} to {}", part, column.least, column.most));
    return number;
}

std::string ReadColour(std::string_view text)
{
    if (text.empty()) return "";
    if ((text.size() != 7 && text.size() != 9) || text[0] != '#' ||
        text.find_first_not_of("0123456789abcdefABCDEF", 1) != std::string_view::npos)
        throw std::runtime_error(fmt::format("\"{}\" is no colour such as #FFCC00", text));
    return std::string(text) + (text.size() == 7 ? "FF" : "");
}

// Changes `text` to the stored form. The returned cell may point into it.
TableCell ReadCell(const TableColumn& column, std::string& text)
{
    TableCell cell;
    switch (column.kind)
    {
    case ColumnKind::Number:
        for (std::string_view part : Parts(text))
            cell.number |= ReadWhole(column, part);
        return cell;
    case ColumnKind::Numbers:
    {
        std::string numbers;
        for (std::string_view part : Parts(text))
            numbers += fmt::format("{}{}", numbers.empty() ? "" : "|", ReadWhole(column, part));
        text = numbers;
        break;
    }
    case ColumnKind::Colour: text = ReadColour(Trimmed(text)); break;
    case ColumnKind::Text: break;
    }
    cell.text = text;
    return cell;
}

// Returns a member's name, the names of the bits, or the number.
std::string ShowNumber(const TableColumn& column, int64_t number)
{
    if (column.names.size() != 1) return fmt::to_string(number); // which enumeration is meant depends on other columns
    std::string bits;
    int64_t rest = number;
    for (const EnumEntry& e : column.names[0]())
        if (e.value == number)
            return std::string(e.name);
        else if (std::has_single_bit(uint64_t(e.value)) && rest & e.value)
        {
            bits += (bits.empty() ? "" : "|") + std::string(e.name);
            rest &= ~e.value;
        }
    return rest || bits.empty() ? fmt::to_string(number) : bits;
}

struct TextTable
{
    std::vector<std::string> header;
    std::vector<std::vector<std::string>> rows; // one cell wider than the header: the last is always empty
    std::vector<int> lines;

    size_t Place(std::string_view column) const
    {
        return size_t(std::find(header.begin(), header.end(), column) - header.begin());
    }
};

class Compiler
{
public:
    void Add(const TableType& type, std::string_view text)
    {
        const TextTable table = Read(type, text);
        AddRows(type, table);
        for (std::string_view code : type.languages)
            AddTexts(type, table, code);
    }
    void Complain(std::string_view table, int line, std::string_view what)
    {
        _out.errors.push_back(fmt::format("{}.csv:{}: {}", table, line, what));
    }
    CompiledTables Finish()
    {
        _out.database = _database.Finish();
        for (auto& [code, writer] : _languages)
            _out.languages[code] = writer.Finish();
        return std::move(_out);
    }

private:
    TextTable Read(const TableType& type, std::string_view text)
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
                Complain(type.name, 1, fmt::format("there is no column \"{}\"", name));
        for (std::vector<std::string> row; csv.Next(row);)
        {
            if (row.size() > table.header.size())
                Complain(type.name, csv.Line(),
                         fmt::format("{} cells for {} columns", row.size(), table.header.size()));
            row.resize(table.header.size());
            row.emplace_back();
            table.rows.push_back(row);
            table.lines.push_back(csv.Line());
        }
        return table;
    }
    void AddRows(const TableType& type, TextTable table)
    {
        std::vector<std::string_view> names;
        std::vector<size_t> places{table.Place("name")};
        for (const TableColumn& column : *type.columns)
        {
            names.push_back(column.name);
            places.push_back(table.Place(column.name));
        }
        _database.BeginTable(type, names);
        std::vector<TableCell> cells(places.size());
        for (size_t row = 0; row < table.rows.size(); ++row)
        {
            cells[0].text = table.rows[row][places[0]];
            for (size_t i = 0; i < names.size(); ++i)
                cells[i + 1] = Read(type, table.lines[row], (*type.columns)[i], table.rows[row][places[i + 1]]);
            _database.AddRow(cells);
        }
    }
    TableCell Read(const TableType& type, int line, const TableColumn& column, std::string& text)
    {
        try
        {
            return ReadCell(column, text);
        }
        catch (const std::runtime_error& e)
        {
            Complain(type.name, line, fmt::format("{}: {}", column.name, e.what()));
            return {};
        }
    }
    void AddTexts(const TableType& type, const TextTable& table, std::string_view code)
    {
        TableFileWriter& file = _languages[std::string(code)];
        file.BeginTable(type, std::array{std::string_view("text")});
        const size_t name = table.Place("name"), place = table.Place(code);
        const size_t first = name == 0 ? 1 : 0; // the language that the others are translated from
        for (const std::vector<std::string>& row : table.rows)
            if (const std::string& text = row[place].empty() ? row[first] : row[place]; !text.empty())
                file.AddRow(std::array{TableCell{0, row[name]}, TableCell{0, text}});
    }

    CompiledTables _out;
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
            compiler.Complain(name, 1, "there is no such table");
    return compiler.Finish();
}

std::string ShowCell(const TableColumn& column, const TableCell& cell)
{
    if (column.kind == ColumnKind::Numbers)
    {
        std::string shown;
        for (std::string_view rest = cell.text; !rest.empty();)
            shown += (shown.empty() ? "" : "|") + ShowNumber(column, Detail::ListCell(rest).number);
        return shown;
    }
    return column.kind == ColumnKind::Number ? ShowNumber(column, cell.number) : std::string(cell.text);
}
}
