// A component or record declares its fields and operations once, for templates, copies and look-ups by name:
//
//     static void Fields(auto& self, auto&& field) { Graphic::Fields(self, field); field("Speed", self._speed); }
//     static void Operations(auto&& operation) { operation("Close", &PopupShop::Close); } // what <on> may call
//
// A field is text, a number, bool, vector, colour, an enumeration declared with ENUMERATION, a layer mask, an Asset<T>,
// a Ref to an object or component, a Signal, a record with Fields, or a vector of those. For any other type, declare an
// overload `bool ReadField(std::string_view text, T& value)` beside it.
//
// A record may check its fields together: `std::string_view FindError() const` returns what is wrong; empty = nothing.
#pragma once
#include "drawing/Shapes.h"
#include "runtime/Component.h"
#include "runtime/Enumeration.h"
#include "runtime/Operation.h"
#include "runtime/Signal.h"
#include <functional>
#include <glm/vec2.hpp>
#include <glm/vec3.hpp>
#include <glm/vec4.hpp>
#include <string>
#include <utility>
#include <vector>

namespace Platform
{
// Maps the IDs of objects and components to their copies while a tree of objects is copied.
class Copies
{
public:
    void Add(int32_t original, Object& copy) { _all.push_back({original, &copy, nullptr}); }
    void Add(int32_t original, Component& copy) { _all.push_back({original, nullptr, &copy}); }
    void Sort();                              // call it after the last Add() and before the first search
    Object* ObjectOf(int32_t original) const; // null if the original isn't in the copied tree
    Component* ComponentOf(int32_t original) const;

private:
    struct Copy
    {
        int32_t original;     // ID
        Object* object;       // null for a component
        Component* component; // null for an object
    };
    const Copy* Find(int32_t original) const;
    std::vector<Copy> _all;
};

struct Members;

// Accesses a field without knowing its class. Functions that don't suit the field's type are null.
struct FieldType
{
    // Returns a name such as "float" or "GameMain.EnumWindow"; for an asset or a reference, the type that it refers to.
    const std::string& (*name)();
    void (*copy)(void* to, const void* from, const Copies& copies);
    // For a value: reads it from text. Returns false if the text is malformed.
    bool (*read)(std::string_view text, void* field) = nullptr;
    // For a Ref: lets it refer to the object or to its component. Returns false if the object has no such component.
    bool (*refer)(Object& target, void* field) = nullptr;
    bool (*listen)(Component& target, const Operation& call, void* field) = nullptr; // false: the arguments differ
    const Members& (*members)() = nullptr;                                           // for a record: its fields
    const FieldType* entry = nullptr; // for a list: the type of its entries
    void (*resize)(void* field, size_t count) = nullptr;
    void* (*at)(void* field, size_t index) = nullptr;
};

struct Field
{
    std::string_view name;
    const FieldType* type;
    ptrdiff_t offset; // from the Component, or from the record

    // Both return the address of this field in a component or record.
    void* In(void* whole) const { return static_cast<char*>(whole) + offset; }
    const void* In(const void* whole) const { return static_cast<const char*>(whole) + offset; }
};

struct Members
{
    std::vector<Field> fields; // as declared
    std::vector<Operation> operations;
    // Calls FindError() of a record; null if the record has no such function.
    std::string_view (*findError)(const void* whole) = nullptr;
    const Field* FindField(std::string_view name) const;
    const Operation* FindOperation(std::string_view name) const;
};

// Registers the name by which templates refer to a component's class. Call it from a function that runs at start-up: a
// static variable that registers its class isn't enough, as the linker drops sources of a static library that nothing
// refers to.
void RegisterComponent(std::string_view name, const ComponentType& type);
template<std::default_initializable T> void RegisterComponent(std::string_view name)
{
    RegisterComponent(name, TypeOf<T>);
}
const ComponentType* FindComponentType(std::string_view name); // null when unknown
std::vector<const ComponentType*> ComponentTypes();            // sorted by name

// Sets a field by its name. Returns false if there is no such field or the text is malformed.
bool SetField(Component& component, std::string_view name, std::string_view text);

// ---- reading values from text

bool ReadField(std::string_view text, std::string& value);
bool ReadField(std::string_view text, bool& value); // "true" or "false"
bool ReadField(std::string_view text, float& value);
bool ReadField(std::string_view text, double& value);
bool ReadField(std::string_view text, int64_t& value);
bool ReadField(std::string_view text, glm::vec2& value); // "x,y"
bool ReadField(std::string_view text, glm::vec3& value);
bool ReadField(std::string_view text, glm::vec4& value);
bool ReadField(std::string_view text, Colour& value); // "#RRGGBBAA" or "#RRGGBB"
template<std::integral T> bool ReadField(std::string_view text, T& value)
{
    int64_t number;
    if (!ReadField(text, number) || !std::in_range<T>(number)) return false;
    value = T(number);
    return true;
}
template<NamedEnum T> bool ReadField(std::string_view text, T& value) { return ReadEnum(text, value); }

// ---- field types

namespace Detail
{
template<class T>
concept HasFields = requires(T& t) { T::Fields(t, [](std::string_view, auto&) {}); };
template<class T>
concept HasOperations = requires { T::Operations([](std::string_view, auto) {}); };

Component* FindComponent(Object& host, bool (*wanted)(const Component&));

// Makes the FieldType of a member of type T. This one is for values and records.
template<class T> struct FieldTypeOf
{
    static constexpr FieldType Make()
    {
        FieldType type{&TypeName<T>, [](void* to, const void* from, const Copies&) {
                           *static_cast<T*>(to) = *static_cast<const T*>(from);
                       }};
        if constexpr (HasFields<T>)
        {
            type.copy = [](void* to, const void* from, const Copies& copies) {
                for (const Field& f : MembersOf<T>().fields)
                    f.type->copy(f.In(to), f.In(from), copies);
            };
            type.members = &MembersOf<T>;
        }
        else
            type.read = [](std::string_view text, void* field) { return ReadField(text, *static_cast<T*>(field)); };
        return type;
    }
};
template<class T> inline constexpr FieldType TypeOfField = FieldTypeOf<T>::Make();

template<class T> struct FieldTypeOf<Ref<T>>
{
    static void Copy(void* to, const void* from, const Copies& copies)
    {
        const auto& original = *static_cast<const Ref<T>*>(from);
        auto& copy = *static_cast<Ref<T>*>(to);
        copy = original; // stays if the target is outside the copied tree
        if constexpr (std::same_as<T, Object>)
        {
            if (Object* o = copies.ObjectOf(original.Id())) copy = *o;
        }
        else if (Component* c = copies.ComponentOf(original.Id()))
            copy = {dynamic_cast<T*>(c), *c};
    }
    static bool Refer(Object& target, void* field)
    {
        auto& ref = *static_cast<Ref<T>*>(field);
        if constexpr (std::same_as<T, Object>)
            ref = target;
        else
        {
            Component* c =
                FindComponent(target, [](const Component& one) { return dynamic_cast<const T*>(&one) != nullptr; });
            if (!c) return false;
            ref = {dynamic_cast<T*>(c), *c};
        }
        return true;
    }
    static constexpr FieldType Make() { return {.name = &TypeName<T>, .copy = &Copy, .refer = &Refer}; }
};

template<class T> struct FieldTypeOf<std::vector<T>>
{
    static void Copy(void* to, const void* from, const Copies& copies)
    {
        const auto& original = *static_cast<const std::vector<T>*>(from);
        auto& copy = *static_cast<std::vector<T>*>(to);
        copy.resize(original.size());
        for (size_t i = 0; i < copy.size(); ++i)
            TypeOfField<T>.copy(&copy[i], &original[i], copies);
    }
    static constexpr FieldType Make()
    {
        using List = std::vector<T>;
        return {.name = &TypeName<List>,
                .copy = &Copy,
                .entry = &TypeOfField<T>,
                .resize = [](void* field, size_t count) { static_cast<List*>(field)->resize(count); },
                .at = [](void* field, size_t index) -> void* { return &(*static_cast<List*>(field))[index]; }};
    }
};

// Refers `ref` to the object at the path, or to its component. Logs an error and returns false if either is missing.
bool Bind(Ref<Object> root, std::string_view path, const FieldType& type, void* ref,
          std::string_view component = {}); // for the log: its name

StoredCall Remap(const StoredCall& call, const Copies& copies);
template<class R, class... Args> struct FieldTypeOf<Signal<R(Args...)>>
{
    using S = Signal<R(Args...)>;
    static void Copy(void* to, const void* from, const Copies& copies)
    {
        static_cast<const S*>(from)->EachStored(
            [&](const StoredCall& call) { static_cast<S*>(to)->AddStored(Remap(call, copies)); });
    }
    static bool Listen(Component& target, const Operation& call, void* field)
    {
        if (call.argument && !(sizeof...(Args) == 1 && ((*call.argument == typeid(Args)) && ...))) return false;
        static_cast<S*>(field)->AddStored(StoredCall{target, &call});
        return true;
    }
    static constexpr FieldType Make() { return {.name = &TypeName<S>, .copy = &Copy, .listen = &Listen}; }
};

// Lists the fields and operations of a component or record.
template<class T> Members CollectMembers()
{
    Members members;
    if constexpr (HasFields<T> && std::default_initializable<T>)
    {
        const auto sample = std::make_unique<T>(); // to measure the offsets of its fields
        const void* start = sample.get();
        if constexpr (std::derived_from<T, Component>) start = static_cast<const Component*>(sample.get());
        T::Fields(*sample, [&]<class F>(std::string_view name, F& field) {
            members.fields.push_back(
                {name, &TypeOfField<F>, reinterpret_cast<const char*>(&field) - static_cast<const char*>(start)});
        });
    }
    if constexpr (requires(const T& t) { std::string_view(t.FindError()); })
        members.findError = [](const void* whole) -> std::string_view {
            return static_cast<const T*>(whole)->FindError();
        };
    if constexpr (HasOperations<T>)
        T::Operations(
            [&](std::string_view name, auto method) { members.operations.push_back(MakeOperation<T>(name, method)); });
    return members;
}
}

// Collected at the first call. A class without a default constructor has no fields.
template<class T> const Members& MembersOf()
{
    static const Members members = Detail::CollectMembers<T>();
    return members;
}

// A screen lists the widgets that it needs, with their paths below it. These references are set before any of its hooks
// runs:
//
//     void Widgets(auto&& bind) { bind("Header/Close", _close); bind("Money", _textMoney); } // must be public
template<class T> void FindWidgets(Component& one)
{
    if constexpr (requires(T& screen) { screen.Widgets([](std::string_view, auto&) {}); })
        static_cast<T&>(one).Widgets([&]<class W>(std::string_view path, Ref<W>& widget) {
            Detail::Bind(one.Host(), path, Detail::TypeOfField<Ref<W>>, &widget, TypeName<T>());
        });
}
}
