#pragma once
#include <algorithm>

// Look-ups that give null for what isn't there.
namespace Platform
{
// What a map has under a key.
template<class Map> auto FindIn(Map& map, const auto& key)
{
    const auto found = map.find(key);
    return found == map.end() ? nullptr : &found->second;
}

// The first of a list whose field has this value.
template<class List> auto FindBy(List& list, const auto& value, auto field)
{
    const auto found = std::ranges::find(list, value, field);
    return found == list.end() ? nullptr : &*found;
}

// Takes that one out of the list. False if there is none.
template<class List> bool EraseBy(List& list, const auto& value, auto field)
{
    const auto found = std::ranges::find(list, value, field);
    if (found == list.end()) return false;
    list.erase(found);
    return true;
}
}
