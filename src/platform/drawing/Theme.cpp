#include "drawing/Theme.h"
#include "assets/OwnFile.h"
#include "drawing/ThemeReader.h"
#include "log/Log.h"
#include <fmt/format.h>

namespace Platform
{
namespace
{
ThemeEntries<Platform::Colour> colours;
ThemeEntries<Platform::Tint> tints;
ThemeEntries<Platform::TextStyle> texts;
ThemeEntries<FrameStyle> frames;

constexpr Platform::Colour MissingColour(255, 0, 255); // magenta

constexpr const char* Tokens = "theme/tokens.xml";
constexpr const char* Frames = "theme/frames.xml";
Asset<std::string> tokenFile, frameFile;

bool ReadFiles()
{
    tokenFile = LoadOwnFile(Tokens);
    frameFile = LoadOwnFile(Frames);
    return tokenFile && frameFile && Theme::Load(*tokenFile, *frameFile);
}

// Reads the files when it is called for the first time, and again whenever they change.
bool EnsureFilesAreRead()
{
    static Lifetime life;
    static const bool areRead = [] {
        Assets::Changed.Add(life, [](const std::string& address) {
            if (address == Tokens || address == Frames) ReadFiles();
        });
        return ReadFiles();
    }();
    return areRead;
}

// Returns the entry, or a new one with the value `missing`. `kind` is for the log.
template<class T>
const T& FindOrAdd(ThemeEntries<T>& entries, std::string_view name, const char* kind, const T& missing)
{
    const bool areFilesRead = EnsureFilesAreRead();
    if (const auto found = entries.find(name); found != entries.end()) return found->second;
    if (areFilesRead) Log::Write(LogLevel::Error, fmt::format("Theme.{}({}) - Unknown name", kind, name));
    return entries.emplace(name, missing).first->second;
}
}

const FrameStyle& Theme::Frame(std::string_view name)
{
    static const FrameStyle missing = [] {
        FrameStyle style;
        style.layers.emplace_back().fill.colours[0] = MissingColour;
        return style;
    }();
    return FindOrAdd(frames, name, "Frame", missing);
}
const FrameStyle* Theme::FindFrame(std::string_view name)
{
    EnsureFilesAreRead();
    const auto found = frames.find(name);
    return found == frames.end() ? nullptr : &found->second;
}
const Platform::TextStyle& Theme::TextStyle(std::string_view name) { return FindOrAdd(texts, name, "TextStyle", {}); }
const Platform::Colour& Theme::Colour(std::string_view name)
{
    return FindOrAdd(colours, name, "Colour", MissingColour);
}
const Platform::Tint& Theme::Tint(std::string_view name)
{
    return FindOrAdd(tints, name, "Tint", {MissingColour, MissingColour});
}

// Changes nothing if a file is invalid. Entries are written in place, because other code keeps references to them.
bool Theme::Load(std::string_view tokenText, std::string_view frameText)
{
    try
    {
        auto newColours = colours;
        auto newTints = tints;
        auto newTexts = texts;
        auto newFrames = frames;
        ThemeReader reader{newColours, newTints, newTexts, newFrames};
        reader.ReadTokens(tokenText);
        reader.ReadFrames(frameText);
        const auto replaceValues = [](auto& entries, auto& newEntries) {
            for (auto& [name, value] : newEntries)
                entries[name] = std::move(value);
        };
        replaceValues(colours, newColours);
        replaceValues(tints, newTints);
        replaceValues(texts, newTexts);
        replaceValues(frames, newFrames);
        return true;
    }
    catch (const std::exception& e)
    {
        Log::Write(LogLevel::Error, fmt::format("Theme.Load - {}", e.what()));
        return false;
    }
}
}
