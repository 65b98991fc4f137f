#include "drawing/Theme.h"
#include "assets/OwnFile.h"
#include "drawing/ThemeReader.h"
#include "log/Log.h"
#include <fmt/format.h>

namespace Platform
{
namespace
{
ThemeNames<Platform::Colour> colours;
ThemeNames<Platform::Tint> tints;
ThemeNames<Platform::TextStyle> texts;
ThemeNames<FrameStyle> frames;

constexpr Platform::Colour Overlooked(255, 0, 255);

constexpr const char* Tokens = "theme/tokens.xml";
constexpr const char* Frames = "theme/frames.xml";
Asset<std::string> tokenFile, frameFile;

bool Read()
{
    tokenFile = LoadOwnFile(Tokens);
    frameFile = LoadOwnFile(Frames);
    return tokenFile && frameFile && Theme::Load(*tokenFile, *frameFile);
}

bool ReadAndFollow()
{
    static Lifetime life;
    Assets::Changed.Add(life, [](const std::string& address) {
        if (address == Tokens || address == Frames) Read();
    });
    return Read();
}

template<class T> const T& Find(ThemeNames<T>& names, std::string_view name, const char* kind, const T& missing)
{
    static const bool loaded = ReadAndFollow();
    if (const auto found = names.all.find(name); found != names.all.end()) return found->second;
    if (loaded) Log::Write(LogLevel::Error, fmt::format("Theme.{}({}) - Unknown name", kind, name));
    return names.all.emplace(name, missing).first->second;
}
}

const FrameStyle& Theme::Frame(std::string_view name)
{
    static const FrameStyle missing = [] {
        FrameStyle style;
        style.layers.emplace_back().fill.colours[0] = Overlooked;
        return style;
    }();
    return Find(frames, name, "Frame", missing);
}
const FrameStyle* Theme::FindFrame(std::string_view name)
{
    Colour("edge"); // makes sure that the files have been read
    const auto found = frames.all.find(name);
    return found == frames.all.end() ? nullptr : &found->second;
}
const Platform::TextStyle& Theme::TextStyle(std::string_view name) { return Find(texts, name, "TextStyle", {}); }
const Platform::Colour& Theme::Colour(std::string_view name) { return Find(colours, name, "Colour", Overlooked); }
const Platform::Tint& Theme::Tint(std::string_view name) { return Find(tints, name, "Tint", {Overlooked, Overlooked}); }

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
        const auto take = [](auto& names, auto& changed) {
            for (auto& [name, value] : changed.all)
                names.all[name] = std::move(value);
        };
        take(colours, newColours);
        take(tints, newTints);
        take(texts, newTexts);
        take(frames, newFrames);
        return true;
    }
    catch (const std::exception& e)
    {
        Log::Write(LogLevel::Error, fmt::format("Theme.Load - {}", e.what()));
        return false;
    }
}
}
