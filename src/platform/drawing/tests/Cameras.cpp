#include "drawing/CameraShots.h"
#include "drawing/LowPoly.h"
#include "drawing/World.h"
#include "testing/Testing.h"

using namespace Platform;
using namespace Platform::Testing;

namespace
{
struct Cameras : SceneTest
{
    // A camera whose picture has 400 x 200 pixels.
    Ref<Camera> AddCamera(glm::vec3 position, glm::vec3 target)
    {
        Ref<Object> object = Object::Create("Camera");
        object->SetPosition(position);
        object->LookAt(target);
        Ref<Camera> camera = object->Add<Camera>();
        camera->SetImage({400, 200});
        return camera;
    }
    Ref<MeshView> AddCube(glm::vec3 position, const Asset<Material>& material)
    {
        static const Asset<Mesh> cube = [] {
            LowPoly shape;
            shape.Box({0, 0, 0}, glm::vec3(1), {});
            return Asset(shape.Take("Cube"));
        }();
        Ref<Object> object = Object::Create("Cube");
        object->SetPosition(position);
        Ref<MeshView> view = object->Add<MeshView>();
        view->Mesh = cube;
        view->Material = material;
        return view;
    }
    // Returns what the camera draws, in this order: "3xStone 1xGlass ".
    std::string DrawnBatches(const Camera& camera)
    {
        RenderQueue queue;
        queue.Collect(camera, camera.ToClip({400, 200}), false);
        std::string batches;
        for (const RenderQueue::Batch& batch : queue.Batches())
            batches += fmt::format("{}x{} ", batch.instanceCount, batch.material->name);
        return batches;
    }
};
}

TEST_F(Cameras, CameraConvertsPositionsToPixelsAndBack)
{
    const Ref<Camera> camera = AddCamera({10, 2, -5}, {10, 2, 100}); // along +z: x to the right, y up
    EXPECT_EQ(camera->ToSurface({10, 2, 0}), glm::vec3(200, 100, 5));
    EXPECT_GT(camera->ToSurface({11, 2, 0}).x, 200);
    EXPECT_GT(camera->ToSurface({10, 3, 0}).y, 100);
    EXPECT_LT(camera->ToSurface({10, 2, -9}).z, 0); // behind the camera
    const glm::vec3 position(12, 3.5f, 6), pixels = camera->ToSurface(position);
    const Ray ray = camera->FromSurface(pixels);
    EXPECT_LT(glm::distance(ray.from + ray.direction * glm::distance(ray.from, position), position), 1e-4f);
}

TEST_F(Cameras, OrthographicCameraIgnoresDistance)
{
    const Ref<Camera> camera = AddCamera({0, 0, 0}, {0, 0, 1});
    camera->OrthographicSize = 5;
    for (const float distance : {2.0f, 90.0f})
    {
        EXPECT_EQ(camera->ToSurface({5, 0, distance}), glm::vec3(300, 100, distance));
        const Ray ray = camera->FromSurface({300, 100});
        EXPECT_LT(glm::distance(ray.from + ray.direction * distance, {5, 0, distance}), 1e-4f);
    }
}

TEST_F(Cameras, WideAsKeepsWidthInNarrowPictures)
{
    const Ref<Camera> camera = AddCamera({0, 0, 0}, {0, 0, 1});
    const auto shareAtX = [&](glm::ivec2 size) { // where a point right of the centre appears, as a share of the width
        camera->SetImage(size);
        return camera->ToSurface({3, 0, 10}).x / float(size.x);
    };
    camera->WideAs = 2;
    const float share = shareAtX({400, 200});
    EXPECT_NEAR(shareAtX({200, 200}), share, 1e-5f);
    EXPECT_LT(shareAtX({800, 200}), share) << "a wider picture should show more at the sides";
    // The middle of the upper edge: wide pictures keep the vertical field of view.
    EXPECT_NEAR(camera->FromSurface({400, 200}).direction.y, std::sin(glm::radians(camera->FieldOfView / 2)), 1e-3f);
}

TEST_F(Cameras, ShotWithHighestPriorityIsLive)
{
    const auto addShot = [](int priority) {
        const auto shot = Object::Create("Shot")->Add<Shot>();
        shot->Priority = priority;
        return shot;
    };
    const auto low = addShot(1), high = addShot(5), later = addShot(5);
    EXPECT_EQ(Shot::Live(), later.Get());
    later->Host()->SetActive(false);
    EXPECT_EQ(Shot::Live(), high.Get());
    Destroy(high->Host());
    Frames(1);
    EXPECT_EQ(Shot::Live(), low.Get());
}

TEST_F(Cameras, BlenderMovesCameraToLatestShot)
{
    const Ref<Camera> camera = AddCamera({0, 0, 0}, {0, 0, 1});
    const Ref<ShotBlender> blender = camera->Host()->Add<ShotBlender>();
    const auto addShot = [](float x) {
        const Ref<Object> shot = Object::Create("Shot");
        shot->SetPosition({x, 0, 0});
        shot->Add<Shot>();
    };
    const auto xAfter = [&](int frames) { // of the camera
        Frames(frames, 0.1);
        return camera->Host()->Position().x;
    };
    addShot(10);
    EXPECT_EQ(xAfter(1), 10);
    blender->Seconds = 0;
    addShot(20);
    EXPECT_EQ(xAfter(1), 20);
    blender->Seconds = 2;
    EXPECT_EQ(xAfter(1), 20) << "Seconds only applies to the next move";
    addShot(30);
    EXPECT_EQ(xAfter(1), 20);
    EXPECT_FLOAT_EQ(xAfter(10), 27.5f); // more than half of the way in half of the time: it slows down at the end
    EXPECT_EQ(xAfter(11), 30);
    Destroy(Shot::Live()->Host());
    EXPECT_NE(Shot::Live(), nullptr) << "a shot that was destroyed in this frame isn't live";
    xAfter(1);
    EXPECT_THAT(log.Take(), testing::IsEmpty());
}

TEST_F(Cameras, CameraSeesObjectsAheadOnItsLayers)
{
    const Ref<Camera> camera = AddCamera({0, 0, 0}, {0, 0, 1});
    const auto stone = Asset<Material>::Make(Material{.name = "Stone"}),
               glass = Asset<Material>::Make(Material{.name = "Glass", .blend = Material::Blend::Transparent});
    AddCube({0, 0, 20}, glass);
    AddCube({0, 0, 10}, stone);
    AddCube({2, 0, 12}, stone);
    AddCube({0, 0, -10}, stone); // behind
    AddCube({30, 0, 10}, stone); // beside
    AddCube({0, 0, 600}, stone); // too far
    const Ref<MeshView> onOtherLayer = AddCube({0, 1, 9}, stone);
    onOtherLayer->Host()->Layer = 5;
    EXPECT_EQ(DrawnBatches(*camera), "3xStone 1xGlass ");
    camera->Layers = ~(1u << 5);
    EXPECT_EQ(DrawnBatches(*camera), "2xStone 1xGlass ");
    camera->Layers = 1u << 5;
    EXPECT_EQ(DrawnBatches(*camera), "1xStone ");
}
