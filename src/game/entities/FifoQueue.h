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
    bool Empty() const { return _first == _elements.size(); }
    size_t Size() const { return _elements.size() - _first; }
    const T& Next() const { return _elements[_first]; }
    T Take()
    {
        const T next = _elements[_first++];
        if (Empty()) Clear();
        return next;
    }
    void Add(const T& element)
    {
        // Removes the taken elements once they are more than half of all.
        constexpr size_t MinToRemove = 32;
        if (_first > MinToRemove && _first * 2 > _elements.size())
        {
            _elements.erase(_elements.begin(), _elements.begin() + ptrdiff_t(_first));
            _first = 0;
        }
        _elements.push_back(element);
    }
    void Clear()
    {
        _elements.clear();
        _first = 0;
    }

private:
    std::vector<T> _elements;
    size_t _first = 0; // index of the next element; those before it have been taken
};
}
