#pragma once
#include "text/TextLayout.h"
#include "ui/Graphic.h"
#include "ui/Layout.h"
#include <cmath>

namespace Platform
{
ENUMERATION(TextPlace, uint8_t, TopLeft, Top, TopRight, Left, Centre, Right, BottomLeft, Bottom, BottomRight)

// Text in its rectangle, shaped once and drawn many times. Left is where reading starts. What is too long for the
// rectangle wraps, then shrinks to 18 units, then ends in dots. A word that is too wide shrinks to 0.7 before it breaks.
class Label : public Graphic, public Measured
{
public:
    Label()
    {
        SetMark(LayoutMark);
        PointerTarget = false;
    }

    const std::string& Text() const { return _text; }
    void SetText(std::string_view text);
    void SetStyle(std::string_view name); // of the theme
    void SetBold(bool bold);
    void SetPlace(TextPlace place);
    bool IsRich() const { return _rich; }
    void SetRich(bool rich); // off: every character shows, for what players have typed
    void SetWrap(bool wrap);
    void SetMask(char32_t mask);
    void ShowCaret(int character); // scrolls a line that is too long until this place in it shows
    void ShowBeginning() { _scroll = 0; }
    std::string ShownText() const; // with the mask in place of its letters

    glm::vec2 PreferredSize() const { return {Need(0).preferred, Need(1).preferred}; } // the height for its present width
    bool IsCut() const { return LayOut(), _cut; }                                      // ends in dots
    bool BreaksWord() const { return LayOut().BreaksWord(); }
    const TextLayout& LayOut() const;           // now, if it has changed
    void SetChars(int first, int count);        // only these show; allocates nothing
    std::string LinkAt(glm::vec2 pixels) const; // its id, empty without one
    glm::vec2 TopLeft() const;                  // of the lines' box, in our units
    Rect TextArea() const;                      // where something is written

    LayoutNeed Need(int axis) const override;
    void FieldsSet() override;
    void Draw(Painter& painter) override;
    static void Fields(auto& self, auto&& field)
    {
        Graphic::Fields(self, field);
        field("Text", self._text);
        field("Style", self._style);
        field("Colour", self._colourName);
        field("Place", self._place);
        field("Bold", self._bold);
        field("Rich", self._rich);
        field("Wrap", self._wrap);
    }

protected:
    Colour ThemeColour() const override;

private:
    void Change();
    TextStyle StyleNow() const;
    TextBox BoxNow() const;
    void FitWidth(TextStyle& style, TextBox& box) const;
    template<class Fits> void Shrink(TextStyle& style, const TextBox& box, float smallest, Fits fits) const;

    std::string _text, _style = "text", _colourName; // a colour of the theme, empty: as the frame below or the style says
    TextPlace _place = TextPlace::Left;
    bool _bold = false, _rich = true, _wrap = true;
    float _scroll = 0; // to the right
    char32_t _mask = 0;
    const TextStyle* _theme = nullptr;

    mutable TextLayout _layout;
    mutable glm::vec2 _room{0};
    mutable Colour _shadow{0, 0, 0, 0};
    mutable bool _changed = true, _cut = false, _mirrored = false;
    mutable LayoutNeed _needs[2];          // by axis: layouts ask several times, and again for each neighbour that changes
    mutable float _needAt[2] = {NAN, NAN}; // the width they were measured for
};
}
