#include "tables/TableDatabase.h"
#include "log/Log.h"
#include "tables/TableFile.h"
#include "text/Crypto.h"
#include <charconv>
#include <cstring>
#include <deque>
#include <fmt/format.h>
#include <utility>

namespace Platform
{
namespace
{
// Keeps the texts of all rows in a few large blocks, which never move.
class TextStore
{
public:
    std::string_view Keep(std::string_view text)
    {
        if (text.empty()) return {};
        if (_blocks.empty() || _blocks.back().capacity() - _blocks.back().size() < text.size())
            _blocks.emplace_back().reserve(std::max(BlockSize, text.size()));
        std::string& block = _blocks.back(); // never grows beyond what was reserved
        block += text;
        return {block.data() + block.size() - text.size(), text.size()};
    }
    void Clear() { _blocks.clear(); }

private:
    static constexpr size_t BlockSize = 1 << 20; // bytes
    std::deque<std::string> _blocks;
};

struct State
{
    std::vector<TableType> types;
    std::vector<std::function<void()>> atUnload;
    TextStore texts;       // of the database itself
    TextStore localeTexts; // of the current language
    TableDatabase::LocaleLoader loader;
    std::string locale; // code of the current language; empty = none
};
State& Database()
{
    static State state;
    return state;
}

TableRowBase& RowAt(const TableType& type, TableRowBase* first, size_t index)
{
    return *reinterpret_cast<TableRowBase*>(reinterpret_cast<char*>(first) + index * type.rowSize);
}

void LogMissing(std::string_view tableOrColumn)
{
    Log::Write(LogLevel::Error, fmt::format("{} is missing from the game database", tableOrColumn), "TableDatabase");
}

// Tables and columns are looked up by their IDs, because the file may have other names for them. An ID is the hash of
// the name in the code.
void LoadTable(const TableFileReader& file, const TableType& type)
{
    const std::string table = file.NameOf(type.id);
    if (table.empty()) return LogMissing(type.name);
    std::vector<std::string> names; // of the columns in the file
    std::vector<const TableColumn*> columns;
    for (const TableColumn& column : *type.columns)
    {
        const std::string nameInCode = fmt::format("{}.{}", type.name, column.name);
        const std::string nameInFile = file.NameOf(TableDatabase::IdOf(nameInCode)); // "Table.Column"
        if (nameInFile.empty())
        {
            LogMissing(nameInCode);
            continue;
        }
        names.push_back(nameInFile.substr(nameInFile.find('.') + 1));
        columns.push_back(&column);
    }
    TableRowBase* const rows = type.makeRows(file.CountRows(table));
    size_t index = 0;
    file.Read(table, names, [&](std::span<const TableCell> cells) {
        TextStore& texts = Database().texts;
        TableRowBase& row = RowAt(type, rows, index++);
        row.name = texts.Keep(cells[0].text); // the first cell is the row's name
        for (size_t i = 0; i < columns.size(); ++i)
            columns[i]->set(row, {cells[i + 1].number, texts.Keep(cells[i + 1].text)});
    });
}

void LoadTexts(std::string_view bytes)
{
    const TableFileReader file(bytes);
    for (const TableType& type : TableDatabase::Types())
    {
        const std::string table = type.setText ? file.NameOf(type.id) : "";
        if (table.empty()) continue;
        file.Read(table, std::array{std::string("text")},
                  [&](std::span<const TableCell> cells) { type.setText(cells[0].text, cells[1].text); });
    }
}
}

namespace Detail
{
TableCell TakeListEntry(std::string_view& rest)
{
    const size_t end = std::min(rest.find('|'), rest.size());
    TableCell cell{0, rest.substr(0, end)};
    std::from_chars(rest.data(), rest.data() + end, cell.number);
    rest.remove_prefix(std::min(end + 1, rest.size()));
    return cell;
}

glm::vec4 ReadColour(std::string_view text)
{
    uint32_t rgba = 0; // also for an empty cell
    constexpr size_t Length = std::string_view("#RRGGBBAA").size();
    if (text.size() == Length) std::from_chars(text.data() + 1, text.data() + text.size(), rgba, 16);
    return glm::vec4(rgba >> 24, rgba >> 16 & 255, rgba >> 8 & 255, rgba & 255) / 255.f;
}
}

void TableDatabase::AddType(const TableType& type)
{
    auto& types = Database().types;
    const auto same = std::find_if(types.begin(), types.end(), [&](const TableType& t) { return t.name == type.name; });
    if (same == types.end())
        types.push_back(type);
    else
        *same = type;
}

std::span<const TableType> TableDatabase::Types() { return Database().types; }

TableId TableDatabase::IdOf(std::string_view name)
{
    const auto hash = Md5(BytesOf(name));
    TableId id;
    for (size_t i = 0; i < 8; ++i)
    {
        id.first = id.first << 8 | hash[i];
        id.second = id.second << 8 | hash[i + 8];
    }
    return id;
}

std::optional<std::string> TableDatabase::Load(std::string_view file)
{
    Unload();
    try
    {
        const TableFileReader reader(file);
        for (const TableType& type : Types())
            LoadTable(reader, type);
    }
    catch (const std::exception& e)
    {
        Unload();
        return fmt::format("The game database can't be loaded: {}", e.what());
    }
    if (const std::string locale = Database().locale; !locale.empty()) SetLocale(locale);
    return {};
}

void TableDatabase::Unload()
{
    for (const auto& dropPointers : std::exchange(Database().atUnload, {}))
        dropPointers();
    for (const TableType& type : Types())
        type.makeRows(0); // frees them
    Database().texts.Clear();
    Database().localeTexts.Clear();
}

void TableDatabase::AtUnload(std::function<void()> dropPointers)
{
    Database().atUnload.push_back(std::move(dropPointers));
}

void TableDatabase::SetLocaleLoader(LocaleLoader loader)
{
    if (!loader) Database().locale.clear(); // otherwise the next Load() would look for texts that nobody can load
    Database().loader = std::move(loader);
}

void TableDatabase::SetLocale(std::string_view code)
{
    State& database = Database();
    database.locale = code;
    for (const TableType& type : Types())
        if (type.clearTexts) type.clearTexts();
    database.localeTexts.Clear();
    try
    {
        const auto file = database.loader ? database.loader("Locale", database.locale) : std::nullopt;
        if (!file) throw std::runtime_error("there is no such file");
        LoadTexts(*file);
    }
    catch (const std::exception& e)
    {
        Log::Write(LogLevel::Error,
                   fmt::format("The texts of language \"{}\" can't be loaded: {}", database.locale, e.what()),
                   "TableDatabase");
    }
}

const std::string& TableDatabase::CurrentLocale() { return Database().locale; }

std::string_view TableDatabase::KeepText(std::string_view text) { return Database().localeTexts.Keep(text); }
}
