#include "app/RTSCameraTargetController.h"
#include "runtime/Clock.h"
#include "testing/Fingers.h"

using namespace GameMain;
using namespace Platform::Testing;

namespace
{
struct BuildingCameras : SceneTest
{
    BuildingCameras()
    {
        Input::Clear();
        const auto shot = Object::Create("shot");
        placing->VirtualCamera = shot->Add<Shot>();
        framing = shot->Add<Framing>();
        framing->Follow = placing->CameraTarget = hall;
        framing->Distance = 50;
        Allow(true);
        placing->OnMouseDragHandled.Add(*hall, [this](const auto& args) { isMoving = args.isMoving; });
        Frames(1);
    }
    ~BuildingCameras() override
    {
        Clock::TimeScale = 1;
        Input::Clear();
    }
    void Allow(bool moves) const
    {
        placing->AllowDragMove = moves;
        placing->AllowRotate = !moves;
        placing->AllowTiltRotate = placing->AllowKeysMove = placing->AllowScreenSideMove =
            placing->AllowHeightOffsetChange = false;
    }
    Ref<RTSCameraTargetController> placing = Object::Create("placing")->Add<RTSCameraTargetController>();
    Ref<Object> hall = Object::Create("hall");
    Ref<Framing> framing;
    Finger one{1}, two{2};
    bool isMoving = false;
};
}

TEST_F(BuildingCameras, BuildingMovesWhileFingerIsAwayFromItsStart)
{
    one.Down({600, 300});
    one.Move({604, 300});
    EXPECT_EQ(hall->Position().x, 0);
    EXPECT_FALSE(isMoving);
    one.Move({620, 300});
    const float first = hall->Position().x;
    EXPECT_GT(first, 0);
    Clock::TimeScale = 0; // the game is paused, but building isn't
    Frames(1);
    EXPECT_NEAR(hall->Position().x, 2 * first, 1e-3f);
    EXPECT_TRUE(isMoving);
    placing->BoundaryMaxX = 2.5f * first;
    Frames(3);
    EXPECT_EQ(hall->Position().x, placing->BoundaryMaxX);
    EXPECT_LT(
        glm::distance(framing->Host()->Position() + framing->Host()->Forward() * framing->Distance, hall->Position()),
        1e-3f)
        << "it should be centred";
}

TEST_F(BuildingCameras, ZoomGoesOnWhileFingersAreApart)
{
    std::vector<float> goals;
    placing->OnZoomHandled.Add(*hall, [&](const auto& args) { goals.push_back(args.targetZoomValue); });
    one.Down({500, 300});
    two.Down({700, 300});
    goals.clear();
    two.Move({800, 300});
    Frames(2);
    ASSERT_EQ(goals.size(), 3u);
    for (size_t i = 0; i < 3; ++i)
        EXPECT_NEAR(goals[i], 50.8f + 0.8f * float(i), 1e-3f);
    two.Move({5000, 300});
    Frames(60);
    EXPECT_LE(goals.back(), 200);
}

TEST_F(BuildingCameras, CameraAndBuildingTurnTogether)
{
    Allow(false);
    one.Down({600, 300});
    one.Move({700, 500});
    Frames(20);
    const float around = hall->Angles().y;
    EXPECT_GT(around, 5);
    EXPECT_NEAR(framing->Host()->Angles().y, around, 0.1f);
    EXPECT_NEAR(framing->Host()->Angles().x, 45, 0.1f) << "tilting wasn't allowed";
    placing->AllowTiltRotate = true;
    for (int i = 0; i < 9; ++i)
        one.Move({700, i % 2 ? 500 : 5000});
    Frames(20);
    EXPECT_GE(framing->Host()->Angles().x, 14.9f);
    EXPECT_EQ(hall->Position(), glm::vec3(0));
}
