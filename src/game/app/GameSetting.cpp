#include "app/GameSetting.h"
#include "actors/BlobShadow.h"
#include "app/GraphicsUtils.h"
#include "core/EnumHelper.h"
#include "drawing/Surface.h"
#include "drawing/World.h"
#include "effects/runtime/EmitterSteps.h"
#include "machine/Device.h"
#include "machine/Preferences.h"
#include "runtime/Clock.h"

namespace GameMain
{
namespace
{
std::string KeyOf(EnumSetting setting) { return "Settings_" + std::string(EnumName(setting)); }

// Multiplies the scale of the quality level with the player's own scale.
void ApplyRenderScale()
{
    const int32_t quality = Preferences::Get(KeyOf(EnumSetting::Graphic_Quality), 3),
                  tenths = Preferences::Get(KeyOf(EnumSetting::Graphic_RenderScale), 10);
    World::Scale = GraphicsUtils::CalculateRenderScale(quality, Surface::Size().x, Surface::Size().y) *
                   float(std::clamp(tenths, 1, 10)) / 10;
}
void ApplyQuality(const SettingValue& value)
{
    const int32_t quality = std::get<int32_t>(value);
    World::SmoothEdges = quality >= 3;
    BlobShadow::Quality = quality;
    constexpr float Shares[] = {0.4f, 0.6f, 0.8f, 1, 1.1f, 1.2f};
    const float share = Shares[std::clamp(quality, 0, 5)];
    World::Shadows = quality > 0;
    World::LowPlants = quality > 0 ? share : 0;
    ParticleShare = share;
    ApplyRenderScale();
}
void ApplyTextureQuality(const SettingValue& value) { World::TextureDetail = std::get<int32_t>(value); }
void ApplyFrameRate(const SettingValue& value) { Clock::TargetFrameRate = std::get<int32_t>(value); }

void ApplyVolume(std::string_view level, const SettingValue& value)
{
    constexpr float Silence = -80;
    const float volume = std::get<float>(value);
    if (GameSetting::SetMixerLevel)
        GameSetting::SetMixerLevel(level, volume > 0 ? std::max(20 * std::log10(volume), Silence) : Silence);
}
void ApplyLootEffect(const SettingValue& value)
{
    if (GameSetting::ShowGroundItemEffects) GameSetting::ShowGroundItemEffects(std::get<bool>(value));
}
void ApplyMainVolume(const SettingValue& value) { ApplyVolume("mainVolume", value); }
void ApplyFxVolume(const SettingValue& value) { ApplyVolume("fxVolume", value); }
void ApplyMusicVolume(const SettingValue& value) { ApplyVolume("musicVolume", value); }

constexpr SettingDefinition All[] = {
    {EnumSetting::Graphic_Quality, "Graphic Quality", 3, &ApplyQuality, 0, 5},
    {EnumSetting::Graphic_RenderScale, "Render Scale", 10, [](const SettingValue&) { ApplyRenderScale(); }, 1, 10},
    {EnumSetting::Graphic_TextureQuality, "Texture Quality", 0, &ApplyTextureQuality, 0, 3},
    {EnumSetting::Graphic_FPS, "FPS", 30, &ApplyFrameRate, 30, 60},
    {EnumSetting::Graphic_PostProcessing, "Post Processing", true,
     [](const SettingValue& value) { World::Finish = std::get<bool>(value); }},
    {EnumSetting::Audio_MainVolume, "Main Volume", 1.0f, &ApplyMainVolume, 0, 1},
    {EnumSetting::Audio_FX, "FX Volume", 1.0f, &ApplyFxVolume, 0, 1},
    {EnumSetting::Audio_Music, "Music Volume", 1.0f, &ApplyMusicVolume, 0, 1},
    {EnumSetting::Camera_ScreenShake, "Screen Shake", true},
    {EnumSetting::Camera_Zoom, "Zoom", 20.0f, nullptr, 5, 40},
    {EnumSetting::Camera_LookSensivity, "Look Sensitivity", 6.0f, nullptr, 1, 30},
    {EnumSetting::Camera_RollTarget, "Roll Target", false},
    {EnumSetting::Camera_NoCollider, "No Collider", true},
    {EnumSetting::Camera_FastSmooth, "Fast smooth", false},
    {EnumSetting::Interface_NameplateSize, "Nameplate Size", 5, nullptr, 1, 10},
    {EnumSetting::Interface_ShowCharacterName, "Show Character Name", true},
    {EnumSetting::Interface_ShowMonsterName, "Show Monster Name", true},
    {EnumSetting::Interface_ShowNpcName, "Show Npc Name", true},
    {EnumSetting::Interface_ShowShopName, "Show Shop Name", true},
    {EnumSetting::Interface_GroundItemSize, "Ground Item Size", 1, nullptr, 1, 10},
    {EnumSetting::Interface_ShowLootEffect, "Show Loot Effect", true, &ApplyLootEffect},
    {EnumSetting::Game_ShowCostume, "Show Costume", true},
    {EnumSetting::Game_Vibration, "Vibration", true},
    {EnumSetting::Game_StopOnSelect, "Stop on select", false},
    {EnumSetting::Game_StopOnTap, "Stop on tap", false},
    {EnumSetting::Game_ViewRange, "View Range", 128, nullptr, 32, 200},
    {EnumSetting::Game_ViewRangeShop, "View Range Shop", 16, nullptr, 0, 64},
};
}

std::span<const SettingDefinition> GameSetting::Definitions() { return All; }

GameSetting::GameSetting()
{
    const auto each = [](auto visit) {
        for (const SettingDefinition& one : All)
            std::visit([&](auto byDefault) { visit(one, Get<decltype(byDefault)>(one.Type)); }, one.DefaultValue);
    };
    each([this](const SettingDefinition& one, auto value) { Set(one.Type, value, false); });
    each([](const SettingDefinition& one, auto value) {
        if (one.Apply) one.Apply(value);
    });
    Surface::Resized().Add(_life, [] { ApplyRenderScale(); });
    Device::MayVibrate = [] { return Get<bool>(EnumSetting::Game_Vibration); };
}

void GameSetting::Apply(EnumSetting setting)
{
    const SettingDefinition& one = *std::ranges::find(All, setting, &SettingDefinition::Type);
    if (one.Apply) std::visit([&](auto byDefault) { one.Apply(Get<decltype(byDefault)>(setting)); }, one.DefaultValue);
}

template<class T> const SettingDefinition& GameSetting::Check(EnumSetting setting)
{
    const auto found = std::ranges::find(All, setting, &SettingDefinition::Type);
    if (found == std::end(All) || !std::holds_alternative<T>(found->DefaultValue))
        throw std::invalid_argument(fmt::format("GameSetting - {} is no {}", KeyOf(setting), TypeName<T>()));
    return *found;
}

// Preferences have no bool: 1 is true, everything else is false.
template<class T> T GameSetting::Get(EnumSetting setting)
{
    const SettingDefinition& one = Check<T>(setting);
    const T& byDefault = std::get<T>(one.DefaultValue);
    if constexpr (std::is_same_v<T, bool>)
        return Preferences::Get(KeyOf(setting), int32_t(byDefault)) == 1;
    else
        return std::clamp(Preferences::Get(KeyOf(setting), byDefault), T(one.Least), T(one.Most));
}

template<class T> void GameSetting::Set(EnumSetting setting, T value, bool invokeEvent)
{
    Check<T>(setting);
    if constexpr (std::is_same_v<T, bool>)
        Preferences::Set(KeyOf(setting), int32_t(value));
    else
        Preferences::Set(KeyOf(setting), value);
    Preferences::Save();
    if (invokeEvent) Changed<T>(setting)(value);
}

template const SettingDefinition& GameSetting::Check<float>(EnumSetting);
template const SettingDefinition& GameSetting::Check<int32_t>(EnumSetting);
template const SettingDefinition& GameSetting::Check<bool>(EnumSetting);
template float GameSetting::Get(EnumSetting);
template int32_t GameSetting::Get(EnumSetting);
template bool GameSetting::Get(EnumSetting);
template void GameSetting::Set(EnumSetting, float, bool);
template void GameSetting::Set(EnumSetting, int32_t, bool);
template void GameSetting::Set(EnumSetting, bool, bool);
}
