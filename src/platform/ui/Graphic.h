#pragma once
#include "drawing/Painter.h"
#include "ui/Rectangle.h"

namespace Platform
{
// Something that a canvas draws, within the rectangle of its object. Graphics on one object are drawn in the order of
// adding, and its children on top of them.
class Graphic : public Component
{
public:
    Graphic() { SetTypeFlags(GraphicFlag); }

    bool PointerTarget = true; // takes fingers, which then don't reach what lies below

    Rectangle& GetRectangle() const { return *_place; }
    Rect Area() const { return _place->Local(); }
    Rect DrawnArea() const; // where it is drawn and touched
    // The x coordinate that is `units` inwards from the side where reading ends, usually the right.
    float FromEnd(float units) const
    {
        return GetRectangle().IsMirrored() ? Area().min.x + units : Area().max.x - units;
    }

    virtual void Draw(Painter& painter) = 0;         // in the units of its rectangle
    virtual bool KeepsSize() const { return false; } // layouts keep its size, unless its object has a FitContent
    // The frame that it draws below its children, which take over their colours from it. Null without one.
    virtual const FrameStyle* FrameForChildren() const { return nullptr; }
    virtual bool IsBackground() const { return false; } // extends below camera holes and round corners
    virtual float DrawScale() const { return 1; } // of its object and the children; fingers still hit the full size

    Colour CurrentColour() const; // with its alpha; the theme's colour until one is set
    void SetColour(Colour colour);
    float Alpha() const { return _alpha; }
    void SetAlpha(float alpha) { _alpha = alpha; }
    void FadeTo(Colour colour, float seconds); // in real time

    void Attached() override { _place = Rectangle::GetOrAdd(*Host()); }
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
    Colour _colour;
    Colour _fadeTarget; // the colour that was set last, or that FadeTo is about to reach
    float _alpha = 1;
    bool _hasColour = false;
};
}
