#pragma once
#include "tables/TableDatabase.h"
#include <map>

namespace Platform
{
struct CompiledTables
{
    std::string database;
    std::map<std::string, std::string, std::less<>> languages; // by code
    std::vector<std::string> errors; // "ItemData.csv:14: Size: ..."; if there are any, the rest is unusable
};

// Compiles text tables (CSV, first line the columns, the first of them `name` where rows have one) for the registered
// tables. A column that is left out holds 0 or nothing; a table that is left out has no rows. Numbers may be written as
// members of the column's enumerations, joined by "|"; colours as "#RRGGBB" or "#RRGGBBAA". A text without translation
// is taken from the first language of its file.
CompiledTables CompileTables(const std::map<std::string, std::string, std::less<>>& texts);

// Returns a cell as it is written in a text table.
std::string ShowCell(const TableColumn& column, const TableCell& cell);
}
