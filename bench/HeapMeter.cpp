#include "HeapMeter.h"
#include <atomic>
#include <cstdlib>
#include <malloc.h>
#include <new>

namespace
{
std::atomic<size_t> allocations = 0;

void* CountAndAllocate(size_t size, size_t alignment)
{
    allocations.fetch_add(1, std::memory_order_relaxed);
    void* const memory = alignment <= __STDCPP_DEFAULT_NEW_ALIGNMENT__
                             ? std::malloc(size)
                             : std::aligned_alloc(alignment, (size + alignment - 1) & ~(alignment - 1));
    return memory ? memory : throw std::bad_alloc();
}

size_t GetBytesInUse()
{
    const auto info = mallinfo2();
    return info.uordblks + info.hblkhd;
}
}

// Replaces the allocation functions of the whole program.
void* operator new(size_t size) { return CountAndAllocate(size, 0); }
void* operator new(size_t size, std::align_val_t alignment) { return CountAndAllocate(size, size_t(alignment)); }
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, size_t) noexcept { std::free(memory); }
void operator delete(void* memory, std::align_val_t) noexcept { std::free(memory); }
void operator delete(void* memory, size_t, std::align_val_t) noexcept { std::free(memory); }

HeapMeter::HeapMeter() : _allocations(allocations), _bytes(GetBytesInUse()) {}
void HeapMeter::ReportAllocations(benchmark::State& state) const
{
    state.counters["allocations"] =
        benchmark::Counter(double(allocations - _allocations), benchmark::Counter::kAvgIterations);
}
double HeapMeter::GetGrowthInMegabytes() const { return (double(GetBytesInUse()) - double(_bytes)) / 1e6; }
