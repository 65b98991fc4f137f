#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

namespace Platform
{
// A JSON value. Objects keep the order of their members.
class Json
{
public:
    using Array = std::vector<Json>;
    using Object = std::vector<std::pair<std::string, Json>>;
    enum class Type : uint8_t { Null, Bool, Int, Long, Double, Text, Array, Object };

    Json() = default; // null
    Json(bool value) : _value(value) {}
    Json(int32_t value) : _value(value) {}
    Json(uint32_t value) : _value(int64_t(value)) {}
    Json(int64_t value) : _value(value) {}
    Json(double value) : _value(value) {}
    Json(std::string value) : _value(std::move(value)) {}
    Json(std::string_view value) : _value(std::string(value)) {}
    Json(const char* value) : _value(std::string(value)) {}
    Json(Array value) : _value(std::move(value)) {}
    Json(Object value) : _value(std::move(value)) {}

    // Returns nullopt, and the reason in `error`, if the text isn't JSON or is nested deeper than 100 levels.
    static std::optional<Json> Parse(std::string_view text, std::string* error = nullptr);
    std::string Write() const; // without blanks

    // In parsed text, a whole number is an Int if it fits, else a Long, else a Double.
    Type GetType() const { return Type(_value.index()); }
    bool IsNull() const { return GetType() == Type::Null; }

    // Returns the value if it is exactly a T (bool, int32_t, int64_t, double, std::string, Array, Object), else null.
    template<class T> const T* As() const { return std::get_if<T>(&_value); }
    template<class T> T* As() { return std::get_if<T>(&_value); }

    // Returns the last member of that name, also if its value is null; nullptr if it is missing or this isn't an
    // object.
    const Json* Find(std::string_view name) const;

    // Returns the member of that name, and adds it if missing. A value of another kind becomes an object.
    Json& operator[](std::string_view name);

    // Appends to an array. A value of another kind becomes an array.
    void Add(Json value);

    bool operator==(const Json&) const = default;

private:
    // The types have the same order as the enumerators of Type.
    std::variant<std::monostate, bool, int32_t, int64_t, double, std::string, Array, Object> _value;
};
}
