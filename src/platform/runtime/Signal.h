#pragma once
#include "runtime/Guard.h"
#include "runtime/Operation.h"
#include <atomic>
#include <memory>
#include <mutex>
#include <vector>

namespace Platform
{
using Token = uint32_t; // names one subscription in the whole process, 0 = none

namespace Detail
{
inline std::atomic<Token> lastToken = 0;
}

// An event: a list of handlers, which are called when the event is raised with operator(). Each handler has an owner,
// after whose death it is never called.
//
// Raising calls the handlers that are present when it begins, in the order of subscription: one added meanwhile waits
// for the next time, one removed meanwhile still runs. An exception of a handler reaches the code that raised the
// event. With a result type, that code gets the last handler's result, or a default value if there are no handlers.
//
// Any thread may subscribe, remove and raise. Handlers run on the thread that raises; on other threads than the main
// thread they should only post to the MainQueue. An unused signal is only a pointer, and raising allocates no memory.
template<class> class Signal;
template<class R, class... Args> class Signal<R(Args...)>
{
public:
    Signal() = default;
    Signal(const Signal&) = delete;
    Signal& operator=(const Signal&) = delete;
    ~Signal()
    {
        if (State* s = _state) Release(*s, *s->list);
    }

    template<Owner O, class F> Token Add(const O& owner, F handler)
    {
        return AddEntry(std::make_shared<Closure<F>>(OwnerId(owner), std::move(handler)));
    }
    // Adds a listener from a template: copies of the object get it, too, and RemoveAll keeps it.
    Token AddStored(StoredCall call) { return AddEntry(std::make_shared<Stored>(call)); }
    template<class F> void EachStored(F visit) const
    {
        Walk([&](Entry& e) {
            if (const StoredCall* call = e.StoredIn()) visit(*call);
        });
    }

    void Remove(Token token)
    {
        RemoveIf([&](const Entry& e) { return e.token == token; });
    }
    template<Owner O> void Remove(const O& owner)
    {
        RemoveIf([&](const Entry& e) { return e.owner == OwnerId(owner); });
    }
    void RemoveAll()
    {
        RemoveIf([](const Entry& e) { return !e.StoredIn(); });
    }

    R operator()(const Args&... args) const
    {
        if constexpr (std::is_void_v<R>)
            Each([&](Entry& e) { e.Call(args...); });
        else
        {
            R last{};
            Each([&](Entry& e) { last = e.Call(args...); });
            return last;
        }
    }
    // For the frame loop: a failing handler doesn't stop the others.
    void RaiseGuarded(std::string_view where, const Args&... args) const
    {
        Each([&](Entry& e) { Guard(where, [&] { e.Call(args...); }); });
    }

private:
    struct Entry
    {
        explicit Entry(int32_t owner_) : owner(owner_), token(++Detail::lastToken) {}
        virtual ~Entry() = default;
        virtual R Call(const Args&...) = 0;
        virtual const StoredCall* StoredIn() const { return nullptr; }
        const int32_t owner;
        const Token token;
    };
    template<class F> struct Closure final : Entry
    {
        Closure(int32_t owner_, F f) : Entry(owner_), handler(std::move(f)) {}
        R Call(const Args&... args) override { return handler(args...); }
        F handler;
    };
    struct Stored final : Entry
    {
        explicit Stored(StoredCall c) : Entry(c.target.Id()), call(c) {}
        R Call(const Args&... args) override
        {
            const void* arguments[] = {std::addressof(args)..., nullptr};
            call.operation->call(*call.target, arguments[0]);
            return R();
        }
        const StoredCall* StoredIn() const override { return &call; }
        const StoredCall call;
    };
    using Entries = std::vector<std::shared_ptr<Entry>>;

    // A change edits the list in place, unless the event is being raised: then it edits a copy, which replaces the
    // list. A handler may destroy the signal, so the state lives until the last raise has ended.
    struct List
    {
        Entries entries;
        int users = 1; // the state and running raises
    };
    struct State
    {
        std::mutex lock;
        List* list = new List;
        int users = 1; // the signal and running raises
    };

    Token AddEntry(std::shared_ptr<Entry> made)
    {
        const Token token = made->token;
        Change(Existing(), [&](Entries& all) { all.push_back(std::move(made)); }, [](const Entry&) { return false; });
        return token;
    }
    State& Existing()
    {
        State* s = _state;
        if (s) return *s;
        auto* made = new State;
        if (_state.compare_exchange_strong(s, made)) return *made;
        delete made->list;
        delete made;
        return *s;
    }
    static void Release(State& s, List& list) // frees each if this was its last user
    {
        bool isListUnused, isStateUnused;
        {
            const std::lock_guard hold(s.lock);
            isListUnused = !--list.users;
            isStateUnused = !--s.users;
        }
        if (isListUnused) delete &list;
        if (isStateUnused) delete &s;
    }
    template<class Edit, class Test> static void Change(State& s, Edit edit, Test remove)
    {
        Entries gone; // destroyed after unlocking: destructors of captured values may call us
        const std::lock_guard hold(s.lock);
        if (s.list->users > 1)
        {
            --s.list->users;
            s.list = new List{s.list->entries};
        }
        Entries& all = s.list->entries;
        size_t kept = 0;
        const bool isFull =
            all.size() == all.capacity(); // handlers of dead owners are dropped only before it must grow
        for (auto& e : all)
            if (remove(*e) || (isFull && !IsAlive(e->owner)))
                gone.push_back(std::move(e));
            else if (auto& target = all[kept++]; &target != &e)
                target = std::move(e);
        all.resize(kept);
        edit(all);
    }
    template<class Test> void RemoveIf(Test test)
    {
        if (State* s = _state) Change(*s, [](Entries&) {}, test);
    }

    template<class F> void Each(F call) const // for handlers whose owner is alive
    {
        Walk([&](Entry& e) {
            if (IsAlive(e.owner)) call(e);
        });
    }
    template<class F> void Walk(F visit) const
    {
        State* s = _state.load(std::memory_order_acquire);
        if (!s) return;
        struct Raise
        {
            State& state;
            List& list;
            ~Raise() { Release(state, list); }
        };
        s->lock.lock();
        const Raise raise{*s, *s->list};
        ++raise.list.users;
        ++s->users;
        s->lock.unlock();
        for (const auto& e : raise.list.entries)
            visit(*e);
    }
    std::atomic<State*> _state = nullptr;
};
}
