#pragma once
#include "tables/TableDatabase.h"

struct sqlite3;
struct sqlite3_stmt;

namespace Platform
{
// The container of tables: an SQLite file with its SHA-256 behind it, which any SQLite browser opens. Each table has the
// column "row name" before its own; the table "Ids" tells by which id a table or column is known.
// Operations throw std::runtime_error.
class TableFileReader
{
public:
    explicit TableFileReader(std::string_view file); // the bytes must outlive it
    ~TableFileReader();
    TableFileReader(const TableFileReader&) = delete;

    std::string NameOf(TableId id) const; // "ItemData" or "ItemData.Id"; empty without such a thing
    size_t CountRows(std::string_view table) const;
    // The row's name, then the wanted columns, in the order of the table. Texts live until the next row.
    void Read(std::string_view table, std::span<const std::string> columns, const std::function<void(std::span<const TableCell>)>& row) const;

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
    void AddRow(std::span<const TableCell> cells); // name, then columns; a cell with text is one, even when empty
    std::string Finish();

private:
    sqlite3* _file = nullptr;
    sqlite3_stmt* _insert = nullptr;
};
}
