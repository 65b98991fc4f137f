#pragma once
#include <cstddef>
#include <new>
#include <utility>

namespace Platform
{
// Recycles the memory of coroutine frames, per thread and in size classes of 64 bytes. The address sanitizer gets the
// plain heap, because it can't detect the use of a freed frame in a pool.
class FramePool
{
public:
    static void* Allocate(size_t size)
    {
        const size_t index = SizeClass(size);
        if (index >= ClassCount || UseHeap) return ::operator new(size);
        FreeBlock*& first = _free[index];
        if (!first) return ::operator new(index * ClassStep);
        return std::exchange(first, first->next);
    }
    static void Free(void* p, size_t size)
    {
        const size_t index = SizeClass(size);
        if (index >= ClassCount || UseHeap) return ::operator delete(p);
        _free[index] = new (p) FreeBlock{_free[index]};
    }

private:
    struct FreeBlock // lies in the freed memory itself
    {
        FreeBlock* next;
    };
    static constexpr size_t ClassStep = 64;  // bytes: class 1 has blocks of 64 bytes, class 2 of 128 bytes, and so on
    static constexpr size_t ClassCount = 17; // larger frames, over 1024 bytes, come from the heap
    static size_t SizeClass(size_t size) { return (size + ClassStep - 1) / ClassStep; }
#if __has_feature(address_sanitizer)
    static constexpr bool UseHeap = true;
#else
    static constexpr bool UseHeap = false;
#endif
    static inline thread_local constinit FreeBlock* _free[ClassCount] = {};
};
}
