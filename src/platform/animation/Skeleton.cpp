#include "animation/Skeleton.h"

namespace Platform
{
uint32_t Skeleton::KeyOf(std::string_view name)
{
    uint32_t key = 2166136261u;
    for (const char c : name)
        key = (key ^ uint8_t(c >= 'A' && c <= 'Z' ? c + 32 : c)) * 16777619u;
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
