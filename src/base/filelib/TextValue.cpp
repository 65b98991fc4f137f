#include "filelib/TextValue.h"
#include "text/Encoding.h"
#include <algorithm>
#include <stdexcept>

namespace VuriZaz::TextScript
{
namespace
{
constexpr size_t UsualEntries = 6;     // reserved with the first entry
constexpr size_t MaxLinearSearch = 16; // entries; a hash table is faster for more

// FNV-1a of the key in lower case.
uint32_t Hash(std::string_view key)
{
    constexpr uint32_t Start = 2166136261, Factor = 16777619;
    const bool isAscii = std::ranges::none_of(key, [](char letter) { return letter & 0x80; });
    uint32_t hash = Start;
    if (isAscii) // the usual case, without a copy of the key
        for (const char letter : key)
            hash = (hash ^ uint8_t(LowerAscii(letter))) * Factor;
    else
        for (const char letter : Lower(key))
            hash = (hash ^ uint8_t(letter)) * Factor;
    return hash;
}
}

size_t Dictionary::FindIndex(std::string_view key) const
{
    if (_hashTable.empty())
    {
        const auto hasKey = [key](const Entry& entry) { return EqualIgnoringCase(entry.first, key); };
        return size_t(std::ranges::find_if(_entries, hasKey) - _entries.begin());
    }
    for (size_t slot = Hash(key);; slot++)
    {
        const uint32_t number = _hashTable[slot % _hashTable.size()];
        if (!number) return _entries.size();
        if (EqualIgnoringCase(_entries[number - 1].first, key)) return number - 1;
    }
}

void Dictionary::AddToHashTable(size_t index)
{
    size_t slot = Hash(_entries[index].first) % _hashTable.size();
    while (_hashTable[slot])
        slot = (slot + 1) % _hashTable.size();
    _hashTable[slot] = uint32_t(index + 1);
}

const Value* Dictionary::Find(std::string_view key) const
{
    const size_t index = FindIndex(key);
    return index < _entries.size() ? &_entries[index].second : nullptr;
}

Value* Dictionary::Find(std::string_view key) { return const_cast<Value*>(std::as_const(*this).Find(key)); }

Value& Dictionary::Add(std::string_view key, Value value)
{
    Value* const added = TryAdd(key, std::move(value));
    return added ? *added : throw std::invalid_argument("\"" + std::string(key) + "\" is there already");
}

Value* Dictionary::TryAdd(std::string_view key, Value value)
{
    if (Find(key)) return nullptr;
    if (_entries.empty()) _entries.reserve(UsualEntries);
    _entries.emplace_back(key, std::move(value));
    const bool isTableTooSmall = _entries.size() > MaxLinearSearch && _entries.size() * 2 > _hashTable.size();
    if (isTableTooSmall)
    {
        _hashTable.assign(_entries.size() * 4, 0);
        for (size_t index = 0; index < _entries.size(); index++)
            AddToHashTable(index);
    }
    else if (!_hashTable.empty())
        AddToHashTable(_entries.size() - 1);
    return &_entries.back().second;
}

Value::Value(ValueType type) : _type(type)
{
    switch (type)
    {
    case ValueType::ValueArray:
    case ValueType::List: break;
    case ValueType::String: _payload = std::string(); break;
    case ValueType::Constant: _payload = 0.0f; break;
    case ValueType::Dictionary: _payload = Dictionary(); break;
    }
}

Value& Value::AddToArray(Value node)
{
    if (node._type != ValueType::String && node._type != ValueType::Constant)
        throw std::invalid_argument("can only add string or constant to array");
    if (_type != ValueType::ValueArray) throw std::invalid_argument("invalid type");
    return ArrayValue()->emplace_back(std::move(node));
}

Value& Value::AddToList(Value node)
{
    if (_type != ValueType::List) throw std::invalid_argument("invalid type");
    return ArrayValue()->emplace_back(std::move(node));
}

Value& Value::AddToDict(std::string_view key, Value node)
{
    if (_type != ValueType::Dictionary) throw std::invalid_argument("invalid type");
    return DictionaryValue()->Add(key, std::move(node));
}

const Value& Value::Unwrap() const
{
    const Value* value = this;
    while (value->ArrayValue() && value->ArrayValue()->size() == 1)
        value = &value->ArrayValue()->front();
    return *value;
}

const std::string* Value::StringValue() const { return std::get_if<std::string>(&Unwrap()._payload); }

std::optional<float> Value::ConstantValue() const
{
    const float* number = std::get_if<float>(&Unwrap()._payload);
    return number ? std::optional(*number) : std::nullopt;
}
}
