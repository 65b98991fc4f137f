#include "entities/AffectFlagContainer.h"
#include "testing/Testing.h"

using namespace GameMain;

TEST(AffectFlags, TwoWordsMakeSixtyFourBits)
{
    constexpr uint32_t FirstOfSecondWord = 32, Last = 63;
    const uint32_t words[] = {1 << AFFECT_SHOW_ALWAYS, 1};
    AffectFlagContainer affects(words);
    EXPECT_TRUE(affects.IsSet(AFFECT_SHOW_ALWAYS) && affects.IsSet(FirstOfSecondWord));

    const AffectFlagContainer copy = affects;
    affects.Set(AFFECT_SHOW_ALWAYS, false);
    affects.Set(Last, true);
    EXPECT_TRUE(affects.IsSet(Last) && affects.IsSet(FirstOfSecondWord));
    for (const uint32_t affect : {uint32_t(AFFECT_SHOW_ALWAYS), 0u, 31u, Last + 1, 200u})
        EXPECT_FALSE(affects.IsSet(affect)) << affect;
    EXPECT_TRUE(copy.IsSet(AFFECT_SHOW_ALWAYS) && !copy.IsSet(Last)) << "a copy should keep its flags";
}

TEST(AffectFlags, CopyDataWritesWholeBytes)
{
    AffectFlagContainer affects;
    const auto bytes = [&] { // in hexadecimal, lowest affects first
        std::string text;
        for (uint32_t i = 0; i < AffectFlagContainer::BYTE_SIZE; ++i)
            text += fmt::format("{:02X}", affects.GetElement(i));
        return text;
    };
    affects.CopyData(0, 4, 128);
    affects.CopyData(32, 4, 0xFF00000001); // five bytes, of which four are copied
    EXPECT_EQ(bytes(), "8000000001000000");
    affects.CopyData(0, 4, 0);
    EXPECT_EQ(bytes(), "0000000001000000");
    affects.CopyData(40, 3, std::array<uint8_t, 4>{1, 2, 3, 4});
    EXPECT_EQ(bytes(), "0000000001010203");
    affects.CopyData(56, 8, UINT64_MAX); // there is only one byte from 56 on
    affects.CopyData(64, 1, UINT64_MAX); // and none from 64 on
    EXPECT_EQ(bytes(), "00000000010102FF");
    affects.CopyData(0, 8, 0x0102030405060708);
    EXPECT_EQ(bytes(), "0807060504030201");
}
