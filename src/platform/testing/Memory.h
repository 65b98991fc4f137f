#pragma once
#include "runtime/Life.h"
#include <algorithm>
#include <malloc.h>

namespace Platform::Testing
{
// Returns the bytes that this program has allocated and not freed; 0 under a sanitizer, which replaces the allocator.
inline double BytesInUse()
{
    const auto heap = mallinfo2();
    return double(heap.uordblks + heap.hblkhd); // bytes in use in the heap, and in blocks mapped separately
}

// Returns the number of living objects, components, routines and other owners of callbacks.
inline ptrdiff_t CountReferables()
{
    return std::ranges::count_if(Detail::LifeTable, [](int32_t entry) { return entry < 0; }); // an ID: see LifeTable
}
}
