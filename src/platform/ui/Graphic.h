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
    virtual void Draw(Painter& painter) = 0;

    void Attached() override { _place = Rectangle::On(*Host()); }
    static void Fields(auto& self, auto&& field) { field("PointerTarget", self.PointerTarget); }

private:
    Ref<Rectangle> _place;
};
}
