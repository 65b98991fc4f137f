#pragma once
#include "runtime/Enumeration.h"
#include <glm/vec2.hpp>
#include <glm/vec4.hpp>
#include <optional>
#include <string>

namespace Platform
{
ENUMERATION(BatteryState, uint8_t, Unknown, Charging, Discharging, NotCharging, Full)
ENUMERATION(DeviceKind, uint8_t, Unknown, Handheld, Console, Desktop)

ENUMERATION(HapticImpulse, uint8_t, Light, Medium)

// Facts about the machine, none if unknown, and its clipboard and vibration motor. `Device` describes the functions.
// Tests install their own with Device::Use().
struct DeviceSource
{
    virtual ~DeviceSource() = default;
    virtual std::string Platform();
    virtual std::optional<std::string> Language();
    virtual std::optional<std::string> UniqueId();
    virtual std::optional<std::string> Model();
    virtual std::optional<std::string> Name();
    virtual std::optional<DeviceKind> Kind();
    virtual std::optional<std::string> System();
    virtual std::optional<std::string> SystemFamily();
    virtual float BatteryLevel();
    virtual BatteryState Battery();
    virtual void Quit();
    virtual void Vibrate();
    virtual void SetClipboardText(const std::string& text);
    virtual std::string ClipboardText();
    virtual void Impulse(HapticImpulse strength);
};

class Device
{
public:
    static std::string ApplicationId() { return "corvane.client"; }
    static std::string Version();                                     // "major.minor", a third part may follow
    static std::string PlatformName() { return _source->Platform(); } // sent to the servers: "Android"

    static std::optional<std::string> Language() { return _source->Language(); } // its English name: "Turkish"
    // The same at every start, up to 64 characters.
    static std::optional<std::string> UniqueId() { return _source->UniqueId(); }
    static std::optional<std::string> Model() { return _source->Model(); }
    static std::optional<std::string> Name() { return _source->Name(); }
    static std::optional<DeviceKind> Kind() { return _source->Kind(); }
    static std::optional<std::string> System() { return _source->System(); } // "Debian GNU/Linux 12 (bookworm)"
    static std::optional<std::string> SystemFamily() { return _source->SystemFamily(); } // "Linux"
    static float BatteryLevel() { return _source->BatteryLevel(); }                      // 0 to 1, -1 unknown
    static BatteryState Battery() { return _source->Battery(); }
    static void Quit() { _source->Quit(); } // ends the game after this frame

    static inline bool (*MayVibrate)() = [] { return true; }; // the player's setting
    static void Vibrate()                                     // a short response to a touch; only hand-held devices can
    {
        if (MayVibrate()) _source->Vibrate();
    }
    static void Impulse(HapticImpulse strength) // for shaking ground, one for each frame
    {
        if (MayVibrate()) _source->Impulse(strength);
    }

    static void SetClipboardText(const std::string& text) { _source->SetClipboardText(text); }
    static std::string ClipboardText() { return _source->ClipboardText(); }

    static glm::ivec2 ScreenSize(); // pixels
    static inline float Dpi = 0;    // of the window, 0 = unknown
    // Pixels at the left, top, right and bottom that camera holes and round corners hide. Desktops have none; checks of
    // screens set them to those of phones. Takes effect with the next change of size.
    static inline glm::vec4 Margins{0};

    static void Use(DeviceSource& source) { _source = &source; }
    static void UseMachine();

private:
    static DeviceSource* _source;
};
}
