#include "data/Tables.h"
#include "Steps.h"
#include "assets/Assets.h"
#include "data/TableChecks.h"
#include "locale/Languages.h"
#include "locale/Translations.h"
#include "machine/Files.h"
#include "tables/TableFile.h"
#include "tables/TableText.h"
#include <fmt/format.h>
#include <mutex>

using namespace Platform;
using namespace GameMain;

namespace
{
// Returns a description of all table columns. If it changes, the tables are compiled again.
std::string DescribeColumns()
{
    std::string columns;
    for (const TableType& type : TableDatabase::Types())
    {
        columns += fmt::format("{} ", type.name);
        for (const TableColumn& column : *type.columns)
            columns += fmt::format("{} {} {} ", column.name, int(column.kind), column.max);
    }
    return columns;
}

// Compiles the tables and checks that the game can use them.
CompiledTables Compile(const std::vector<std::filesystem::path>& files)
{
    std::vector<std::string> errors;
    const auto tables = ReadTables(files, errors);
    for (const TableType& type : TableDatabase::Types())
        if (const auto table = tables.find(type.name); table != tables.end() && !type.languages.empty())
            fmt::print("{}\n", DescribeProgress(type.name, table->second));
    CompiledTables compiled = CompileTables(tables);
    std::ranges::move(errors, std::back_inserter(compiled.errors));
    if (!compiled.errors.empty()) return compiled;
    if (const auto error = TableDatabase::Load(compiled.database))
        compiled.errors.push_back(*error);
    else
        compiled.errors = MetaData::CheckTables();
    TableDatabase::Unload();
    return compiled;
}

// Returns an asset of the last build, or an empty text.
std::string ReadBuiltAsset(const std::string& address)
{
    return Files::Read(fmt::format("{}/{}", Assets::FolderBesideProgram(), address)).value_or("");
}

// Prints the rows whose name or first column with an ID is `key`, and their texts in all languages.
void PrintRows(const TableType& type, const std::string& key, const TableFileReader& file)
{
    std::vector<std::string> names;
    for (const TableColumn& column : *type.columns)
        names.emplace_back(column.name);
    const size_t idColumn = size_t(
        std::ranges::find_if(names, [](const std::string& name) { return name.ends_with("Id"); }) - names.begin());
    file.Read(type.name, names, [&](std::span<const TableCell> cells) {
        // The first cell is the name of the row.
        const bool hasId = idColumn < names.size() && fmt::to_string(cells[idColumn + 1].number) == key;
        if (!hasId && cells[0].text != key) return;
        fmt::print("{}\n", cells[0].text);
        for (size_t i = 0; i < names.size(); ++i)
            fmt::print("  {:20} {}\n", names[i], FormatCell((*type.columns)[i], cells[i + 1]));
        for (std::string_view code : type.languages)
            TableFileReader(ReadBuiltAsset(MetaData::TextsAddress(code)))
                .Read(type.name, std::array{std::string("text")}, [&](std::span<const TableCell> text) {
                    if (text[0].text == key) fmt::print("  {:20} {}\n", code, text[1].text);
                });
    });
}
}

void MakeTables(AssetBuild& build)
{
    MetaData::RegisterTables();
    std::vector<std::filesystem::path> files;
    for (const std::string& file : build.Take("tables"))
        files.push_back(build.Path(file));
    if (files.empty()) return;
    // The first product that has changed compiles the tables for all.
    const auto compileOnce = [files, once = std::make_shared<std::once_flag>(),
                              tables = std::make_shared<CompiledTables>()]() -> const CompiledTables& {
        std::call_once(*once, [&] { *tables = Compile(files); });
        return *tables;
    };
    const std::string recipe = DescribeColumns();
    build.Add({std::string(MetaData::DatabaseAddress), "bytes", files, recipe, [compileOnce] {
                   std::string errors;
                   for (const std::string& error : compileOnce().errors)
                       errors += "\n  tables/" + error;
                   if (!errors.empty()) throw std::runtime_error(errors);
                   return compileOnce().database;
               }});
    for (std::string_view code : LanguageCodes)
        build.Add({MetaData::TextsAddress(code), "bytes", files, recipe,
                   [compileOnce, code] { return compileOnce().languages.at(std::string(code)); }});
}

int ListTables(std::span<const std::string>)
{
    MetaData::RegisterTables();
    const std::string database = ReadBuiltAsset(std::string(MetaData::DatabaseAddress));
    const TableFileReader file(database);
    for (const TableType& type : TableDatabase::Types())
        fmt::print("{:6} {}\n", file.CountRows(type.name), type.name);
    return 0;
}

int ShowRow(std::span<const std::string> arguments)
{
    MetaData::RegisterTables();
    const auto types = TableDatabase::Types();
    const auto type = arguments.size() == 2 ? std::ranges::find(types, arguments[0], &TableType::name) : types.end();
    if (type == types.end())
    {
        fmt::print(stderr, "assetc row TABLE ID\n");
        return 2;
    }
    const std::string database = ReadBuiltAsset(std::string(MetaData::DatabaseAddress));
    PrintRows(*type, arguments[1], TableFileReader(database));
    return 0;
}
