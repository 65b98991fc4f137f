#include "runtime/Numbers.h"
#include <gtest/gtest.h>

using namespace Platform;

TEST(Numbers, TruncateRoundsTowardsZeroAndSaturates)
{
    EXPECT_EQ(Truncate<int32_t>(-1.9f), -1);
    EXPECT_EQ(Truncate<int32_t>(NAN), 0);
    EXPECT_EQ(Truncate<int32_t>(2147483648.0f), INT32_MAX);
    EXPECT_EQ(Truncate<int32_t>(2147483647.5), INT32_MAX);
    EXPECT_EQ(Truncate<int32_t>(2147483646.5), INT32_MAX - 1);
    EXPECT_EQ(Truncate<int32_t>(-1e30), INT32_MIN);
    EXPECT_EQ(Truncate<int64_t>(9.3e18), INT64_MAX);
    EXPECT_EQ(Truncate<uint64_t>(0x1.8p63f), 0xC000000000000000u);
    EXPECT_EQ(Truncate<uint8_t>(-0.5), 0);
    EXPECT_EQ(Truncate<uint8_t>(256.0), 255);
    EXPECT_EQ(Saturate<uint8_t>(-1), 0);
    EXPECT_EQ(Saturate<int32_t>(UINT32_MAX), INT32_MAX);
}

TEST(Numbers, RoundEvenRoundsHalvesToEven)
{
    const double rows[][2] = {{0.5, 0}, {1.5, 2}, {2.5, 2}, {-0.5, 0}, {-1.5, -2}, {2.51, 3}, {1e300, INT32_MAX}};
    for (const auto& [value, rounded] : rows)
    {
        EXPECT_EQ(RoundEven<int32_t>(value), rounded) << value;
    }
}

TEST(Numbers, SignedArithmeticWrapsAround)
{
    EXPECT_EQ(WrapAdd(INT32_MAX, 1), INT32_MIN);
    EXPECT_EQ(WrapSubtract(INT64_MIN, int64_t(1)), INT64_MAX);
    EXPECT_EQ(WrapMultiply(65537, 65537), 131073); // 2^32 + 2^17 + 1, without the 2^32
    EXPECT_EQ(WrapMultiply(int16_t(-256), int16_t(255)), int16_t(256));
}
