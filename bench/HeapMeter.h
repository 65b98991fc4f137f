#pragma once
#include <benchmark/benchmark.h>

// Measures heap memory on all threads since its construction:
//     const HeapMeter heap;
//     for (auto _ : state)
//         frame();
//     heap.ReportAllocations(state);
class HeapMeter
{
public:
    HeapMeter();
    void ReportAllocations(benchmark::State& state) const; // sets the counter `allocations`, per iteration
    double GetGrowthInMegabytes() const;                   // of the memory in use

private:
    size_t _allocations, _bytes; // at its construction
};
