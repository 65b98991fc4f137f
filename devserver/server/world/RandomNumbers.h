#pragma once
#include <algorithm>
#include <cstdint>
#include <random>

namespace DevServer
{
// Random numbers of the world. Without a seed they are always the same, so that tests can be repeated.
class RandomNumbers
{
public:
    void Seed(uint32_t seed) { _engine.seed(seed); }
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
