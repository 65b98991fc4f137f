#pragma once
#include "core/Namespaces.h"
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

// Keys ignore case and keep the order of the file: some readers need the entries that follow another one.
class Dictionary
{
public:
    using Entry = std::pair<std::string, Value>;

    const Value* Find(std::string_view key) const;
    Value* Find(std::string_view key);
    Value& Add(std::string_view key, Value value);    // throws std::invalid_argument for an existing key
    Value* TryAdd(std::string_view key, Value value); // null for an existing key
    size_t Size() const;
    const Entry& operator[](size_t index) const;
    auto begin() const { return _entries.begin(); }
    auto end() const { return _entries.end(); }

private:
    size_t FindIndex(std::string_view key) const; // returns Size() if the key is missing
    void AddToHashTable(size_t index);

    std::vector<Entry> _entries;
    // Empty for small dictionaries. Each slot has the index of an entry plus 1; 0 = free.
    std::vector<uint32_t> _hashTable;
};

// A node of a script: a text, a number, or a container of further nodes. Each of these is a ValueArray: the values of a
// statement, a line of a list, and several groups with the same name.
class Value
{
public:
    using Sequence = std::vector<Value>;

    explicit Value(ValueType type); // empty
    explicit Value(std::string text) : _payload(std::move(text)), _type(ValueType::String) {}
    explicit Value(float number) : _payload(number), _type(ValueType::Constant) {}

    ValueType Type() const { return _type; }
    void SetType(ValueType type) { _type = type; }
    void SetConstant(float number) { _payload = number; } // both keep the type, so call SetType(), too
    void SetString(std::string text) { _payload = std::move(text); }

    // These throw std::invalid_argument if this node has another type.
    Value& AddToArray(Value node); // a text or a number
    Value& AddToList(Value node);
    Value& AddToDict(std::string_view key, Value node); // also throws for an existing key

    // Return the text or number of this node, or of its only element at any depth; otherwise nothing.
    const std::string* StringValue() const;
    std::optional<float> ConstantValue() const;

    // Both accept a ValueArray or a List.
    const Sequence* ArrayValue() const { return std::get_if<Sequence>(&_payload); }
    const Sequence* ListValue() const { return ArrayValue(); }
    const Dictionary* DictionaryValue() const { return std::get_if<Dictionary>(&_payload); }
    Sequence* ArrayValue() { return std::get_if<Sequence>(&_payload); }
    Dictionary* DictionaryValue() { return std::get_if<Dictionary>(&_payload); }

private:
    const Value& Unwrap() const; // the only element at any depth, or this node

    std::variant<Sequence, std::string, float, Dictionary> _payload;
    ValueType _type;
};

inline size_t Dictionary::Size() const { return _entries.size(); }
inline const Dictionary::Entry& Dictionary::operator[](size_t index) const { return _entries[index]; }
}
