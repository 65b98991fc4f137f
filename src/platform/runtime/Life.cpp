#include "runtime/Life.h"
#include <cstdio>
#include <cstdlib>

namespace Platform::Detail
{
int32_t LifeTable[LifeMask + 1];

int32_t NewLife()
{
    static std::atomic<int32_t> last = -1;
    constexpr uint32_t SignBit = 0x80000000u; // stays set when the number wraps around
    for (uint32_t tries = 0; tries <= LifeMask; ++tries)
    {
        const int32_t id = int32_t(uint32_t(last.fetch_sub(1, std::memory_order_relaxed) - 1) | SignBit);
        int32_t free = 0;
        if (LifeOf(id).compare_exchange_strong(free, id, std::memory_order_relaxed)) return id;
    }
    std::fputs("More than a million living objects\n", stderr);
    std::abort();
}

void ThrowNull() { throw NullReference(); }
}
