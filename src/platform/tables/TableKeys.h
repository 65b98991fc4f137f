#pragma once
#include "tables/TableColumn.h"
#include "tables/TableDatabase.h"
#include <algorithm>
#include <bit>

namespace Platform
{
// Which values an INDEX looks for, compared with the given one. Between includes both ends.
enum class IndexRange : uint8_t { Equal, Greater, GreaterOrEqual, Less, LessOrEqual, Between };

namespace Detail
{
template<class V> uint64_t HashOf(const V& value)
{
    if constexpr (std::is_convertible_v<V, std::string_view>)
        return std::hash<std::string_view>()(value);
    else
        return uint64_t(value);
}

// Finds the first row whose columns have the given values. A hash table with open addressing, at most half full, which
// is built on first use.
template<class T, auto... Columns> class Key
{
public:
    template<class... V> static const T* Find(const V&... values)
    {
        if (_slots.empty()) Build();
        return FindSlot(values...);
    }

private:
    // Returns the slot of the row with these values, or the free one in which it belongs.
    template<class... V> static const T*& FindSlot(const V&... values)
    {
        constexpr uint64_t GoldenRatio = 0x9E3779B97F4A7C15; // times 2^64: spreads values over the upper bits
        uint64_t hash = 0;
        ((hash = (hash ^ HashOf(values)) * GoldenRatio), ...);
        for (size_t i = hash >> _shift;; i = (i + 1) & (_slots.size() - 1))
            if (const T*& row = _slots[i]; !row || ((row->*Columns == values) && ...)) return row;
    }
    static void Build()
    {
        const std::span<const T> rows = T::All();
        _slots.resize(std::bit_ceil(rows.size() * 2 + 2));
        _shift = 64 - std::countr_zero(_slots.size());
        for (const T& row : rows)
            if (const T*& slot = FindSlot(row.*Columns...); !slot) slot = &row; // the first of equal rows stays
        TableDatabase::AtUnload([] { _slots = {}; });
    }
    static inline std::vector<const T*> _slots; // null = free; their number is a power of two
    static inline int _shift = 0;               // from a hash to the index of its slot
};

// Finds rows by the value of a column, equal ones in table order. A sorted list, built on first use.
template<class T, auto Column> class Index
{
public:
    using Value = MemberTraits<decltype(Column)>::Value;

    static std::span<const T* const> Find(IndexRange range, const Value& value,
                                          const Value& last) // `last`: for Between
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
