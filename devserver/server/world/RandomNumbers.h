#pragma once
#include <algorithm>
#include <cstdint>
#include <random>

namespace DevServer
{
// Random numbers of the world. They are the same after each start, so that tests can be repeated. Refining, upgrades
// and the card game use Platform::Random, which the server doesn't seed: it repeats its numbers, too.
class RandomNumbers
{
public:
    uint32_t Below(uint32_t end) { return uint32_t(_engine() % end); } // from 0 to end - 1
    int32_t Between(int32_t min, int32_t max)                          // including both
    {
        return min + int32_t(Below(uint32_t(std::max(max - min, 0) + 1)));
    }
    bool Chance(uint32_t percent) { return Below(100) < percent; }

private:
    std::mt19937 _engine{1};
};
}
