#include "effects/runtime/Particles.h"
#include <algorithm>
#include <bit>
#include <cstring>
#include <mutex>
#include <new>
#include <vector>

namespace GameMain
{
namespace
{
constexpr size_t MinCapacity = 16;
constexpr size_t ArrayCount = size_t(Particles::FloatFieldCount) + Particles::IntFieldCount;
constexpr auto Alignment = std::align_val_t(64);

// Unused memory, by the number of particles that a block can hold: 16, 32, 64 and so on. Emitters on all threads use
// it, but rarely.
struct MemoryBlocks
{
    std::mutex lock;
    std::vector<std::byte*> free[20];

    static size_t SizeClassOf(size_t capacity) { return size_t(std::countr_zero(capacity / MinCapacity)); }
    std::byte* Take(size_t capacity)
    {
        {
            const std::lock_guard hold(lock);
            if (auto& unused = free[SizeClassOf(capacity)]; !unused.empty())
            {
                std::byte* memory = unused.back();
                unused.pop_back();
                return memory;
            }
        }
        return static_cast<std::byte*>(::operator new(capacity * ArrayCount * sizeof(float), Alignment));
    }
    void Give(std::byte* memory, size_t capacity)
    {
        const std::lock_guard hold(lock);
        free[SizeClassOf(capacity)].push_back(memory);
    }
};
MemoryBlocks& memoryBlocks = *new MemoryBlocks; // never deleted, because emitters may outlive all else
}

// Moves all particles to another block, or to the front of the current one.
void Particles::MoveTo(std::byte* memory, size_t capacity)
{
    for (size_t i = 0; i < ArrayCount && _count; ++i)
        std::memmove(memory + i * capacity * sizeof(float), _memory + (i * _capacity + _first) * sizeof(float),
                     _count * sizeof(float));
    _first = 0;
}

void Particles::Add(size_t count)
{
    const size_t needed = _count + count;
    if (needed > _capacity)
    {
        const size_t capacity = std::max(MinCapacity, std::bit_ceil(needed));
        std::byte* memory = memoryBlocks.Take(capacity);
        MoveTo(memory, capacity);
        if (_memory) memoryBlocks.Give(_memory, _capacity);
        _memory = memory;
        _capacity = capacity;
    }
    else if (_first + needed > _capacity)
        MoveTo(_memory, _capacity);
    _count += count;
}

void Particles::RemoveDead()
{
    const auto isDead = [](float remainingLife) { return remainingLife < 0; };

    // Mostly the oldest die first. Then nothing has to move.
    const float* remaining = (*this)[Remaining];
    const size_t deadAtFront = size_t(std::find_if_not(remaining, remaining + _count, isDead) - remaining);
    _first += deadAtFront;
    _count -= deadAtFront;
    remaining += deadAtFront;

    // Otherwise the living ones close the gaps.
    const size_t firstGap = size_t(std::find_if(remaining, remaining + _count, isDead) - remaining);
    if (firstGap == _count) return;
    thread_local std::vector<uint32_t> living;
    living.clear();
    for (size_t i = firstGap; i < _count; ++i)
        if (!isDead(remaining[i])) living.push_back(uint32_t(i));
    for (size_t array = 0; array < ArrayCount; ++array)
    {
        uint32_t* values = reinterpret_cast<uint32_t*>(_memory) + array * _capacity + _first;
        uint32_t* target = values + firstGap;
        for (const uint32_t i : living)
            *target++ = values[i];
    }
    _count = firstGap + living.size();
}

void Particles::Free()
{
    if (_memory) memoryBlocks.Give(_memory, _capacity);
    _memory = nullptr;
    _first = _count = _capacity = 0;
}

void Particles::FreeUnused()
{
    const std::lock_guard hold(memoryBlocks.lock);
    for (auto& unused : memoryBlocks.free)
    {
        for (std::byte* memory : unused)
            ::operator delete(memory, Alignment);
        unused = {};
    }
}
}
