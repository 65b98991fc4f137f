#include "runtime/Enumeration.h"
#include <gtest/gtest.h>

using namespace Platform;

namespace
{
ENUMERATION(Mixed, int16_t, ZERO, ONE, TEN = 10, ELEVEN, AGAIN = ONE, LESS = -5, FLAGS = 1 << 4 | 1, BIG = 0x7fff, )
ENUMERATION(Byte, uint8_t, LAST = 255)
OPEN_ENUMERATION(Word, uint32_t, WORD_LAST = 0xFFFFFFFF)

template<class T> std::string ListEntries()
{
    std::string all;
    for (const EnumEntry& e : EnumEntries<T>())
        all += std::string(e.name) + "=" + std::to_string(e.value) + " ";
    return all;
}
}

TEST(Enumerations, EntriesHaveNamesAndValuesInOrder)
{
    EXPECT_EQ(ListEntries<Mixed>(), "ZERO=0 ONE=1 TEN=10 ELEVEN=11 AGAIN=1 LESS=-5 FLAGS=17 BIG=32767 ");
    for (const EnumEntry& e : EnumEntries<Mixed>())
    {
        Mixed read{};
        EXPECT_TRUE(ReadEnum(e.name, read));
        EXPECT_EQ(int64_t(read), e.value);
    }
    EXPECT_EQ(int(Mixed::FLAGS), 17);
    EXPECT_EQ(EnumName(Mixed::AGAIN), "ONE");
    EXPECT_EQ(EnumName(Mixed(99)), "");
    EXPECT_EQ(ListEntries<Byte>() + ListEntries<Word>(), "LAST=255 WORD_LAST=4294967295 ");
}
