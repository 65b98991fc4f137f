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
    explicit ObjectPool(Hooks hooks, size_t capacity = 10, size_t maxFree = 10000)
        : _hooks(std::move(hooks)), _maxFree(maxFree)
    {
        _free.reserve(capacity);
    }
    ObjectPool(const ObjectPool&) = delete;
    ~ObjectPool() { Clear(); }

    T Take()
    {
        T object = TakeOrCreate();
        if (_hooks.take) _hooks.take(object);
        return object;
    }

    // Returns false and logs an error if the object is in the pool already. A full pool destroys the object.
    bool Return(T object)
    {
        if (std::ranges::find(_free, object) != _free.end())
        {
            Log::Write(LogLevel::Error, "Return - it was returned before", "ObjectPool");
            return false;
        }
        if (_hooks.giveBack) _hooks.giveBack(object);
        if (_free.size() < _maxFree)
            _free.push_back(std::move(object));
        else
            DestroyObject(object);
        return true;
    }

    void Clear()
    {
        for (T& object : _free)
            DestroyObject(object);
        _free.clear();
    }
    size_t CountFree() const { return _free.size(); }
    size_t Count() const { return _count; } // free and in use

private:
    T TakeOrCreate()
    {
        if (_free.empty())
        {
            ++_count;
            return _hooks.create();
        }
        T object = _free.back();
        _free.pop_back();
        return object;
    }
    void DestroyObject(T& object)
    {
        --_count;
        if (_hooks.destroy) _hooks.destroy(object);
    }
    const Hooks _hooks;
    const size_t _maxFree;
    std::vector<T> _free;
    size_t _count = 0;
};
}
