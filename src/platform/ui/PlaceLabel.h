#pragma once
#include "ui/Group.h"
#include "ui/Label.h"
#include "ui/PointerEvents.h"
#include "ui/TextSpot.h"

namespace Platform
{
// A label over a place in the world, on a canvas of the screen. It is as large as its text, whatever the distance. It waits
// where others leave it no room, see TextSpot.
class PlaceLabel final : public Component, public PressHandler, public HoverHandler
{
public:
    static constexpr int Order = 1100; // the camera stands

    Ref<Object> Follows; // none: it hides
    float Above = 0;     // units over its origin
    float Nearer = 0;    // than it is, among texts that want the same room
    float Sight = 40;    // seen up to there
    Signal<void()> Pressed, Entered, Left;

    void SetText(std::string_view richText);
    void SetShown(bool isShown) { _isShown = isShown; }

    void LateUpdate(float) override;
    void PointerDown(const PointerEvent&) override { Pressed(); }
    void PointerEnter(const PointerEvent&) override { Entered(); }
    void PointerExit(const PointerEvent&) override { Left(); }
    void Widgets(auto&& bind) { bind("Body", _body), bind("Body", _group), bind("Body/Text", _text); }
    static void Fields(auto& self, auto&& field)
    {
        field("Above", self.Above);
        field("Sight", self.Sight);
    }

private:
    Ref<Object> _body;
    Ref<Group> _group;
    Ref<Label> _text;
    TextSpot _spot;
    bool _isShown = true;
};
}
