#pragma once
#include "ui/Widget.h"

namespace Platform
{
// A value in a range, set by pressing or dragging.
class Slider final : public Widget, public PressHandler, public DragHandler
{
public:
    Slider() : Widget("slider") {}
    Signal<void(float)> Changed;

    float Value() const { return _value; }
    void Set(float value) { SetValue(value, true); } // clamped; NaN becomes the minimum
    void SetQuiet(float value) { SetValue(value, false); }
    void SetRange(float min, float max, bool wholeNumbers = false);
    float Min() const { return _min; }
    float Max() const { return _max; }

    void PointerDown(const PointerEvent& event) override { Follow(event); }
    void Drag(const PointerEvent& event) override { Follow(event); }
    void FieldsSet() override { SetValue(_value, false); }
    void Draw(Painter& painter) override;
    static void Fields(auto& self, auto&& field)
    {
        Widget::Fields(self, field);
        field("Min", self._min);
        field("Max", self._max);
        field("WholeNumbers", self._whole);
        field("Value", self._value);
        field("Changed", self.Changed);
    }
    static void Operations(auto&& operation) { operation("Set", &Slider::Set); }

protected:
    std::string_view State() const override { return ""; }

private:
    void SetValue(float value, bool notify);
    void Follow(const PointerEvent& event);

    float _value = 0, _min = 0, _max = 1;
    bool _whole = false;
    WidgetFrame _fill, _knob;
};
}
