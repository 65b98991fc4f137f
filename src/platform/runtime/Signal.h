#pragma once
#include "runtime/Guard.h"
#include "runtime/Operation.h"
#include <atomic>
#include <memory>
#include <mutex>
#include <vector>

namespace Platform
{
using Token = uint32_t; // identifies a subscription, unique in the process; 0 = none

namespace Detail
{
inline std::atomic<Token> lastToken = 0;
}

// An event: a list of handlers, which are called when the event is raised with operator(). Each handler has an owner,
// and is never called after that owner's death.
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
        return AddEntry(std::make_shared<HandlerEntry<F>>(OwnerId(owner), std::move(handler)));
    }
    // Adds a listener from a template: copies of the object get it, too, and RemoveAll keeps it.
    Token AddStored(StoredCall call) { return AddEntry(std::make_shared<StoredEntry>(call)); }
    template<class F> void EachStored(F visit) const
    {
        ForEach([&](Entry& e) {
            if (const StoredCall* call = e.GetStoredCall()) visit(*call);
        });
    }

    void Remove(Token token)
    {
        RemoveIf([&](const Entry& e) { return e.token == token; });
    }
    template<Owner O> void Remove(const O& owner)
    {
        RemoveIf([&](const Entry& e) { return e.ownerId == OwnerId(owner); });
    }
    void RemoveAll()
    {
        RemoveIf([](const Entry& e) { return !e.GetStoredCall(); });
    }

    R operator()(const Args&... args) const
    {
        if constexpr (std::is_void_v<R>)
            ForEachAlive([&](Entry& e) { e.Call(args...); });
        else
        {
            R last{};
            ForEachAlive([&](Entry& e) { last = e.Call(args...); });
            return last;
        }
    }
    // For the frame loop: a failing handler doesn't stop the others.
    void RaiseGuarded(std::string_view where, const Args&... args) const
    {
        ForEachAlive([&](Entry& e) { Guard(where, [&] { e.Call(args...); }); });
    }

private:
    // A subscription.
    struct Entry
    {
        explicit Entry(int32_t id) : ownerId(id), token(++Detail::lastToken) {}
        virtual ~Entry() = default;
        virtual R Call(const Args&...) = 0;
        virtual const StoredCall* GetStoredCall() const { return nullptr; } // null = not from a template
        const int32_t ownerId;
        const Token token;
    };
    template<class F> struct HandlerEntry final : Entry
    {
        HandlerEntry(int32_t id, F f) : Entry(id), handler(std::move(f)) {}
        R Call(const Args&... args) override { return handler(args...); }
        F handler;
    };
    struct StoredEntry final : Entry
    {
        explicit StoredEntry(StoredCall c) : Entry(c.target.Id()), call(c) {}
        R Call(const Args&... args) override
        {
            const void* arguments[] = {std::addressof(args)..., nullptr}; // operations take at most one
            call.operation->call(*call.target, arguments[0]);
            return R();
        }
        const StoredCall* GetStoredCall() const override { return &call; }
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

    Token AddEntry(std::shared_ptr<Entry> entry)
    {
        const Token token = entry->token;
        const auto removeNone = [](const Entry&) { return false; };
        Change(GetOrCreateState(), removeNone, [&](Entries& entries) { entries.push_back(std::move(entry)); });
        return token;
    }
    State& GetOrCreateState()
    {
        State* existing = _state;
        if (existing) return *existing;
        auto* created = new State;
        if (_state.compare_exchange_strong(existing, created)) return *created;
        delete created->list; // another thread was faster
        delete created;
        return *existing;
    }
    static void Release(State& s, List& list) // frees each if this was its last user
    {
        bool isListUnused, isStateUnused;
        {
            const std::lock_guard hold(s.lock);
            isListUnused = --list.users == 0;
            isStateUnused = --s.users == 0;
        }
        if (isListUnused) delete &list;
        if (isStateUnused) delete &s;
    }
    // Removes the entries that pass the test, then calls `edit` with the list.
    template<class Test, class Edit> static void Change(State& s, Test test, Edit edit)
    {
        Entries removed; // destroyed after unlocking: destructors of captured values may use the signal
        const std::lock_guard hold(s.lock);
        if (s.list->users > 1)
        {
            --s.list->users;
            s.list = new List{s.list->entries};
        }
        Entries& entries = s.list->entries;
        // Handlers of dead owners are removed only when the list would have to grow.
        const bool removesDead = entries.size() == entries.capacity();
        size_t kept = 0;
        for (auto& entry : entries)
        {
            if (test(*entry) || (removesDead && !IsAlive(entry->ownerId)))
            {
                removed.push_back(std::move(entry));
                continue;
            }
            if (&entries[kept] != &entry) entries[kept] = std::move(entry);
            ++kept;
        }
        entries.resize(kept);
        edit(entries);
    }
    template<class Test> void RemoveIf(Test test)
    {
        if (State* s = _state) Change(*s, test, [](Entries&) {});
    }

    template<class F> void ForEachAlive(F call) const // only handlers whose owner is alive
    {
        ForEach([&](Entry& e) {
            if (IsAlive(e.ownerId)) call(e);
        });
    }
    template<class F> void ForEach(F visit) const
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
