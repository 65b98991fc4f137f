#pragma once
#include "screens/settings/HudGroup.h"
#include "ui/BackButton.h"
#include "ui/Button.h"
#include "ui/PointerEvents.h"

namespace GameMain
{
// The layout editor: lets the player move groups of HUD elements. It also restores their saved positions at the start.
class LayoutCustomizer final : public Component, public PressHandler, public DragHandler
{
public:
    static constexpr auto Template = "UserInterface/GUI/MainUI/LayoutCustomizer";

    void SetEditing(bool isOn) { _editor->SetActive(isOn); }
    void Widgets(auto&& bind)
    {
        bind("Ground", _editor);
        bind("Ground/Sign", _moveIcon);
        bind("Ground/Row", _fixedRow);
        bind("Ground/Panel/ButtonReset", _buttonReset);
        bind("Ground/Panel/ButtonDone", _buttonDone);
    }

    void Created() override;
    void Started() override; // all elements of the HUD exist by then
    void Deactivated() override { Hold({}); }
    void PointerDown(const PointerEvent& event) override;
    void PointerUp(const PointerEvent& event) override;
    void Drag(const PointerEvent& event) override;

private:
    void Hold(const Ref<HudGroup>& group);
    void UpdateMoveIcon() const;

    Ref<Object> _editor;      // covers the screen while the player edits the layout
    Ref<Object> _moveIcon;    // marks the held group
    Ref<Rectangle> _fixedRow; // buttons that can't be moved, and that no group may cover
    Ref<Button> _buttonReset, _buttonDone;
    std::vector<Ref<HudGroup>> _groups;
    Ref<HudGroup> _held;         // null while no finger holds one
    int _finger = -1;            // that holds the group; others do nothing meanwhile
    glm::vec2 _cornerAtPress{0}; // of the held group
};
}
