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
constexpr size_t HashSize = 32; // bytes of a SHA-256

void Check(sqlite3* database, int result)
{
    if (result != SQLITE_OK && result != SQLITE_DONE && result != SQLITE_ROW)
        throw std::runtime_error(sqlite3_errmsg(database));
}

sqlite3* OpenEmpty()
{
    sqlite3* database = nullptr;
    if (sqlite3_open(":memory:", &database) == SQLITE_OK) return database;
    sqlite3_close(database);
    throw std::runtime_error("no memory for the tables");
}

constexpr int ToItsEnd = -1; // length of a text for SQLite

struct Statement
{
    Statement(sqlite3* database, const std::string& sql) : _database(database)
    {
        Check(database, sqlite3_prepare_v2(database, sql.c_str(), ToItsEnd, &_statement, nullptr));
    }
    ~Statement() { sqlite3_finalize(_statement); }
    Statement(const Statement&) = delete;

    bool Step() // runs it up to its next row; false = there are no more rows
    {
        const int result = sqlite3_step(_statement);
        Check(_database, result);
        return result == SQLITE_ROW;
    }
    TableCell Cell(int column) const
    {
        if (sqlite3_column_type(_statement, column) != SQLITE_TEXT)
            return {.number = sqlite3_column_int64(_statement, column), .text = {}};
        const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(_statement, column));
        return {.number = 0, .text = {text, size_t(sqlite3_column_bytes(_statement, column))}};
    }
    operator sqlite3_stmt*() const { return _statement; }

private:
    sqlite3* _database;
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
    _database = OpenEmpty();
    auto* bytes = const_cast<uint8_t*>(BytesOf(tables).data()); // read only, as the flag says
    sqlite3_deserialize(_database, "main", bytes, sqlite3_int64(tables.size()), sqlite3_int64(tables.size()),
                        SQLITE_DESERIALIZE_READONLY);
}

TableFileReader::~TableFileReader() { sqlite3_close(_database); }

std::string TableFileReader::NameOf(TableId id) const
{
    Statement find(_database, "SELECT name FROM Ids WHERE first = ? AND second = ?");
    sqlite3_bind_int64(find, 1, sqlite3_int64(id.first));
    sqlite3_bind_int64(find, 2, sqlite3_int64(id.second));
    return find.Step() ? std::string(find.Cell(0).text) : std::string();
}

size_t TableFileReader::CountRows(std::string_view table) const
{
    Statement count(_database, "SELECT count(*) FROM " + Quoted(table));
    return count.Step() ? size_t(count.Cell(0).number) : 0;
}

void TableFileReader::Read(std::string_view table, std::span<const std::string> columns,
                           const std::function<void(std::span<const TableCell>)>& useRow) const
{
    std::string sql = "SELECT \"row name\"";
    for (const std::string& column : columns)
        sql += ", " + Quoted(column);
    Statement rows(_database, fmt::format("{} FROM {} ORDER BY rowid", sql, Quoted(table)));
    std::vector<TableCell> cells(columns.size() + 1);
    while (rows.Step())
    {
        for (size_t i = 0; i < cells.size(); ++i)
            cells[i] = rows.Cell(int(i));
        useRow(cells);
    }
}

TableFileWriter::TableFileWriter() : _database(OpenEmpty())
{
    Statement(_database,
              "CREATE TABLE Ids (first INTEGER, second INTEGER, name TEXT, PRIMARY KEY (first, second)) WITHOUT ROWID")
        .Step();
    Statement(_database, "BEGIN").Step();
}

TableFileWriter::~TableFileWriter()
{
    sqlite3_finalize(_insert);
    sqlite3_close(_database);
}

void TableFileWriter::BeginTable(const TableType& table, std::span<const std::string_view> columns)
{
    std::string names = "\"row name\"", parameters = "?"; // for the columns and for their values
    const auto addId = [&](TableId id, const std::string& name) {
        Statement(_database,
                  fmt::format("INSERT INTO Ids VALUES ({}, {}, '{}')", int64_t(id.first), int64_t(id.second), name))
            .Step();
    };
    addId(table.id, std::string(table.name));
    for (std::string_view column : columns)
    {
        names += ", " + Quoted(column);
        parameters += ", ?";
        const std::string full = fmt::format("{}.{}", table.name, column);
        addId(TableDatabase::IdOf(full), full);
    }
    Statement(_database, fmt::format("CREATE TABLE {} ({})", Quoted(table.name), names)).Step();
    sqlite3_finalize(_insert);
    _insert = nullptr;
    Check(_database, sqlite3_prepare_v2(
                         _database, fmt::format("INSERT INTO {} VALUES ({})", Quoted(table.name), parameters).c_str(),
                         ToItsEnd, &_insert, nullptr));
}

void TableFileWriter::AddRow(std::span<const TableCell> cells)
{
    int parameter = 1; // SQLite counts them from 1
    for (const TableCell& cell : cells)
    {
        if (cell.IsText())
            sqlite3_bind_text(_insert, parameter, cell.text.data(), int(cell.text.size()), SQLITE_STATIC);
        else
            sqlite3_bind_int64(_insert, parameter, cell.number);
        ++parameter;
    }
    sqlite3_step(_insert); // sqlite3_reset returns its error
    Check(_database, sqlite3_reset(_insert));
}

std::string TableFileWriter::Finish()
{
    sqlite3_finalize(std::exchange(_insert, nullptr));
    Statement(_database, "COMMIT").Step();
    sqlite3_int64 size = 0;
    const std::unique_ptr<uint8_t, void (*)(void*)> tables(sqlite3_serialize(_database, "main", &size, 0),
                                                           sqlite3_free);
    std::string file(TextOf({tables.get(), size_t(size)}));
    return file.append(TextOf(Sha256(BytesOf(file))));
}
}
