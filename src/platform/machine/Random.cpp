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

int32_t Random::Int(int32_t a, int32_t b)
{
    if (b <= a) return a;
    const uint64_t count = uint64_t(int64_t(b) - a);
    return int32_t(a + int64_t(count * Next() >> 32));
}

float Random::Float(float a, float b)
{
    const float value = a + (b - a) * (float(Next() >> 8) * 0x1p-24f);
    return value < b || b <= a ? value : std::nextafter(b, a); // the sum may round up to b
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
