// Fakes of the machine. Each replaces the real one during its lifetime and records the calls: see RecordEvent.
#pragma once
#include "log/Analytics.h"
#include "log/Crash.h"
#include "machine/Credentials.h"
#include "machine/Device.h"
#include "machine/Files.h"
#include "machine/Folders.h"
#include "machine/Preferences.h"
#include "runtime/Clock.h"
#include "testing/Testing.h"
#include <filesystem>
#include <fmt/format.h>
#include <map>
#include <unistd.h>

namespace Platform::Testing
{
// A clock that stands still until the test moves it.
struct SteppedClock final : ClockSource
{
    SteppedClock() { Clock::Use(*this); }
    ~SteppedClock() override { Clock::UseMachine(); }
    Tick SinceStart() const override { return now; }
    UtcTime Utc() const override { return start + now.load(); }
    Tick LocalOffset(UtcTime) const override { return offset; }
    void Step(double seconds)
    {
        now = now.load() + std::chrono::duration_cast<Tick>(std::chrono::duration<double>(seconds));
    }
    std::atomic<Tick> now = Tick(0);
    UtcTime start = std::chrono::sys_days(std::chrono::year(2026) / 5 / 31);
    Tick offset = Tick(0);
};

// An empty folder for the settings, caches and logs of one test. It is removed at the end.
struct TemporaryFolder
{
    TemporaryFolder() { Folders::KeepAllIn(path); }
    ~TemporaryFolder()
    {
        Folders::KeepAllIn({});
        std::filesystem::remove_all(path);
    }
    std::string operator/(const std::string& name) const { return path + "/" + name; }

    static std::string Make()
    {
        std::string pattern = std::filesystem::temp_directory_path() / "corvane-test-XXXXXX";
        return mkdtemp(pattern.data());
    }
    const std::string path = Make();
};

struct RecordedPreferences final : PreferenceStore
{
    RecordedPreferences() { Preferences::Use(*this); }
    ~RecordedPreferences() override { Preferences::UseMemory(); }
    void Set(std::string_view key, PreferenceValue value) override
    {
        RecordEvent(std::visit([&](const auto& v) { return fmt::format("{}={}", key, v); }, value));
        PreferenceStore::Set(key, std::move(value));
    }
    void Remove(std::string_view key) override
    {
        RecordEvent(fmt::format("remove:{}", key));
        PreferenceStore::Remove(key);
    }
    void Save() override { RecordEvent("save"); }
};

struct RecordedCredentials final : CredentialStore
{
    RecordedCredentials() { Credentials::Use(*this); }
    ~RecordedCredentials() override { Credentials::UseMemory(); }
    std::optional<std::string> Get(const std::string& name) override
    {
        RecordEvent("ask:" + name);
        return CredentialStore::Get(name);
    }
    void Set(const std::string& name, const std::string& secret) override
    {
        RecordEvent("keep:" + name + "=" + secret);
        CredentialStore::Set(name, secret);
    }
    void Remove(const std::string& name) override
    {
        RecordEvent("forget:" + name);
        CredentialStore::Remove(name);
    }
};

struct RecordedFiles final : FileStore
{
    RecordedFiles() { Files::Use(*this); }
    ~RecordedFiles() override { Files::UseMachine(); }
    std::optional<std::string> Read(const std::string& path) override
    {
        RecordEvent("read:" + path);
        return files.contains(path) ? std::optional(files[path]) : std::nullopt;
    }
    bool Exists(const std::string& path) override { return files.contains(path); }
    bool Write(const std::string& path, std::string_view bytes) override
    {
        RecordEvent("write:" + path);
        if (!full)
            files[path] = bytes;
        else
            errno = ENOSPC;
        return !full;
    }
    std::map<std::string, std::string> files;
    bool full = false; // the disk is full
};

// A phone that reports every value. A test may reset one to see how the code manages without it.
struct FakeDevice final : DeviceSource
{
    FakeDevice() { Device::Use(*this); }
    ~FakeDevice() override { Device::UseMachine(); }
    std::string Platform() override { return platform; }
    std::optional<std::string> Language() override { return language; }
    std::optional<std::string> UniqueId() override { return uniqueId; }
    std::optional<std::string> Model() override { return model; }
    std::optional<std::string> Name() override { return name; }
    std::optional<DeviceKind> Kind() override { return kind; }
    std::optional<std::string> System() override { return system; }
    std::optional<std::string> SystemFamily() override { return systemFamily; }
    float BatteryLevel() override { return batteryLevel; }
    BatteryState Battery() override { return battery; }
    void Quit() override { RecordEvent("quit"); }
    void Vibrate() override { RecordEvent("buzz"); }
    void SetClipboardText(const std::string& text) override { clipboard = text; }
    std::string ClipboardText() override { return clipboard; }
    void Impulse(HapticImpulse strength) override
    {
        RecordEvent(strength == HapticImpulse::Medium ? "medium" : "light");
    }

    std::string platform = "Android";
    std::optional<std::string> language = "English", uniqueId = "0123456789abcdef", model = "Phone 1",
                               name = "My phone", system = "Android 14", systemFamily = "Other";
    std::optional<DeviceKind> kind = DeviceKind::Handheld;
    std::string clipboard;
    float batteryLevel = 0.5f;
    BatteryState battery = BatteryState::Discharging;
};

struct RecordedCrash final : CrashSink
{
    RecordedCrash() { Crash::Use(*this); }
    ~RecordedCrash() override { Crash::UseMachine(); }
    void Log(std::string_view text) override { RecordEvent(fmt::format("crash-log:{}", text)); }
    void Report(std::string_view error, bool fatal) override
    {
        RecordEvent(fmt::format("{}:{}", fatal ? "fatal" : "report", error));
    }
};

struct RecordedAnalytics final : AnalyticsSink
{
    RecordedAnalytics() { Analytics::Use(*this); }
    ~RecordedAnalytics() override { Analytics::UseMachine(); }
    static std::string Text(const AnalyticsPairs& pairs)
    {
        std::string text;
        for (const auto& [name, value] : pairs)
            text += fmt::format("{}{}={}", text.empty() ? "(" : ",", name, value);
        return text.empty() ? "" : text + ")";
    }
    void Event(std::string_view name, const AnalyticsPairs& pairs) override
    {
        RecordEvent(fmt::format("event:{}{}", name, Text(pairs)));
    }
    void Collect(bool on) override { RecordEvent(on ? "collect" : "collect-no-more"); }
    void User(std::string_view id, const AnalyticsPairs& aliases) override
    {
        RecordEvent(fmt::format("user:{}{}", id, Text(aliases)));
    }
};
}
