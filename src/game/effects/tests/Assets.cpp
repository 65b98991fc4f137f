#include "assets/Assets.h"
#include "effects/FlyAsset.h"
#include "testing/TestCatalogue.h"
#include <fmt/ranges.h>

using namespace GameMain;
using namespace Platform::Testing;

namespace
{
struct EffectFiles : testing::Test
{
    void TearDown() override { Assets::Init(); }
    // Returns what the log says when such a file is loaded.
    static std::string ErrorOf(std::string_view xml, const char* kind = "effect")
    {
        TestCatalogue files;
        files.Add("one.mse", kind, std::string(xml));
        files.Use();
        CapturedLog log;
        if (kind == std::string_view("fly"))
            Assets::LoadNow<FlyAsset>("one.mse");
        else
            Assets::LoadNow<EffectAsset>("one.mse");
        return fmt::format("{}", fmt::join(log.Take(), "\n"));
    }
};
}

TEST_F(EffectFiles, CurvesAndVariantsAreRead)
{
    TestCatalogue files;
    files.Add("spark.mse", "effect", R"(<effect>
        <emitter shape="Sphere" emittingSize="0,0,0,0.2" advancedType="Outer" duration="0.1" rateOverTime="0 240" scaleOverTimeX="0 1, 1 0"
                 colorOverTime="0 #FFF3C4, 1 #FF8A3C00" positionOverTime="0 0 1 0 2 0 0, 1 0 3 0"/>
        <emitter rateOverTime="0 10"/>
        <mesh frameDelay="0.05" color="#FF0000"></mesh></effect>)");
    files.Add("ember.mse", "effect",
              R"(<effect like="spark.mse" tint="#80FF80" size="2" strength="0.5"><emitter duration="3"/></effect>)",
              {"spark.mse"});
    files.Use();

    const auto spark = Assets::LoadNow<EffectAsset>("spark.mse");
    ASSERT_EQ(spark->Emitters.size(), 2u);
    const Emitter& first = spark->Emitters[0];
    EXPECT_EQ(first.scaleOverTimeX[1].time, 1);
    EXPECT_EQ(first.colorOverTime[0].color, 0xFFFFF3C4u);
    EXPECT_EQ(first.colorOverTime[1].color, 0x00FF8A3Cu);
    EXPECT_EQ(first.positionOverTime[0].movingType, MOVING_TYPE_BEZIER_CURVE);
    EXPECT_EQ(first.positionOverTime[0].controlPoint, glm::vec3(2, 0, 0));
    EXPECT_EQ(first.positionOverTime[1].movingType, MOVING_TYPE_DIRECT);
    EXPECT_EQ(spark->Meshes[0].color, Colour::Hex(0xFF0000));

    EXPECT_EQ(spark->ToString(), "EffectAsset(spark)");

    const auto ember = Assets::LoadNow<EffectAsset>("ember.mse");
    EXPECT_EQ(ember->ToString(), "EffectAsset(ember)");
    ASSERT_EQ(ember->Emitters.size(), 2u) << "elements that the variant doesn't mention should stay";
    EXPECT_EQ(ember->Emitters[0].emitterData.duration, 3);
    EXPECT_FLOAT_EQ(ember->Emitters[0].emitterData.emittingSize.w, 0.4f);
    EXPECT_EQ(ember->Emitters[0].rateOverTime[0].value, 120);
    EXPECT_EQ(ember->Emitters[0].colorOverTime[0].color, 0xFF80F362u);
    EXPECT_EQ(ember->Emitters[1].colorOverTime[0].color, 0xFF80FF80u)
        << "the tint should also apply without colour keys";
}

TEST_F(EffectFiles, GroupsOfMeshesBecomeOneList)
{
    MeshEffectInternal groups[3]{{std::vector<MeshEffect>(2)}, {}, {std::vector<MeshEffect>(3)}};
    int32_t number = 0; // identifies each mesh
    for (MeshEffectInternal& group : groups)
        for (MeshEffect& mesh : group.meshElements)
            mesh.loopCount = number++;
    EffectAsset effect;
    effect.SetMeshes(groups);
    ASSERT_EQ(effect.Meshes.size(), 5u);
    for (int32_t i = 0; i < 5; ++i)
        EXPECT_EQ(effect.Meshes[size_t(i)].loopCount, i);
}

TEST_F(EffectFiles, InvalidFilesAreRefusedWithLineNumber)
{
    const struct
    {
        std::string_view xml, error;
    } rows[] = {
        {"<effect>\n<emitter rateOverTime='0 5, 0.5'/></effect>", "one.mse:2: rateOverTime: \"0 5, 0.5\" is no"},
        {"<effect><emitter rateOverTime='1 5, 0.5 3'/></effect>", "one.mse:1: rateOverTime"},
        {"<effect><emitter velocityOverTime='0 1e30'/></effect>", "one.mse:1: velocityOverTime"},
        {"<effect>\n\n<emitter duration='-1'/></effect>", "one.mse:3: times are 0 to 3600 seconds"},
        {"<effect><emitter airResistanceOverTime='0 -0.5'/></effect>", "one.mse:1: air can't push"},
        {"<effect>\n<mesh frameDelay='0.0009'/></effect>", "one.mse:2: a frameDelay is at least 0.001 seconds"},
        {"<effect like='one.mse'/>", "it needs itself"},
        {"<effect><smoke/></effect>", "one.mse:1: effect has no field smoke"},
    };
    for (const auto& [xml, error] : rows)
        EXPECT_NE(ErrorOf(xml).find(error), std::string::npos) << xml << "\n" << ErrorOf(xml);
    EXPECT_NE(
        ErrorOf("<fly>\n<attach tailLength='1e9'/></fly>", "fly").find("one.mse:2: a tail is 0 to 60 seconds long"),
        std::string::npos);
}
