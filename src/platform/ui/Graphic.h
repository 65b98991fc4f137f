#pragma once
#include "drawing/Painter.h"
#include "ui/Rectangle.h"

namespace Platform
{
// Something that a canvas draws, within the rectangle of its object. Several on one object lie in the order of adding,
// children on top of them.
class Graphic : public Component
{
public:
    Graphic() { SetMark(GraphicMark); }

    bool PointerTarget = true; // takes fingers, or hides what lies below from them

    Rectangle& Place() const { return *_place; }
    Rect Area() const { return _place->Local(); }
    Rect Reach() const; // where it is drawn and touched
    // So far inwards from the side where reading ends: usually the right.
    float FromEnd(float units) const { return Place().IsMirrored() ? Area().min.x + units : Area().max.x - units; }

    virtual void Draw(Painter& painter) = 0;                     // in the units of its rectangle
    virtual bool KeepsSize() const { return false; }             // layouts leave it as large as it is, unless it has a FitContent
    virtual const FrameStyle* Ground() const { return nullptr; } // the frame it makes for what stands on it
    virtual bool IsGround() const { return false; }              // goes on below camera holes and round corners
    virtual float Shrink() const { return 1; }                   // its object is seen that much smaller; fingers find it in its full size

    Colour CurrentColour() const; // with its alpha; until one is set, what the theme says
    void SetColour(Colour colour);
    float Alpha() const { return _alpha; }
    void SetAlpha(float alpha) { _alpha = alpha; }
    void FadeTo(Colour colour, float seconds); // in real time

    void Attached() override { _place = Rectangle::On(*Host()); }
    static void Fields(auto& self, auto&& field)
    {
        field("PointerTarget", self.PointerTarget);
        field("Alpha", self._alpha);
    }

protected:
    virtual Colour ThemeColour() const { return {}; }
    bool HasColour() const { return _hasColour; }

private:
    Ref<Rectangle> _place;
    Colour _colour, _target;
    float _alpha = 1;
    bool _hasColour = false;
};
}
