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
    EXPECT_EQ(World::TextureDetail, 2) << "a stored value should be kept";
    EXPECT_EQ(Clock::TargetFrameRate, 30) << "without a stored value, the default should apply";

    size_t storedSettings = 0;
    for (const EnumEntry& entry : EnumEntries<EnumSetting>())
        storedSettings += Preferences::Has("Settings_" + std::string(entry.name));
    EXPECT_EQ(storedSettings, GameSetting::Definitions().size());
    // Defaults.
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
    EXPECT_FALSE(settings.GetSettingBool(EnumSetting::Game_Vibration)) << "only 1 should count as true";
    Preferences::Remove("Settings_Game_Vibration");
    EXPECT_TRUE(settings.GetSettingBool(EnumSetting::Game_Vibration)) << "the default should apply";
    EXPECT_THROW(settings.GetSettingInt(EnumSetting::Game_Vibration), std::invalid_argument) << "it isn't a number";
    EXPECT_THROW(settings.GetSettingInt(EnumSetting::Audio), std::invalid_argument) << "it is only a group";
}

TEST_F(Settings, LargeScreensGetSmallerRenderScale)
{
    struct
    {
        int32_t quality, width, height;
        float scale;
    } const rows[] = {{5, 2400, 1080, 0.9f},   {9, 2400, 1080, 0.9f}, // like 5, the highest quality
                      {-1, 2400, 1080, 0.55f},                        // like 0
                      {3, 1280, 720, 1.0f},    {3, 1281, 720, 0.9f},  {0, 4000, 2000, 0.5f}};
    for (const auto& row : rows)
        EXPECT_EQ(GraphicsUtils::CalculateRenderScale(row.quality, row.width, row.height), row.scale)
            << row.quality << " " << row.width;
}
