#pragma once
#include "net/FieldNames.h"
#include "net/Fields.h"
#include "runtime/Enumeration.h"

namespace VuriZaz
{
enum class PrintMode : uint8_t {
    ForLog,    // hides secrets
    ForSaving, // shows everything, with texts as in JSON, so that it can be read back
};

// The part of PacketPrinter that doesn't depend on the type of the packet. There are hundreds of types, so this keeps
// the program smaller.
class PrintedText
{
public:
    PrintedText(std::string& out, PrintMode mode) : _out(out), _mode(mode) {}
    void Add(std::string_view text) { _out += text; }
    void AddNumber(int64_t value);
    void AddNumber(uint64_t value);
    void AddNumber(double value);
    void AddQuoted(std::string_view text);
    void AddEnumerator(std::string_view name, int64_t value); // the number if `name` is empty
    // Adds the name of the field at this address, with a comma before it if it isn't the first one.
    void BeginField(const std::vector<NamedField>& names, const void* field);

protected:
    std::string& _out;
    const PrintMode _mode;
};

// Writes one value: a number, a name, a text, a list or a record.
class ValuePrinter : public PrintedText
{
public:
    using PrintedText::PrintedText;
    template<class T> void Value(const T& value);

private:
    void List(const auto& elements)
    {
        Add("[");
        bool isFirst = true;
        for (const auto& element : elements)
        {
            if (!isFirst) Add(" ");
            isFirst = false;
            Value(element);
        }
        Add("]");
    }
};

// Writes a record, such as a packet: {VID: 7, Cell: {WindowType: INVENTORY, Cell: 5}}.
template<class Record> class PacketPrinter : ValuePrinter
{
public:
    static constexpr bool Reading = false;
    static size_t Left() { return 0; } // as in PacketReader; packets only ask for it while they are read

    PacketPrinter(const Record& record, std::string& out, PrintMode mode)
        : ValuePrinter(out, mode), _names(FieldNames(record))
    {
        Add("{");
        Record::Fields(record, *this);
        Add("}");
    }
    void operator()(const auto&... fields) { (Field(fields), ...); }

private:
    template<class F> static constexpr bool IsSecret = requires(const F& format) { format.field; };

    // Returns the value inside the wire formats of net/Fields.h, or the plain field itself.
    static const auto& ValueOf(const auto& field)
    {
        if constexpr (requires { field.field; }) // SecretFormat, which wraps another format
            return ValueOf(field.field);
        else if constexpr (requires { field.value; })
            return field.value;
        else
            return field;
    }
    void Field(const PadFormat&) {}
    template<class F> void Field(const F& field)
    {
        BeginField(_names, &ValueOf(field));
        if (IsSecret<F> && _mode == PrintMode::ForLog)
            Add("***");
        else
            Value(ValueOf(field));
    }

    const std::vector<NamedField> _names;
};

template<class T> void ValuePrinter::Value(const T& value)
{
    if constexpr (requires(PacketPrinter<T>& printer) { T::Fields(value, printer); })
        PacketPrinter<T>(value, _out, _mode);
    else if constexpr (NamedEnum<T>)
        AddEnumerator(EnumName(value), int64_t(value));
    else if constexpr (Detail::IsOptional<T>)
        value ? Value(*value) : Add("-");
    else if constexpr (std::is_same_v<T, std::string>)
        AddQuoted(value);
    else if constexpr (std::is_same_v<T, bool>)
        Add(value ? "true" : "false");
    else if constexpr (std::is_floating_point_v<T>)
        AddNumber(double(value));
    else if constexpr (std::is_unsigned_v<T>)
        AddNumber(uint64_t(value));
    else if constexpr (std::is_integral_v<T>)
        AddNumber(int64_t(value));
    else
        List(value);
}

template<class T> std::string Print(const T& value, PrintMode mode = PrintMode::ForLog)
{
    std::string text;
    ValuePrinter(text, mode).Value(value);
    return text;
}
}
