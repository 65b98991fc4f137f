#pragma once
#include "drawing/Painter.h"
#include "drawing/Picture.h"
#include "drawing/Theme.h"
#include "text/TextLayout.h"
#include <string>

namespace Platform::Testing
{
// Draws with places as in a picture: from the upper left corner, y down.
struct Page
{
    glm::vec2 size;
    Painter& painter;

    Rect At(float x, float y, float w, float h) const { return {{x, size.y - y - h}, {x + w, size.y - y}}; }
    void Frame(const char* name, float x, float y, float w, float h) const { painter.Frame(Theme::Frame(name), At(x, y, w, h)); }
    void Text(const std::string& text, const char* style, float x, float y, float w, float h, TextAlign align = TextAlign::Left, const char* colour = nullptr,
              Colour shadow = {0, 0, 0, 0}) const
    {
        TextStyle look = Theme::TextStyle(style);
        look.shadow = shadow;
        TextLayout layout;
        layout.Set(text, look, {.width = w, .wrap = h > 100, .align = align});
        painter.Text(layout, {x, size.y - y - (h - layout.Size().y) / 2}, colour ? Theme::Colour(colour) : look.colour);
    }
    void Icon(const std::string& name, const Tint& tint, float x, float y, float side, bool flat = false) const;
    void Icon(const std::string& name, const char* tint, float x, float y, float side, bool flat = false) const
    { Icon(name, Theme::Tint(tint), x, y, side, flat); }

    // A button's text as its frame wants it.
    void Button(const std::string& text, const char* frame, float x, float y, float w, float h = 56) const
    {
        Frame(frame, x, y, w, h);
        const FrameStyle& style = Theme::Frame(frame);
        TextStyle look = Theme::TextStyle("strong");
        look.shadow = style.labelShadow;
        TextLayout layout;
        layout.Set(text, look, {.width = w, .align = TextAlign::Centre});
        painter.Text(layout, {x, size.y - y - style.labelDrop - (h - layout.Size().y) / 2}, style.label);
    }
};

void DrawThemePage(const Page& page);
void DrawScriptsPage(const Page& page); // the same question in four scripts
}
