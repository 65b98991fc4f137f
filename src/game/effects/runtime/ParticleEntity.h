#pragma once
#include <cstdint>

namespace GameMain
{
// Names one effect of the particle runtime; an old one never means a newer effect.
struct ParticleEntity
{
    uint32_t index = 0, version = 0; // version 0: none
    explicit operator bool() const { return version != 0; }
    bool operator==(const ParticleEntity&) const = default;
};
}
