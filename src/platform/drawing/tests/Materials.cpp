#include "drawing/LowPoly.h"
#include "drawing/Material.h"
#include "drawing/Model.h"
#include "testing/TestCatalogue.h"

using namespace Platform;
using namespace Platform::Testing;

struct Materials : SceneTest
{
    static Asset<Material> Load(const std::string& material)
    {
        TestCatalogue files;
        files.Add("effect/spark.material", "material", material);
        files.Use();
        return Assets::LoadNow<Material>("effect/spark.material");
    }
};

TEST_F(Materials, MaterialIsReadWithShaderValues)
{
    const Asset<Material> spark =
        Load(R"(<material shader="Particle" columns="4" rows="2" source="SrcAlpha" behind="One" colour="#FFD08080">
        <number name="_Softness" value="0.5"/><vector name="_Flow" value="0,1,2,3"/><tint name="_Edge" value="#FF0000"/></material>)");
    ASSERT_TRUE(spark);
    EXPECT_EQ(spark->name, "spark");
    EXPECT_TRUE(spark->shader == MaterialShader::Particle && spark->columns == 4 && spark->rows == 2 &&
                spark->blend == Material::Blend::Additive);
    EXPECT_EQ(spark->values.Get("_Softness"), glm::vec4(0.5f, 0, 0, 0));
    EXPECT_EQ(spark->values.Get("_Flow"), glm::vec4(0, 1, 2, 3));
    EXPECT_EQ(spark->values.Get("_Edge"), glm::vec4(1, 0, 0, 1));

    Material copy = *spark;
    copy.values.Set("_Softness", 2.0f);
    EXPECT_NE(copy.id, spark->id) << "a copy has an ID of its own";
    EXPECT_EQ(spark->values.Get("_Softness").x, 0.5f);
}

TEST_F(Materials, InvalidMaterialIsReportedWithItsLine)
{
    const char* const wrong[] = {
        "<material\ncolour=\"red\"/>", "<material>\n<number name=\"_A\" value=\"much\"/></material>",
        "<material\nsource=\"Half\"/>", "<material columns=\"0\"\n/>", "<material\nsmell=\"1\"/>"};
    for (const char* text : wrong)
    {
        CapturedLog log;
        EXPECT_FALSE(Load(text));
        const auto lines = log.Take();
        ASSERT_EQ(lines.size(), 1u) << text;
        EXPECT_THAT(lines[0], testing::ContainsRegex("effect/spark.material:[12]: ")) << text;
    }
}

TEST_F(Materials, ModelWithOnePartLoadsAsMesh)
{
    LowPoly shape;
    shape.Box({0, 0, 0}, glm::vec3(1), {});
    const auto box = shape.Take("Box");
    const auto stone = std::make_shared<Material>();
    Model one{.parts = {{.name = "Box", .primitives = {{box, stone}}}}}, two = one;
    two.parts.push_back(two.parts[0]);
    TestCatalogue files;
    files.Add("one.glb", "model", WriteModel(one));
    files.Add("two.glb", "model", WriteModel(two));
    files.Use();
    EXPECT_EQ(Assets::LoadNow<Mesh>("one.glb")->Indices(), box->Indices());
    CapturedLog log;
    EXPECT_FALSE(Assets::LoadNow<Mesh>("two.glb"));
    EXPECT_THAT(log.Take(), testing::ElementsAre(testing::HasSubstr("more than one part")));
}
