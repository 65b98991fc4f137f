#pragma once
#include "ui/Graphic.h"
#include "ui/Look.h"

namespace Platform
{
// How much of something is there, and behind it what will come or was just lost.
class ProgressBar final : public Graphic
{
public:
    std::string Style = "bar", Kind = "hp", BehindKind = "pending"; // styles of the theme: "bar", "bar.hp", "bar.pending"
    float Max = 1, Behind = 0;
    bool Directed = false; // begins at the other side where one reads from the right, as what stands along it does

    float Value() const { return _value; }
    void Set(float value) { _value = value; }
    float Share(float value) const { return Max > 0 && value > 0 ? std::min(value / Max, 1.0f) : 0; }

    void Draw(Painter& painter) override;
    static void Fields(auto& self, auto&& field)
    {
        Graphic::Fields(self, field);
        field("Style", self.Style);
        field("Kind", self.Kind);
        field("BehindKind", self.BehindKind);
        field("Max", self.Max);
        field("Behind", self.Behind);
        field("Directed", self.Directed);
        field("Value", self._value);
    }

private:
    float _value = 0;
    Look _frame, _fill, _behind;
};
}
