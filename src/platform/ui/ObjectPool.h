#pragma once
#include "log/Log.h"
#include <algorithm>
#include <functional>
#include <vector>

namespace Platform
{
// Keeps objects for reuse. T is a Ref, or any type that can be copied and compared.
template<class T> class ObjectPool
{
public:
    struct Hooks
    {
        std::function<T()> create;
        std::function<void(T&)> take{}, giveBack{}, destroy{}; // optional
    };
    explicit ObjectPool(Hooks hooks, size_t capacity = 10, size_t mostKept = 10000)
        : _hooks(std::move(hooks)), _mostKept(mostKept)
    {
        _kept.reserve(capacity);
    }
    ObjectPool(const ObjectPool&) = delete;
    ~ObjectPool() { Clear(); }

    T Take()
    {
        T thing = _kept.empty() ? (++_all, _hooks.create()) : _kept.back();
        if (!_kept.empty()) _kept.pop_back();
        if (_hooks.take) _hooks.take(thing);
        return thing;
    }

    // Returns false and logs an error if the object is in the pool already. A full pool destroys the object.
    bool Return(T thing)
    {
        if (std::ranges::find(_kept, thing) != _kept.end())
        {
            Log::Write(LogLevel::Error, "Return - it was returned before", "ObjectPool");
            return false;
        }
        if (_hooks.giveBack) _hooks.giveBack(thing);
        if (_kept.size() < _mostKept)
            _kept.push_back(std::move(thing));
        else
            Drop(thing);
        return true;
    }

    void Clear()
    {
        for (T& thing : _kept)
            Drop(thing);
        _kept.clear();
    }
    size_t CountFree() const { return _kept.size(); }
    size_t Count() const { return _all; } // kept and in use

private:
    void Drop(T& thing)
    {
        --_all;
        if (_hooks.destroy) _hooks.destroy(thing);
    }
    const Hooks _hooks;
    const size_t _mostKept;
    std::vector<T> _kept;
    size_t _all = 0;
};
}
