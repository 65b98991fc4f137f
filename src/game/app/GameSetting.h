#pragma once
#include "core/Delegate.h"
#include "core/Singleton.h"
#include "runtime/Enumeration.h"
#include <map>
#include <variant>

namespace GameMain
{
// Graphic, Audio, Camera, Interface and Game are only the names of groups. Camera_NoCollider = true lets no obstacle
// hide the character: the camera stays in front of it.
ENUMERATION(EnumSetting, int32_t, Graphic = 10, Graphic_Quality, Graphic_RenderScale, Graphic_TextureQuality,
            Graphic_FPS, Graphic_PostProcessing, Audio = 20, Audio_MainVolume, Audio_FX, Audio_Music, Camera = 30,
            Camera_ScreenShake, Camera_Zoom, Camera_LookSensivity, Camera_RollTarget, Camera_NoCollider,
            Camera_FastSmooth, Interface = 40, Interface_NameplateSize, Interface_ShowCharacterName,
            Interface_ShowMonsterName, Interface_ShowNpcName, Interface_ShowShopName, Interface_GroundItemSize,
            Interface_ShowLootEffect, Game = 60, Game_ShowCostume, Game_Vibration, Game_StopOnTap, Game_StopOnSelect,
            Game_ViewRange, Game_ViewRangeShop)

using SettingValue = std::variant<float, int32_t, bool>;

struct SettingDefinition
{
    EnumSetting Type;
    const char* Name; // readable name
    SettingValue DefaultValue;
    void (*Apply)(const SettingValue& value) = nullptr; // null if others read the setting or listen to Changed()
    float Min = 0, Max = 0;                             // range of a number; stored values outside it are clamped
};

// The player's settings on this device, stored in the preferences. A menu that changes graphics or sound must also call
// Apply(); all other code reads its setting or listens to Changed().
class GameSetting : public Singleton<GameSetting>
{
public:
    static constexpr float MaxFPS = 60;

    // Sets a volume of the mixer: "mainVolume", "fxVolume" or "musicVolume". Null without sound.
    static inline void (*SetMixerLevel)(std::string_view volumeName, float decibels) = nullptr;
    static inline void (*ShowGroundItemEffects)(bool show) = nullptr; // for items on the ground; null without effects

    GameSetting();                                           // stores missing settings, then applies all
    static std::span<const SettingDefinition> Definitions(); // in the order in which they are applied
    static void Apply(EnumSetting setting);                  // calls the function of its definition, if there is one

    float GetSettingFloat(EnumSetting setting) const { return Get<float>(setting); }
    int32_t GetSettingInt(EnumSetting setting) const { return Get<int32_t>(setting); }
    bool GetSettingBool(EnumSetting setting) const { return Get<bool>(setting); }

    // Stores the value. With invokeEvent, raises Changed(), even for the same value. Throws if the setting has another
    // type.
    void SetSetting(EnumSetting setting, float value, bool invokeEvent) { Set(setting, value, invokeEvent); }
    void SetSetting(EnumSetting setting, int32_t value, bool invokeEvent) { Set(setting, value, invokeEvent); }
    void SetSetting(EnumSetting setting, bool value, bool invokeEvent) { Set(setting, value, invokeEvent); }

    // The event that reports changes of a setting:
    // `Changed<bool>(EnumSetting::Game_Vibration).Add(*this, [this](bool isOn) { ... });`
    template<class T> Delegate<T>& Changed(EnumSetting setting)
    {
        Check<T>(setting);
        return std::get<ChangeEvents<T>>(_changeEvents)[setting];
    }

private:
    template<class T> using ChangeEvents = std::map<EnumSetting, Delegate<T>>;
    template<class T> static const SettingDefinition& Check(EnumSetting setting); // throws for another type
    static SettingValue GetValue(const SettingDefinition& definition);
    template<class T> static T Get(EnumSetting setting); // the default if it isn't stored
    template<class T> void Set(EnumSetting setting, T value, bool invokeEvent);

    Lifetime _life;
    std::tuple<ChangeEvents<float>, ChangeEvents<int32_t>, ChangeEvents<bool>> _changeEvents;
};
}
