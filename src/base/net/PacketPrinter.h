#pragma once
#include "net/FieldNames.h"
#include "net/Fields.h"
#include "runtime/Enumeration.h"
#include <fmt/format.h>

namespace VuriZaz
{
// Writes what a record's fields hold, for people: {_vid: 7, _pos: {WindowType: INVENTORY, Cell: 5}}
template<class Record> class PacketPrinter
{
public:
    static constexpr bool Reading = false;
    static size_t Left() { return 0; }

    PacketPrinter(const Record& record, std::string& out) : _record(record), _out(out)
    {
        _out += '{';
        Record::Fields(record, *this);
        _out += '}';
    }
    void operator()(const auto&... fields) { (Field(fields), ...); }

private:
    static const auto& Inside(const auto& field)
    {
        if constexpr (requires { field.field; }) return Inside(field.field);
        else if constexpr (requires { field.value; }) return field.value;
        else return field;
    }
    void Field(const PadForm&) {}
    void Field(const auto& field)
    {
        if (_out.back() != '{') _out += ", ";
        if (const auto name = FieldName(_record, &Inside(field)); !name.empty()) (_out += name) += ": ";
        if constexpr (requires { field.field; }) _out += "***"; // a secret
        else Value(Inside(field));
    }

    template<class T> void Value(const T& value)
    {
        if constexpr (requires { T::Fields(value, *this); }) PacketPrinter<T>(value, _out);
        else if constexpr (NamedEnum<T>)
        {
            const std::string_view name = EnumName(value);
            name.empty() ? void(_out += std::to_string(int64_t(value))) : void(_out += name);
        }
        else if constexpr (Detail::IsOptional<T>) value ? Value(*value) : void(_out += '-');
        else if constexpr (std::is_same_v<T, std::string>) ((_out += '"') += value) += '"';
        else if constexpr (std::is_arithmetic_v<T>) fmt::format_to(std::back_inserter(_out), "{}", value);
        else
        {
            _out += '[';
            for (size_t i = 0; i < value.size(); ++i)
            {
                if (i) _out += ' ';
                Value(value[i]);
            }
            _out += ']';
        }
    }

    const Record& _record;
    std::string& _out;
};

template<class T> std::string Print(const T& record)
{
    std::string text;
    PacketPrinter<T>(record, text);
    return text;
}
}
