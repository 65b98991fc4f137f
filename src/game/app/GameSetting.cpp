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
    constexpr float Amounts[] = {0.4f, 0.6f, 0.8f, 1, 1.1f, 1.2f}; // of plants and particles, for each quality level
    const int32_t quality = std::get<int32_t>(value);
    const float amount = Amounts[std::clamp(quality, 0, 5)];
    World::SmoothEdges = quality >= 3;
    BlobShadow::Quality = quality;
    World::Shadows = quality > 0;
    World::PlantRange = quality > 0 ? amount : 0;
    ParticleShare = amount;
    ApplyRenderScale();
}
// The value says how often textures are halved, so 0 is the best.
void ApplyTextureQuality(const SettingValue& value) { World::TextureDetail = std::get<int32_t>(value); }
void ApplyFrameRate(const SettingValue& value) { Clock::TargetFrameRate = std::get<int32_t>(value); }

void ApplyVolume(std::string_view volumeName, const SettingValue& value)
{
    constexpr float Silence = -80; // decibels
    const float volume = std::get<float>(value);
    const float decibels = volume > 0 ? std::max(20 * std::log10(volume), Silence) : Silence;
    if (GameSetting::SetMixerLevel) GameSetting::SetMixerLevel(volumeName, decibels);
}
void ApplyLootEffect(const SettingValue& value)
{
    if (GameSetting::ShowGroundItemEffects) GameSetting::ShowGroundItemEffects(std::get<bool>(value));
}
void ApplyMainVolume(const SettingValue& value) { ApplyVolume("mainVolume", value); }
void ApplyFxVolume(const SettingValue& value) { ApplyVolume("fxVolume", value); }
void ApplyMusicVolume(const SettingValue& value) { ApplyVolume("musicVolume", value); }

constexpr SettingDefinition All[] = {
    // setting, readable name, default value, function that applies it, minimum, maximum
    {EnumSetting::Graphic_Quality, "Graphic Quality", 3, &ApplyQuality, 0, 5},
    {EnumSetting::Graphic_RenderScale, "Render Scale", 10, [](const SettingValue&) { ApplyRenderScale(); }, 1, 10},
    {EnumSetting::Graphic_TextureQuality, "Texture Quality", 0, &ApplyTextureQuality, 0, 3},
    {EnumSetting::Graphic_FPS, "FPS", 30, &ApplyFrameRate, 30, 60},
    {EnumSetting::Graphic_PostProcessing, "Post Processing", true,
     [](const SettingValue& value) { World::HasFinalPass = std::get<bool>(value); }},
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
    for (const SettingDefinition& definition : All)
        std::visit([&](auto value) { Set(definition.Type, value, /*invokeEvent=*/false); }, GetValue(definition));
    for (const SettingDefinition& definition : All)
        if (definition.Apply) definition.Apply(GetValue(definition));
    Surface::Resized().Add(_life, [] { ApplyRenderScale(); });
    Device::MayVibrate = [] { return Get<bool>(EnumSetting::Game_Vibration); };
}

void GameSetting::Apply(EnumSetting setting)
{
    const SettingDefinition& definition = *std::ranges::find(All, setting, &SettingDefinition::Type);
    if (definition.Apply) definition.Apply(GetValue(definition));
}

SettingValue GameSetting::GetValue(const SettingDefinition& definition)
{
    const auto get = [&](auto defaultValue) -> SettingValue { return Get<decltype(defaultValue)>(definition.Type); };
    return std::visit(get, definition.DefaultValue);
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
    const SettingDefinition& definition = Check<T>(setting);
    const T& defaultValue = std::get<T>(definition.DefaultValue);
    if constexpr (std::is_same_v<T, bool>)
        return Preferences::Get(KeyOf(setting), int32_t(defaultValue)) == 1;
    else
        return std::clamp(Preferences::Get(KeyOf(setting), defaultValue), T(definition.Min), T(definition.Max));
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
