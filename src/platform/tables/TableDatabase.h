#pragma once
#include "tables/TableColumn.h"
#include <functional>
#include <optional>

namespace Platform
{
// Identifies a table, a column or a row: see TableDatabase::IdOf and TableRow::EntityId.
struct TableId
{
    uint64_t first = 0, second = 0;
    bool operator==(const TableId&) const = default;
};

// A table, as the loader and the compiler of text tables see it.
struct TableType
{
    std::string_view name;
    TableId id;
    const std::vector<TableColumn>* columns;
    std::span<const std::string_view> languages; // of localized texts, each language a column of the text table
    TableRowBase* (*makeRows)(size_t count);     // replaces all rows by new ones and returns the first
    size_t rowSize;                              // bytes
    // Both are null for a table without localized texts.
    void (*clearTexts)();
    void (*setText)(std::string_view rowName, std::string_view text);
};

// The read-only tables of the game: one SQLite file, read once into the rows of the registered tables. Main thread
// only.
class TableDatabase
{
public:
    // `id` identifies the table in the file; without one it is IdOf(name).
    template<class T> static void Register(std::string_view name, TableId id = {})
    {
        TableType type{.name = name,
                       .id = id == TableId() ? IdOf(name) : id,
                       .columns = &Detail::ColumnsOf<T>(),
                       .languages = {},
                       .makeRows = &MakeRows<T>,
                       .rowSize = sizeof(T),
                       .clearTexts = nullptr,
                       .setText = nullptr};
        T::_id = type.id;
        if constexpr (requires { T::Languages; })
        {
            type.languages = T::Languages;
            type.clearTexts = [] {
                for (const T& row : T::All())
                    row.LocalizedValue = {};
            };
            type.setText = [](std::string_view key, std::string_view text) {
                if (const T* row = T::GetEntity(key)) row->LocalizedValue = KeepText(text);
            };
        }
        AddType(type);
    }
    static std::span<const TableType> Types();
    static TableId IdOf(std::string_view name); // of "Table" or "Table.Column": a hash of this name

    // Replaces the loaded tables. `file` is the content. If it is refused, returns the reason, and nothing is loaded.
    static std::optional<std::string> Load(std::string_view file);
    static void Unload();
    // Calls `dropPointers` once, before the rows are freed. Code that keeps pointers to rows must clear them there.
    static void AtUnload(std::function<void()> dropPointers);

    // Returns the file with the texts of one language, for ("Locale", "en"); nullopt if there is no such file. `part`
    // belongs to the file's name and is always "Locale".
    using LocaleLoader = std::function<std::optional<std::string>(std::string_view part, std::string_view code)>;
    static void SetLocaleLoader(LocaleLoader loader);
    static void SetLocale(std::string_view code); // frees the texts of the previous language
    static const std::string& CurrentLocale();
    static std::string_view KeepText(std::string_view text); // returns a copy that lives until the language changes

private:
    static void AddType(const TableType& type);
    template<class T> static TableRowBase* MakeRows(size_t count)
    {
        T::_rows = std::vector<T>(count);
        return T::_rows.data();
    }
};
}
