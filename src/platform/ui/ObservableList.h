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
    bool HasGrown() const { return _hasOnlyGrown; } // valid during the signal: items were only added at the end
    // Count() if it isn't in the list.
    size_t IndexOf(const T& item) const { return size_t(std::ranges::find(_items, item) - _items.begin()); }

    void Add(T item) { Insert(_items.size(), std::move(item)); }
    void Insert(size_t index, T item)
    {
        Watch(item);
        _hasOnlyGrown = _hasOnlyGrown && index >= _items.size();
        _items.insert(_items.begin() + ptrdiff_t(std::min(index, _items.size())), std::move(item));
        Notify();
    }
    void Set(size_t index, T item)
    {
        Watch(item);
        _hasOnlyGrown = false;
        const T old = std::exchange(_items.at(index), std::move(item));
        Unwatch(old);
        Notify();
    }
    bool Remove(const T& item)
    {
        const size_t index = IndexOf(item);
        if (index == Count()) return false;
        RemoveAt(index);
        return true;
    }
    void RemoveAt(size_t index)
    {
        const T old = _items.at(index);
        _hasOnlyGrown = false;
        _items.erase(_items.begin() + ptrdiff_t(index));
        Unwatch(old);
        Notify();
    }
    void Clear() { Assign({}); }
    void Assign(std::vector<T> items)
    {
        const std::vector<T> old = std::exchange(_items, {});
        for (const T& item : old)
            Unwatch(item);
        for (const T& item : items)
            Watch(item);
        _items = std::move(items);
        _hasOnlyGrown = false;
        Notify();
    }

    // Keeps the list sorted from now on. An empty function ends that, and the items keep their order.
    void KeepSorted(std::function<bool(const T&, const T&)> before)
    {
        _isBefore = std::move(before);
        Notify();
    }

    // Combines all changes between the two calls into one signal, or none if nothing changes. Calls may be nested.
    void BeginUpdate() { ++_openUpdates; }
    void EndUpdate()
    {
        if (_openUpdates > 0 && --_openUpdates == 0 && std::exchange(_hasPendingChange, false)) Notify();
    }

private:
    static constexpr bool IsObserved = requires(const T& item) { item->OnChange; };

    void Watch(const T& item)
    {
        if constexpr (IsObserved)
            if (item && _itemCounts[&*item]++ == 0)
                item->OnChange.Add(Life, [this] {
                    _hasOnlyGrown = false;
                    Notify();
                });
    }
    void Unwatch(const T& item)
    {
        if constexpr (IsObserved)
            if (item && --_itemCounts[&*item] == 0)
            {
                item->OnChange.Remove(Life);
                _itemCounts.erase(&*item);
            }
    }
    void Notify()
    {
        if (_openUpdates)
        {
            _hasPendingChange = true;
            return;
        }
        if (_isBefore)
        {
            std::ranges::stable_sort(_items, std::ref(_isBefore));
            _hasOnlyGrown = false;
        }
        Changed();
        _hasOnlyGrown = true;
    }

    std::vector<T> _items;
    std::unordered_map<const void*, int> _itemCounts; // how often the list contains each item
    std::function<bool(const T&, const T&)> _isBefore;
    int _openUpdates = 0;           // calls of BeginUpdate() without their EndUpdate()
    bool _hasPendingChange = false; // since BeginUpdate()
    bool _hasOnlyGrown = true;      // since the last signal

public:
    Lifetime Life; // makes this an owner for signals; the last member, so that it is destroyed first
};
}
