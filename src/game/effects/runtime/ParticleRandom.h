#pragma once
#include <bit>
#include <cstdint>
#include <glm/vec3.hpp>

namespace GameMain
{
// The random numbers of one emitter in one frame. Each is made from the current state, which then advances.
class ParticleRandom
{
public:
    ParticleRandom(uint32_t seed, uint32_t emitter) : _state(Hash(seed + emitter + 62)) { Next(); }

    float Float() { return std::bit_cast<float>(0x3F800000u | Next() >> 9) - 1; } // 0 to 1, without 1
    bool Bool() { return Next() & 1; }
    uint32_t Below(uint32_t end) { return uint32_t(uint64_t(Next()) * end >> 32); }
    glm::vec3 Three()
    {
        const float x = Float(), y = Float(), z = Float();
        return {x, y, z};
    }

    static uint32_t Advance(uint32_t state)
    {
        state ^= state << 13;
        state ^= state >> 17;
        return state ^ state << 5;
    }

private:
    uint32_t Next()
    {
        const uint32_t now = _state;
        _state = Advance(now);
        return now;
    }
    static uint32_t Hash(uint32_t n)
    {
        n = (n ^ 61) ^ n >> 16;
        n *= 9;
        n ^= n >> 4;
        n *= 0x27D4EB2D;
        return n ^ n >> 15;
    }
    uint32_t _state;
};
}
