#pragma once
#include "runtime/Signal.h"
#include <algorithm>
#include <functional>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

namespace Platform
{
// A record that signals its changes. Derive from it, and declare its fields like this:
//
//     Observed<std::string> Name{*this, "Name"}; // read by `person->Name()`, set by `person->Name = "Ann"`
struct ObservableItem
{
    Signal<void()> OnChange; // for the lists that contain it
    Signal<void(const std::string& property)> PropertyChanged;
};

template<class T> class Observed
{
public:
    Observed(ObservableItem& record, const char* name) : _record(record), _name(name) {}
    Observed(const Observed&) = delete;

    const T& operator()() const { return _value; }
    Observed& operator=(T value) // no signal if the value is equal
    {
        if (_value == value) return *this;
        _value = std::move(value);
        _record.OnChange();
        _record.PropertyChanged(_name);
        return *this;
    }

private:
    ObservableItem& _record;
    const char* const _name;
    T _value{};
};

// A list that signals its changes, and those of its items if they are shared ObservableItems.
template<class T> class ObservableList
{
public:
    ObservableList() = default;
    explicit ObservableList(std::vector<T> items) { Assign(std::move(items)); }
    Signal<void()> Changed;

    const std::vector<T>& Items() const { return _items; }
    size_t Count() const { return _items.size(); }
    const T& operator[](size_t i) const { return _items.at(i); }
    auto begin() const { return _items.begin(); }
    auto end() const { return _items.end(); }
    bool HasGrown() const { return _grown; } // valid during the signal: items were only added at the end
    // Count() if it isn't in the list.
    size_t IndexOf(const T& item) const { return size_t(std::ranges::find(_items, item) - _items.begin()); }

    void Add(T item) { Insert(_items.size(), std::move(item)); }
    void Insert(size_t at, T item)
    {
        Watch(item);
        _grown = _grown && at >= _items.size();
        _items.insert(_items.begin() + ptrdiff_t(std::min(at, _items.size())), std::move(item));
        Tell();
    }
    void Set(size_t at, T item)
    {
        Watch(item);
        _grown = false;
        const T old = std::exchange(_items.at(at), std::move(item));
        Forget(old);
        Tell();
    }
    bool Remove(const T& item)
    {
        const size_t at = IndexOf(item);
        if (at == Count()) return false;
        RemoveAt(at);
        return true;
    }
    void RemoveAt(size_t at)
    {
        const T old = _items.at(at);
        _grown = false;
        _items.erase(_items.begin() + ptrdiff_t(at));
        Forget(old);
        Tell();
    }
    void Clear() { Assign({}); }
    void Assign(std::vector<T> items)
    {
        const std::vector<T> old = std::exchange(_items, {});
        for (const T& item : old)
            Forget(item);
        for (const T& item : items)
            Watch(item);
        _items = std::move(items);
        _grown = false;
        Tell();
    }

    // Keeps the list sorted from now on. An empty function ends that, and the items keep their order.
    void KeepSorted(std::function<bool(const T&, const T&)> before)
    {
        _before = std::move(before);
        Tell();
    }

    // Combines all changes between the two calls into one signal, or none if nothing changes. Calls may be nested.
    void BeginUpdate() { ++_updates; }
    void EndUpdate()
    {
        if (_updates > 0 && --_updates == 0 && std::exchange(_told, false)) Tell();
    }

private:
    static constexpr bool IsObserved = requires(const T& item) { item->OnChange; };

    void Watch(const T& item)
    {
        if constexpr (IsObserved)
            if (item && _watched[&*item]++ == 0)
                item->OnChange.Add(Life, [this] {
                    _grown = false;
                    Tell();
                });
    }
    void Forget(const T& item)
    {
        if constexpr (IsObserved)
            if (item && --_watched[&*item] == 0)
            {
                item->OnChange.Remove(Life);
                _watched.erase(&*item);
            }
    }
    void Tell()
    {
        if (_updates) return void(_told = true);
        if (_before)
        {
            Sort();
            _grown = false;
        }
        Changed();
        _grown = true;
    }

    void Sort() // equal items keep their order
    {
        std::vector<size_t> order(_items.size());
        for (size_t i = 0; i < order.size(); ++i)
            order[i] = i;
        std::ranges::sort(order, [&](size_t a, size_t b) {
            return _before(_items[a], _items[b]) || (!_before(_items[b], _items[a]) && a < b);
        });
        std::vector<T> sorted;
        for (const size_t i : order)
            sorted.push_back(std::move(_items[i]));
        _items = std::move(sorted);
    }

    std::vector<T> _items;
    std::unordered_map<const void*, int> _watched; // how often the list contains each item
    std::function<bool(const T&, const T&)> _before;
    int _updates = 0;
    bool _told = false, _grown = true;

public:
    Lifetime Life;
};
}
