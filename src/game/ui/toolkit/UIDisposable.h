// The game's screens don't use this toolkit, but `Component` and `Widgets`: see "Which implementation to use" in
// docs/architecture.md.
#pragma once
#include "core/Delegate.h"
#include <functional>
#include <memory>
#include <optional>

namespace GameMain::UI
{
using CleanUp = std::function<void()>;

struct IDisposable
{
    virtual ~IDisposable() = default;
    virtual void Dispose() = 0;
};

// An event of a view: `UIEvent<>`, `UIEvent<int32_t>`. Subscribe() returns the action that ends the subscription.
template<class... T> class UIEvent
{
public:
    using Handler = std::function<void(T...)>;

    CleanUp Subscribe(Handler handler)
    {
        static Lifetime forever; // only the returned action ends the subscription
        const auto token = _handlers->Add(forever, std::move(handler));
        return [weakHandlers = std::weak_ptr(_handlers), token] {
            if (const auto handlers = weakHandlers.lock()) handlers->Remove(token);
        };
    }
    CleanUp Bind(Handler handler, const T&... value) // also calls the handler at once, with this value
    {
        CleanUp unsubscribe = Subscribe(handler);
        handler(value...);
        return unsubscribe;
    }
    void Invoke(const T&... value) const { (*_handlers)(value...); }

private:
    std::shared_ptr<Delegate<T...>> _handlers = std::make_shared<Delegate<T...>>();
};

// Gets the changes of a value without the value itself.
struct ICheckAction
{
    virtual void CheckChanges() = 0;

protected:
    ~ICheckAction() = default;
};

// A value that reports its changes. The first three functions return the action that ends the subscription.
template<class T> struct IBindable
{
    using Handler = std::function<void(const T&)>;

    virtual CleanUp Bind(Handler handler) = 0; // also calls the handler at once
    virtual CleanUp Subscribe(Handler handler) = 0;
    virtual CleanUp BindWithoutValue(ICheckAction& check) = 0;
    virtual const T& Value() const = 0;

protected:
    ~IBindable() = default;
};

// Lets running work know that its result isn't needed any more.
struct Cancellation
{
    bool IsCancelled = false;
    Delegate<> Cancelled;
};

// Clean-up actions of a view, which run in the order of registration when the view closes. Each Dispose() runs what was
// added since the last one. Changing the list while it runs throws std::logic_error. An action that throws ends the
// run, and the whole list stays.
class UIDisposable : public IDisposable
{
public:
    void AddDisposable(CleanUp destroy) { Add({std::move(destroy), nullptr}); }
    // Takes a shared pointer or a Ref to an object with Dispose(), and returns it, so that the call can be part of an
    // expression.
    template<class P>
        requires requires(P p) { p->Dispose(); }
    P AddDisposable(P disposable)
    {
        Add({[disposable] {
                 if (disposable) disposable->Dispose();
             },
             &*disposable});
        return disposable;
    }
    // Disposes it now instead of at the end, and clears the reference.
    template<class P> void DisposeReference(P& disposable)
    {
        if (!disposable) return;
        const P object = std::exchange(disposable, {});
        RemoveEntry(&*object);
        object->Dispose();
    }
    // Empties the list without running it. A single action isn't in a list (see `_action`), and stays.
    void ClearActions();
    void InitActions(size_t capacity); // starts a new list with this capacity
    std::shared_ptr<Cancellation> CancellationToken();

    // The event and this object may be destroyed in any order.
    template<class... A, class F> void SubscribeEvent(Delegate<A...>& event, F handler)
    {
        auto subscription = std::make_shared<std::optional<Lifetime>>(std::in_place);
        event.Add(**subscription, std::move(handler));
        AddDisposable([subscription] { subscription->reset(); });
    }
    template<class... T> void SubscribeEvent(UIEvent<T...>& event, typename UIEvent<T...>::Handler handler)
    {
        AddDisposable(event.Subscribe(std::move(handler)));
    }
    template<class... T>
    void BindEvent(UIEvent<T...>& event, typename UIEvent<T...>::Handler handler,
                   const std::type_identity_t<T>&... value)
    {
        AddDisposable(event.Bind(std::move(handler), value...));
    }
    template<class T> void SubscribeState(IBindable<T>& state, typename IBindable<T>::Handler handler)
    {
        AddDisposable(state.Subscribe(std::move(handler)));
    }
    template<class T> void BindState(IBindable<T>& state, typename IBindable<T>::Handler handler)
    {
        AddDisposable(state.Bind(std::move(handler)));
    }

    void Dispose() override;

private:
    struct Entry
    {
        CleanUp run;
        const void* disposable; // null for a plain action
    };
    void Add(Entry entry);
    void RemoveEntry(const void* disposable);
    void ThrowIfRunning() const;
    void Run();

    std::optional<Entry> _action; // the first one, until there is a list
    std::optional<std::vector<Entry>> _actions;
    std::shared_ptr<Cancellation> _cancellation;
    bool _isRunning = false;
};
}
