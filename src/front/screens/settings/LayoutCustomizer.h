#pragma once
#include "screens/settings/HudGroup.h"
#include "ui/BackButton.h"
#include "ui/Button.h"
#include "ui/PointerEvents.h"

namespace GameMain
{
// The layout editor: lets the player move groups of HUD elements. Started() restores their saved positions, as all of
// them exist by then.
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
    Ref<Rectangle> _row; // fixed buttons, which no group may cover
    Ref<Button> _buttonReset, _buttonDone;
    std::vector<Ref<HudGroup>> _groups;
    Ref<HudGroup> _held;
    glm::vec2 _from{0}; // corner of the held group when the drag began
};
}
