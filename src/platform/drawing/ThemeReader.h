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
// The entries of the theme by name. They never move, so that references to them see the values of a new reading.
template<class T> struct ThemeNames
{
    std::map<std::string, T, std::less<>> all;
};

// Reads the two files of the theme. Throws an error that names the problem.
class ThemeReader
{
public:
    ThemeNames<Colour>& colours;
    ThemeNames<Tint>& tints;
    ThemeNames<TextStyle>& texts;
    ThemeNames<FrameStyle>& frames;

    void ReadTokens(std::string_view xml);
    void ReadFrames(std::string_view xml);

private:
    Colour ReadColour(std::string_view text) const; // "brass", "brass:42", "#D3AF67", "#D3AF67:42"
    Gradient ReadFill(std::string_view text) const; // "panel, brass:75 50, panel.low"
    void ReadLayer(const pugi::xml_node& node, FrameStyle& frame) const;
    FrameStyle ReadFrame(const pugi::xml_node& node) const;
};
}
