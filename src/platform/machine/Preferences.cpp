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

// Each value has a line such as `i FirstRun=1`.
constexpr std::string_view TypeLetters = "ift"; // int32_t, float, text: in the order of PreferenceValue

// Keys and texts may contain any character. These are written as a backslash and a letter: \\, \n and \e.
constexpr std::string_view SpecialCharacters = "\\\n=", EscapeLetters = "\\ne";

std::string Escape(std::string_view text)
{
    std::string escaped;
    for (const char c : text)
        if (const size_t i = SpecialCharacters.find(c); i != SpecialCharacters.npos)
            escaped += {'\\', EscapeLetters[i]};
        else
            escaped += c;
    return escaped;
}

std::string Unescape(std::string_view escaped)
{
    std::string text;
    for (size_t i = 0; i < escaped.size(); ++i)
    {
        const bool isEscape = escaped[i] == '\\' && i + 1 < escaped.size();
        const size_t letter = isEscape ? EscapeLetters.find(escaped[i + 1]) : EscapeLetters.npos;
        if (letter == EscapeLetters.npos)
            text += escaped[i];
        else
        {
            text += SpecialCharacters[letter];
            ++i; // two characters stand for one
        }
    }
    return text;
}

// Returns false for infinite numbers and NaN, which aren't saved.
bool IsStorable(const PreferenceValue& value)
{
    const float* number = std::get_if<float>(&value);
    return !number || std::isfinite(*number);
}

template<class T> std::optional<PreferenceValue> ReadNumberValue(std::string_view text)
{
    T value{};
    if (!ReadNumber(text, value) || !IsStorable(value)) return {};
    return value;
}

std::optional<PreferenceValue> ReadValue(char type, std::string_view text)
{
    if (type == 'i') return ReadNumberValue<int32_t>(text);
    if (type == 'f') return ReadNumberValue<float>(text);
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
    if (!IsStorable(value)) return Remove(key);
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
    constexpr double RetryDelay = 5; // seconds
    if (_changes.empty() || Clock::RealTime() < _nextWrite) return;
    if (!Write()) _nextWrite = Clock::RealTime() + RetryDelay;
}

void PreferenceStore::Close()
{
    constexpr int MaxTries = 50; // one second in all
    for (int tries = 0; !Write() && errno == EWOULDBLOCK && tries < MaxTries; ++tries)
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
}

bool PreferenceStore::Write()
{
    const auto applyChanges = [this](std::string_view before) {
        Values values = Read(before);
        for (const auto& [key, value] : _changes)
            if (value)
                values.insert_or_assign(key, *value);
            else
                values.erase(key);
        return ToText(values);
    };
    if (!_file.empty() && !_changes.empty() && !Files::Change(_file, applyChanges)) return false;
    _changes.clear();
    return true;
}

std::string PreferenceStore::ToText(const Values& values)
{
    std::string text;
    for (const auto& [key, value] : values)
    {
        text += {TypeLetters[value.index()], ' '};
        text += Escape(key) + "=";
        if (const auto* string = std::get_if<std::string>(&value))
            text += Escape(*string);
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
    int damagedLines = 0;
    while (!text.empty())
    {
        const std::string_view line = text.substr(0, text.find('\n'));
        text.remove_prefix(std::min(line.size() + 1, text.size()));
        constexpr size_t KeyStart = 2; // after the type and a blank
        const size_t equals = line.find('=');
        const bool isWellFormed = equals != line.npos && equals >= KeyStart && line[1] == ' ';
        if (auto value = isWellFormed ? ReadValue(line[0], line.substr(equals + 1)) : std::nullopt)
            values.insert_or_assign(Unescape(line.substr(KeyStart, equals - KeyStart)), std::move(*value));
        else
            ++damagedLines;
    }
    if (damagedLines)
        Log::Write(LogLevel::Warning,
                   fmt::format("Preferences - {} damaged lines in {} are left out", damagedLines, _file));
    return values;
}
}
