#pragma once
#include <algorithm>
#include <cstdint>
#include <deque>
#include <vector>

namespace GameMain
{
// Elements that are added and removed all the time. An element keeps its address and its index until it is removed. The
// next element with that index has another version. Removed elements are reused together with the memory that they
// hold.
template<class T> class Pool
{
public:
    uint32_t Add()
    {
        if (_free.empty())
        {
            _free.push_back(uint32_t(_slots.size()));
            _slots.emplace_back();
        }
        const uint32_t index = _free.back();
        _free.pop_back();
        _slots[index].isUsed = true;
        _order.push_back(index);
        return index;
    }
    void Remove(uint32_t index) // the index stays in Order() until Pack() is called
    {
        _slots[index].isUsed = false;
        ++_slots[index].version;
        _removed.push_back(index);
    }
    void Pack() // removes the indices of removed elements from Order(), so that they can be reused
    {
        if (_removed.empty()) return;
        std::erase_if(_order, [this](uint32_t index) { return !_slots[index].isUsed; });
        _free.insert(_free.end(), _removed.begin(), _removed.end());
        _removed.clear();
    }

    T& operator[](uint32_t index) { return _slots[index].value; }
    const T& operator[](uint32_t index) const { return _slots[index].value; }
    uint32_t VersionOf(uint32_t index) const { return _slots[index].version; }
    bool Has(uint32_t index, uint32_t version) const
    {
        return index < _slots.size() && _slots[index].isUsed && _slots[index].version == version;
    }
    const std::vector<uint32_t>& Order() const { return _order; } // the indices in use, the oldest first

private:
    struct Slot
    {
        T value{};
        uint32_t version = 1;
        bool isUsed = false;
    };
    std::deque<Slot> _slots;
    std::vector<uint32_t> _order, _free;
    std::vector<uint32_t> _removed; // since the last Pack()
};
}
