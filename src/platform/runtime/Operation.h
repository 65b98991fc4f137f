#pragma once
#include "runtime/Ref.h"
#include <functional>
#include <string_view>
#include <typeinfo>

namespace Platform
{
class Component;

// A component's method, with at most one argument, that can be called by name: layouts connect events to it.
struct Operation
{
    std::string_view name;
    const std::type_info* argument; // type of the argument; null = it has none, so it suits every signal
    std::function<void(Component&, const void*)> call;
};

// A call that a signal makes: an operation of a component.
struct StoredCall
{
    Ref<Component> target;
    const Operation* operation;
};

namespace Detail
{
template<class T, class C, class R> Operation MakeOperation(std::string_view name, R (C::*method)())
{
    return {name, nullptr, [method](Component& target, const void*) { (static_cast<T&>(target).*method)(); }};
}
template<class T, class C, class R, class A> Operation MakeOperation(std::string_view name, R (C::*method)(A))
{
    using Value = std::remove_cvref_t<A>;
    return {name, &typeid(Value), [method](Component& target, const void* argument) {
                (static_cast<T&>(target).*method)(*static_cast<const Value*>(argument));
            }};
}
}
}
