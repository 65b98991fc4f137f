#pragma once
#include "net/FieldNames.h"
#include "net/Packet.h"
#include "runtime/Enumeration.h"
#include "text/Json.h"

namespace DevServer
{
using namespace VuriZaz;

// Makes a packet to clients from typed text, as PacketPrinter shows it or shorter: ("PacketGCItemSet",
// "Cell={WindowType=INVENTORY Cell=5} Sockets=[1 2]"). Throws if the text doesn't fit the record.
std::unique_ptr<IncomingPacket> ReadPacket(std::string_view record, std::string_view fields);

// Reads the fields of a printed record: {Vnum: 5, Sockets: [1 2]}
Json ReadFields(std::string_view printed);

// Says how to treat fields and enumerators that a record doesn't have: typed text is wrong then, but a file may be from
// a newer version.
enum class UnknownNames { Refuse, Accept };

// The part of PacketFromText that doesn't depend on the record. Values that don't fit throw a PacketError.
class TextFields
{
public:
    explicit TextFields(const Json& fields);

    [[noreturn]] static void Refuse(const Json& value, std::string_view expected);
    static int64_t Number(const Json& value);
    static double Fraction(const Json& value);
    static const std::string& Text(const Json& value);
    // The value is a number, or the names of enumerators: "A|B".
    static int64_t Enumerator(const Json& value, std::span<const EnumEntry> entries, UnknownNames unknown);
    static const Json::Array& List(const Json& value, size_t maxSize = SIZE_MAX);

protected:
    // Returns the value for the field at this address; null if there is none.
    const Json* FindValue(const std::vector<NamedField>& names, const void* field);
    void CheckAllUsed() const; // throws if there are values for fields that the record doesn't have

private:
    const Json::Object& _fields;
    size_t _usedCount = 0;
};

// Reads one value: a number, a name, a text, a list or a record.
template<UnknownNames Unknown, class T> void ReadValue(const Json& from, T& value);

// Fills a record by the names of its fields. Fields without a value keep theirs. The constructor does all the work: it
// passes itself to Record::Fields() in place of a packet reader, see net/Fields.h.
template<class Record, UnknownNames Unknown = UnknownNames::Refuse> class PacketFromText : TextFields
{
public:
    static constexpr bool Reading = false;    // only packet readers have true: this class reads no bytes
    static size_t Left() { return SIZE_MAX; } // so that no optional field is left out

    PacketFromText(Record& record, const Json& fields) : TextFields(fields), _names(FieldNames(record))
    {
        Record::Fields(record, *this);
        if constexpr (Unknown == UnknownNames::Refuse) CheckAllUsed();
    }
    void operator()(auto&&... fields) { (Field(fields), ...); }

private:
    // Returns the record's member without wrappers such as counted() or text().
    static auto& Unwrap(auto& field)
    {
        if constexpr (requires { field.field; })
            return Unwrap(field.field);
        else if constexpr (requires { field.value; })
            return field.value;
        else
            return field;
    }
    template<class T> void Field(T& field)
    {
        if constexpr (!std::is_same_v<std::remove_const_t<T>, PadFormat>)
            if (const Json* value = FindValue(_names, &Unwrap(field))) ReadValue<Unknown>(*value, Unwrap(field));
    }

    const std::vector<NamedField> _names;
};

template<UnknownNames Unknown, class T> void ReadValue(const Json& from, T& value)
{
    if constexpr (requires(PacketFromText<T, Unknown>& reader) { T::Fields(value, reader); })
        PacketFromText<T, Unknown>(value, from);
    else if constexpr (NamedEnum<T>)
        value = T(TextFields::Enumerator(from, EnumEntries<T>(), Unknown));
    else if constexpr (VuriZaz::Detail::IsOptional<T>)
        ReadValue<Unknown>(from, value.emplace());
    else if constexpr (std::is_same_v<T, std::string>)
        value = TextFields::Text(from);
    else if constexpr (std::is_floating_point_v<T>)
        value = T(TextFields::Fraction(from));
    else if constexpr (std::is_integral_v<T>)
    {
        const int64_t number = TextFields::Number(from);
        if (!std::in_range<std::conditional_t<std::is_same_v<T, bool>, uint8_t, T>>(number))
            TextFields::Refuse(from, "a number that fits");
        value = T(number);
    }
    else if constexpr (VuriZaz::Detail::IsArray<T>)
    {
        const auto& list = TextFields::List(from, value.size());
        for (size_t i = 0; i < list.size(); ++i)
            ReadValue<Unknown>(list[i], value[i]);
    }
    else
    {
        value.clear();
        for (const Json& element : TextFields::List(from))
            ReadValue<Unknown>(element, value.emplace_back());
    }
}
}
