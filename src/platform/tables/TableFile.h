#pragma once
#include "tables/TableDatabase.h"

struct sqlite3;
struct sqlite3_stmt;

namespace Platform
{
// The file format of tables: an SQLite file with its SHA-256 appended. SQLite browsers open it all the same. Each table
// has the column "row name" before its own ones; the table "Ids" has the ID and name of each table and column.
// All functions of the reader and the writer throw std::runtime_error if they fail.
class TableFileReader
{
public:
    explicit TableFileReader(std::string_view file); // the bytes must outlive it
    ~TableFileReader();
    TableFileReader(const TableFileReader&) = delete;

    std::string NameOf(TableId id) const; // "ItemData" or "ItemData.Id"; empty if unknown
    size_t CountRows(std::string_view table) const;
    // Calls `useRow` for each row in the order of the table. The first cell is the row's name, the others are the given
    // columns. Their texts are valid only inside the call.
    void Read(std::string_view table, std::span<const std::string> columns,
              const std::function<void(std::span<const TableCell>)>& useRow) const;

private:
    sqlite3* _database = nullptr;
};

class TableFileWriter
{
public:
    TableFileWriter();
    ~TableFileWriter();
    TableFileWriter(const TableFileWriter&) = delete;

    void BeginTable(const TableType& table, std::span<const std::string_view> columns);
    void AddRow(std::span<const TableCell> cells); // the row's name, then its columns
    std::string Finish();                          // returns the file

private:
    sqlite3* _database = nullptr;
    sqlite3_stmt* _insert = nullptr; // adds a row to the current table; null before the first one
};
}
