#include "machine/Device.h"
#include "machine/Application.h"
#include "machine/Files.h"
#include "machine/Options.h"
#include "machine/Preferences.h"
#include "machine/Random.h"
#include "text/Crypto.h"
#include "ui/Canvas.h"
#include <SDL.h>
#include <cstdlib>
#include <filesystem>
#include <fmt/format.h>
#include <sys/utsname.h>
#include <unistd.h>

namespace Platform
{
namespace
{
DeviceSource machine;
std::string ownClipboard; // used without a window, when the system's clipboard can't be

std::optional<std::string> ReadFirstLine(const std::string& path)
{
    auto text = Files::Read(path);
    if (text) text->resize(std::min(text->find_first_of(std::string_view("\n\0", 2)), text->size()));
    return text && !text->empty() ? text : std::nullopt;
}

// Returns the kernel's folder about the battery, if there is one.
std::optional<std::string> BatteryFolder()
{
    std::error_code ignored;
    for (const auto& supply : std::filesystem::directory_iterator("/sys/class/power_supply", ignored))
        if (ReadFirstLine(supply.path() / "type") == "Battery") return supply.path();
    return {};
}
}

constinit DeviceSource* Device::_source = &machine;
void Device::UseMachine() { _source = &machine; }
std::string Device::Version() { return CORVANE_VERSION; }
glm::ivec2 Device::ScreenSize() { return Canvas::Screen(); }

void DeviceSource::Quit() { Application::Quit(); }

namespace
{
// Returns the vibration motor of a hand-held device, null if there is none.
SDL_Haptic* OpenMotor()
{
    if (Device::Kind() != DeviceKind::Handheld || SDL_InitSubSystem(SDL_INIT_HAPTIC) != 0) return nullptr;
    SDL_Haptic* const motor = SDL_HapticOpen(0);
    return motor && SDL_HapticRumbleInit(motor) == 0 ? motor : nullptr;
}

void Rumble(float strength, uint32_t milliseconds) // strength: 0 to 1
{
    static SDL_Haptic* const motor = OpenMotor();
    if (motor) SDL_HapticRumblePlay(motor, strength, milliseconds);
}
}

void DeviceSource::Vibrate() { Rumble(0.4f, 15); }
void DeviceSource::Impulse(HapticImpulse strength) { Rumble(strength == HapticImpulse::Medium ? 0.5f : 0.25f, 20); }

void DeviceSource::SetClipboardText(const std::string& text)
{
    ownClipboard = text;
    SDL_SetClipboardText(text.c_str());
}

std::string DeviceSource::ClipboardText()
{
    if (!SDL_WasInit(SDL_INIT_VIDEO)) return ownClipboard;
    char* const text = SDL_GetClipboardText();
    std::string copied = text ? text : "";
    SDL_free(text);
    return copied;
}

// The servers don't know desktops: the platform is "Android" unless the player's settings say otherwise.
std::string DeviceSource::Platform() { return Preferences::Get("PlatformName", "Android"); }

std::optional<std::string> DeviceSource::Language()
{
    static constexpr std::pair<std::string_view, std::string_view> Names[] = {
        {"ar", "Arabic"},   {"cs", "Czech"},   {"da", "Danish"},  {"de", "German"},    {"el", "Greek"},
        {"en", "English"},  {"es", "Spanish"}, {"fr", "French"},  {"hu", "Hungarian"}, {"it", "Italian"},
        {"ja", "Japanese"}, {"ko", "Korean"},  {"nl", "Dutch"},   {"pl", "Polish"},    {"pt", "Portuguese"},
        {"ro", "Romanian"}, {"ru", "Russian"}, {"sv", "Swedish"}, {"tr", "Turkish"},   {"uk", "Ukrainian"},
        {"zh", "Chinese"}};
    std::string_view locale = Options::Given.language;             // "de" or "de_AT.UTF-8"
    for (const char* variable : {"LC_ALL", "LC_MESSAGES", "LANG"}) // the first one that is set counts
        if (const char* value = std::getenv(variable); value && locale.empty()) locale = value;
    const std::string_view code = locale.substr(0, locale.find_first_of("_.@"));
    for (const auto& [known, name] : Names)
        if (known == code) return std::string(name);
    return {};
}

std::optional<std::string> DeviceSource::UniqueId()
{
    // The machine's own ID must not leave it, but a digest may.
    if (const auto id = ReadFirstLine("/etc/machine-id")) return Hex(Sha256(BytesOf(Device::ApplicationId() + *id)));
    if (!Preferences::Has("DeviceId")) Preferences::Set("DeviceId", Hex(Random::SecureBytes(32)));
    return Preferences::Get("DeviceId", "");
}

std::optional<std::string> DeviceSource::Model()
{
    const auto model = ReadFirstLine("/sys/devices/virtual/dmi/id/product_name");
    return model ? model : ReadFirstLine("/proc/device-tree/model");
}

std::optional<std::string> DeviceSource::Name()
{
    char name[256] = {};
    return gethostname(name, sizeof name - 1) == 0 ? std::optional<std::string>(name) : std::nullopt;
}

std::optional<DeviceKind> DeviceSource::Kind()
{
    const auto chassis = ReadFirstLine("/sys/devices/virtual/dmi/id/chassis_type");
    constexpr std::string_view Handheld = "11", Tablet = "30"; // values of the SMBIOS standard
    return chassis == Handheld || chassis == Tablet ? DeviceKind::Handheld : DeviceKind::Desktop;
}

std::optional<std::string> DeviceSource::System()
{
    const std::string text = "\n" + Files::Read("/etc/os-release").value_or("");
    constexpr std::string_view Key = "\nPRETTY_NAME=\""; // at the start of a line
    if (const size_t key = text.find(Key); key != text.npos)
    {
        const size_t start = key + Key.size();
        return text.substr(start, text.find('"', start) - start);
    }
    utsname kernel;
    return uname(&kernel) == 0 ? std::optional(fmt::format("{} {}", kernel.sysname, kernel.release)) : std::nullopt;
}

std::optional<std::string> DeviceSource::SystemFamily() { return "Linux"; }

float DeviceSource::BatteryLevel()
{
    const auto folder = BatteryFolder();
    const auto percent = folder ? ReadFirstLine(*folder + "/capacity") : std::nullopt;
    return percent ? float(std::atoi(percent->c_str())) / 100 : -1;
}

BatteryState DeviceSource::Battery()
{
    const auto folder = BatteryFolder();
    auto state = folder ? ReadFirstLine(*folder + "/status") : std::nullopt;
    if (state == "Not charging") state = "NotCharging";
    for (const EnumEntry& entry : EnumEntries<BatteryState>())
        if (state == entry.name) return BatteryState(entry.value);
    return BatteryState::Unknown;
}
}
