#pragma once
#include "filelib/TextFileLoader.h"
#include "runtime/Numbers.h"
#include <filesystem>
#include <span>

namespace VuriZaz
{
// Base class for objects that are filled from a legacy script (TextValue.h). The class lists its fields in the order of
// a statement's values:
//
//     static void Fields(auto& self, auto&& field) { field("Time", self.Time); field("Sound", self.Sound); }
//
// Invalid values throw exceptions; a field without a key keeps its value.
struct TextFileData
{
    virtual ~TextFileData() = default;
    virtual void OnDeserialized(const TextScript::Value& /*root*/) {} // called when all fields are read
    std::string LoadedFileName;                                       // without folders
};

namespace TextFileDeserializer
{
using TextScript::Value;
using TextScript::ValueType;

template<class T>
concept Record = requires(T& record) { T::Fields(record, [](std::string_view, auto&) {}); };

template<Record T> T Deserialize(const Value& group);   // finds the fields by name
template<Record T> T ClassBinding(const Value& values); // takes the fields from a list of values, in order

namespace Detail
{
template<class T> T ToNumber(const Value& value)
{
    const auto number = value.ConstantValue();
    if (!number) throw std::invalid_argument("a number was expected");
    if constexpr (std::same_as<T, bool>)
        return *number != 0;
    else if constexpr (std::integral<T>)
    {
        const float whole = RoundEven(*number);
        if (float(RoundEven<T>(whole)) != whole) throw std::out_of_range("a number is too large");
        return RoundEven<T>(whole);
    }
    else
        return T(*number);
}

// Reads a line of a list, or one of several groups. Texts and decimals don't throw: a value of the other type gives an
// empty text or 0.
template<class T> void BindElement(const Value& element, T& target)
{
    if constexpr (Record<T>)
        target = element.DictionaryValue() ? Deserialize<T>(element) : ClassBinding<T>(element);
    else if constexpr (std::same_as<T, std::string>)
        target = element.StringValue() ? *element.StringValue() : std::string();
    else if constexpr (std::floating_point<T>)
        target = T(element.ConstantValue().value_or(0));
    else
        target = ToNumber<T>(element);
}

// Removes the values that it uses. Nested records take theirs from the same list; missing values leave the defaults.
template<class T> T TakeRecord(std::span<const Value>& values)
{
    T result;
    T::Fields(result, [&]<class F>(std::string_view, F& field) {
        if (values.empty()) return;
        if constexpr (Record<F>)
        {
            field = TakeRecord<F>(values);
            return;
        }
        else if constexpr (std::same_as<F, std::string>)
            BindElement(values[0], field);
        else
            field = ToNumber<F>(values[0]);
        values = values.subspan(1);
    });
    return result;
}

// Reads the value of a key. Texts and numbers ignore groups and statements with several values. Flags (bool) and other
// types are only set by ClassBinding().
template<class T> void Bind(const Value& value, T& target)
{
    const bool isSingle = value.ArrayValue() ? value.ArrayValue()->size() == 1 : !value.DictionaryValue();
    if constexpr (Record<T>)
        BindElement(value, target);
    else if constexpr (std::same_as<T, std::string>)
    {
        if (isSingle) BindElement(value, target);
    }
    else if constexpr (std::floating_point<T> || std::same_as<T, int32_t>)
    {
        if (isSingle) target = ToNumber<T>(value);
    }
}

// Reads the lines of a list, or all groups with the same name.
template<class T> void Bind(const Value& value, std::vector<T>& target)
{
    target.clear();
    if (!value.ArrayValue()) return BindElement(value, target.emplace_back());
    for (const Value& element : *value.ArrayValue())
        BindElement(element, target.emplace_back());
}
}

template<Record T> T Deserialize(const Value& group)
{
    const auto* keys = group.DictionaryValue();
    if (!keys) throw std::invalid_argument("a group was expected");
    T result;
    T::Fields(result, [keys](std::string_view name, auto& field) {
        if (const Value* value = keys->Find(name)) Detail::Bind(*value, field);
    });
    return result;
}

template<Record T> T ClassBinding(const Value& values)
{
    const auto* elements = values.ArrayValue();
    if (!elements) throw std::invalid_argument("a list of values was expected");
    std::span<const Value> rest = *elements;
    return Detail::TakeRecord<T>(rest);
}

template<std::derived_from<TextFileData> T> T Deserialize(const TextFileLoader& loader)
{
    T result = Deserialize<T>(loader.Root());
    result.LoadedFileName = std::filesystem::path(loader.FileName()).filename();
    result.OnDeserialized(loader.Root());
    return result;
}
}
}
