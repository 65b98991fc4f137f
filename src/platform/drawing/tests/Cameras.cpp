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
    Ref<Camera> Make(glm::vec3 at, glm::vec3 towards)
    {
        Ref<Object> object = Object::Create("Camera");
        object->SetPosition(at);
        object->LookAt(towards);
        Ref<Camera> camera = object->Add<Camera>();
        camera->SetImage({400, 200});
        return camera;
    }
    Ref<MeshView> Put(glm::vec3 at, const Asset<Material>& material)
    {
        static const Asset<Mesh> cube = [] {
            LowPoly shape;
            shape.Box({0, 0, 0}, glm::vec3(1), {});
            return Asset(shape.Take("Cube"));
        }();
        Ref<Object> object = Object::Create("Cube");
        object->SetPosition(at);
        Ref<MeshView> view = object->Add<MeshView>();
        view->Mesh = cube;
        view->Material = material;
        return view;
    }
    std::string Seen(const Camera& camera)
    {
        RenderQueue queue;
        queue.Collect(camera, camera.ToClip({400, 200}), false);
        std::string told;
        for (const RenderQueue::Batch& batch : queue.Batches())
            told += fmt::format("{}x{} ", batch.instanceCount, batch.material->name);
        return told;
    }
};
}

TEST_F(Cameras, CameraConvertsPositionsToPixelsAndBack)
{
    const Ref<Camera> camera = Make({10, 2, -5}, {10, 2, 100}); // along +z: x to the right, y up
    EXPECT_EQ(camera->ToSurface({10, 2, 0}), glm::vec3(200, 100, 5));
    EXPECT_GT(camera->ToSurface({11, 2, 0}).x, 200);
    EXPECT_GT(camera->ToSurface({10, 3, 0}).y, 100);
    EXPECT_LT(camera->ToSurface({10, 2, -9}).z, 0); // behind the camera
    const glm::vec3 place(12, 3.5f, 6), pixels = camera->ToSurface(place);
    const Ray ray = camera->FromSurface(pixels);
    EXPECT_LT(glm::distance(ray.from + ray.direction * glm::distance(ray.from, place), place), 1e-4f);
}

TEST_F(Cameras, OrthographicCameraIgnoresDistance)
{
    const Ref<Camera> camera = Make({0, 0, 0}, {0, 0, 1});
    camera->OrthographicSize = 5;
    for (const float away : {2.0f, 90.0f})
    {
        EXPECT_EQ(camera->ToSurface({5, 0, away}), glm::vec3(300, 100, away));
        const Ray ray = camera->FromSurface({300, 100});
        EXPECT_LT(glm::distance(ray.from + ray.direction * away, {5, 0, away}), 1e-4f);
    }
}

TEST_F(Cameras, WideAsKeepsWidthInNarrowPictures)
{
    const Ref<Camera> camera = Make({0, 0, 0}, {0, 0, 1});
    const auto edge = [&](glm::ivec2 size) {
        camera->SetImage(size);
        return camera->ToSurface({3, 0, 10}).x / float(size.x);
    };
    camera->WideAs = 2;
    const float wide = edge({400, 200});
    EXPECT_NEAR(edge({200, 200}), wide, 1e-5f);
    EXPECT_LT(edge({800, 200}), wide); // sees more
    EXPECT_NEAR(camera->FromSurface({400, 200}).direction.y, std::sin(glm::radians(camera->FieldOfView / 2)), 1e-3f);
}

TEST_F(Cameras, BlenderMovesCameraToLatestShot)
{
    const Ref<Camera> camera = Make({0, 0, 0}, {0, 0, 1});
    const Ref<ShotBlender> blender = camera->Host()->Add<ShotBlender>();
    const auto show = [](float x) {
        const Ref<Object> shot = Object::Create("Shot");
        shot->SetPosition({x, 0, 0});
        shot->Add<Shot>();
    };
    const auto after = [&](int frames) {
        Frames(frames, 0.1);
        return camera->Host()->Position().x;
    };
    show(10);
    EXPECT_EQ(after(1), 10);
    blender->Seconds = 0;
    show(20);
    EXPECT_EQ(after(1), 20);
    blender->Seconds = 2;
    EXPECT_EQ(after(1), 20) << "Seconds only applies to the next move";
    show(30);
    EXPECT_EQ(after(1), 20);
    EXPECT_FLOAT_EQ(after(10), 27.5f);
    EXPECT_EQ(after(11), 30);
    Destroy(Shot::Live()->Host());
    EXPECT_NE(Shot::Live(), nullptr) << "a shot that was destroyed in this frame isn't live";
    after(1);
    EXPECT_THAT(log.Take(), testing::IsEmpty());
}

TEST_F(Cameras, CameraSeesObjectsAheadOnItsLayers)
{
    const Ref<Camera> camera = Make({0, 0, 0}, {0, 0, 1});
    const auto solid = Asset<Material>::Make(Material{.name = "Stone"}),
               glass = Asset<Material>::Make(Material{.name = "Glass", .blend = Material::Blend::Transparent});
    Put({0, 0, 20}, glass);
    Put({0, 0, 10}, solid);
    Put({2, 0, 12}, solid);
    Put({0, 0, -10}, solid); // behind
    Put({30, 0, 10}, solid); // beside
    Put({0, 0, 600}, solid); // too far
    const Ref<MeshView> other = Put({0, 1, 9}, solid);
    other->Host()->Layer = 5;
    EXPECT_EQ(Seen(*camera), "3xStone 1xGlass ");
    camera->Layers = ~(1u << 5);
    EXPECT_EQ(Seen(*camera), "2xStone 1xGlass ");
    camera->Layers = 1u << 5;
    EXPECT_EQ(Seen(*camera), "1xStone ");
}
