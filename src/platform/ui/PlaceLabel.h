#pragma once
#include "ui/Group.h"
#include "ui/Label.h"
#include "ui/LabelPlacement.h"
#include "ui/PointerEvents.h"

namespace Platform
{
// A label on a screen canvas that stays over a position in the world. Its size depends only on its text, not on the
// distance. It is hidden while it has no free area, see LabelPlacement.
class PlaceLabel final : public Component, public PressHandler, public HoverHandler
{
public:
    static constexpr int Order = 1100; // after the camera has moved

    Ref<Object> Target; // the object in the world; null = the label is hidden
    float Above = 0;    // units above the object's origin
    float Priority = 0; // units; negative = other texts come first, see LabelPlacement::Request
    float Sight = 40;   // units; hidden beyond this distance
    Signal<void()> Pressed, Entered, Left;

    void SetText(std::string_view richText);
    void SetShown(bool isShown) { _isShown = isShown; }

    void LateUpdate(float) override;
    void PointerDown(const PointerEvent&) override { Pressed(); }
    void PointerEnter(const PointerEvent&) override { Entered(); }
    void PointerExit(const PointerEvent&) override { Left(); }
    void Widgets(auto&& bind)
    {
        bind("Body", _body);
        bind("Body", _group);
        bind("Body/Text", _text);
    }
    static void Fields(auto& self, auto&& field)
    {
        field("Above", self.Above);
        field("Sight", self.Sight);
    }

private:
    Ref<Object> _body;
    Ref<Group> _group;
    Ref<Label> _text;
    LabelPlacement _placement;
    bool _isShown = true;
};
}
