#include "core/Angles.h"
#include "core/EnumAttributes.h"
#include "core/EnumerableExtensions.h"
#include "core/Enumerations.h"
#include "core/FastActivator.h"
#include "core/MathExtensions.h"
#include "core/RawBytes.h"
#include "testing/Testing.h"

namespace GameMain
{
using testing::ElementsAre;

// Two members are equal.
ENUMERATION(Repeated, int16_t, MINUS = -1, D = 2, B = 1, C = 1, A = 0)

std::vector<MemberAttribute<int>> AttributesOf(Repeated, const int*) { return {{"B", 7}, {"B", 8}}; }

TEST(EnumHelpers, MembersHaveAttributes)
{
    EXPECT_EQ((GetMemberAttribute<int, Repeated>("B")), 7) << "the first one counts";
    EXPECT_FALSE((GetMemberAttribute<int, Repeated>("C")));
    EXPECT_FALSE((GetMemberAttribute<float, Repeated>("B")));
    EXPECT_THROW((GetMemberAttribute<int, Repeated>("X")), std::out_of_range);
}

TEST(EnumHelpers, MembersAreFoundByValueAndName)
{
    std::string names;
    for (const EnumEntry& e : EnumHelper<Repeated>::Members())
        names += e.name;
    EXPECT_EQ(names, "ABCDMINUS") << "sorted as unsigned numbers";
    EXPECT_THROW(EnumHelper<EnumAffect>::Members(), std::invalid_argument) << "uint32_t isn't supported";

    EXPECT_EQ(EnumHelper<Repeated>::GetName(Repeated::C), "B") << "the first one with the value";
    EXPECT_EQ(EnumHelper<EnumWindow>::IndexOf(WINDOW_TYPE_MAX), 9);
    constexpr auto Unknown = EnumWalkMode(0x12345);
    EXPECT_EQ(EnumHelper<EnumWalkMode>::GetName(Unknown), "74565");
    auto window = MALL;
    EXPECT_FALSE(EnumHelper<EnumWindow>::TryDeserializeValue("inventory", window)) << "case matters";
    EXPECT_EQ(window, RESERVED_WINDOW);

    EXPECT_EQ(EnumHelper<Repeated>::GetByteFromValue(Repeated::MINUS), 255);
    EXPECT_EQ(EnumHelper<EnumWalkMode>::GetShortFromValue(Unknown), 0x2345);
    EXPECT_EQ(EnumHelper<EnumWalkMode>::GetValue(9), EnumWalkMode(9));
    EXPECT_THROW(EnumHelper<EnumWindow>::GetValue(1), std::bad_cast); // not based on int32_t
    EXPECT_EQ(EnumHelper<Repeated>::SerializeValue(Repeated::C), "B");
    EXPECT_THROW(EnumHelper<Repeated>::SerializeValue(Repeated::D), std::out_of_range)
        << "sorted after two equal members";
}

TEST(EnumHelpers, FlagsAreCombined)
{
    const auto flags = AddFlag(ITEM_SAVE, ITEM_RARE);
    EXPECT_FALSE(HasFlag(flags, AddFlag(ITEM_SAVE, ITEM_LOG)));
    EXPECT_TRUE(HasFlagUnsafe(flags, AddFlag(ITEM_SAVE, ITEM_LOG)));
    constexpr auto NoFlag = EnumItemFlag(0);
    EXPECT_TRUE(HasFlag(flags, NoFlag));
    EXPECT_FALSE(HasFlagUnsafe(flags, NoFlag));
    auto immune = EnumMobImmuneFlag::IMMUNE_STUN;
    SetFlag(immune, EnumMobImmuneFlag::IMMUNE_SLOW);
    ClearFlag(immune, EnumMobImmuneFlag::IMMUNE_STUN);
    EXPECT_EQ(immune, EnumMobImmuneFlag::IMMUNE_SLOW);
}

TEST(EnumerableExtensions, ResultsKeepTheirOrder)
{
    const auto children = [](char node) -> std::vector<char> {
        return node == 'A'   ? std::vector{'B', 'C'}
               : node == 'B' ? std::vector{'D', 'E'}
               : node == 'C' ? std::vector{'F'}
                             : std::vector<char>();
    };
    EXPECT_THAT(EnumerableExtensions::Flatten<char>({'A'}, children), ElementsAre('D', 'E', 'F', 'B', 'C', 'A'));
    EXPECT_THAT(EnumerableExtensions::Distinct<int>({2, 1, 4, 3}, [](int i) { return i % 2; }), ElementsAre(2, 1));
    EXPECT_EQ(EnumerableExtensions::Random(std::vector{7}), 7);
    EXPECT_THROW(EnumerableExtensions::Random(std::vector<int>()), std::out_of_range);
    std::vector numbers{1, 2, 3, 4, 5};
    int calls = 0;
    for ([[maybe_unused]] int i : EnumerableExtensions::DoMap(numbers, [&](int) { ++calls; }) | std::views::take(2))
    {
    }
    EXPECT_EQ(calls, 2) << "only for elements that are read";
    EXPECT_EQ(FastActivator::CreateInstance<int>(), 0);
}

TEST(Angles, RotationTakesShorterTurn)
{
    // ClampDegree() adds one turn only.
    EXPECT_THAT((std::vector{ClampDegree(-30), ClampDegree(720), ClampDegree(-400)}), ElementsAre(330, 0, -40));
    EXPECT_THAT((std::vector{ToSignedDegree(190), ToSignedDegree(-190), ToSignedDegree(540)}),
                ElementsAre(-170, 170, 180));
    EXPECT_EQ(GetInterpolatedRotation(350, 10, 0.5f), 360);
    EXPECT_EQ(GetInterpolatedRotation(10, 350, 0.5f), 360);
    // Offsets are rounded down, so the last one is 0, 0, which gives 90.
    EXPECT_THAT((std::vector{GetDegreeFromPosition(0, 5), GetDegreeFromPosition(5, 0), GetDegreeFromPosition(0, -5),
                             GetDegreeFromPosition(-5, 0), GetDegreeFromPosition(0.5f, 0.5f)}),
                testing::Pointwise(testing::FloatEq(), {0.f, 90.f, 180.f, 270.f, 90.f}));

    for (int a = 0; a < 360; a += 5)
        for (int b = 0; b < 360; b += 5)
        {
            const int right = (b - a + 360) % 360, shortest = std::min(right, 360 - right);
            ASSERT_EQ(GetDegreeDifference(float(a), float(b)), float(shortest)) << a << " " << b;
            const bool isTie = shortest == 0 || shortest == 180; // then the half of the first angle decides
            const bool isRight = isTie ? a < 180 : right < 180;
            ASSERT_EQ(GetRotatingDirection(float(a), float(b)),
                      isRight ? DEGREE_DIRECTION_RIGHT : DEGREE_DIRECTION_LEFT)
                << a << " " << b;
        }
}

TEST(MathHelpers, PushesSlowDown)
{
    EaseOutInterpolation push;
    push.Setup(0, 10, 2);
    push.Interpolate(1);
    EXPECT_EQ(push.GetValue(), 5);
    EXPECT_EQ(push.GetChangingValue(), 5);
    push.Interpolate(1);
    EXPECT_FALSE(push.IsPlaying());
    EXPECT_EQ(push.GetValue(), 0);
    EXPECT_EQ(push.GetChangingValue(), 0);

    // Each step slows the push before moving it, so that all of them together stay below 10.
    push.Setup(0, 10, 30);
    float moved = 0;
    while (push.IsPlaying())
    {
        push.Interpolate(1);
        moved += push.GetChangingValue();
    }
    EXPECT_NEAR(moved, 9.667, 0.001) << "the last step doesn't count";
}

TEST(MathHelpers, HelpersHandleBitsTextsAndTolerances)
{
    const float nextAfter1 = std::nextafter(1.f, 2.f);
    EXPECT_TRUE(ApproxEquals(nextAfter1, nextAfter1));
    EXPECT_FALSE(ApproxEquals(1.f, nextAfter1));
    EXPECT_TRUE(LowAccuracyApprox(1, 1.0005f));
    EXPECT_TRUE(Positive(SmallestPositive<float>) && !IsZero(SmallestPositive<float>) && ZeroOrNegative(-0.f) &&
                ZeroOrPositive(0.f))
        << "the smallest numbers aren't rounded to 0";
    EXPECT_EQ(Clamp01(std::nan("")), 1);
    EXPECT_EQ(make_combo_key(3, 7), 0x00030007u);
    EXPECT_EQ(RemoveLayerFromLayerMask(AddLayerToLayerMask(0, 37), 5), 0) << "layer 32 should be layer 0 again";
    EXPECT_EQ(ConvertARGBtoRGBA("FF112233"), "112233FF");
    EXPECT_THROW(ConvertARGBtoRGBA("F"), std::out_of_range);

    const std::vector<uint8_t> bytes{1, 0, 2, 0, 3};
    EXPECT_THAT(FromRawBytes<uint16_t>(bytes), ElementsAre(1, 2)) << "whole elements only";
    std::vector<uint16_t> buffer(1);
    CopyFromRawBytes(buffer, bytes);
    EXPECT_THAT(ToRawBytes(buffer), ElementsAre(1, 0)) << "no more than the buffer has room for";
}
}
