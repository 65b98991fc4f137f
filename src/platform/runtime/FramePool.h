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
    static void* Take(size_t size)
    {
        const size_t k = (size + 63) / 64;
        if (k >= Classes || Heap) return ::operator new(size);
        Free*& first = _free[k];
        if (!first) return ::operator new(k * 64);
        return std::exchange(first, first->next);
    }
    static void Give(void* p, size_t size)
    {
        const size_t k = (size + 63) / 64;
        if (k >= Classes || Heap) return ::operator delete(p);
        _free[k] = new (p) Free{_free[k]};
    }

private:
    struct Free
    {
        Free* next;
    };
    static constexpr size_t Classes = 17;
#if __has_feature(address_sanitizer)
    static constexpr bool Heap = true;
#else
    static constexpr bool Heap = false;
#endif
    static inline thread_local constinit Free* _free[Classes] = {};
};
}
