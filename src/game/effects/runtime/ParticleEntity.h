#pragma once
#include <cstdint>

namespace GameMain
{
// Identifies one effect of the particle runtime. An outdated one never refers to a newer effect.
struct ParticleEntity
{
    uint32_t index = 0, version = 0; // version 0: none
    explicit operator bool() const { return version != 0; }
    bool operator==(const ParticleEntity&) const = default;
};
}
