#include "machine/Preferences.h"
#include "log/Log.h"
#include "machine/Files.h"
#include "runtime/Clock.h"
#include "runtime/Frame.h"
#include "text/ReadNumber.h"
#include <cerrno>
#include <fmt/format.h>
#include <thread>

namespace Platform
{
namespace
{
PreferenceStore& Memory()
{
    static auto& memory = *new PreferenceStore;
    return memory;
}

// Each value has a line such as `i FirstRun=1`: i = whole number, f = fraction, t = text. Keys and texts may hold
// anything.
constexpr std::string_view Types = "ift", Special = "\\\n=", Stands = "\\ne";

std::string Escape(std::string_view text)
{
    std::string safe;
    for (const char c : text)
        if (const size_t at = Special.find(c); at != Special.npos)
            safe += {'\\', Stands[at]};
        else
            safe += c;
    return safe;
}

std::string Unescape(std::string_view safe)
{
    std::string text;
    for (size_t i = 0; i < safe.size(); ++i)
    {
        const size_t at = safe[i] == '\\' && i + 1 < safe.size() ? Stands.find(safe[i + 1]) : Stands.npos;
        text += at == Stands.npos ? safe[i] : Special[at];
        i += at != Stands.npos;
    }
    return text;
}

bool IsSound(const PreferenceValue& value)
{
    const float* number = std::get_if<float>(&value);
    return !number || std::isfinite(*number);
}

template<class T> std::optional<PreferenceValue> Number(std::string_view text)
{
    T value{};
    if (!ReadNumber(text, value) || !IsSound(value)) return {};
    return value;
}

std::optional<PreferenceValue> ReadValue(char type, std::string_view text)
{
    if (type == 'i') return Number<int32_t>(text);
    if (type == 'f') return Number<float>(text);
    if (type == 't') return Unescape(text);
    return {};
}
}

PreferenceStore*& Preferences::Store()
{
    static PreferenceStore* store = &Memory();
    return store;
}

void Preferences::UseMemory()
{
    Memory() = PreferenceStore();
    Store() = &Memory();
}

void Preferences::Use(PreferenceStore& store)
{
    Store() = &store;
    Frame::AddToStep(FrameStep::Saving, &Preferences::WriteChanges);
}

PreferenceStore::PreferenceStore(std::string file) : _file(std::move(file))
{
    if (_file.empty()) return;
    if (const auto text = Files::Read(_file)) _values = Read(*text);
}

std::optional<PreferenceValue> PreferenceStore::Find(std::string_view key) const
{
    const auto found = _values.find(key);
    return found == _values.end() ? std::nullopt : std::optional(found->second);
}

void PreferenceStore::Set(std::string_view key, PreferenceValue value)
{
    if (!IsSound(value)) return Remove(key);
    const auto found = _values.find(key);
    if (found != _values.end() && found->second == value) return; // some are set in every frame
    _changes.insert_or_assign(std::string(key), value);
    _values.insert_or_assign(std::string(key), std::move(value));
}

void PreferenceStore::Remove(std::string_view key)
{
    const auto found = _values.find(key);
    if (found == _values.end()) return;
    _values.erase(found);
    _changes.insert_or_assign(std::string(key), std::nullopt);
}

void PreferenceStore::WriteChanges()
{
    constexpr double Pause = 5;
    if (!_changes.empty() && Clock::RealTime() >= _next && !Write()) _next = Clock::RealTime() + Pause;
}

void PreferenceStore::Close()
{
    for (int tries = 0; !Write() && errno == EWOULDBLOCK && tries < 50; ++tries)
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
}

bool PreferenceStore::Write()
{
    const auto add = [this](std::string_view before) {
        Values values = Read(before);
        for (const auto& [key, value] : _changes)
            if (value)
                values.insert_or_assign(key, *value);
            else
                values.erase(key);
        return Text(values);
    };
    if (!_file.empty() && !_changes.empty() && !Files::Change(_file, add)) return false;
    _changes.clear();
    return true;
}

std::string PreferenceStore::Text(const Values& values)
{
    std::string text;
    for (const auto& [key, value] : values)
    {
        text += {Types[value.index()], ' '};
        text += Escape(key) + "=";
        if (const auto* words = std::get_if<std::string>(&value))
            text += Escape(*words);
        else if (const auto* number = std::get_if<float>(&value))
            text += fmt::format("{}", *number);
        else
            text += fmt::format("{}", std::get<int32_t>(value));
        text += '\n';
    }
    return text;
}

PreferenceStore::Values PreferenceStore::Read(std::string_view text) const
{
    Values values;
    int damaged = 0;
    while (!text.empty())
    {
        const std::string_view line = text.substr(0, text.find('\n'));
        text.remove_prefix(std::min(line.size() + 1, text.size()));
        const size_t equals = line.find('=');
        const bool whole = equals != line.npos && equals >= 2 && line[1] == ' ';
        if (auto value = whole ? ReadValue(line[0], line.substr(equals + 1)) : std::nullopt)
            values.insert_or_assign(Unescape(line.substr(2, equals - 2)), std::move(*value));
        else
            ++damaged;
    }
    if (damaged)
        Log::Write(LogLevel::Warning, fmt::format("Preferences - {} damaged lines in {} are left out", damaged, _file));
    return values;
}
}
