#pragma once
#include "text/TextLayout.h"
#include "ui/Graphic.h"
#include "ui/Layout.h"
#include <cmath>

namespace Platform
{
ENUMERATION(TextPosition, uint8_t, TopLeft, Top, TopRight, Left, Centre, Right, BottomLeft, Bottom, BottomRight)

// Text in a rectangle, shaped once and drawn many times. `Left` is the side where reading starts. Text that is too long
// wraps, then shrinks to 18 units, then ends in dots. If a word is too wide, the text shrinks down to 70 % before
// the word breaks.
class Label : public Graphic, public SizedContent
{
public:
    Label()
    {
        SetTypeFlags(LayoutFlag);
        PointerTarget = false;
    }

    const std::string& Text() const { return _text; }
    void SetText(std::string_view text);
    void SetStyle(std::string_view name); // a text style of the theme
    void SetBold(bool bold);
    void SetTextPosition(TextPosition position);
    bool IsRich() const { return _rich; }
    void SetRich(bool rich);           // off: shows markup as plain characters, for text that players have typed
    void SetWrap(bool wrap);           // off: a line that is too wide shrinks, then ends in dots
    void SetMask(char32_t mask);       // shown instead of each character; 0 = none
    void ScrollToCaret(int character); // scrolls a line that is too long until this position is visible
    void ShowBeginning() { _scroll = 0; }
    std::string ShownText() const; // the text, with each letter replaced by the mask if there is one

    // The height is that for the current width.
    glm::vec2 PreferredSize() const { return {GetSizeRequest(0).preferred, GetSizeRequest(1).preferred}; }
    bool IsCut() const // the text ends in dots
    {
        LayOut();
        return _cut;
    }
    bool BreaksWord() const { return LayOut().BreaksWord(); }
    const TextLayout& LayOut() const;           // updates the layout first if something has changed
    void SetChars(int first, int count);        // shows only these characters until the text or its area changes
    std::string LinkAt(glm::vec2 pixels) const; // ID of the link there; empty without one
    glm::vec2 TopLeft() const;                  // upper left corner of the text's lines, in units of this object
    Rect TextArea() const;                      // the part of the rectangle that text covers

    SizeRequest GetSizeRequest(int axis) const override;
    void FieldsSet() override;
    void Draw(Painter& painter) override;
    static void Fields(auto& self, auto&& field)
    {
        Graphic::Fields(self, field);
        field("Text", self._text);
        field("Style", self._style);
        field("Colour", self._colourName);
        field("Place", self._position);
        field("Bold", self._bold);
        field("Rich", self._rich);
        field("Wrap", self._wrap);
    }

protected:
    Colour ThemeColour() const override;

private:
    void Invalidate();
    TextStyle GetTextStyle() const;
    TextBox GetTextBox() const;
    void FitWidth(TextStyle& style, TextBox& box) const;
    template<class Fits> void ShrinkUntil(Fits fits, TextStyle& style, const TextBox& box, float smallest) const;

    // _colourName: of the theme; empty = from the frame below or the style.
    std::string _text, _style = "text", _colourName;
    TextPosition _position = TextPosition::Left;
    bool _bold = false, _rich = true, _wrap = true;
    float _scroll = 0; // to the right
    char32_t _mask = 0;
    const TextStyle* _themeStyle = nullptr; // cached; null = not looked up yet

    mutable TextLayout _layout;
    mutable glm::vec2 _laidOutSize{0};       // of the rectangle at the last layout
    mutable Colour _frameShadow{0, 0, 0, 0}; // of texts on the frame below; transparent = the style's own
    mutable bool _changed = true;            // since the last layout
    mutable bool _cut = false, _mirrored = false;
    // Cached by axis, because layouts ask several times, and again when a neighbour changes.
    mutable SizeRequest _sizeRequests[2];
    mutable float _measuredWidths[2] = {NAN, NAN}; // the width that each was measured for
};
}
