#include "filelib/TextValue.h"
#include "text/Encoding.h"
#include <algorithm>
#include <stdexcept>

namespace VuriZaz::TextScript
{
namespace
{
constexpr size_t UsualEntries = 6, FewEntries = 16; // up to FewEntries, a linear search is faster

uint32_t Hash(std::string_view key)
{
    uint32_t hash = 2166136261;
    if (std::ranges::any_of(key, [](char letter) { return letter & 0x80; }))
    {
        for (const char letter : Lower(key))
            hash = (hash ^ uint8_t(letter)) * 16777619;
        return hash;
    }
    for (const char letter : key)
        hash = (hash ^ uint8_t(LowerAscii(letter))) * 16777619;
    return hash;
}
}

size_t Dictionary::PlaceOf(std::string_view key) const
{
    if (_places.empty())
        return size_t(
            std::ranges::find_if(_entries, [key](const Entry& e) { return EqualIgnoringCase(e.first, key); }) -
            _entries.begin());
    for (size_t at = Hash(key);; at++)
    {
        const uint32_t place = _places[at % _places.size()];
        if (!place) return _entries.size();
        if (EqualIgnoringCase(_entries[place - 1].first, key)) return place - 1;
    }
}

void Dictionary::Note(size_t place)
{
    size_t at = Hash(_entries[place].first) % _places.size();
    while (_places[at])
        at = (at + 1) % _places.size();
    _places[at] = uint32_t(place + 1);
}

const Value* Dictionary::Find(std::string_view key) const
{
    const size_t place = PlaceOf(key);
    return place < _entries.size() ? &_entries[place].second : nullptr;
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
    if (_entries.size() > FewEntries && _entries.size() * 2 > _places.size())
    {
        _places.assign(_entries.size() * 4, 0);
        for (size_t place = 0; place < _entries.size(); place++)
            Note(place);
    }
    else if (!_places.empty())
        Note(_entries.size() - 1);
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

const Value& Value::Innermost() const
{
    const Value* value = this;
    while (value->ArrayValue() && value->ArrayValue()->size() == 1)
        value = &value->ArrayValue()->front();
    return *value;
}

const std::string* Value::StringValue() const { return std::get_if<std::string>(&Innermost()._payload); }

std::optional<float> Value::ConstantValue() const
{
    const float* number = std::get_if<float>(&Innermost()._payload);
    return number ? std::optional(*number) : std::nullopt;
}
}
