#include "drawing/Theme.h"
#include "drawing/ThemeReader.h"
#include "log/Log.h"
#include <fmt/format.h>
#include <fstream>
#include <iterator>

namespace Platform
{
namespace
{
ThemeNames<Platform::Colour> colours;
ThemeNames<Platform::Tint> tints;
ThemeNames<Platform::TextStyle> texts;
ThemeNames<FrameStyle> frames;

constexpr Platform::Colour Overlooked(255, 0, 255);

std::string Content(const char* file)
{
    std::ifstream in(file, std::ios::binary);
    return {std::istreambuf_iterator<char>(in), {}};
}

template<class T> const T& Find(ThemeNames<T>& names, std::string_view name, const char* kind, const T& missing)
{
    static const bool loaded = Theme::Load(Content("assets/theme/tokens.xml"), Content("assets/theme/frames.xml"));
    const auto [found, isNew] = names.all.try_emplace(std::string(name), missing);
    if (isNew && loaded) Log::Write(LogLevel::Error, fmt::format("Theme.{}({}) - Unknown name", kind, name));
    return found->second;
}
}

const FrameStyle& Theme::Frame(std::string_view name)
{
    FrameStyle missing;
    missing.layers.emplace_back().fill.colours[0] = Overlooked;
    return Find(frames, name, "Frame", missing);
}
const Platform::TextStyle& Theme::TextStyle(std::string_view name) { return Find(texts, name, "TextStyle", {}); }
const Platform::Colour& Theme::Colour(std::string_view name) { return Find(colours, name, "Colour", Overlooked); }
const Platform::Tint& Theme::Tint(std::string_view name) { return Find(tints, name, "Tint", {Overlooked, Overlooked}); }

bool Theme::Load(std::string_view tokens, std::string_view frameText)
{
    try
    {
        ThemeReader reader{colours, tints, texts, frames};
        reader.ReadTokens(tokens);
        reader.ReadFrames(frameText);
        return true;
    }
    catch (const std::exception& e)
    {
        Log::Write(LogLevel::Error, fmt::format("Theme.Load - {}", e.what()));
        return false;
    }
}
}
