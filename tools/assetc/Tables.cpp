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
std::string Schema()
{
    std::string schema;
    for (const TableType& type : TableDatabase::Types())
    {
        schema += fmt::format("{} ", type.name);
        for (const TableColumn& column : *type.columns)
            schema += fmt::format("{} {} {} ", column.name, int(column.kind), column.max);
    }
    return schema;
}

CompiledTables Compile(const std::vector<std::filesystem::path>& files)
{
    std::vector<std::string> errors;
    const auto tables = ReadTables(files, errors);
    for (const TableType& type : TableDatabase::Types())
        if (const auto table = tables.find(type.name); table != tables.end() && !type.languages.empty())
            fmt::print("{}\n", DescribeProgress(type.name, table->second));
    CompiledTables made = CompileTables(tables);
    std::ranges::move(errors, std::back_inserter(made.errors));
    if (!made.errors.empty()) return made;
    if (const auto refused = TableDatabase::Load(made.database))
        made.errors.push_back(*refused);
    else
        made.errors = MetaData::CheckTables();
    TableDatabase::Unload();
    return made;
}

std::string ReadBuilt(const std::string& address)
{
    return Files::Read(fmt::format("{}/{}", Assets::FolderBesideProgram(), address)).value_or("");
}

// Prints the rows whose name or first ID is the key.
void PrintRows(const TableType& type, const std::string& key, const TableFileReader& file)
{
    std::vector<std::string> names;
    for (const TableColumn& column : *type.columns)
        names.emplace_back(column.name);
    const auto id =
        std::ranges::find_if(names, [](const std::string& name) { return name.ends_with("Id"); }) - names.begin();
    file.Read(type.name, names, [&](std::span<const TableCell> cells) {
        const bool hasId = size_t(id) < names.size() && fmt::to_string(cells[size_t(id) + 1].number) == key;
        if (!hasId && cells[0].text != key) return;
        fmt::print("{}\n", cells[0].text);
        for (size_t i = 0; i < names.size(); ++i)
            fmt::print("  {:20} {}\n", names[i], FormatCell((*type.columns)[i], cells[i + 1]));
        for (std::string_view code : type.languages)
            TableFileReader(ReadBuilt(MetaData::TextsAddress("Locale", code)))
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
    const auto made = [files, once = std::make_shared<std::once_flag>(),
                       all = std::make_shared<CompiledTables>()]() -> const CompiledTables& {
        std::call_once(*once, [&] { *all = Compile(files); });
        return *all;
    };
    const std::string schema = Schema();
    build.Add({std::string(MetaData::DatabaseAddress), "bytes", files, schema, [made] {
                   std::string errors;
                   for (const std::string& error : made().errors)
                       errors += "\n  tables/" + error;
                   if (!errors.empty()) throw std::runtime_error(errors);
                   return made().database;
               }});
    for (std::string_view code : LanguageCodes)
        build.Add({MetaData::TextsAddress("Locale", code), "bytes", files, schema,
                   [made, code] { return made().languages.at(std::string(code)); }});
}

int ListTables(std::span<const std::string>)
{
    MetaData::RegisterTables();
    const std::string database = ReadBuilt(std::string(MetaData::DatabaseAddress));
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
    const std::string database = ReadBuilt(std::string(MetaData::DatabaseAddress));
    PrintRows(*type, arguments[1], TableFileReader(database));
    return 0;
}
