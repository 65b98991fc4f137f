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
struct Settings : RecordedCraftTest // only because that records chat commands
{
    void SetUp() override
    {
        RecordedCraftTest::SetUp();
        RegisterSettingScreens();
        API::RemoteConfig::Create(config);
        GameSetting::Create(settings.emplace());
    }
    void TearDown() override
    {
        RecordedCraftTest::TearDown();
        settings.reset();
        Preferences::UseMemory();
    }
    // Shows a page of the settings window, and returns its rows.
    Ref<Object> OpenPage(const char* name)
    {
        if (!window)
        {
            window = OpenScreen<PopupSettings>(canvas)->Host();
            window->SetActive(true);
        }
        const Ref<Object> page = window->Find("Window/Pages")->Find(name);
        page->SetActive(true);
        return page->Find("Rows");
    }
    API::RemoteConfig config;
    std::optional<GameSetting> settings;
    Ref<Object> window;
};
}

TEST_F(Settings, ChangesAreStoredAppliedAndShownAtOnce)
{
    const Ref<Object> graphics = OpenPage("Graphics");
    for (int click = 0; click < 3; ++click) // the last one changes nothing, as the quality is the best already
        graphics->Find("Quality/ButtonRight")->Get<Button>()->Click();
    EXPECT_EQ(settings->GetSettingInt(EnumSetting::Graphic_Quality), 5);
    const float fullScale = World::Scale;
    graphics->Find("Graphic_RenderScale/Slider")->Get<Slider>()->Set(5); // of 10
    EXPECT_FLOAT_EQ(World::Scale, fullScale / 2);
    settings.reset(); // restarts the game
    GameSetting::Create(settings.emplace());
    EXPECT_FLOAT_EQ(World::Scale, fullScale / 2) << "should also apply after a restart";

    static std::string mixerCall;
    GameSetting::SetMixerLevel = [](std::string_view volumeName, float decibels) {
        mixerCall = fmt::format("{}:{:.2f}", volumeName, decibels);
    };
    const Ref<Object> volume = OpenPage("Audio")->Find("Audio_MainVolume");
    volume->Find("Slider")->Get<Slider>()->Set(0.5f);
    GameSetting::SetMixerLevel = nullptr;
    EXPECT_EQ(mixerCall, "mainVolume:-6.02");
    EXPECT_EQ(volume->Find("Value")->Get<Label>()->Text(), "50%");

    settings->Changed<int32_t>(EnumSetting::Game_ViewRange).Add(*window, [](int32_t range) {
        RecordEvent(fmt::format("{}", range));
    });
    OpenPage("Game")->Find("Game_ViewRange/Slider")->Get<Slider>()->Set(99.9f);
    EXPECT_EQ(TakeEvents(), "99") << "a whole number should be stored and reported";
}

TEST_F(Settings, GameSettingsAreSentOrStored)
{
    player.BlockMode = 1 | 8; // refuses exchanges and whispers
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
    // Each request changes the mode that the server has confirmed last: 1 = without whispers, 25 = also friends.
    EXPECT_EQ(TakeRequests(), "/setblockmode 1;/setblockmode 25;/enable_tutorial 1;");
    press("Window/Quick/Compass/Toggle");
    EXPECT_FALSE(player.EnableQuickItemCompass);
    EXPECT_EQ(Preferences::Get("EnableQuickItemCompass", 1), 0);
}
