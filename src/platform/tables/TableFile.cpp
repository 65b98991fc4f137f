#include "tables/TableFile.h"
#include "text/Crypto.h"
#include <fmt/format.h>
#include <sqlite3.h>
#include <stdexcept>
#include <utility>

namespace Platform
{
namespace
{
constexpr size_t HashSize = 32;

void Check(sqlite3* file, int result)
{
    if (result != SQLITE_OK && result != SQLITE_DONE && result != SQLITE_ROW)
        throw std::runtime_error(sqlite3_errmsg(file));
}

sqlite3* OpenEmpty()
{
    sqlite3* file = nullptr;
    if (sqlite3_open(":memory:", &file) == SQLITE_OK) return file;
    sqlite3_close(file);
    throw std::runtime_error("no memory for the tables");
}

struct Statement
{
    Statement(sqlite3* file, const std::string& sql) : _file(file)
    {
        Check(file, sqlite3_prepare_v2(file, sql.c_str(), -1, &_statement, nullptr));
    }
    ~Statement() { sqlite3_finalize(_statement); }
    Statement(const Statement&) = delete;

    bool Step()
    {
        const int result = sqlite3_step(_statement);
        Check(_file, result);
        return result == SQLITE_ROW;
    }
    TableCell Cell(int column) const
    {
        if (sqlite3_column_type(_statement, column) != SQLITE_TEXT)
            return {sqlite3_column_int64(_statement, column), {}};
        const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(_statement, column));
        return {0, {text, size_t(sqlite3_column_bytes(_statement, column))}};
    }
    operator sqlite3_stmt*() const { return _statement; }

private:
    sqlite3* _file;
    sqlite3_stmt* _statement = nullptr;
};

// Quotes a name for a query. Names may come from a file, so a quotation mark in one is doubled.
std::string Quoted(std::string_view name)
{
    std::string quoted = "\"";
    for (const char letter : name)
        quoted.append(letter == '"' ? 2 : 1, letter);
    return quoted + '"';
}
}

TableFileReader::TableFileReader(std::string_view file)
{
    if (file.size() <= HashSize) throw std::runtime_error("the file is cut short");
    const std::string_view tables = file.substr(0, file.size() - HashSize);
    if (TextOf(Sha256(BytesOf(tables))) != file.substr(tables.size())) throw std::runtime_error("the file is damaged");
    _file = OpenEmpty();
    auto* bytes = const_cast<uint8_t*>(BytesOf(tables).data()); // read only, as the flag says
    sqlite3_deserialize(_file, "main", bytes, sqlite3_int64(tables.size()), sqlite3_int64(tables.size()),
                        SQLITE_DESERIALIZE_READONLY);
}

TableFileReader::~TableFileReader() { sqlite3_close(_file); }

std::string TableFileReader::NameOf(TableId id) const
{
    Statement find(_file, "SELECT name FROM Ids WHERE first = ? AND second = ?");
    sqlite3_bind_int64(find, 1, sqlite3_int64(id.first));
    sqlite3_bind_int64(find, 2, sqlite3_int64(id.second));
    return find.Step() ? std::string(find.Cell(0).text) : std::string();
}

size_t TableFileReader::CountRows(std::string_view table) const
{
    Statement count(_file, "SELECT count(*) FROM " + Quoted(table));
    return count.Step() ? size_t(count.Cell(0).number) : 0;
}

void TableFileReader::Read(std::string_view table, std::span<const std::string> columns,
                           const std::function<void(std::span<const TableCell>)>& row) const
{
    std::string sql = "SELECT \"row name\"";
    for (const std::string& column : columns)
        sql += ", " + Quoted(column);
    Statement rows(_file, fmt::format("{} FROM {} ORDER BY rowid", sql, Quoted(table)));
    std::vector<TableCell> cells(columns.size() + 1);
    while (rows.Step())
    {
        for (size_t i = 0; i < cells.size(); ++i)
            cells[i] = rows.Cell(int(i));
        row(cells);
    }
}

TableFileWriter::TableFileWriter() : _file(OpenEmpty())
{
    Statement(_file,
              "CREATE TABLE Ids (first INTEGER, second INTEGER, name TEXT, PRIMARY KEY (first, second)) WITHOUT ROWID")
        .Step();
    Statement(_file, "BEGIN").Step();
}

TableFileWriter::~TableFileWriter()
{
    sqlite3_finalize(_insert);
    sqlite3_close(_file);
}

void TableFileWriter::BeginTable(const TableType& table, std::span<const std::string_view> columns)
{
    std::string names = "\"row name\"", places = "?";
    const auto addId = [&](TableId id, const std::string& name) {
        Statement(_file,
                  fmt::format("INSERT INTO Ids VALUES ({}, {}, '{}')", int64_t(id.first), int64_t(id.second), name))
            .Step();
    };
    addId(table.id, std::string(table.name));
    for (std::string_view column : columns)
    {
        names += ", " + Quoted(column);
        places += ", ?";
        const std::string full = fmt::format("{}.{}", table.name, column);
        addId(TableDatabase::IdOf(full), full);
    }
    Statement(_file, fmt::format("CREATE TABLE {} ({})", Quoted(table.name), names)).Step();
    sqlite3_finalize(_insert);
    _insert = nullptr;
    Check(_file,
          sqlite3_prepare_v2(_file, fmt::format("INSERT INTO {} VALUES ({})", Quoted(table.name), places).c_str(), -1,
                             &_insert, nullptr));
}

void TableFileWriter::AddRow(std::span<const TableCell> cells)
{
    for (int i = 0; i < int(cells.size()); ++i)
        if (const TableCell& cell = cells[size_t(i)]; cell.text.data())
            sqlite3_bind_text(_insert, i + 1, cell.text.data(), int(cell.text.size()), SQLITE_STATIC);
        else
            sqlite3_bind_int64(_insert, i + 1, cell.number);
    sqlite3_step(_insert);
    Check(_file, sqlite3_reset(_insert));
}

std::string TableFileWriter::Finish()
{
    sqlite3_finalize(std::exchange(_insert, nullptr));
    Statement(_file, "COMMIT").Step();
    sqlite3_int64 size = 0;
    const std::unique_ptr<uint8_t, void (*)(void*)> tables(sqlite3_serialize(_file, "main", &size, 0), sqlite3_free);
    std::string file(TextOf({tables.get(), size_t(size)}));
    return file.append(TextOf(Sha256(BytesOf(file))));
}
}
