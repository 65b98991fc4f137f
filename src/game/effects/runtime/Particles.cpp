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
constexpr size_t Smallest = 16, Arrays = size_t(Particles::NumberCount) + Particles::WordCount;
constexpr auto Alignment = std::align_val_t(64);

// Unused memory blocks by size: 16 particles, 32, 64 and so on. Emitters on all cores use them, but rarely.
struct Rooms
{
    std::mutex lock;
    std::vector<std::byte*> free[20];

    static size_t ClassOf(size_t capacity) { return size_t(std::countr_zero(capacity / Smallest)); }
    std::byte* Take(size_t capacity)
    {
        {
            const std::lock_guard hold(lock);
            if (auto& unused = free[ClassOf(capacity)]; !unused.empty())
            {
                std::byte* room = unused.back();
                unused.pop_back();
                return room;
            }
        }
        return static_cast<std::byte*>(::operator new(capacity * Arrays * sizeof(float), Alignment));
    }
    void Give(std::byte* room, size_t capacity)
    {
        const std::lock_guard hold(lock);
        free[ClassOf(capacity)].push_back(room);
    }
};
Rooms& rooms = *new Rooms; // emitters may outlive all else
}

void Particles::MoveTo(std::byte* room, size_t capacity) // `room` may be the current one: then they move to its front
{
    for (size_t i = 0; i < Arrays && _count; ++i)
        std::memmove(room + i * capacity * sizeof(float), _room + (i * _capacity + _first) * sizeof(float),
                     _count * sizeof(float));
    _first = 0;
}

void Particles::Add(size_t count)
{
    if (const size_t needed = _count + count; needed > _capacity)
    {
        const size_t capacity = std::max(Smallest, std::bit_ceil(needed));
        std::byte* room = rooms.Take(capacity);
        MoveTo(room, capacity);
        if (_room) rooms.Give(_room, _capacity);
        _room = room;
        _capacity = capacity;
    }
    else if (_first + needed > _capacity)
        MoveTo(_room, _capacity);
    _count += count;
}

// Mostly the oldest die first; then nothing has to move.
void Particles::RemoveDead()
{
    const auto isDead = [](float left) { return left < 0; };
    const float* remaining = (*this)[Remaining];
    const size_t oldest = size_t(std::find_if_not(remaining, remaining + _count, isDead) - remaining);
    _first += oldest;
    _count -= oldest;
    remaining += oldest;
    const size_t first = size_t(std::find_if(remaining, remaining + _count, isDead) - remaining);
    if (first == _count) return;
    thread_local std::vector<uint32_t> kept;
    kept.clear();
    for (size_t i = first; i < _count; ++i)
        if (!isDead(remaining[i])) kept.push_back(uint32_t(i));
    for (size_t a = 0; a < Arrays; ++a)
    {
        const uint32_t* from = reinterpret_cast<const uint32_t*>(_room) + a * _capacity + _first;
        uint32_t* array = reinterpret_cast<uint32_t*>(_room) + a * _capacity + _first + first;
        for (const uint32_t i : kept)
            *array++ = from[i];
    }
    _count = first + kept.size();
}

void Particles::Free()
{
    if (_room) rooms.Give(_room, _capacity);
    _room = nullptr;
    _first = _count = _capacity = 0;
}

void Particles::FreeUnused()
{
    const std::lock_guard hold(rooms.lock);
    for (auto& unused : rooms.free)
    {
        for (std::byte* room : unused)
            ::operator delete(room, Alignment);
        unused = {};
    }
}
}
