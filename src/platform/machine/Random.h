#pragma once
#include <cstdint>
#include <glm/vec3.hpp>
#include <span>
#include <vector>

namespace Platform
{
// The game's random numbers: the same seed gives the same game. Main thread only.
class Random
{
public:
    static void Seed(uint64_t seed) { _state = seed; }
    static int32_t Int(int32_t min, int32_t end); // in [min, end); min if that is empty
    static float Float(float min, float end);     // in [min, end)
    static glm::vec3 InUnitSphere();              // evenly distributed

    // Random bytes for keys; any thread. Throws if the machine can't provide any, so that nothing continues with weak
    // keys.
    static std::vector<uint8_t> SecureBytes(size_t count);

private:
    static uint32_t Next();
    static inline uint64_t _state = 1;
};
}
