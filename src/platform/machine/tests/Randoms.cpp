#include "machine/Random.h"
#include <algorithm>
#include <cmath>
#include <gtest/gtest.h>

using namespace Platform;

TEST(Randoms, NumbersStayInRangeAndRepeatWithSeed)
{
    const auto generate = [] {
        Random::Seed(5);
        std::vector<int> numbers;
        for (int i = 0; i < 1000; ++i)
            numbers.push_back(Random::Int(-2, 2));
        return numbers;
    };
    const std::vector<int> numbers = generate();
    EXPECT_EQ(numbers, generate()) << "the same seed gives the same numbers";
    for (int value = -2; value < 2; ++value)
        EXPECT_GT(std::ranges::count(numbers, value), 150) << "about 250 of 1000 should be " << value;
    EXPECT_EQ(*std::ranges::max_element(numbers), 1);
    EXPECT_EQ(Random::Int(3, 3), 3);
    EXPECT_LT(Random::Int(INT32_MIN, INT32_MAX), INT32_MAX);
    for (int i = 0; i < 1000; ++i)
    {
        const float next = std::nextafter(1.f, 2.f);
        EXPECT_EQ(Random::Float(1, next), 1) << "the range excludes its end";
    }
    EXPECT_NE(Random::SecureBytes(16), Random::SecureBytes(16));
}
