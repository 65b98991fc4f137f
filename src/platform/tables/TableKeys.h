#pragma once
#include "tables/TableColumn.h"
#include "tables/TableDatabase.h"
#include <algorithm>
#include <bit>

namespace Platform
{
enum class IndexRange : uint8_t { Equal, Greater, GreaterOrEqual, Less, LessOrEqual, Between }; // both ends included

namespace Detail
{
template<class V> uint64_t HashOf(const V& value)
{
    if constexpr (std::is_convertible_v<V, std::string_view>)
        return std::hash<std::string_view>()(value);
    else
        return uint64_t(value);
}

// Finds the first row whose columns have the given values. Built on first use: open addressing, at most half full.
template<class T, auto... Columns> class Key
{
public:
    template<class... V> static const T* Find(const V&... values)
    {
        if (_slots.empty()) Build();
        return Slot(values...);
    }

private:
    template<class... V> static const T*& Slot(const V&... values)
    {
        uint64_t hash = 0;
        ((hash = (hash ^ HashOf(values)) * 0x9E3779B97F4A7C15), ...);
        for (size_t i = hash >> _shift;; i = (i + 1) & (_slots.size() - 1))
            if (const T*& row = _slots[i]; !row || ((row->*Columns == values) && ...)) return row;
    }
    static void Build()
    {
        const std::span<const T> rows = T::All();
        _slots.resize(std::bit_ceil(rows.size() * 2 + 2));
        _shift = 64 - std::countr_zero(_slots.size());
        for (const T& row : rows)
            if (const T*& slot = Slot(row.*Columns...); !slot) slot = &row;
        TableDatabase::AtUnload([] { _slots = {}; });
    }
    static inline std::vector<const T*> _slots;
    static inline int _shift = 0;
};

// Finds rows by the value of a column, equal ones in table order. Built on first use.
template<class T, auto Column> class Index
{
public:
    using Value = MemberOf<decltype(Column)>::Value;

    static std::span<const T* const> Find(IndexRange range, const Value& value, const Value& last)
    {
        if (!_built) Build();
        using enum IndexRange;
        const auto before = [](const T* row, const Value& v) { return row->*Column < v; };
        const auto after = [](const Value& v, const T* row) { return v < row->*Column; };
        auto from = _rows.begin(), to = _rows.end();
        if (range == Less)
            to = std::lower_bound(from, to, value, before);
        else if (range == LessOrEqual)
            to = std::upper_bound(from, to, value, after);
        else if (range == Greater)
            from = std::upper_bound(from, to, value, after);
        else
            from = std::lower_bound(from, to, value, before);
        if (range == Equal || range == Between) to = std::upper_bound(from, to, range == Equal ? value : last, after);
        return {from, to};
    }

private:
    static void Build()
    {
        for (const T& row : T::All())
            _rows.push_back(&row);
        std::sort(_rows.begin(), _rows.end(),
                  [](const T* a, const T* b) { return a->*Column == b->*Column ? a < b : a->*Column < b->*Column; });
        _built = true;
        TableDatabase::AtUnload([] {
            _rows = {};
            _built = false;
        });
    }
    static inline std::vector<const T*> _rows;
    static inline bool _built = false; // an empty table has no rows either
};
}
}
