#include "drawing/Camera.h"
#include "drawing/InstancedMesh.h"
#include "drawing/LowPoly.h"
#include "drawing/OcclusionFader.h"
#include "drawing/Surface.h"
#include "drawing/Theme.h"
#include "drawing/World.h"
#include "drawing/tests/ScriptsPage.h"
#include "drawing/tests/Valley.h"
#include "testing/Testing.h"
#include "ui/Canvas.h"
#include "ui/FadeOut.h"
#include <cstdlib>

namespace Platform
{
using namespace Testing;

struct Surfaces : testing::Test
{
    static void SetUpTestSuite() { ASSERT_TRUE(Surface::Open({})); }
    static void TearDownTestSuite() { Surface::Close(); }
};

// Saves the picture to the folder that CORVANE_PICTURES names, if it is set.
static void SavePicture(const std::string& name)
{
    if (const char* folder = std::getenv("CORVANE_PICTURES"))
        Surface::SavePicture(std::string(folder) + "/" + name + ".png");
}

TEST_F(Surfaces, DrawingPageTwiceGivesSamePixels)
{
    Painter painter;
    const auto draw = [&] {
        painter.Begin(Surface::Size());
        DrawScriptsPage(painter);
        Surface::Begin();
        Surface::Draw(painter);
        Surface::End();
        return Surface::Pixels();
    };
    const std::vector<Colour> first = draw();
    EXPECT_EQ(first, draw());
    EXPECT_EQ(first.size(), 1280u * 720u);
}

namespace
{
struct Patch final : Graphic
{
    Colour colour;
    void Draw(Painter& painter) override { painter.Box(Area(), colour); }
};
struct Portrait final : Graphic
{
    Picture picture;
    void Draw(Painter& painter) override { painter.Image(picture, Area()); }
};
}

TEST_F(Surfaces, FrameDrawsCanvasesAtTheirPositions)
{
    Ref<Object> canvas = Object::Create("Canvas");
    canvas->Add<Canvas>();
    const auto addPatch = [&](Colour colour, glm::vec2 position) { // 100 x 100 units
        Ref<Object> object = Object::Create("Patch", canvas);
        object->Add<Patch>()->colour = colour;
        Rectangle& rectangle = Rectangle::GetOrAdd(*object);
        rectangle.SetAnchor({0, 0});
        rectangle.SetPivot({0, 0});
        rectangle.SetPosition(position);
        return object;
    };
    addPatch(Colour(200, 0, 0), {100, 100});
    Ref<Object> blue = addPatch(Colour(0, 0, 200), {150, 100});
    const auto pixelAt = [](int x, int y) { // from the lower left
        return Surface::Pixels()[size_t((Surface::Size().y - 1 - y) * Surface::Size().x + x)];
    };
    Frames(1);
    EXPECT_EQ(pixelAt(149, 100), Colour(200, 0, 0));
    EXPECT_EQ(pixelAt(150, 100), Colour(0, 0, 200)); // later ones are on top
    EXPECT_EQ(pixelAt(249, 199), Colour(0, 0, 200));
    EXPECT_EQ(pixelAt(250, 199), Colour::Hex(0x0A0E15)); // the background

    blue->Add<Group>()->Alpha = 0.5f;
    Surface::Resize(640, 360);
    Frames(1);
    EXPECT_EQ(pixelAt(60, 60), Colour(200, 0, 0));   // half as large
    EXPECT_EQ(pixelAt(80, 60), Colour(100, 0, 100)); // half blue, half red
    EXPECT_EQ(pixelAt(100, 60), Colour(5, 7, 110));  // half blue, half background
    Surface::Resize(1280, 720);
    Destroy(canvas);
    Frames(1);
}

TEST_F(Surfaces, WorldIsDrawnBelowScreens)
{
    Ref<Object> valley = MakeValley();
    World::SmoothEdges = true;
    Frames(1);
    World::SmoothEdges = false;
    const auto skyPixel = [] { return Surface::Pixels()[5 * 1280 + 600]; };
    const Colour plainSky = skyPixel();
    World::Scale = 0.5f;
    Frames(1);
    SavePicture("valley-half");
    World::Scale = 1;
    EXPECT_NEAR(skyPixel().b, plainSky.b, 2) << "the same, only softer";
    World::HasFinalPass = true;
    Frames(1);
    SavePicture("valley-finished");
    World::HasFinalPass = false;
    EXPECT_NEAR(skyPixel().b, plainSky.b, 20) << "deeper colours, also without smooth edges";
    Frames(1);
    RenderQueue queue;
    queue.Collect(*Camera::Main(), Camera::Main()->ToClip(Surface::Size()), false);
    EXPECT_LT(queue.Batches().size(), 12u); // equal things are drawn together
    EXPECT_GT(queue.Instances().size(), 60u);
    EXPECT_LT(queue.Instances().size(), MeshView::All().size()); // things out of sight are left out
    EXPECT_THAT(
        World::Dump(),
        testing::HasSubstr(R"({"mesh":"Hero","material":"Alive","count":1,"matrices":[[1.0,0.0,0.0,0.0,0.0,1.0,0.0,)"));
    SavePicture("valley");

    Painter painter;
    painter.Begin(Surface::Size());
    painter.Frame(Theme::Frame("dim"), {{0, 0}, Surface::Size()});
    DrawScriptsPage(painter);
    Surface::Draw(painter);
    SavePicture("scripts");
    Destroy(valley);
    Frames(1);
}

// The hero stands behind two fading panes, a blue one and a green one.
TEST_F(Surfaces, FollowedCharacterShowsThroughFadingObjects)
{
    const Ref<Object> scene = Object::Create("Scene"), hero = Object::Create("Hero", scene);
    Object::Create("Eye", scene)->Add<Camera>();
    const auto box = [](glm::vec3 at, glm::vec3 size) {
        LowPoly shape;
        shape.Box(at, size, {});
        return shape.Take("Box");
    };
    const auto glowing = [](Colour colour) {
        return std::make_shared<Material>(Material{.name = "Glow", .colour = colour, .glows = true});
    };
    const Ref<FadeGroup> body = hero->Add<FadeGroup>();
    const Ref<MeshView> view = hero->Add<MeshView>();
    view->Mesh = Asset(box({0, 0, 10}, glm::vec3(1)));
    view->Material = Asset(glowing({200, 0, 0}));
    std::vector<std::shared_ptr<Material>> paneMaterials;
    for (const auto& [z, colour] : {std::pair(6.0f, Colour(0, 200, 0)), {5, {0, 0, 200}}})
    {
        const Ref<InstancedMesh> pane = scene->Add<InstancedMesh>();
        pane->Mesh = box({0, 0, z}, {4, 4, 0.1f});
        pane->Material = paneMaterials.emplace_back(glowing(colour));
        pane->Fading = {{{{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}}, {255, 255, 255, 128}}};
    }
    OcclusionFader::Target = {0, 0, 10};
    OcclusionFader::TargetGroup = body.Get();
    for (const MaterialShader shader : {MaterialShader::Standard, MaterialShader::Plant})
    {
        for (const auto& material : paneMaterials)
            material->shader = shader;
        Frames(1);
        const Colour centre = Surface::Pixels()[360 * 1280 + 640];
        EXPECT_GT(centre.r, 120) << "the hero can be recognised";
        EXPECT_GT(centre.b, 10) << "and is visibly behind something";
        EXPECT_EQ(centre.g > 10, shader == MaterialShader::Plant)
            << "only the nearest pane shows, but each tree of a wood";
    }
    OcclusionFader::Target.reset();
    OcclusionFader::TargetGroup = nullptr;
    Destroy(scene);
    Frames(1);
}

TEST_F(Surfaces, FogStaysTheSameWhileCameraTurns)
{
    const Daylight before = std::exchange(World::Light, {.fogStart = 5, .fogReach = 10});
    Ref<Object> scene = Object::Create("Scene"), eye = Object::Create("Eye", scene);
    LowPoly shape;
    shape.Box({0, 0, 15}, glm::vec3(2), Colour(200, 0, 0));
    Ref<MeshView> view = scene->Add<MeshView>();
    view->Mesh = Asset(shape.Take("Post"));
    view->Material = Asset<Material>::Make(Material{.name = "Stone"});
    Ref<Camera> camera = eye->Add<Camera>();
    const auto colourOfPost = [&](float cameraAngle) {
        eye->SetAngles({0, cameraAngle, 0});
        Frames(1);
        const glm::vec3 pixel = camera->ToSurface({0, 0, 14});
        return Surface::Pixels()[size_t(719 - int(pixel.y)) * 1280 + size_t(pixel.x)];
    };
    const Colour ahead = colourOfPost(0), atSide = colourOfPost(33);
    EXPECT_GT(ahead.g, 30) << "the fog should make the red post greyer";
    EXPECT_NEAR(ahead.g, atSide.g, 1);
    EXPECT_NEAR(ahead.r, atSide.r, 1);
    World::Light = before;
    Destroy(scene);
    Frames(1);
}

TEST_F(Surfaces, CameraWithImageDrawsIntoPicture)
{
    Ref<Object> scene = Object::Create("Scene");
    LowPoly shape;
    shape.Box({0, 0.5f, 5}, glm::vec3(1), Colour(200, 0, 0));
    shape.Box({0, -0.5f, 5}, glm::vec3(1), Colour(0, 0, 200));
    Ref<MeshView> view = scene->Add<MeshView>();
    view->Mesh = Asset(shape.Take("Post"));
    view->Material = Asset<Material>::Make(Material{.name = "Glowing", .glows = true});
    Ref<Camera> camera = scene->Add<Camera>();
    camera->SetImage({64, 64});

    Ref<Object> canvas = Object::Create("Canvas");
    canvas->Add<Canvas>();
    canvas->Add<Portrait>()->picture = camera->Image();
    Frames(1);
    const std::vector<Colour> pixels = Surface::Pixels();
    const auto pixelAt = [&](int x, int y) { return pixels[size_t(y * 1280 + x)]; }; // from the upper left
    EXPECT_EQ(pixelAt(640, 300), Colour(200, 0, 0)) << "the picture should be upright";
    EXPECT_EQ(pixelAt(640, 420), Colour(0, 0, 200));
    EXPECT_EQ(pixelAt(100, 300), Colour::Hex(0x0A0E15)) << "it should be transparent where nothing is";

    const Daylight worldLight = World::Light, day{.toSun = {0, 0, -1}, .sun = Colour(255, 255, 255), .hasFog = false};
    World::Light.sun = World::Light.ambient = World::Light.fill = Colour(0, 0, 0);
    World::Light.hasFog = false;
    view->Material = Asset<Material>::Make(Material{.name = "Dull"});
    for (const bool hasOwnLight : {false, true})
    {
        camera->Light = hasOwnLight ? &day : nullptr;
        Frames(1);
        EXPECT_EQ(Surface::Pixels()[300 * 1280 + 640].r > 100, hasOwnLight)
            << "at night, only the camera's own light makes it visible";
        EXPECT_EQ(World::Light.sun, Colour(0, 0, 0));
    }
    World::Light = worldLight;
    Destroy(canvas);
    Destroy(scene);
    Frames(1);
}

TEST_F(Surfaces, HiddenAndDestroyedPartsFadeOut)
{
    const Ref<Object> canvas = Object::Create("Canvas");
    canvas->Add<Canvas>();
    const auto redAtCentre = [] { return int(Surface::Pixels()[360 * 1280 + 640].r); };
    Frames(1);
    const int background = redAtCentre();
    for (const bool isDestroyed : {false, true})
    {
        const Ref<Object> window = Object::Create("Window", canvas);
        window->Add<FadeOut>();
        const Ref<Object> patch = Object::Create("Patch", window);
        patch->Add<Patch>()->colour = Colour(200, 0, 0);
        patch->Add<FadeOut>();
        Frames(1);
        ASSERT_EQ(redAtCentre(), 200);
        if (isDestroyed)
            Destroy(window);
        else
            window->SetActive(false);
        Frames(1); // fading begins in this frame
        Frames(1, FadeOut::Seconds / 2);
        EXPECT_NEAR(redAtCentre(), 100, 25) << isDestroyed;
        Frames(1, FadeOut::Seconds);
        EXPECT_EQ(redAtCentre(), background) << isDestroyed;
    }
    for (const uint8_t cover : {255, 168}) // a window, the shade behind one
    {
        const Ref<Object> below = Object::Create("Below", canvas), above = Object::Create("Above", canvas);
        below->Add<Patch>()->colour = Colour(200, 0, 0);
        below->Add<FadeOut>();
        above->Add<Patch>()->colour = Colour(0, 0, 90, cover);
        Frames(1);
        below->SetActive(false);
        Frames(1);
        EXPECT_NEAR(redAtCentre(), background * (255 - cover) / 255, 3) << "covered content disappears without fading";
        Destroy(above);
    }
    Destroy(canvas);
    Frames(1);
}

TEST_F(Surfaces, ImagesAreUprightAndFilledInEachDirection)
{
    constexpr Colour Red(200, 0, 0), Green(0, 200, 0), Blue(0, 0, 200), Grey(100, 100, 100), Back(10, 10, 10);
    // Upper row first.
    const Picture picture =
        Picture::Whole(std::make_shared<Texture>(2, 2, std::vector<Colour>{Red, Green, Blue, Grey}));
    using Direction = Fill::Direction;
    const struct
    {
        Fill fill;
        Rect part;
        Colour upperLeft, upperRight, lowerLeft, lowerRight;
    } rows[] = {{{}, {{0, 0}, {1, 1}}, Red, Green, Blue, Grey},
                {{}, {{0, 0.75f}, {0.25f, 1}}, Red, Red, Red, Red},
                {{Direction::Right, 0.5f}, {{0, 0}, {1, 1}}, Red, Back, Blue, Back},
                {{Direction::Left, 0.5f}, {{0, 0}, {1, 1}}, Back, Green, Back, Grey},
                {{Direction::Up, 0.5f}, {{0, 0}, {1, 1}}, Back, Back, Blue, Grey},
                {{Direction::Down, 0.5f}, {{0, 0}, {1, 1}}, Red, Green, Back, Back},
                {{Direction::Radial, 0.25f}, {{0, 0}, {1, 1}}, Back, Green, Back, Back},
                {{Direction::Radial, 0.75f}, {{0, 0}, {1, 1}}, Back, Green, Blue, Grey},
                {{Direction::Radial, 1}, {{0, 0}, {1, 1}}, Red, Green, Blue, Grey}};
    for (const auto& row : rows)
    {
        Painter painter;
        painter.Begin(Surface::Size());
        painter.Image({picture.texture, row.part}, {{100, 100}, {300, 300}}, {}, row.fill);
        Surface::Begin(Back);
        Surface::Draw(painter);
        const std::vector<Colour> pixels = Surface::Pixels();
        const auto at = [&](int x, int y) { return pixels[size_t((719 - y) * 1280 + x)]; };
        EXPECT_EQ(at(125, 275), row.upperLeft) << int(row.fill.direction) << " " << row.fill.amount;
        EXPECT_EQ(at(275, 275), row.upperRight) << int(row.fill.direction) << " " << row.fill.amount;
        EXPECT_EQ(at(125, 125), row.lowerLeft) << int(row.fill.direction) << " " << row.fill.amount;
        EXPECT_EQ(at(275, 125), row.lowerRight) << int(row.fill.direction) << " " << row.fill.amount;
    }
}
}
