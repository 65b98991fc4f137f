#pragma once
#include <cstddef>
#include <utility>
#include <vector>

namespace GameMain
{
// A first-in, first-out queue. A steady flow needs no new memory.
template<class T> class FifoQueue
{
public:
    bool Empty() const { return _first == _all.size(); }
    size_t Size() const { return _all.size() - _first; }
    const T& Next() const { return _all[_first]; }
    T Take()
    {
        const T next = _all[_first++];
        if (Empty()) Clear();
        return next;
    }
    void Add(const T& one)
    {
        if (_first > 32 && _first * 2 > _all.size())
            _all.erase(_all.begin(), _all.begin() + ptrdiff_t(std::exchange(_first, 0)));
        _all.push_back(one);
    }
    void Clear()
    {
        _all.clear();
        _first = 0;
    }

private:
    std::vector<T> _all;
    size_t _first = 0;
};
}
