#include "drawing/Camera.h"
#include "drawing/FilledMesh.h"
#include "drawing/InstancedDraw.h"
#include "drawing/InstancedMesh.h"
#include "drawing/LowPoly.h"
#include "drawing/OcclusionFader.h"
#include "drawing/Outline.h"
#include "drawing/RendererFeatures.h"
#include "drawing/Surface.h"
#include "testing/Testing.h"
#include <bit>

using namespace Platform;
using namespace Platform::Testing;

namespace
{
// The camera is at the origin and looks along +z. Bodies are red cubes with two bones; only the second one moves them.
struct RenderQueues : SceneTest
{
    Ref<Camera> camera = Object::Create("Camera")->Add<Camera>();
    Asset<Material> skin = Asset<Material>::Make(Material{.name = "Skin", .colour = Colour(255, 0, 0), .glows = true});
    Asset<Mesh> body = [] {
        LowPoly shape;
        shape.Box({0, 0, 0}, glm::vec3(1), {});
        const auto box = shape.Take("Body");
        return Asset<Mesh>::Make("Body", box->Vertices(), box->Indices(),
                                 std::vector<BoneInfluence>(box->Vertices().size(), {{1, 0, 0, 0}, {255, 0, 0, 0}}));
    }();

    Ref<SkinView> AddBody(glm::vec3 position, glm::vec3 boneOffset = {})
    {
        const Ref<Object> object = Object::Create("Body");
        object->SetPosition(position);
        const Ref<SkinView> view = object->Add<SkinView>();
        view->Mesh = body;
        view->Material = skin;
        const auto pose = std::make_shared<SkinPose>();
        pose->joints = {{}, {{{1, 0, 0, boneOffset.x}, {0, 1, 0, boneOffset.y}, {0, 0, 1, boneOffset.z}}}};
        view->Pose = pose;
        return view;
    }
    static void MoveToGroup(const Ref<SkinView>& view, const FadeGroup& group)
    {
        view->Host()->SetParent(group.Host(), true);
        // A view looks for its group when it is enabled.
        view->SetEnabled(false);
        view->SetEnabled(true);
    }
    RenderQueue Collect()
    {
        RenderQueue queue;
        queue.Collect(*camera, camera->ToClip({1280, 720}), /*onlyCasters=*/false);
        return queue;
    }
};
}

TEST_F(RenderQueues, EqualBodiesShareBatchWhateverTheirPoses)
{
    for (int i = 0; i < 300; ++i)
        AddBody({float(i % 20) - 10, 0, 30 + float(i) / 20}, {0, float(i) * 0.01f, 0});
    const auto tinted = std::make_shared<MaterialValues>();
    for (const float x : {-1.0f, 1.0f})
        AddBody({x, 0, 25})->Values = tinted;
    const RenderQueue queue = Collect();
    ASSERT_EQ(queue.Batches().size(), 2u) << "two have values of their own";
    EXPECT_EQ(queue.Batches()[0].instanceCount + queue.Batches()[1].instanceCount, 302u);
    for (const RenderQueue::Instance& instance : queue.Instances())
        EXPECT_EQ(queue.Poses().at(instance.firstBone).rows[0], glm::vec4(1, 0, 0, 0)) << "bone 0 doesn't move";
}

TEST_F(RenderQueues, OutlineSkipsHiddenAndTransparentBodies)
{
    const Ref<Object> hero = Object::Create("Hero");
    const Ref<Outline> outline = hero->Add<Outline>();
    outline->IgnoredLayer = 5;
    const Ref<SkinView> visible = AddBody({}), hidden = AddBody({}), ignored = AddBody({}), transparent = AddBody({}),
                        empty = AddBody({});
    for (const Ref<SkinView>& view : {visible, hidden, ignored, transparent, empty})
        view->Host()->SetParent(hero);
    const Ref<FadeGroup> fading = Object::Create("Horse", hero)->Add<FadeGroup>();
    MoveToGroup(AddBody({}), *fading);
    fading->MarkObstructing(/*isGiant=*/false);
    hidden->Appearance.visibility = MeshAppearance::HiddenFromAll;
    ignored->Host()->Layer = 5;
    transparent->Material = Asset<Material>::Make(Material{.name = "Clear", .blend = Material::Blend::Transparent});
    empty->Mesh = {};
    EXPECT_THAT(outline->Targets(), testing::ElementsAre(visible));
}

TEST_F(RenderQueues, BodyInTheWayFadesWithItsShadow)
{
    const auto addGroup = [&](const Ref<SkinView>& view, glm::vec3 position) {
        const Ref<FadeGroup> group = Object::Create("Person")->Add<FadeGroup>();
        group->Host()->SetPosition(position);
        MoveToGroup(view, *group);
        group->IsPeaceful = true;
        return group;
    };
    // The position of the mesh counts, not that of its group.
    const Ref<FadeGroup> inTheWay = addGroup(AddBody({0, 0, 15}), {2, -1, 15}),
                         beside = addGroup(AddBody({3, 0, 15}), {0, -1, 15});
    // A character of that height would be wide enough to be in the way.
    const Ref<FadeGroup> tower = addGroup(AddBody({-1.5f, 0, 15}), {-1.5f, -6, 15});
    tower->IsBuilding = true;
    OcclusionFader::Target = {0, 0, 20};
    for (int i = 0; i < 10; ++i)
    {
        Frames(1, 0.05);
        Collect();
    }
    EXPECT_TRUE(inTheWay->HasFadedAway());
    EXPECT_FALSE(beside->HasFadedAway() || tower->HasFadedAway());
    RenderQueue shadows;
    shadows.Collect(*camera, camera->ToClip({1280, 720}), /*onlyCasters=*/true);
    const RenderQueue view = Collect();
    for (const RenderQueue* queue : {&view, &std::as_const(shadows)})
        EXPECT_EQ(std::ranges::count(queue->Instances(), 255, [](const auto& instance) { return instance.tint.a; }), 2)
            << "only the body in the way has faded";
    OcclusionFader::Target.reset();
}

TEST_F(RenderQueues, LampsShineAtDusk)
{
    AddBody({0, 0, 20})->Material = Asset<Material>::Make(Material{.name = "Lamp", .onlyInDark = true});
    const float noon = World::Light.intensity;
    EXPECT_EQ(Collect().Instances().size(), 0u);
    World::Light.intensity = 0.1f;
    EXPECT_EQ(Collect().Instances().size(), 1u);
    World::Light.intensity = noon;
}

TEST_F(RenderQueues, LayersEndAtTheirCullDistance)
{
    AddBody({0, 0, 50})->Host()->Layer = 3;
    AddBody({0, 0, 90})->Host()->Layer = 3;
    AddBody({0, 0, 90});
    camera->CullDistances[3] = 60;
    EXPECT_EQ(Collect().Instances().size(), 2u);
    camera->CullDistances[3] = 0;
    EXPECT_EQ(Collect().Instances().size(), 3u);
}

TEST_F(RenderQueues, BodiesFadeAtCullDistance)
{
    const Ref<SkinView> stall = AddBody({0, 0, 20});
    stall->Host()->Layer = 4;
    MoveToGroup(stall, *Object::Create("Stall")->Add<FadeGroup>());
    // Without a target, nothing fades.
    OcclusionFader::Target = {5, 0, 5};
    const auto alphaAfter = [&](int frames, float cullDistance) { // 0 to 255
        camera->CullDistances[4] = cullDistance;
        size_t alpha = 0;
        for (int i = 0; i < frames; ++i)
        {
            Frames(1, 0.1);
            const RenderQueue queue = Collect();
            alpha = queue.Instances().empty() ? 0 : queue.Instances()[0].tint.a;
        }
        return alpha;
    };
    EXPECT_EQ(alphaAfter(1, 10), 0u) << "it was too far away from the beginning, and shouldn't fade in";
    EXPECT_THAT(alphaAfter(2, 25), testing::AllOf(testing::Gt(0u), testing::Lt(255u)));
    EXPECT_EQ(alphaAfter(9, 25), 255u);
    EXPECT_THAT(alphaAfter(2, 10), testing::AllOf(testing::Gt(0u), testing::Lt(255u)));
    OcclusionFader::Target.reset();
}

TEST_F(RenderQueues, InstancedMeshDrawsAllItsInstancesTogether)
{
    const std::vector<RenderQueue::Instance> near(3), far(4);
    const Ref<InstancedMesh> instanced = Object::Create("Grass")->Add<InstancedMesh>();
    instanced->Mesh = body.Share();
    instanced->Material = skin.Share();
    instanced->Instances = {near, far};
    ASSERT_EQ(Collect().Batches().size(), 1u);
    EXPECT_EQ(Collect().Batches()[0].instanceCount, 7u);
    instanced->IsSeen = false;
    EXPECT_TRUE(Collect().Batches().empty());
}

TEST_F(RenderQueues, CameraReturnsFrustumPlanesAndViewportPositions)
{
    camera->Near = 1;
    camera->Far = 100;
    const Camera::Planes planes = camera->FrustumPlanes();
    constexpr size_t NearPlane = 4, FarPlane = 5;
    const auto distanceFrom = [&](size_t plane, glm::vec3 position) { // negative = outside
        return glm::dot(glm::vec3(planes[plane]), position) + planes[plane].w;
    };
    EXPECT_NEAR(distanceFrom(NearPlane, {0, 0, 3}), 2, 1e-3f);
    EXPECT_NEAR(distanceFrom(FarPlane, {0, 0, 3}), 97, 1e-2f);
    // A position beyond each plane, in their order.
    const glm::vec3 outside[] = {{-50, 0, 10}, {50, 0, 10}, {0, -50, 10}, {0, 50, 10}, {0, 0, 0}, {0, 0, 101}};
    for (size_t i = 0; i < 6; ++i)
        for (size_t k = 0; k < 6; ++k)
            EXPECT_EQ(distanceFrom(k, outside[i]) < 0, i == k) << i << " " << k;
    EXPECT_EQ(camera->ToViewport({0, 0, 7}), glm::vec3(0.5f, 0.5f, 7));
    EXPECT_GT(camera->ToViewport({1, 1, 7}).x, 0.5f);
    EXPECT_GT(camera->ToViewport({1, 1, 7}).y, 0.5f);
}

TEST_F(RenderQueues, DumpListsEffectsInOrderUntilNextFrame)
{
    std::vector<InstancedDraw::Instance> sparks(1500);
    sparks[0].values[1].z = std::bit_cast<float>(0x05010007); // as a float, this is a tiny number
    Frames(1);
    InstancedDraw{.mesh = body.Share(), .material = skin.Share(), .instances = sparks}.Draw();
    InstancedDraw{.mesh = InstancedDraw::Quad(), .material = skin.Share(), .layer = 4}.Draw();
    const std::string dump = World::Dump(); // of the 1500 sparks, InstancedDraw::MaxInstances are drawn
    EXPECT_LT(dump.find(R"("mesh":"Body","material":"Skin","count":1023)"),
              dump.find(R"("mesh":"Particle","material":"Skin","count":1)"));
    EXPECT_THAT(dump, testing::HasSubstr("05010007"));
    camera->Layers = 1;
    EXPECT_THAT(World::Dump(), testing::Not(testing::HasSubstr("Particle")));
    Frames(1);
    EXPECT_EQ(World::Dump(), "");
}

TEST_F(RenderQueues, MeshShowsLastStateWhileJobsWriteNext)
{
    FilledMesh<RibbonVertex> ribbon("Ribbon");
    ribbon.Begin(2, 0);
    ribbon.NewVertices()[0].position = {0, 0, 0};
    ribbon.NewVertices()[1].position = {0, 8, 0};
    ribbon.Finish();
    ribbon.Begin(1, 0);
    EXPECT_EQ(ribbon.Shown().size(), 2u);
    EXPECT_EQ(ribbon.Centre(), glm::vec3(0, 4, 0));
    EXPECT_EQ(ribbon.Radius(), 4);
}

TEST_F(RenderQueues, BonesMoveDrawnBodies)
{
    if (!Surface::Open({})) FAIL();
    const auto isRed = [](int x) {
        const Colour pixel = Surface::Pixels()[size_t(360 * 1280 + x)];
        return pixel.r > 200 && pixel.g < 30;
    };
    const Ref<SkinView> view = AddBody({0, 0, 10}, {3, 0, 0});
    constexpr int Centre = 640;
    const int side = int(camera->ToSurface({3, 0, 10}).x);
    Frames(1);
    EXPECT_TRUE(isRed(side) && !isRed(Centre));
    view->Appearance = {.visibility = MeshAppearance::HiddenFromAll, .changeTime = -10}; // long ago
    Frames(1);
    EXPECT_FALSE(isRed(side));

    // An integer inside a float reaches the shader: frame 1 of a texture that is red only in that frame, on a particle
    // that faces the camera. EffectShaders.h describes the bits.
    const auto picture = std::make_shared<Texture>(2, 1, std::vector{Colour(0, 0, 255), Colour(255, 0, 0)});
    const auto material = std::make_shared<Material>(
        Material{.name = "Frames", .texture = picture, .shader = MaterialShader::Particle, .columns = 2});
    InstancedDraw::Instance spark{.rows = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 10}}};
    spark.values[1] = {2, 2, std::bit_cast<float>(0x01000002), 0};
    Frames(1);
    InstancedDraw{.mesh = InstancedDraw::Quad(), .material = material, .instances = {&spark, 1}}.Draw();
    Surface::DrawFrame();
    EXPECT_TRUE(isRed(660)); // right of the centre, where frame 0 doesn't blend in
    Surface::Close();
}

// A red hero stands behind a larger green light.
TEST_F(RenderQueues, EffectsKeepBodiesVisible)
{
    ASSERT_TRUE(Surface::Open({}));
    const Ref<FadeGroup> hero = Object::Create("Hero")->Add<FadeGroup>();
    MoveToGroup(AddBody({0, 0, 10}), *hero);
    OcclusionFader::Target = {0, 0, 10};
    OcclusionFader::TargetGroup = hero.Get();
    InstancedDraw::Instance light{.rows = {{4, 0, 0, 0}, {0, 4, 0, 0}, {0, 0, 4, 8}}};
    light.values[1] = {1, 1, std::bit_cast<float>(0x01000002), 0}; // faces the camera, see EffectShaders.h
    const auto greenAt = [&](int x, const Material& material) {
        Frames(1);
        InstancedDraw{
            .mesh = InstancedDraw::Quad(), .material = std::make_shared<Material>(material), .instances = {&light, 1}}
            .Draw();
        Surface::DrawFrame();
        return int(Surface::Pixels()[size_t(360 * 1280 + x)].g);
    };
    Material material{.name = "Light",
                      .colour = Colour(0, 255, 0),
                      .blend = Material::Blend::Transparent,
                      .shader = MaterialShader::Particle};
    for (const auto& [sparesFollowed, overBodies, minGreen, maxGreen] :
         {std::tuple(false, 1.0f, 200, 255), {true, 1.0f, 0, 10}, {false, 0.3f, 40, 160}})
    {
        material.sparesFollowed = sparesFollowed;
        material.overBodies = overBodies;
        EXPECT_GT(greenAt(740, material), 200) << "beside the hero";
        EXPECT_THAT(greenAt(640, material), testing::AllOf(testing::Ge(minGreen), testing::Le(maxGreen)))
            << "sparesFollowed " << sparesFollowed << ", overBodies " << overBodies;
    }
    OcclusionFader::Target.reset();
    OcclusionFader::TargetGroup = nullptr;
    Surface::Close();
}

// A body stands in front of a wall, and with its right side in front of another body.
TEST_F(RenderQueues, OutlineIsStrongerInFrontOfBodies)
{
    ASSERT_TRUE(Surface::Open({}));
    RendererFeatures::SetActive("HighlightOutlineFeature", true);
    const Ref<Object> wall = Object::Create("Wall");
    wall->SetPosition({0, 0, 30});
    wall->SetLocalScale(glm::vec3(20));
    const Ref<MeshView> stone = wall->Add<MeshView>();
    stone->Mesh = body;
    stone->Material = skin;
    AddBody({5, 0, 20})->Host()->SetLocalScale(glm::vec3(10));
    const Ref<Outline> edge = AddBody({0, 0, 10})->Host()->Add<Outline>();
    edge->Edge = Colour(0, 255, 0, 80);
    edge->Width = 4;
    edge->IsShown = true;
    Frames(1);
    const auto greenAt = [](int x) { return int(Surface::Pixels()[size_t(360 * 1280 + x)].g); };
    // These pixels are on the outline, at the left and the right side of the body.
    EXPECT_GT(greenAt(594), 40) << "in front of the wall";
    EXPECT_GT(greenAt(686), greenAt(594) + 80) << "in front of a body";
    RendererFeatures::SetActive("HighlightOutlineFeature", false);
    Surface::Close();
}
