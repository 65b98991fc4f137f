#pragma once
#include "ui/Graphic.h"
#include "ui/WidgetFrame.h"

namespace Platform
{
// Shows a value, and behind it a second one that began at the same end: the value before a loss or after a gain.
class ProgressBar final : public Graphic
{
public:
    // Styles of the theme: "bar", "bar.hp", "bar.pending".
    std::string Style = "bar", Kind = "hp", BehindKind = "pending";
    float Max = 1, Behind = 0;
    bool Directed = false; // starts at the right in right-to-left languages, as the content beside it does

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
    WidgetFrame _frame, _fill, _behind;
};
}
