#include "app/Components.h"
#include "app/FollowCamera.h"
#include "app/GameSetting.h"
#include "assets/Template.h"
#include "machine/Files.h"
#include "testing/FakeWorld.h"
#include "testing/Fakes.h"
#include "testing/TestCatalogue.h"
#include "ui/Widgets.h"

using namespace GameMain;
using namespace Platform::Testing;

namespace
{
struct FollowCameras : SceneTest
{
    FollowCameras()
    {
        Preferences::UseMemory();
        GameSetting::Create(settings.emplace());
        rig->Follow = Object::Create("Character");
        rig->AvoidsObstacles = false;
        const auto camera = Object::Create("Main Camera", {}, false);
        camera->Add<Camera>();
        shake = camera->Add<RigShakeController>();
        shake->Rig = rig;
        camera->SetActive(true);
        TakeEvents();
    }
    template<class T> void Change(EnumSetting setting, T value)
    {
        settings->SetSetting(setting, value, /*invokeEvent=*/true);
    }
    // Returns amplitude and frequency of the shake for each of the rig's three orbits.
    std::string ShakeStrength()
    {
        std::string strength;
        for (const Orbit* orbit : rig->Orbits())
            strength += fmt::format("{}/{} ", orbit->Amplitude, orbit->Frequency);
        return strength;
    }
    std::optional<GameSetting> settings;
    FakeDevice device; // records vibrations as "light" and "medium"
    Ref<FreeLook> rig = Object::Create("rig")->Add<FreeLook>();
    Ref<RigShakeController> shake;
};
}

TEST_F(FollowCameras, ShakeEndsAfterItsTime)
{
    shake->DoShake(1.5f, /*seconds=*/5000, /*isBlurred=*/false);
    shake->DoShake(9, 1, false); // ignored during another shake
    EXPECT_EQ(ShakeStrength(), "1.5/1.5 1.5/1.5 1.5/1.5 ");
    Frames(2);
    EXPECT_EQ(TakeEvents(), "light light") << "the phone should vibrate in each frame";
    shake->ShakeEnd();
    Frames(2);
    EXPECT_EQ(ShakeStrength() + TakeEvents(), "0/0 0/0 0/0 ");

    for (const float amount : {3.0f, 2.99f})
    {
        shake->DoShake(amount, 0.15f, false);
        Frames(3); // of 0.1 seconds: the phone vibrates only in the first
    }
    EXPECT_EQ(TakeEvents(), "medium light");

    Change(EnumSetting::Camera_ScreenShake, false);
    shake->DoShake(1, 0.15f, false);
    Frames(1);
    EXPECT_EQ(ShakeStrength() + TakeEvents(), "0/0 0/0 0/0 light") << "only the phone should shake";
}

TEST_F(FollowCameras, CameraFollowsSettings)
{
    EXPECT_TRUE(rig->AvoidsObstacles);
    Change(EnumSetting::Camera_NoCollider, false); // obstacles may hide the character
    Change(EnumSetting::Camera_RollTarget, true);
    EXPECT_FALSE(rig->AvoidsObstacles);
    EXPECT_EQ(rig->Binding, FreeLook::BindingMode::SimpleFollowWithWorldUp);

    EntityFarClip clip;
    clip.Initialize();
    EXPECT_EQ(clip.GetFarClip(), 128);
    Change(EnumSetting::Game_ViewRange, 64);
    EXPECT_EQ(clip.GetFarClip(), 64);
    clip.Destroy();
    Change(EnumSetting::Game_ViewRange, 32);
    EXPECT_EQ(clip.GetFarClip(), 64);
}

TEST_F(FollowCameras, CameraStaysAboveLand)
{
    struct Hill final : MapManager
    {
        bool IsMapReady() const override { return true; }
        float GetTerrainHeight(float, float) const override { return height; }
        float height = 0;
    } map;
    MapManager::Create(map);
    rig->Host()->Add<CameraRigHeightExtension>();
    // The rig's own height is 2.5. From higher ground, the camera keeps a distance of 1.
    for (const auto& [height, expected] : {std::pair(2.5f, 2.5f), {3, 4}, {2, 2.5f}})
    {
        map.height = height;
        Frames(1);
        EXPECT_NEAR(rig->Host()->Position().y, expected, 1e-4f) << height;
    }
}

TEST_F(FollowCameras, TemplateCreatesCompleteRig)
{
    Destroy(shake->Host());
    Frames(1);
    RegisterWidgets();
    RegisterAppComponents();
    TestCatalogue files;
    files.Add("Rig.xml", "template", Files::Read("assets/GamePlay/Camera/FollowRig.xml").value_or(""));
    files.Use();
    log.Take(); // only the lines of the template matter
    const auto created = Instantiate(Assets::LoadNow<Template>("Rig.xml"));
    EXPECT_THAT(log.Take(), testing::IsEmpty());
    ASSERT_TRUE(created);
    const auto look = created->FindInChildren<FreeLook>();
    look->Follow = rig->Follow;
    Frames(1);
    EXPECT_EQ(created->FindInChildren<RigShakeController>()->Rig, look);
    EXPECT_LT(glm::distance(Camera::Main()->Host()->Position(), look->Host()->Position()), 1e-4f);
    EXPECT_EQ(look->Bottom.Radius, 9) << "the default zoom should give one and a half times the template's radius";
    Change(EnumSetting::Camera_Zoom, 0.0f); // half the template's radius
    EXPECT_EQ(look->Bottom.Radius, 3);
}
