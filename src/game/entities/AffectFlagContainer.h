#pragma once
#include "core/Enumerations.h"
#include <span>

namespace GameMain
{
// Which of the affects 0 to 63 a character carries.
class AffectFlagContainer
{
public:
    static constexpr int32_t BIT_SIZE = AFFECT_NUM;

    AffectFlagContainer() = default;
    explicit constexpr AffectFlagContainer(uint64_t bits) : _bits(bits) {}
    explicit constexpr AffectFlagContainer(std::span<const uint32_t, 2> words) : _bits(words[0] | uint64_t(words[1]) << 32) {} // as packets have them

    void Clear() { _bits = 0; }
    constexpr bool IsSet(uint32_t affect) const { return affect < BIT_SIZE && (_bits >> affect & 1); }
    void Set(uint32_t affect, bool isSet)
    {
        if (affect >= BIT_SIZE) return;
        const uint64_t bit = uint64_t(1) << affect;
        _bits = isSet ? _bits | bit : _bits & ~bit;
    }
    friend bool operator==(const AffectFlagContainer&, const AffectFlagContainer&) = default;

private:
    uint64_t _bits = 0; // affect 0 lowest
};
}
