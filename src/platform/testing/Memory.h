#pragma once
#include "runtime/Life.h"
#include <algorithm>
#include <malloc.h>

namespace Platform::Testing
{
// Returns the bytes that this program has allocated and not freed; 0 under a sanitizer, which counts by itself.
inline double BytesInUse()
{
    const auto used = mallinfo2();
    return double(used.uordblks + used.hblkhd);
}

// Counts objects, components, running routines and other owners of callbacks.
inline ptrdiff_t LivingThings()
{
    return std::ranges::count_if(Detail::LifeTable, [](int32_t id) { return id < 0; });
}
}
