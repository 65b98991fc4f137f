#include "app/GameSetting.h"
#include "assets/Template.h"
#include "drawing/World.h"
#include "machine/Preferences.h"
#include "screens/crafts/tests/CraftTest.h"
#include "screens/settings/PopupGameSetting.h"
#include "screens/settings/SettingsMenu.h"
#include "webapi/RemoteConfig.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
struct Settings : NotedTest
{
    void SetUp() override
    {
        NotedTest::SetUp();
        RegisterSettingScreens();
        API::RemoteConfig::Create(config);
        GameSetting::Create(stored.emplace());
    }
    void TearDown() override
    {
        NotedTest::TearDown();
        stored.reset();
        Preferences::UseMemory();
    }
    Ref<Object> Page(const char* name)
    {
        if (!window) (window = OpenScreen<PopupSettings>(canvas)->Host())->SetActive(true);
        const Ref<Object> page = window->Find("Window/Pages")->Find(name);
        page->SetActive(true);
        return page->Find("Rows");
    }
    API::RemoteConfig config;
    std::optional<GameSetting> stored;
    Ref<Object> window;
};
}

TEST_F(Settings, ChangesAreStoredAppliedAndShownAtOnce)
{
    const Ref<Object> graphics = Page("Graphics");
    graphics->Find("Quality/ButtonRight")->Get<Button>()->Click();
    graphics->Find("Quality/ButtonRight")->Get<Button>()->Click();
    graphics->Find("Quality/ButtonRight")->Get<Button>()->Click(); // already the best quality
    EXPECT_EQ(stored->GetSettingInt(EnumSetting::Graphic_Quality), 5);
    const float whole = World::Scale;
    graphics->Find("Graphic_RenderScale/Slider")->Get<Slider>()->Set(5);
    EXPECT_FLOAT_EQ(World::Scale, whole / 2);
    stored.reset();
    GameSetting::Create(stored.emplace());
    EXPECT_FLOAT_EQ(World::Scale, whole / 2) << "should also apply after a restart";

    static std::string heard;
    GameSetting::SetMixerLevel = [](std::string_view level, float decibels) {
        heard = fmt::format("{}:{:.2f}", level, decibels);
    };
    const Ref<Object> volume = Page("Audio")->Find("Audio_MainVolume");
    volume->Find("Slider")->Get<Slider>()->Set(0.5f);
    GameSetting::SetMixerLevel = nullptr;
    EXPECT_EQ(heard, "mainVolume:-6.02");
    EXPECT_EQ(volume->Find("Value")->Get<Label>()->Text(), "50%");

    stored->Changed<int32_t>(EnumSetting::Game_ViewRange).Add(*window, [](int32_t range) {
        RecordEvent(fmt::format("{}", range));
    });
    Page("Game")->Find("Game_ViewRange/Slider")->Get<Slider>()->Set(99.9f);
    EXPECT_EQ(TakeEvents(), "99");
}

TEST_F(Settings, GameSettingsAreSentOrStored)
{
    player.BlockMode = 9;
    player.EnableTutorial = false;
    const Ref<UI::PopupGameSetting> popup = OpenScreen<UI::PopupGameSetting>(canvas);
    popup->Host()->SetActive(true);
    EXPECT_EQ(TakeRequests(), "");
    const auto press = [&](const char* path) {
        const Ref<Toggle> toggle = popup->Host()->Find(path)->Get<Toggle>();
        toggle->Set(!toggle->On());
    };
    press("Window/Refuse/Whisper/Toggle");
    press("Window/Refuse/Friend/Toggle");
    press("Window/Show/Tutorial/Toggle");
    EXPECT_EQ(TakeRequests(), "/setblockmode 1;/setblockmode 25;/enable_tutorial 1;");
    press("Window/Quick/Compass/Toggle");
    EXPECT_FALSE(player.EnableQuickItemCompass);
    EXPECT_EQ(Preferences::Get("EnableQuickItemCompass", 1), 0);
}
