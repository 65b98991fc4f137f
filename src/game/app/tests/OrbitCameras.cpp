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
    bool drags = false;
    float wheel = 0, across = 0, up = 0;
    bool LeftMousePressed() const override { return false; }
    bool RightMousePressed() const override { return drags; }
    bool RightMouseDown() const override { return drags; }
    bool RightMouseUp() const override { return !drags; }
    float ScrollValue() const override { return wheel; }
    float GetHorizontalMoveAxis() const override { return across; }
    float GetVerticalMoveAxis() const override { return up; }
};

struct OrbitCameras : SceneTest
{
    OrbitCameras()
    {
        hero->Add<SphereCollider>()->SetCentre({0, 1.3f, 0}); // never in its own way
        eye->SetPosition({0, 1.3f, -5});
        eye->Add<Camera>()->SetImage({400, 200});
        orbiter = eye->Add<Orbiter::Orbiter>();
        auto own = std::make_unique<FakeInput>();
        input = own.get();
        orbiter->SetInput(std::move(own));
        orbiter->Target = hero;
        orbiter->RotateTargetDirectly = true;
        eye->SetActive(true);
        Frames(1);
    }
    void Wall(glm::vec3 at, glm::vec3 size, const char* layer)
    {
        const auto wall = Object::Create("wall");
        wall->SetPosition(at);
        wall->Layer = *Layers::Find(layer);
        wall->Add<BoxCollider>()->SetSize(size);
    }
    void Scroll(float wheel)
    {
        input->wheel = wheel;
        Frames(1);
        input->wheel = 0;
    }
    Ref<Object> hero = Object::Create("hero"), eye = Object::Create("eye", {}, false);
    Ref<Orbiter::Orbiter> orbiter;
    FakeInput* input;
};
}

TEST_F(OrbitCameras, WheelZoomsUpToFirstPersonView)
{
    Scroll(5);
    EXPECT_NEAR(orbiter->DesiredDistance(), 5 - 1.2f, 1e-3f) << "a step of the wheel should count 0.1 at most";
    Frames(30);
    EXPECT_NEAR(glm::distance(eye->Position(), {0, 1.3f, 0}), 3.8f + 0.3f, 0.05f)
        << "the eye stands behind the near plane";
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
    const auto view = hero->Add<MeshView>();
    LowPoly shape;
    shape.Box({0, 0, 0}, glm::vec3(1), {});
    view->Mesh = Asset(shape.Take("Cube"));
    view->Material = Asset<Material>::Make(Material{.name = "Skin"});
    Wall({0, 1.3f, -3}, {8, 8, 1}, "Object_Terrain");
    Frames(2);
    EXPECT_NEAR(orbiter->Distance(), 5, 0.01f) << "only colliders of the layer Default should be obstacles";

    Wall({0, 1.3f, -1.51f}, {8, 8, 2}, "Default");
    Frames(2);
    EXPECT_NEAR(orbiter->Distance(), 0.5f, 0.01f);
    EXPECT_NEAR(orbiter->Alpha(), 1.0f / 3, 0.03f);
    EXPECT_NEAR(view->Material->colour.a, 85, 8);
    EXPECT_EQ(view->Material->queue, -1);
}

TEST_F(OrbitCameras, CameraLooksUpInsteadOfSinkingIntoGround)
{
    Wall({0, -1, 0}, {100, 2, 100}, "Default");
    input->drags = true;
    input->up = 10; // lowers it
    Frames(60, 0.02);
    EXPECT_GT((eye->Position() + eye->Forward() * eye->Get<Camera>()->Near).y, 0.05f)
        << "the near plane should stay above the ground";
    EXPECT_LT(orbiter->GroundLookRotation(), -10);
    EXPECT_GT(eye->Forward().y, 0.3f);
}

TEST_F(OrbitCameras, StandingTargetTurnsAfterCamera)
{
    orbiter->TargetPivotSpeed = 0;
    input->drags = true;
    input->across = 100; // 30 degrees
    Frames(4);
    const float around = std::remainder(eye->Angles().y - hero->Angles().y, 360.0f);
    EXPECT_LE(std::abs(around), 91) << "a standing target should never be seen from the front";
}
