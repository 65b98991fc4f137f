#pragma once
#include "tables/TableDatabase.h"
#include <map>

namespace Platform
{
struct CompiledTables
{
    std::string database;                                      // a file for TableDatabase::Load
    std::map<std::string, std::string, std::less<>> languages; // files with the texts, by the language's code
    std::vector<std::string> errors; // "ItemData.csv:14: Size: ..."; if there are any, the rest is unusable
};

// Compiles text tables for the registered tables; `texts` has their contents by table name. They are CSV files with the
// names of the columns in the first line, `name` being the row's name. A missing column holds 0 or an empty text; a
// missing table has no rows. Numbers may be written as members of the column's enumerations, joined by "|"; colours as
// "#RRGGBB" or "#RRGGBBAA". In a table of texts, the first column after `name` must be the language from which the
// others are translated: it replaces missing translations.
CompiledTables CompileTables(const std::map<std::string, std::string, std::less<>>& texts);

// Returns a cell as it is written in a text table.
std::string FormatCell(const TableColumn& column, const TableCell& cell);
}
