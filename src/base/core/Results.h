#pragma once
#include "core/Delegate.h"
#include "log/Log.h"
#include "runtime/Task.h"
#include <functional>
#include <optional>
#include <string>

namespace VuriZaz
{
namespace Detail
{
// Returns false for an empty pointer, Ref or optional. 0 and false are values.
template<class V> bool HasValue(const V& value)
{
    if constexpr (requires { value == nullptr; })
        return !(value == nullptr);
    else if constexpr (requires { value.has_value(); })
        return value.has_value();
    else
        return true;
}
}

// The outcome of an operation: up to three values, or an error text. An empty error text is an error, too.
// With several values, one of them is enough for Complete(), but Succeed() needs all.
template<class... T> struct Result;
template<class T> struct Result<T>
{
    Result(T value = {}, std::optional<std::string> error = {}, int32_t errorCode = 0)
        : Value(std::move(value)), Error(std::move(error)), ErrorCode(errorCode)
    {
    }
    bool Complete() const { return Detail::HasValue(Value) || Error; }
    bool Succeed() const { return Detail::HasValue(Value) && !Error; }
    bool Failed() const { return Error.has_value(); }

    T Value;
    std::optional<std::string> Error;
    int32_t ErrorCode;
};
template<class T0, class T1> struct Result<T0, T1>
{
    T0 Value0{};
    T1 Value1{};
    std::optional<std::string> Error = {};
    bool Complete() const { return Detail::HasValue(Value0) || Detail::HasValue(Value1) || Error; }
    bool Succeed() const { return Detail::HasValue(Value0) && Detail::HasValue(Value1) && !Error; }
    bool Failed() const { return Error.has_value(); }
};
template<class T0, class T1, class T2> struct Result<T0, T1, T2>
{
    T0 Value0{};
    T1 Value1{};
    T2 Value2{};
    std::optional<std::string> Error = {};
    bool Complete() const
    {
        return Detail::HasValue(Value0) || Detail::HasValue(Value1) || Detail::HasValue(Value2) || Error;
    }
    bool Succeed() const
    {
        return Detail::HasValue(Value0) && Detail::HasValue(Value1) && Detail::HasValue(Value2) && !Error;
    }
    bool Failed() const { return Error.has_value(); }
};

// An asynchronous operation, which may end on any thread. Completed() is true before the events are raised.
template<class... T> struct IOperation;
template<> struct IOperation<>
{
    virtual ~IOperation() = default;
    virtual bool Completed() const = 0;
    virtual bool Succeed() const = 0;
    virtual bool Failed() const = 0;
    virtual std::string Error() const = 0;
    Delegate<> CompletedEvent, SucceedEvent, FailedEvent;
};
template<class... T> struct IOperation : IOperation<>
{
    virtual VuriZaz::Result<T...> Result() const = 0;
};

// `co_await GetAwaiter(operation)` returns the operation once it has completed. The operation must live until then.
template<std::derived_from<IOperation<>> O> Task<O*> GetAwaiter(O& operation)
{
    static Lifetime always; // keeps the handler until the operation is destroyed
    const auto source = std::make_shared<TaskSource<O*>>();
    operation.CompletedEvent.Add(always, [source, &operation] { source->Set(&operation); });
    if (operation.Completed()) source->Set(&operation); // perhaps before the handler was added
    return source->Task();
}

// Ends once the condition holds. Checks it at once and then every frame; on a pool thread, as often as possible.
inline Task<> WaitUntil(std::function<bool()> condition)
{
    while (!condition())
        co_await Yield{};
}

namespace Detail
{
template<class T> void LogFailure(const Task<T>& task, const std::string& message)
{
    if (task.Status() != TaskStatus::Faulted) return;
    for (const auto& failure : task.Failures())
        Guard("Task", [&] { std::rethrow_exception(failure); });
    if (!message.empty()) Platform::Log::Write(LogLevel::Error, message);
}
}

// Logs the failure of a task that nobody waits for, followed by `message`.
template<class T> void HandleExceptions(const Task<T>& task, std::string message = {})
{
    static Lifetime always; // keeps the handler until the task ends
    task.OnEnd(always, [message = std::move(message)](const Task<T>& ended) { Detail::LogFailure(ended, message); });
}

// Returns the result of a task, or a default value while it runs. A failure is logged, then thrown.
template<class T> T ResultWithHandleExceptions(const Task<T>& task, const std::string& message = {})
{
    Detail::LogFailure(task, message);
    return task.Ended() ? task.Result() : T();
}

// Completes the task of `source`: with the value, or with a failure that has the error text.
template<class T> void SetFromResult(TaskSource<T>& source, const Result<T>& result)
{
    if (result.Failed())
        source.Fail(std::make_exception_ptr(std::runtime_error(*result.Error)));
    else
        source.Set(result.Value);
}
}
