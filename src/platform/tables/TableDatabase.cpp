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
// Texts of all rows, in a few large blocks.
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
    static constexpr size_t BlockSize = 1 << 20;
    std::deque<std::string> _blocks;
};

struct State
{
    std::vector<TableType> types;
    std::vector<std::function<void()>> forget;
    TextStore texts, localeTexts;
    TableDatabase::LocaleLoader loader;
    std::string locale;
};
State& Database()
{
    static State state;
    return state;
}

TableRowBase& RowAt(const TableType& type, TableRowBase* first, size_t position)
{
    return *reinterpret_cast<TableRowBase*>(reinterpret_cast<char*>(first) + position * type.rowSize);
}

void Missing(std::string_view what)
{
    Log::Write(LogLevel::Error, fmt::format("{} is missing from the game database", what), "TableDatabase");
}

void LoadTable(const TableFileReader& file, const TableType& type)
{
    const std::string table = file.NameOf(type.id);
    if (table.empty()) return Missing(type.name);
    std::vector<std::string> names;
    std::vector<const TableColumn*> columns;
    for (const TableColumn& column : *type.columns)
    {
        const std::string full = fmt::format("{}.{}", type.name, column.name),
                          name = file.NameOf(TableDatabase::IdOf(full));
        if (name.empty())
        {
            Missing(full);
            continue;
        }
        names.push_back(name.substr(name.find('.') + 1));
        columns.push_back(&column);
    }
    TableRowBase* const rows = type.make(file.CountRows(table));
    size_t position = 0;
    file.Read(table, names, [&](std::span<const TableCell> cells) {
        TextStore& texts = Database().texts;
        TableRowBase& row = RowAt(type, rows, position++);
        row.name = texts.Keep(cells[0].text);
        for (size_t i = 0; i < columns.size(); ++i)
            columns[i]->set(row, {cells[i + 1].number, texts.Keep(cells[i + 1].text)});
    });
}

void LoadTexts(std::string_view bytes)
{
    const TableFileReader file(bytes);
    for (const TableType& type : TableDatabase::Types())
        if (const std::string table = type.setText ? file.NameOf(type.id) : ""; !table.empty())
            file.Read(table, std::array{std::string("text")},
                      [&](std::span<const TableCell> cells) { type.setText(cells[0].text, cells[1].text); });
}
}

namespace Detail
{
TableCell ListCell(std::string_view& rest)
{
    const size_t end = std::min(rest.find('|'), rest.size());
    TableCell cell{0, rest.substr(0, end)};
    std::from_chars(rest.data(), rest.data() + end, cell.number);
    rest.remove_prefix(std::min(end + 1, rest.size()));
    return cell;
}

glm::vec4 ReadColour(std::string_view text)
{
    uint32_t rgba = 0;
    if (text.size() == 9) std::from_chars(text.data() + 1, text.data() + text.size(), rgba, 16);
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
    for (const auto& forget : std::exchange(Database().forget, {}))
        forget();
    for (const TableType& type : Types())
        type.make(0);
    Database().texts.Clear();
    Database().localeTexts.Clear();
}

void TableDatabase::AtUnload(std::function<void()> forget) { Database().forget.push_back(std::move(forget)); }

void TableDatabase::SetLocaleLoader(LocaleLoader loader)
{
    if (!loader) Database().locale.clear(); // otherwise the next Load would ask for its texts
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
