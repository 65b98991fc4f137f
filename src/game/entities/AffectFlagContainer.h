#pragma once
#include "core/Enumerations.h"
#include <algorithm>
#include <span>

namespace GameMain
{
// The set of a character's affects, 0 to 63.
class AffectFlagContainer
{
public:
    static constexpr uint32_t BIT_SIZE = AFFECT_NUM, BYTE_SIZE = BIT_SIZE / 8;

    AffectFlagContainer() = default;
    explicit constexpr AffectFlagContainer(uint64_t bits) : _bits(bits) {}
    // From two words of a packet, lowest affects first.
    explicit constexpr AffectFlagContainer(std::span<const uint32_t, 2> words)
        : _bits(words[0] | uint64_t(words[1]) << 32)
    {
    }

    void Clear() { _bits = 0; }
    constexpr bool IsSet(uint32_t affect) const { return affect < BIT_SIZE && (_bits >> affect & 1); }
    void Set(uint32_t affect, bool isSet)
    {
        if (affect >= BIT_SIZE) return;
        const uint64_t bit = uint64_t(1) << affect;
        _bits = isSet ? _bits | bit : _bits & ~bit;
    }

    // Access by bytes, lowest affects first. CopyData() replaces `byteSize` bytes from `affect` on, which is a multiple
    // of 8, and keeps all others.
    uint8_t GetElement(uint32_t index) const { return index < BYTE_SIZE ? uint8_t(_bits >> index * 8) : uint8_t(0); }
    void CopyData(uint32_t affect, uint32_t byteSize, uint64_t data)
    {
        if (affect >= BIT_SIZE || byteSize == 0) return;
        const uint64_t mask = ~uint64_t(0) >> (BYTE_SIZE - std::min(byteSize, BYTE_SIZE)) * 8;
        _bits = (_bits & ~(mask << affect)) | (data & mask) << affect;
    }
    void CopyData(uint32_t affect, uint32_t byteSize, std::span<const uint8_t> bytes)
    {
        for (uint32_t i = 0; i < byteSize && i < bytes.size(); ++i)
            CopyData(affect + i * 8, 1, bytes[i]);
    }
    friend bool operator==(const AffectFlagContainer&, const AffectFlagContainer&) = default;

private:
    uint64_t _bits = 0; // affect 0 is the lowest bit
};
}
