#pragma once
#include <benchmark/benchmark.h>

// Measures heap allocations on all threads: `Heap before; for (auto _ : state) frame(); before.Tell(state);`
class Heap
{
public:
    Heap();
    void Tell(benchmark::State& state) const; // sets the counter `allocations`, per iteration
    double Megabytes() const;                 // in use, compared with the construction

private:
    size_t _allocations, _bytes;
};
