#pragma once
#include "core/Names.h"
#include "runtime/Enumeration.h"
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

// Legacy text scripts: small files of statements, groups and lists that describe motions, sounds and hits of a race.
namespace VuriZaz::TextScript
{
ENUMERATION(ValueType, int32_t, ValueArray, String, Constant, List, Dictionary)

class Value;

// Keys ignore case and keep the order of the file: readers take entries by their place behind another.
class Dictionary
{
public:
    using Entry = std::pair<std::string, Value>;

    const Value* Find(std::string_view key) const;
    Value* Find(std::string_view key);
    Value& Add(std::string_view key, Value value);    // throws std::invalid_argument for a key that is there already
    Value* TryAdd(std::string_view key, Value value); // none for such a key
    size_t Size() const;
    const Entry& operator[](size_t place) const;
    auto begin() const { return _entries.begin(); }
    auto end() const { return _entries.end(); }

private:
    size_t PlaceOf(std::string_view key) const; // the count of entries if it is missing
    void Note(size_t place);

    std::vector<Entry> _entries;
    std::vector<uint32_t> _places; // of large dictionaries: a hash table of place + 1, 0 is free
};

// One node of a script. A statement's values and each line of a list are a ValueArray; so are groups of one name.
class Value
{
public:
    using Sequence = std::vector<Value>;

    explicit Value(ValueType type); // empty
    explicit Value(std::string text) : _payload(std::move(text)), _type(ValueType::String) {}
    explicit Value(float number) : _payload(number), _type(ValueType::Constant) {}

    ValueType Type() const { return _type; }
    void SetType(ValueType type) { _type = type; }
    void SetConstant(float number) { _payload = number; } // both keep the type
    void SetString(std::string text) { _payload = std::move(text); }

    // Throw std::invalid_argument on a node of another type.
    Value& AddToArray(Value node); // a text or a number
    Value& AddToList(Value node);
    Value& AddToDict(std::string_view key, Value node); // also for a key that is there already

    // The text or number of this node or of the only element in it, however deep; none in all other cases.
    const std::string* StringValue() const;
    std::optional<float> ConstantValue() const;

    // Both read a ValueArray as well as a List.
    const Sequence* ArrayValue() const { return std::get_if<Sequence>(&_payload); }
    const Sequence* ListValue() const { return ArrayValue(); }
    const Dictionary* DictionaryValue() const { return std::get_if<Dictionary>(&_payload); }
    Sequence* ArrayValue() { return std::get_if<Sequence>(&_payload); }
    Dictionary* DictionaryValue() { return std::get_if<Dictionary>(&_payload); }

private:
    const Value& Innermost() const;

    std::variant<Sequence, std::string, float, Dictionary> _payload;
    ValueType _type;
};

inline size_t Dictionary::Size() const { return _entries.size(); }
inline const Dictionary::Entry& Dictionary::operator[](size_t place) const { return _entries[place]; }
}
