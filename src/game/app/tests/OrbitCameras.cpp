#include "app/Orbiter.h"
#include "drawing/LowPoly.h"
#include "drawing/MeshView.h"
#include "physics/Collider.h"
#include "testing/Testing.h"

using namespace Platform;
using namespace Platform::Testing;

namespace
{
struct FakeInput final : Orbiter::ICameraInput
{
    bool isDragging = false;
    float wheel = 0, horizontalMove = 0, verticalMove = 0;
    bool LeftMousePressed() const override { return false; }
    bool RightMousePressed() const override { return isDragging; }
    bool RightMouseDown() const override { return isDragging; }
    bool RightMouseUp() const override { return !isDragging; }
    float ScrollValue() const override { return wheel; }
    float GetHorizontalMoveAxis() const override { return horizontalMove; }
    float GetVerticalMoveAxis() const override { return verticalMove; }
};

struct OrbitCameras : SceneTest
{
    OrbitCameras()
    {
        target->Add<SphereCollider>()->SetCentre({0, 1.3f, 0}); // the target is no obstacle for its own camera
        camera->SetPosition({0, 1.3f, -5});
        camera->Add<Camera>()->SetImage({400, 200});
        orbiter = camera->Add<Orbiter::Orbiter>();
        auto fakeInput = std::make_unique<FakeInput>();
        input = fakeInput.get();
        orbiter->SetInput(std::move(fakeInput));
        orbiter->Target = target;
        orbiter->RotateTargetDirectly = true;
        camera->SetActive(true);
        Frames(1);
    }
    static void AddBox(glm::vec3 centre, glm::vec3 size, const char* layer)
    {
        const auto box = Object::Create("Box");
        box->SetPosition(centre);
        box->Layer = *Layers::Find(layer);
        box->Add<BoxCollider>()->SetSize(size);
    }
    void Scroll(float wheel)
    {
        input->wheel = wheel;
        Frames(1);
        input->wheel = 0;
    }
    Ref<Object> target = Object::Create("Target"), camera = Object::Create("Camera", {}, false);
    Ref<Orbiter::Orbiter> orbiter;
    FakeInput* input; // belongs to the orbiter
};
}

TEST_F(OrbitCameras, WheelZoomsUpToFirstPersonView)
{
    Scroll(5); // 1.2 = 0.1 * ScrollSensitivity
    EXPECT_NEAR(orbiter->DesiredDistance(), 5 - 1.2f, 1e-3f) << "a step of the wheel should count 0.1 at most";
    Frames(30);
    EXPECT_NEAR(glm::distance(camera->Position(), {0, 1.3f, 0}), 3.8f + camera->Get<Camera>()->Near, 0.05f)
        << "the distance should be that of the near plane";
    for (int i = 0; i < 4; ++i)
        Scroll(1);
    EXPECT_EQ(orbiter->DesiredDistance(), 0);
    Frames(30);
    EXPECT_EQ(orbiter->Distance(), 0);
    Scroll(-0.01f);
    EXPECT_EQ(orbiter->DesiredDistance(), orbiter->ZoomMin)
        << "the camera should leave the first-person view in one step";

    orbiter->ZoomSpeed = 0;
    Scroll(-1);
    Frames(1);
    EXPECT_NEAR(orbiter->Distance(), orbiter->DesiredDistance(), 0.01f)
        << "with a ZoomSpeed of 0, the zoom should be immediate";
}

TEST_F(OrbitCameras, CameraStopsAtObstaclesAndFadesTarget)
{
    const auto view = target->Add<MeshView>();
    LowPoly shape;
    shape.Box({0, 0, 0}, glm::vec3(1), {});
    view->Mesh = Asset(shape.Take("Cube"));
    view->Material = Asset<Material>::Make(Material{.name = "Skin"});
    AddBox({0, 1.3f, -3}, {8, 8, 1}, "Object_Terrain");
    Frames(2);
    EXPECT_NEAR(orbiter->Distance(), 5, 0.01f) << "only colliders of the layer Default should be obstacles";

    AddBox({0, 1.3f, -1.51f}, {8, 8, 2}, "Default");
    Frames(2);
    // The box begins at z = -0.51, and the camera's own box is 0.01 deep to each side.
    EXPECT_NEAR(orbiter->Distance(), 0.5f, 0.01f);
    EXPECT_NEAR(orbiter->Alpha(), 1.0f / 3, 0.03f); // falls from 1 at a distance of 0.75 to 0 at 0.375
    EXPECT_NEAR(view->Material->colour.a, 85, 8);
    EXPECT_EQ(view->Material->queue, -1); // drawn in the order of transparent materials
}

TEST_F(OrbitCameras, CameraLooksUpInsteadOfSinkingIntoGround)
{
    AddBox({0, -1, 0}, {100, 2, 100}, "Default");
    input->isDragging = true;
    input->verticalMove = 10; // lowers the camera
    Frames(60, 0.02);
    EXPECT_GT((camera->Position() + camera->Forward() * camera->Get<Camera>()->Near).y, 0.05f)
        << "the near plane should stay above the ground";
    EXPECT_LT(orbiter->GroundLookRotation(), -10);
    EXPECT_GT(camera->Forward().y, 0.3f);
}

TEST_F(OrbitCameras, StandingTargetTurnsAfterCamera)
{
    orbiter->TargetPivotSpeed = 0;
    input->isDragging = true;
    input->horizontalMove = 100; // turns the camera by 30 degrees a frame
    Frames(4);
    const float difference = std::remainder(camera->Angles().y - target->Angles().y, 360.0f);
    EXPECT_LE(std::abs(difference), 91) << "a standing target should never be seen from the front";
}
