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
std::unique_ptr<IncomingPacket> ReadTypedPacket(std::string_view record, std::string_view fields);

// Reads the fields of a printed record: {Vnum: 5, Sockets: [1 2]}
Json ReadTypedFields(std::string_view printed);

// The part of TypedPacket that doesn't depend on the record.
class TypedFields
{
public:
    explicit TypedFields(const Json& fields);

protected:
    [[noreturn]] static void Refuse(const Json& value, std::string_view wanted);
    static int64_t Number(const Json& value);
    static double Fraction(const Json& value);
    static const std::string& Text(const Json& value);
    // a name, a number, or several: "A|B".
    static int64_t Member(const Json& value, std::span<const EnumEntry> members, bool knowsAll);
    static const Json::Array& List(const Json& value, size_t most = SIZE_MAX);

    const Json* Given(const std::vector<NamedField>& names, const void* field);
    void CheckAllTaken() const; // throws if a field was given that the record doesn't have
    // The given fields that the record doesn't have, as JSON.
    std::string Unknown(const std::vector<NamedField>& names) const;

private:
    const Json::Object& _fields;
    size_t _taken = 0;
};

// Fills a record by the names of its fields. Fields that aren't given keep their values.
template<class Record, bool KnowsAll = true> class TypedPacket : TypedFields
{
public:
    static constexpr bool Reading = false;
    static size_t Left() { return SIZE_MAX; }

    TypedPacket(Record& record, const Json& fields) : TypedFields(fields), _names(FieldNames(record))
    {
        Record::Fields(record, *this);
        if constexpr (KnowsAll)
            CheckAllTaken();
        else if constexpr (requires { record.Later; })
            record.Later = Unknown(_names);
    }
    void operator()(auto&&... fields) { (Field(fields), ...); }

private:
    static auto& Inside(auto& field)
    {
        if constexpr (requires { field.field; })
            return Inside(field.field);
        else if constexpr (requires { field.value; })
            return field.value;
        else
            return field;
    }
    template<class T> void Field(T& field)
    {
        if constexpr (!std::is_same_v<std::remove_const_t<T>, PadFormat>)
            if (const Json* given = Given(_names, &Inside(field))) Fill(*given, Inside(field));
    }

    template<class T> static void Fill(const Json& from, T& value)
    {
        if constexpr (requires(TypedPacket& self) { T::Fields(value, self); })
            TypedPacket<T, KnowsAll>(value, from);
        else if constexpr (NamedEnum<T>)
            value = T(Member(from, EnumEntries<T>(), KnowsAll));
        else if constexpr (VuriZaz::Detail::IsOptional<T>)
            Fill(from, value.emplace());
        else if constexpr (std::is_same_v<T, std::string>)
            value = Text(from);
        else if constexpr (std::is_floating_point_v<T>)
            value = T(Fraction(from));
        else if constexpr (std::is_integral_v<T>)
        {
            const int64_t number = Number(from);
            if (!std::in_range<std::conditional_t<std::is_same_v<T, bool>, uint8_t, T>>(number))
                Refuse(from, "a number that fits");
            value = T(number);
        }
        else if constexpr (VuriZaz::Detail::IsArray<T>)
        {
            const auto& list = List(from, value.size());
            for (size_t i = 0; i < list.size(); ++i)
                Fill(list[i], value[i]);
        }
        else
        {
            value.clear();
            for (const Json& element : List(from))
                Fill(element, value.emplace_back());
        }
    }

    const std::vector<NamedField> _names;
};
}
