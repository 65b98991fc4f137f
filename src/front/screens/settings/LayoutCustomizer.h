#pragma once
#include "screens/settings/HudGroup.h"
#include "ui/BackButton.h"
#include "ui/Button.h"
#include "ui/PointerEvents.h"

namespace GameMain
{
// Lets the player move the groups of the playing view. They are brought to their places as soon as all of them are there.
class LayoutCustomizer final : public Component, public PressHandler, public DragHandler
{
public:
    static constexpr auto Template = "UserInterface/GUI/MainUI/LayoutCustomizer";

    void SetEditing(bool isOn) { _ground->SetActive(isOn); }
    void Widgets(auto&& bind)
    {
        bind("Ground", _ground);
        bind("Ground/Sign", _sign);
        bind("Ground/Row", _row);
        bind("Ground/Panel/ButtonReset", _buttonReset);
        bind("Ground/Panel/ButtonDone", _buttonDone);
    }

    void Created() override;
    void Started() override;
    void Deactivated() override { Hold({}); }
    void PointerDown(const PointerEvent& event) override;
    void PointerUp(const PointerEvent&) override { Hold({}); }
    void Drag(const PointerEvent& event) override;

private:
    void Hold(const Ref<HudGroup>& group);
    void PlaceSign() const;

    Ref<Object> _ground, _sign;
    Ref<Rectangle> _row; // of buttons that stay
    Ref<Button> _buttonReset, _buttonDone;
    std::vector<Ref<HudGroup>> _groups;
    Ref<HudGroup> _held;
    glm::vec2 _from{0}; // where that stood when the finger came
};
}
