#pragma once
#include <bit>
#include <cstdint>
#include <glm/vec3.hpp>

namespace GameMain
{
// The random numbers of one emitter in one frame: a xorshift generator, which is fast and small.
class ParticleRandom
{
public:
    // Adds 62 because Hash(61) is 0, and with the state 0 a xorshift generator returns nothing else.
    ParticleRandom(uint32_t seed, uint32_t emitter) : _state(Hash(seed + emitter + 62)) { Next(); }

    float Float() // from 0 up to, but not including, 1
    {
        constexpr uint32_t One = 0x3F800000; // the bits of 1.0f, whose fraction gets random bits
        return std::bit_cast<float>(One | Next() >> 9) - 1;
    }
    bool Bool() { return Next() & 1; }
    uint32_t Below(uint32_t end) { return uint32_t(uint64_t(Next()) * end >> 32); }
    glm::vec3 Vector() // three such floats
    {
        const float x = Float(), y = Float(), z = Float();
        return {x, y, z};
    }

    static uint32_t Advance(uint32_t state) // the state that follows
    {
        state ^= state << 13;
        state ^= state >> 17;
        return state ^ state << 5;
    }

private:
    uint32_t Next()
    {
        const uint32_t current = _state;
        _state = Advance(current);
        return current;
    }
    static uint32_t Hash(uint32_t n) // makes neighbouring numbers very different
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
