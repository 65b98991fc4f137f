#include "animation/Skeleton.h"

namespace Platform
{
uint32_t Skeleton::KeyOf(std::string_view name)
{
    // FNV-1a. Clip files store these keys: another hash needs another file format.
    constexpr uint32_t OffsetBasis = 2166136261u, Prime = 16777619u;
    uint32_t key = OffsetBasis;
    for (const char letter : name)
    {
        const char lower = letter >= 'A' && letter <= 'Z' ? char(letter + ('a' - 'A')) : letter;
        key = (key ^ uint8_t(lower)) * Prime;
    }
    return key;
}

int Skeleton::Find(std::string_view name) const
{
    const uint32_t key = KeyOf(name);
    for (size_t i = 0; i < bones.size(); ++i)
        if (bones[i].key == key) return int(i);
    return -1;
}
}
