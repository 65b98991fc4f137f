#pragma once
#include <algorithm>

// Look-ups that return null if nothing matches.
namespace Platform
{
// Returns the value of a key in a map.
template<class Map> auto FindIn(Map& map, const auto& key)
{
    const auto found = map.find(key);
    return found == map.end() ? nullptr : &found->second;
}

// Returns the first entry of a list whose field has this value.
template<class List> auto FindBy(List& list, const auto& value, auto field)
{
    const auto found = std::ranges::find(list, value, field);
    return found == list.end() ? nullptr : &*found;
}

// Removes the first entry whose field has this value. Returns false if there is none.
template<class List> bool EraseBy(List& list, const auto& value, auto field)
{
    const auto found = std::ranges::find(list, value, field);
    if (found == list.end()) return false;
    list.erase(found);
    return true;
}
}
