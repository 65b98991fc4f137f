// The game's screens don't use this toolkit, but `Component` and `Widgets`: see "Which implementation to use" in
// docs/architecture.md.
#pragma once
#include "core/Log.h"
#include "runtime/Instantiate.h"
#include "ui/toolkit/UIDisposable.h"
#include <algorithm>
#include <unordered_map>

namespace GameMain::UI
{
// A list of items, each with its own view: a copy of a template below a parent object. U is a component with `Dispose`.
// Other children of the parent come before the views.
template<class T, class U> class UIItem : public IDisposable
{
public:
    using Template = std::function<Ref<U>(const T&)>; // null = no view for this item, which stays in the list
    using Parent = std::function<Ref<Object>(const T&)>;
    using ShowAction = std::function<void(const T&, Ref<U>)>; // fills a new view
    using Pair = std::pair<T, Ref<U>>;

    Delegate<> Event; // the list or its order has changed

    Ref<U> Add(const T& item) // throws std::out_of_range if it gets no view
    {
        if (!_initialized) return {};
        if (Contains(item))
        {
            Log::Error(fmt::format(" {} already exists in the collection", item));
            return {};
        }
        SpawnObject(item);
        return (*this)[item];
    }
    void Remove(const T& item)
    {
        if (const auto found = _viewIndices.find(item); found != _viewIndices.end())
        {
            const size_t index = found->second;
            const Ref<U> view = _views[index]->second;
            _viewIndices.erase(found);
            _views[index].reset();
            _freeIndices.push_back(index);
            DestroyThis(view);
        }
        if (const auto found = std::ranges::find(_items, item); found != _items.end()) _items.erase(found);
        Event();
    }
    virtual void Clear()
    {
        for (const auto& [item, view] : Entries())
            DestroyThis(view);
        _views.clear();
        _freeIndices.clear();
        _viewIndices.clear();
        _items.clear();
        Event();
    }
    void SoftDispose() { Clear(); } // it can be filled again
    void Dispose() override
    {
        _initialized = false;
        Clear();
    }

    void UpdateItems(const std::function<void(Ref<U>)>& updateAction)
    {
        for (const auto& [item, view] : Entries())
            updateAction(view);
    }
    void UpdateOrder(const std::vector<T>& orderedItems) // moves the views of these items to the end, in this order
    {
        for (const T& item : orderedItems)
            if (Contains(item)) (*this)[item]->Host()->MoveLast();
    }
    // Sorts by the key that `order` returns; items with equal keys keep their order. Items without a view are removed.
    template<class F, class Less = std::less<>> void OrderBy(F order, Less comparer = {})
    {
        _items.clear();
        for (const auto& [item, view] : Entries())
            _items.insert(std::ranges::upper_bound(_items, order(item), comparer, order), item);
        UpdateOrder(_items);
        Event();
    }
    template<class F> void OrderByDescending(F order) { OrderBy(std::move(order), std::greater<>()); }
    void FilterBy(const std::function<bool(const T&)>& condition) // hides the views of all other items
    {
        for (const auto& [item, view] : Entries())
            view->Host()->SetActive(condition(item));
    }

    Ref<U> operator[](const T& item) const { return _views[_viewIndices.at(item)]->second; }
    Ref<U> ViewAt(size_t index) const { return (*this)[ItemAt(index)]; }
    const T& ItemAt(size_t index) const { return _items.at(index); }
    int32_t IndexOf(const T& item) const // -1 = not found
    {
        const auto found = std::ranges::find(_items, item);
        return found == _items.end() ? -1 : int32_t(found - _items.begin());
    }
    int32_t IndexOf(Ref<U> view) const // index of its item; for an unknown view, that of T{}, mostly -1
    {
        const auto found =
            std::ranges::find_if(_views, [&](const auto& entry) { return entry && entry->second == view; });
        return IndexOf(found == _views.end() ? T{} : (*found)->first);
    }
    const std::vector<T>& Keys() const { return _items; }
    size_t Count() const { return _viewIndices.size(); } // of views
    bool Any() const { return !_viewIndices.empty(); }
    bool Contains(const T& item) const { return _viewIndices.contains(item); }
    Pair Last() const { return Entries().at(Count() - 1); }
    std::vector<Pair> Entries() const // all views in the order of creation, but later ones may fill gaps
    {
        std::vector<Pair> all;
        for (const auto& entry : _views)
            if (entry) all.push_back(*entry);
        return all;
    }

protected:
    void Init(std::vector<T> items, Template view, Parent container, ShowAction showAction)
    {
        _initialized = true;
        _items = std::move(items);
        _view = std::move(view);
        _transform = std::move(container);
        _showAction = std::move(showAction);
    }
    bool IsInitialized() const { return _initialized; }

    void SpawnObject(const T& item)
    {
        if (!_initialized || Contains(item)) return;
        const Ref<U> original = _view(item);
        const Ref<Object> parent = original ? _transform(item) : Ref<Object>();
        if (!parent) return;
        const size_t otherChildren = parent->ChildCount() - std::min(parent->ChildCount(), Count());
        const Ref<Object> object = Instantiate(original->Host(), parent);
        const Ref<U> view = object->Get<U>();
        if (_showAction) _showAction(item, view);
        Register(item, view);

        const int32_t index = IndexOf(item);
        if (index < 0)
        {
            _items.push_back(item);
            Event();
            return;
        }
        // Places the view after that of the nearest earlier item that has one.
        for (int32_t i = index - 1; i >= 0; --i)
        {
            const T& earlierItem = _items[size_t(i)];
            if (!Contains(earlierItem)) continue;
            object->MoveTo((*this)[earlierItem]->Host()->Index() + 1);
            return;
        }
        object->MoveTo(otherChildren);
    }

private:
    void Register(const T& item, const Ref<U>& view)
    {
        size_t index = _views.size();
        if (_freeIndices.empty())
            _views.emplace_back();
        else
        {
            index = _freeIndices.back();
            _freeIndices.pop_back();
        }
        _views[index].emplace(item, view);
        _viewIndices.emplace(item, index);
    }
    static void DestroyThis(const Ref<U>& view)
    {
        if (!view) return; // destroyed with its parent
        view->Dispose();
        Destroy(view->Host());
    }

    std::vector<T> _items;                      // in their order, also those without a view
    std::vector<std::optional<Pair>> _views;    // in the order of creation; null = a gap
    std::vector<size_t> _freeIndices;           // of the gaps in _views, the latest last
    std::unordered_map<T, size_t> _viewIndices; // in _views
    Template _view;
    Parent _transform;
    ShowAction _showAction;
    bool _initialized = false;
};
}
