#pragma once
#include <concepts>
#include <memory>
#include <utility>

namespace Platform
{
// A function without arguments, to be called once. Unlike std::function, it may own values that can't be copied.
class Action
{
public:
    Action() = default;
    template<class F>
        requires(!std::same_as<std::remove_cvref_t<F>, Action>)
    Action(F f) : _call(std::make_unique<Holder<F>>(std::move(f)))
    {
    }
    explicit operator bool() const { return _call != nullptr; }
    void operator()() { _call->Call(); }

private:
    struct Base
    {
        virtual ~Base() = default;
        virtual void Call() = 0;
    };
    template<class F> struct Holder final : Base
    {
        explicit Holder(F f) : call(std::move(f)) {}
        void Call() override { call(); }
        F call;
    };
    std::unique_ptr<Base> _call;
};
}
