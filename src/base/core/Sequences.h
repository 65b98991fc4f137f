#pragma once
#include "core/Names.h"
#include "machine/Random.h"
#include <algorithm>
#include <ranges>
#include <stdexcept>
#include <vector>

namespace GameMain
{
// Everything below the nodes, then the nodes. Siblings follow all that is below them: A{B{D, E}, C{F}} gives D E F B C A.
template<class T, class Children> std::vector<T> Flatten(const std::vector<T>& nodes, Children children)
{
    std::vector<T> all;
    const auto visit = [&](const auto& self, const std::vector<T>& group) -> void {
        for (const T& node : group) self(self, children(node));
        all.insert(all.end(), group.begin(), group.end());
    };
    visit(visit, nodes);
    return all;
}

// The first element of each key, in their order.
template<class T, class Key> std::vector<T> Distinct(const std::vector<T>& source, Key key)
{
    std::vector<T> first;
    for (const T& element : source)
        if (std::ranges::find(first, key(element), key) == first.end()) first.push_back(element);
    return first;
}

// One of them by chance; throws if there is none.
template<std::ranges::forward_range Range> decltype(auto) RandomOf(Range&& source)
{
    const auto count = std::ranges::distance(source);
    if (count == 0) throw std::out_of_range("Random of nothing");
    return *std::ranges::next(std::ranges::begin(source), Random::Int(0, int32_t(count)));
}

// Passes each element to the action when somebody takes it.
template<class Range, class Action> auto DoMap(Range& source, Action action)
{
    return source | std::views::transform([action](auto& element) -> auto& {
               action(element);
               return element;
           });
}
}
