#include "machine/Random.h"
#include <cmath>
#include <glm/geometric.hpp>
#include <openssl/rand.h>
#include <stdexcept>

namespace Platform
{
uint32_t Random::Next() // SplitMix64
{
    uint64_t z = _state += 0x9E3779B97F4A7C15;
    z = (z ^ z >> 30) * 0xBF58476D1CE4E5B9;
    z = (z ^ z >> 27) * 0x94D049BB133111EB;
    return uint32_t((z ^ z >> 31) >> 32);
}

int32_t Random::Int(int32_t min, int32_t end)
{
    if (end <= min) return min;
    const uint64_t count = uint64_t(int64_t(end) - min);
    return int32_t(min + int64_t(count * Next() >> 32));
}

float Random::Float(float min, float end)
{
    const float fraction = float(Next() >> 8) * 0x1p-24f; // in [0, 1): the 24 bits that a float has
    const float value = min + (end - min) * fraction;
    return value < end || end <= min ? value : std::nextafter(end, min); // the sum may round up to `end`
}

glm::vec3 Random::InUnitSphere()
{
    for (;;)
    {
        const float x = Float(-1, 1), y = Float(-1, 1), z = Float(-1, 1);
        if (const glm::vec3 point(x, y, z); glm::dot(point, point) <= 1) return point;
    }
}

std::vector<uint8_t> Random::SecureBytes(size_t count)
{
    std::vector<uint8_t> bytes(count);
    if (RAND_bytes(bytes.data(), int(count)) != 1) throw std::runtime_error("Random.SecureBytes - no secure source");
    return bytes;
}
}
