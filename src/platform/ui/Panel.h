#pragma once
#include "ui/Graphic.h"
#include "ui/Look.h"

namespace Platform
{
// A frame of the theme: windows, cards, lines, signs.
class Panel final : public Graphic
{
public:
    std::string Style = "card", State;
    bool KeepsSize() const override { return true; }
    const FrameStyle* Ground() const override { return _look.Last(); }
    void Draw(Painter& painter) override { painter.Frame(_look.Of(Style, State), Area()); }
    static void Fields(auto& self, auto&& field)
    {
        Graphic::Fields(self, field);
        field("Style", self.Style);
        field("State", self.State);
    }

private:
    Look _look;
};
}
