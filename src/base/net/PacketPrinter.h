#pragma once
#include "net/FieldNames.h"
#include "net/Fields.h"
#include "runtime/Enumeration.h"

namespace VuriZaz
{
// The part of a printer that doesn't depend on the record. It's separate, as there are hundreds of records.
class PrintedText
{
public:
    PrintedText(std::string& out, bool isWhole) : _out(out), _isWhole(isWhole) {}
    void Add(std::string_view text) { _out += text; }
    void Number(int64_t value);
    void Number(uint64_t value);
    void Number(double value);
    void Quoted(std::string_view text);
    void Member(std::string_view name, int64_t value); // of an enumeration, by its number if it has no name
    void Begin(const std::vector<NamedField>& names, const void* field);

protected:
    std::string& _out;
    const bool _isWhole;
};

// Writes a record as text: {VID: 7, Cell: {WindowType: INVENTORY, Cell: 5}}. Hides secrets, unless `isWhole` asks for a
// text that can be read back.
template<class Record> class PacketPrinter : PrintedText
{
public:
    static constexpr bool Reading = false;
    static size_t Left() { return 0; }

    PacketPrinter(const Record& record, std::string& out, bool isWhole)
        : PrintedText(out, isWhole), _names(FieldNames(record))
    {
        Add("{");
        Record::Fields(record, *this);
        Add("}");
    }
    void operator()(const auto&... fields) { (Field(fields), ...); }

private:
    static const auto& Inside(const auto& field)
    {
        if constexpr (requires { field.field; })
            return Inside(field.field);
        else if constexpr (requires { field.value; })
            return field.value;
        else
            return field;
    }
    void Field(const PadForm&) {}
    void Field(const auto& field)
    {
        Begin(_names, &Inside(field));
        const bool isSecret = requires { field.field; };
        if (isSecret && !_isWhole)
            Add("***");
        else
            Value(Inside(field));
    }

    template<class T> void Value(const T& value)
    {
        if constexpr (requires { T::Fields(value, *this); })
            PacketPrinter<T>(value, _out, _isWhole);
        else if constexpr (NamedEnum<T>)
            Member(EnumName(value), int64_t(value));
        else if constexpr (Detail::IsOptional<T>)
            value ? Value(*value) : Add("-");
        else if constexpr (std::is_same_v<T, std::string>)
            Quoted(value);
        else if constexpr (std::is_same_v<T, bool>)
            Add(value ? "true" : "false");
        else if constexpr (std::is_floating_point_v<T>)
            Number(double(value));
        else if constexpr (std::is_unsigned_v<T>)
            Number(uint64_t(value));
        else if constexpr (std::is_integral_v<T>)
            Number(int64_t(value));
        else
        {
            Add("[");
            for (bool first = true; const auto& element : value)
            {
                if (!std::exchange(first, false)) Add(" ");
                Value(element);
            }
            Add("]");
        }
    }

    const std::vector<NamedField> _names;
};

template<class T> std::string Print(const T& record, bool isWhole = false)
{
    std::string text;
    PacketPrinter<T>(record, text, isWhole);
    return text;
}
}
