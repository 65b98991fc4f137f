#pragma once
#include <malloc.h>

namespace Platform::Testing
{
// What this program has allocated and not freed; 0 under a sanitizer, which counts by itself.
inline double BytesInUse()
{
    const auto used = mallinfo2();
    return double(used.uordblks + used.hblkhd);
}
}
