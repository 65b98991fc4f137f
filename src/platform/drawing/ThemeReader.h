#pragma once
#include "drawing/Theme.h"
#include <map>
#include <string>

namespace pugi
{
class xml_node;
}

namespace Platform
{
// The entries of the theme by name. A map never moves them, so references stay valid when the files are read again.
template<class T> using ThemeEntries = std::map<std::string, T, std::less<>>;

// Reads the two files of the theme; assets/theme/frames.xml explains the attributes. Throws an error that names the
// problem.
class ThemeReader
{
public:
    ThemeEntries<Colour>& colours;
    ThemeEntries<Tint>& tints;
    ThemeEntries<TextStyle>& texts;
    ThemeEntries<FrameStyle>& frames;

    void ReadTokens(std::string_view xml);
    void ReadFrames(std::string_view xml);

private:
    Colour ReadColour(std::string_view text) const; // "brass", "brass:42", "#D3AF67", "#D3AF67:42"
    Gradient ReadFill(std::string_view text) const; // "panel, brass:75 50, panel.low"
    TextStyle ReadTextStyle(const pugi::xml_node& node) const;
    void ReadLayer(const pugi::xml_node& node, FrameStyle& frame) const; // adds it, and its border
    FrameStyle ReadFrame(const pugi::xml_node& node) const;
};
}
