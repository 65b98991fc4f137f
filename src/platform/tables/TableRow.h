#pragma once
#include "tables/TableKeys.h"

// A table is a struct with one line per column. Its rows are called entities here, as in the game's database; they are
// read as plain members and never change:
//
//     struct ItemLimit final : Platform::TableRow<ItemLimit>
//     {
//         COLUMN(int32_t, ItemId)
//         COLUMN(uint8_t, Kind, EnumLimitTypes) // text tables may write its members instead of numbers
//         KEY(Key_Id, ItemId)                   // ItemLimit::GetEntityByKeyKey_Id(11200)
//         INDEX(Index_Id, ItemId)               // ItemLimit::FindEntitiesByIndexIndex_Id(IndexRange::Less, 100)
//     };
//
// The names of keys and indices come from the game's database, too: that is why "Key" and "Index" stand twice.
#define COLUMN(Type, Name, ...)                                                                                        \
    Type Name{};                                                                                                       \
    static inline const bool Name##Listed = Platform::Detail::AddColumn<&Self::Name __VA_OPT__(, ) __VA_ARGS__>(#Name);

// Finds the first row with this value; null if there is none.
#define KEY(Name, Column)                                                                                              \
    static const Self* GetEntityByKey##Name(const decltype(Self::Column)& value)                                       \
    {                                                                                                                  \
        return Platform::Detail::Key<Self, &Self::Column>::Find(value);                                                \
    }

// A key that several rows may share. Also finds all of them, in table order.
#define SHARED_KEY(Name, Column)                                                                                       \
    KEY(Name, Column)                                                                                                  \
    static std::span<const Self* const> GetEntitiesByKey##Name(const decltype(Self::Column)& value)                    \
    {                                                                                                                  \
        return Platform::Detail::Index<Self, &Self::Column>::Find(Platform::IndexRange::Equal, value, {});             \
    }

// A key of two columns, which also works with the first one alone.
#define DOUBLE_KEY(Name, First, Second)                                                                                \
    KEY(Name, First)                                                                                                   \
    static const Self* GetEntityByKey##Name(const decltype(Self::First)& first, const decltype(Self::Second)& second)  \
    {                                                                                                                  \
        return Platform::Detail::Key<Self, &Self::First, &Self::Second>::Find(first, second);                          \
    }

// Finds rows by the value of a column, equal ones in table order. The list is valid until the database unloads.
#define INDEX(Name, Column)                                                                                            \
    static std::span<const Self* const> FindEntitiesByIndex##Name(                                                     \
        Platform::IndexRange range, const decltype(Self::Column)& value, const decltype(Self::Column)& last = {})      \
    {                                                                                                                  \
        return Platform::Detail::Index<Self, &Self::Column>::Find(range, value, last);                                 \
    }

namespace Platform
{
struct EveryRow // a filter that accepts all rows
{
    bool operator()(const TableRowBase&) const { return true; }
};

// Static access to a table. Rows stay in place until the database unloads; a default-constructed row belongs to no
// table.
template<class T> struct TableRow : TableRowBase
{
    using Self = T;

    static std::span<const T> All() { return _rows; }
    static TableId MetaId() { return _id; } // of the table
    static int32_t CountEntities() { return int32_t(_rows.size()); }

    // All GetEntity return null if there is no such row.
    static const T* GetEntity(int32_t index) { return size_t(index) < _rows.size() ? &_rows[size_t(index)] : nullptr; }
    static const T* GetEntity(std::string_view name)
    {
        return name.empty() ? nullptr : Detail::Key<T, &T::name>::Find(name);
    }

    template<class Filter = EveryRow> static const T* FindEntity(Filter accepts = {})
    {
        const auto row = std::find_if(_rows.begin(), _rows.end(), accepts);
        return row == _rows.end() ? nullptr : &*row;
    }
    template<class Filter = EveryRow> static std::vector<const T*> FindEntities(Filter accepts = {})
    {
        std::vector<const T*> result;
        FindEntities(accepts, result);
        return result;
    }
    template<class Filter> static void FindEntities(Filter accepts, std::vector<const T*>& result)
    {
        result.clear();
        for (const T& row : _rows)
            if (accepts(row)) result.push_back(&row);
    }
    // `compare` returns a negative number, zero or a positive one.
    template<class Filter, class Compare>
    static void FindEntities(Filter accepts, std::vector<const T*>& result, Compare compare)
    {
        FindEntities(accepts, result);
        std::sort(result.begin(), result.end(), [&](const T* a, const T* b) {
            const int order = compare(*a, *b);
            return order ? order < 0 : a < b;
        });
    }
    template<class Action, class Filter = EveryRow> static void ForEachEntity(Action action, Filter accepts = {})
    {
        for (const T& row : _rows)
            if (accepts(row)) action(row);
    }
    template<class Action, class Filter, class Compare>
    static void ForEachEntity(Action action, Filter accepts, Compare compare)
    {
        std::vector<const T*> rows;
        FindEntities(accepts, rows, compare);
        for (const T* row : rows)
            action(*row);
    }

    int32_t Position() const // index in the table, -1 for a row outside of it
    {
        const auto* row = static_cast<const T*>(this);
        return std::less()(row, _rows.data()) || !std::less()(row, _rows.data() + _rows.size())
                   ? -1
                   : int32_t(row - _rows.data());
    }
    // Identifies a row as long as the database stays loaded. `second` is its index plus 1; 0 = it is in no table.
    TableId EntityId() const { return {.first = _id.first, .second = uint64_t(Position() + 1)}; }
    static const T* GetEntity(TableId row)
    {
        return row.first == _id.first ? GetEntity(int32_t(row.second) - 1) : nullptr;
    }

private:
    friend class TableDatabase;
    static inline std::vector<T> _rows;
    static inline TableId _id;
};
}
