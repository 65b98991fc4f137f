#pragma once
#include <benchmark/benchmark.h>

// What the program takes from the heap, on all threads: `Heap before; for (auto _ : state) frame(); before.Tell(state);`
class Heap
{
public:
    Heap();
    void Tell(benchmark::State& state) const; // the counter `allocations`: of one round
    double Megabytes() const;                 // in use, more than then

private:
    size_t _allocations, _bytes;
};
