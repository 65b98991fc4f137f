#include "assets/Assets.h"
#include "assets/Scenes.h"
#include "entities/CommonEffects.h"
#include "machine/Application.h"
#include "scenes/Components.h"
#include "scenes/ScenePreLoad.h"
#include "testing/FakeWeb.h"
#include "testing/Fakes.h"
#include "webapi/RemoteConfig.h"

using namespace GameMain;
using namespace Platform;
using namespace Platform::Testing;

namespace
{
// The program's own assets, without the game database.
struct WithoutDatabase final : AssetSource
{
    std::optional<std::string> Read(const std::string& file) override
    {
        return file.ends_with("Corvane.bytes") ? std::nullopt : assets->Read(file);
    }
    const std::unique_ptr<AssetSource> assets = AssetFolder(Assets::FolderBesideProgram());
};

struct PreLoads : testing::Test
{
    PreLoads()
    {
        RegisterGameComponents();
        API::RemoteConfig::Create(config);
    }
    ~PreLoads() override
    {
        Application::DestroyObjects();
        Assets::Init();
        TakeEvents();
    }
    static void OpenMainScene() { WaitFor(Scenes::Load("GamePlay/Scenes/Main.scene", SceneMode::Single)); }

    API::RemoteConfig config;
    FakeHttp http;
    FakeDevice device;
    RecordedCrash crash;
    CapturedLog log;
};
}

TEST_F(PreLoads, EffectsKeepLoadingDuringIntroScene)
{
    Assets::Init();
    OpenMainScene();
    EXPECT_TRUE(FramesUntil([] { return Scenes::IsLoaded("IntroUI"); }));
    EXPECT_FALSE(Scenes::IsLoaded("Main"));
    EXPECT_TRUE(FramesUntil([] { return CommonEffects::Find(FLY_SKILL_MUYEONG) != nullptr; })); // registered last
}

TEST_F(PreLoads, MissingTablesShowErrorInsteadOfLogin)
{
    Assets::Init(std::make_unique<WithoutDatabase>());
    OpenMainScene();
    Frames(50);
    EXPECT_TRUE(Scenes::IsLoaded("Main"));
    const Ref<BootDialog> dialog = Scene::Active().Root(0)->FindInChildren<BootDialog>();
    ASSERT_TRUE(dialog);
    TakeEvents();
    dialog->Host()->Find("ImageBackground/Buttons/ButtonOk")->Get<Button>()->Click();
    EXPECT_EQ(TakeEvents(), "quit");
}
