#pragma once
#include "runtime/Enumeration.h"
#include <glm/vec4.hpp>
#include <limits>
#include <string>
#include <vector>

namespace Platform
{
// A value as the file holds it: whole numbers, booleans and enumerations as a number, all else as text.
struct TableCell
{
    int64_t number = 0;
    std::string_view text; // lives as long as the loaded database; its data() is null for a number

    bool IsText() const { return text.data() != nullptr; } // also if the text is empty
};

struct TableRowBase
{
    std::string_view name; // may be empty: then GetEntity(name) never finds the row
};

enum class ColumnKind : uint8_t { Number, Text, Numbers, Colour };

using EnumNames = std::span<const EnumEntry> (*)(); // returns the members of an enumeration

// A column, as the loader and the compiler of text tables see it. The rows themselves are plain structs.
struct TableColumn
{
    std::string_view name;
    ColumnKind kind;
    void (*set)(TableRowBase& row, const TableCell& cell); // stores the value in the row's member
    int64_t min = 0, max = 0;                              // range of a number, or of each number in a list
    // Enumerations whose members text tables may write instead of numbers. If several have such a member, the first
    // wins.
    std::vector<EnumNames> names = {};
};

// Refers to a row of another table by that row's name.
template<class T> struct Relation
{
    std::string_view name;
    const T* Get() const { return T::GetEntity(name); } // null if there is no such row
};

namespace Detail
{
ENUMERATION(Truth, uint8_t, FALSE, TRUE) // how text tables write a bool

TableCell TakeListEntry(std::string_view& rest); // removes the first entry from a list such as "1|16|1024", returns it
glm::vec4 ReadColour(std::string_view text);     // "#RRGGBBAA"

// Says how a member of type V is stored in a cell. This one is for numbers and enumerations.
template<class V> struct CellTraits
{
    static constexpr ColumnKind Kind = ColumnKind::Number;
    using Element = V;
    static void Set(V& value, const TableCell& cell) { value = V(cell.number); }
};
template<> struct CellTraits<std::string_view>
{
    static constexpr ColumnKind Kind = ColumnKind::Text;
    static void Set(std::string_view& value, const TableCell& cell) { value = cell.text; }
};
template<class T> struct CellTraits<Relation<T>>
{
    static constexpr ColumnKind Kind = ColumnKind::Text;
    static void Set(Relation<T>& value, const TableCell& cell) { value.name = cell.text; }
};
template<> struct CellTraits<glm::vec4>
{
    static constexpr ColumnKind Kind = ColumnKind::Colour;
    static void Set(glm::vec4& value, const TableCell& cell) { value = ReadColour(cell.text); }
};
template<class V> struct CellTraits<std::vector<V>>
{
    static constexpr ColumnKind Kind =
        CellTraits<V>::Kind == ColumnKind::Number ? ColumnKind::Numbers : ColumnKind::Text;
    using Element = V;
    static void Set(std::vector<V>& values, const TableCell& cell)
    {
        for (std::string_view rest = cell.text; !rest.empty();)
            CellTraits<V>::Set(values.emplace_back(), TakeListEntry(rest));
    }
};

// Takes a pointer to a member apart.
template<class> struct MemberTraits;
template<class T, class V> struct MemberTraits<V T::*>
{
    using Row = T;
    using Value = V;
};

template<class T> std::vector<TableColumn>& ColumnsOf()
{
    static std::vector<TableColumn> columns;
    return columns;
}

// Fills in the range of the values, and their names if the column has none of its own.
template<class V> void DescribeNumber(TableColumn& column)
{
    if constexpr (std::is_enum_v<V>)
    {
        DescribeNumber<std::underlying_type_t<V>>(column);
        if constexpr (NamedEnum<V>)
            if (column.names.empty()) column.names = {&EnumEntries<V>};
    }
    else
    {
        column.min = std::numeric_limits<V>::min();
        column.max = int64_t(std::numeric_limits<V>::max());
        if constexpr (std::is_same_v<V, bool>) column.names.push_back(&EnumEntries<Truth>);
    }
}

// Adds a column to ColumnsOf its table. Each COLUMN does this before main begins.
template<auto Member, class... Names> bool AddColumn(std::string_view name)
{
    using Row = MemberTraits<decltype(Member)>::Row;
    using Cell = CellTraits<typename MemberTraits<decltype(Member)>::Value>;
    const auto set = [](TableRowBase& row, const TableCell& cell) { Cell::Set(static_cast<Row&>(row).*Member, cell); };
    TableColumn column{.name = name, .kind = Cell::Kind, .set = set};
    column.names = {&EnumEntries<Names>...};
    if constexpr (Cell::Kind == ColumnKind::Number || Cell::Kind == ColumnKind::Numbers)
        DescribeNumber<typename Cell::Element>(column);
    ColumnsOf<Row>().push_back(std::move(column));
    return true;
}
}
}
