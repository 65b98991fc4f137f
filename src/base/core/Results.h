#pragma once
#include "core/Names.h"
#include "log/Log.h"
#include "runtime/Task.h"
#include <functional>
#include <optional>
#include <string>
#include <tuple>

namespace VuriZaz
{
// Up to three values, or why there are none. A pointer, reference or optional may be missing; 0 and false are values.
template<class... T> struct Result
{
    std::tuple<T...> Values;
    std::optional<std::string> Error = {}; // an empty text is an error too
    int32_t ErrorCode = 0;

    const auto& Value() const { return std::get<0>(Values); }
    bool Complete() const
    {
        return Error || std::apply([](const T&... v) { return (Present(v) || ...); }, Values);
    }
    bool Succeed() const
    {
        return !Error && std::apply([](const T&... v) { return (Present(v) && ...); }, Values);
    }
    bool Failed() const { return Error.has_value(); }

private:
    template<class V> static bool Present(const V& value)
    {
        if constexpr (requires { value == nullptr; }) return !(value == nullptr);
        else if constexpr (requires { value.has_value(); }) return value.has_value();
        else return true;
    }
};

template<class T> void SetFromResult(TaskSource<T>& source, const Result<T>& result)
{
    if (result.Failed()) source.Fail(std::make_exception_ptr(std::runtime_error(*result.Error)));
    else source.Set(result.Value());
}

// Ends once the condition holds: asked at once, then in each frame (on a pool thread as often as it gets there).
inline Task<> WaitUntil(std::function<bool()> condition)
{
    while (!condition()) co_await Yield{};
}

// For a task that nobody waits for: its failure is logged, with the message behind it.
template<class T> void HandleExceptions(const Task<T>& task, std::string message = {})
{
    static Lifetime always;
    task.OnEnd(always, [message = std::move(message)](const Task<T>& ended) {
        if (ended.Status() != TaskStatus::Faulted) return;
        for (const auto& failure : ended.Failures()) Guard("Task", [&] { std::rethrow_exception(failure); });
        if (!message.empty()) Platform::Log::Write(LogLevel::Error, message);
    });
}
}
