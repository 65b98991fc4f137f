#pragma once
#include "tables/TableColumn.h"
#include <functional>
#include <optional>

namespace Platform
{
struct TableId
{
    uint64_t first = 0, second = 0;
    bool operator==(const TableId&) const = default;
};

// A table as loader and compiler see it.
struct TableType
{
    std::string_view name;
    TableId id;
    const std::vector<TableColumn>* columns;
    std::span<const std::string_view> languages; // of localized texts, each language a column of the text table
    TableRowBase* (*make)(size_t rows);          // replaces all rows
    size_t rowSize;
    void (*clearTexts)(); // these two are null without languages
    void (*setText)(std::string_view name, std::string_view text);
};

// The read-only tables of the game: one SQLite file, read once into the rows of the registered tables. Main thread
// only.
class TableDatabase
{
public:
    // `id` identifies the table in the file; by default it follows from the name.
    template<class T> static void Register(std::string_view name, TableId id = {})
    {
        TableType type{
            name,   id == TableId() ? IdOf(name) : id, &Detail::ColumnsOf<T>(), {}, &MakeRows<T>, sizeof(T), nullptr,
            nullptr};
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
    static TableId IdOf(std::string_view name); // "Table" or "Table.Column"

    // Replaces the loaded tables. If the file is refused, returns the reason, and nothing is loaded.
    static std::optional<std::string> Load(std::string_view file);
    static void Unload();
    // Calls `forget` once, before the rows are freed. Code that keeps pointers to rows must drop them there.
    static void AtUnload(std::function<void()> forget);

    // Returns the file of one language, asked for as ("Locale", "en"); none if there is no such file.
    using LocaleLoader = std::function<std::optional<std::string>(std::string_view part, std::string_view code)>;
    static void SetLocaleLoader(LocaleLoader loader);
    static void SetLocale(std::string_view code); // frees the texts of the previous language
    static const std::string& CurrentLocale();
    static std::string_view KeepText(std::string_view text); // copies it; valid until the language changes

private:
    static void AddType(const TableType& type);
    template<class T> static TableRowBase* MakeRows(size_t rows)
    {
        T::_rows = std::vector<T>(rows);
        return T::_rows.data();
    }
};
}
