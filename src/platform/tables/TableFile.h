#pragma once
#include "tables/TableDatabase.h"

struct sqlite3;
struct sqlite3_stmt;

namespace Platform
{
// The file format of tables: an SQLite file followed by its SHA-256, which any SQLite browser opens. Each table has the
// column "row name" before its own ones; the table "Ids" has the ID and name of each table and column.
// Operations throw std::runtime_error.
class TableFileReader
{
public:
    explicit TableFileReader(std::string_view file); // the bytes must outlive it
    ~TableFileReader();
    TableFileReader(const TableFileReader&) = delete;

    std::string NameOf(TableId id) const; // "ItemData" or "ItemData.Id"; empty if unknown
    size_t CountRows(std::string_view table) const;
    // Calls `row` for each row in the order of the table, with its name and the given columns. Texts live until the
    // next row.
    void Read(std::string_view table, std::span<const std::string> columns,
              const std::function<void(std::span<const TableCell>)>& row) const;

private:
    sqlite3* _file = nullptr;
};

class TableFileWriter
{
public:
    TableFileWriter();
    ~TableFileWriter();
    TableFileWriter(const TableFileWriter&) = delete;

    void BeginTable(const TableType& table, std::span<const std::string_view> columns);
    // Name, then columns; a cell with text is one, even if the text is empty.
    void AddRow(std::span<const TableCell> cells);
    std::string Finish();

private:
    sqlite3* _file = nullptr;
    sqlite3_stmt* _insert = nullptr;
};
}
