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
    std::string_view text; // lives as long as the loaded database
};

struct TableRowBase
{
    std::string_view name; // may be empty; then no look-up by name finds the row
};

enum class ColumnKind : uint8_t { Number, Text, Numbers, Colour };

using EnumNames = std::span<const EnumEntry> (*)();

// A column as loader and compiler see it. The rows themselves are plain structs.
struct TableColumn
{
    std::string_view name;
    ColumnKind kind;
    void (*set)(TableRowBase& row, const TableCell& cell);
    int64_t least = 0, most = 0; // of a number, or of each in a list
    // names for numbers in the text tables; the first enumeration that has a name wins.
    std::vector<EnumNames> names = {};
};

// Refers to a row of another table by its name.
template<class T> struct Relation
{
    std::string_view name;
    const T* Get() const { return T::GetEntity(name); }
};

namespace Detail
{
ENUMERATION(Truth, uint8_t, FALSE, TRUE)

TableCell ListCell(std::string_view& rest);  // removes the first part of a list such as "1|16|1024" and returns it
glm::vec4 ReadColour(std::string_view text); // "#RRGGBBAA"

template<class V> struct CellOf // numbers and enumerations, which may hold any number
{
    static constexpr ColumnKind Kind = ColumnKind::Number;
    using Element = V;
    static void Set(V& value, const TableCell& cell) { value = V(cell.number); }
};
template<> struct CellOf<std::string_view>
{
    static constexpr ColumnKind Kind = ColumnKind::Text;
    static void Set(std::string_view& value, const TableCell& cell) { value = cell.text; }
};
template<class T> struct CellOf<Relation<T>>
{
    static constexpr ColumnKind Kind = ColumnKind::Text;
    static void Set(Relation<T>& value, const TableCell& cell) { value.name = cell.text; }
};
template<> struct CellOf<glm::vec4>
{
    static constexpr ColumnKind Kind = ColumnKind::Colour;
    static void Set(glm::vec4& value, const TableCell& cell) { value = ReadColour(cell.text); }
};
template<class V> struct CellOf<std::vector<V>>
{
    static constexpr ColumnKind Kind = CellOf<V>::Kind == ColumnKind::Number ? ColumnKind::Numbers : ColumnKind::Text;
    using Element = V;
    static void Set(std::vector<V>& values, const TableCell& cell)
    {
        for (std::string_view rest = cell.text; !rest.empty();)
            CellOf<V>::Set(values.emplace_back(), ListCell(rest));
    }
};

template<class> struct MemberOf;
template<class T, class V> struct MemberOf<V T::*>
{
    using Row = T;
    using Value = V;
};

template<class T> std::vector<TableColumn>& ColumnsOf()
{
    static std::vector<TableColumn> columns;
    return columns;
}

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
        column.least = std::numeric_limits<V>::min();
        column.most = int64_t(std::numeric_limits<V>::max());
        if constexpr (std::is_same_v<V, bool>) column.names.push_back(&EnumEntries<Truth>);
    }
}

// Runs before main for every COLUMN.
template<auto Member, class... Names> bool AddColumn(std::string_view name)
{
    using Row = MemberOf<decltype(Member)>::Row;
    using Cell = CellOf<typename MemberOf<decltype(Member)>::Value>;
    TableColumn column{name, Cell::Kind, [](TableRowBase& row, const TableCell& cell) {
                           Cell::Set(static_cast<Row&>(row).*Member, cell);
                       }};
    column.names = {&EnumEntries<Names>...};
    if constexpr (Cell::Kind == ColumnKind::Number || Cell::Kind == ColumnKind::Numbers)
        DescribeNumber<typename Cell::Element>(column);
    ColumnsOf<Row>().push_back(std::move(column));
    return true;
}
}
}
