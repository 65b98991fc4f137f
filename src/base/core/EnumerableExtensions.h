#pragma once
#include "core/Namespaces.h"
#include "machine/Random.h"
#include <algorithm>
#include <ranges>
#include <stdexcept>
#include <vector>

namespace GameMain::EnumerableExtensions
{
// Returns all descendants of the given nodes, then the nodes themselves. Siblings come after all of their descendants:
// A{B{D, E}, C{F}} gives D E F B C A.
template<class T, class Children> std::vector<T> Flatten(const std::vector<T>& nodes, Children children)
{
    std::vector<T> all;
    const auto visit = [&](const auto& self, const std::vector<T>& siblings) -> void {
        for (const T& node : siblings)
            self(self, children(node));
        all.insert(all.end(), siblings.begin(), siblings.end());
    };
    visit(visit, nodes);
    return all;
}
// The same, as Flatten() goes depth first already.
template<class T, class Children> std::vector<T> FlattenDepthFirst(const std::vector<T>& nodes, Children children)
{
    return Flatten(nodes, children);
}

template<class T> auto ToEnumerable(T value) { return std::views::single(std::move(value)); }

// Returns the value and its direct children; nothing if `condition` rejects the value.
template<class T, class Children, class Condition>
std::vector<T> Recurse(const T& value, Children children, Condition condition)
{
    std::vector<T> all;
    if (!condition(value)) return all;
    all.push_back(value);
    for (const T& child : children(value))
        all.push_back(child);
    return all;
}

// Returns the first element for each key, in the order of `source`.
template<class T, class Key> std::vector<T> Distinct(const std::vector<T>& source, Key key)
{
    std::vector<T> first;
    for (const T& element : source)
        if (std::ranges::find(first, key(element), key) == first.end()) first.push_back(element);
    return first;
}

// Returns a random element; throws if there is none.
template<std::ranges::forward_range Range> decltype(auto) Random(Range&& source)
{
    const auto count = std::ranges::distance(source);
    if (count == 0) throw std::out_of_range("Random of nothing");
    return *std::ranges::next(std::ranges::begin(source), Platform::Random::Int(0, int32_t(count)));
}

template<class T, class Action> T& Do(T& value, Action action)
{
    action(value);
    return value;
}

// Passes each element to `action` at the moment it is read.
template<class Range, class Action> auto DoMap(Range& source, Action action)
{
    return source | std::views::transform([action](auto& element) -> auto& { return Do(element, action); });
}

template<class Range> Range& FillWith(Range& list, const std::ranges::range_value_t<Range>& value)
{
    std::ranges::fill(list, value);
    return list;
}
}
