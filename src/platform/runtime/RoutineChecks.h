// Compile-time checks for coroutine parameters that would dangle after the first co_await.
#pragma once
#include "runtime/Life.h"
#include <string_view>
#include <type_traits>

namespace Platform::Detail
{
template<class T> constexpr bool OutlivesWait = !std::is_reference_v<T> && !std::same_as<T, std::string_view>;
template<class L> void CheckLambda()
{
    static_assert(std::is_empty_v<L>, "a lambda that waits has no captures: they die with it; give it arguments");
}
template<class T> consteval bool MayBeSelf() // for a member function, the first type is that of *this
{
    using Self = std::remove_cvref_t<T>;
    if constexpr (OutlivesWait<T>)
        return true;
    else if constexpr (requires { sizeof(Self); })
        return Owner<Self>;
    else
        // a lambda is incomplete inside its own body: CheckLambda is compiled at the end of the file.
        return &CheckLambda<Self> != nullptr;
}
template<class...> constexpr bool HasSafeArguments = true;
template<class First, class... Rest>
constexpr bool HasSafeArguments<First, Rest...> = MayBeSelf<First>() && (OutlivesWait<Rest> && ...);
}
