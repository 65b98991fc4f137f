#include "app/GameSetting.h"
#include "app/GraphicsUtils.h"
#include "drawing/World.h"
#include "testing/Fakes.h"

using namespace GameMain;
using namespace Platform::Testing;

namespace
{
struct Settings : testing::Test
{
    Settings() { Preferences::Use(preferences); }
    ~Settings() override
    {
        Preferences::UseMemory();
        GameSetting::SetMixerLevel = nullptr;
        GameSetting::ShowGroundItemEffects = nullptr;
        Clock::TargetFrameRate = -1;
        World::SmoothEdges = false;
        World::Scale = 1;
        World::TextureDetail = 0;
    }
    PreferenceStore preferences;
    Lifetime Life;
};
}

TEST_F(Settings, FirstStartStoresAndAppliesAllSettings)
{
    GameSetting::SetMixerLevel = [](std::string_view level, float decibels) {
        RecordEvent(fmt::format("{}={:.1f}", level, decibels));
    };
    Preferences::Set("Settings_Audio_FX", 0.5f);
    Preferences::Set("Settings_Audio_Music", 0.0f);
    Preferences::Set("Settings_Graphic_TextureQuality", 2);
    Preferences::Set("Settings_Interface_ShowLootEffect", 0);
    GameSetting::ShowGroundItemEffects = [](bool show) { RecordEvent(show ? "loot" : "no-loot"); };
    const GameSetting settings;
    EXPECT_EQ(TakeEvents(), "mainVolume=0.0 fxVolume=-6.0 musicVolume=-80.0 no-loot");
    EXPECT_EQ(World::TextureDetail, 2);
    EXPECT_EQ(Clock::TargetFrameRate, 30);

    size_t written = 0;
    for (const EnumEntry& e : EnumEntries<EnumSetting>())
        written += Preferences::Has("Settings_" + std::string(e.name));
    EXPECT_EQ(written, GameSetting::Definitions().size());
    EXPECT_EQ(Preferences::Get("Settings_Game_ViewRangeShop", 0), 16);
    EXPECT_EQ(Preferences::Get("Settings_Camera_NoCollider", 0), 1);
}

TEST_F(Settings, SettingsAreStoredAndReportedButNotApplied)
{
    GameSetting settings;
    settings.Changed<float>(EnumSetting::Audio_Music).Add(*this, [](float volume) {
        RecordEvent(fmt::format("music {}", volume));
    });
    GameSetting::SetMixerLevel = [](std::string_view, float) { RecordEvent("applied"); };
    settings.SetSetting(EnumSetting::Audio_Music, 0.5f, true);
    settings.SetSetting(EnumSetting::Audio_Music, 0.5f, true);
    settings.SetSetting(EnumSetting::Audio_Music, 0.25f, false);
    EXPECT_EQ(TakeEvents(), "music 0.5 music 0.5");
    EXPECT_EQ(settings.GetSettingFloat(EnumSetting::Audio_Music), 0.25f);

    Preferences::Set("Settings_Game_Vibration", 2);
    EXPECT_FALSE(settings.GetSettingBool(EnumSetting::Game_Vibration));
    Preferences::Remove("Settings_Game_Vibration");
    EXPECT_TRUE(settings.GetSettingBool(EnumSetting::Game_Vibration));
    EXPECT_THROW(settings.GetSettingInt(EnumSetting::Game_Vibration), std::invalid_argument);
    EXPECT_THROW(settings.GetSettingInt(EnumSetting::Audio), std::invalid_argument);
}

TEST_F(Settings, LargeScreensGetSmallerRenderScale)
{
    const auto scale = &GraphicsUtils::CalculateRenderScale;
    EXPECT_EQ(scale(5, 2400, 1080), 0.9f);
    EXPECT_EQ(scale(9, 2400, 1080), 0.9f);
    EXPECT_EQ(scale(-1, 2400, 1080), 0.55f);
    EXPECT_EQ(scale(3, 1280, 720), 1.0f);
    EXPECT_EQ(scale(3, 1281, 720), 0.9f);
    EXPECT_EQ(scale(0, 4000, 2000), 0.5f);
}
