#include "screens/settings/LayoutCustomizer.h"
#include "model/GameEventUIToUI.h"
#include "scenes/MainWindows.h"
#include "ui/Canvas.h"

namespace GameMain
{
void LayoutCustomizer::Created()
{
    _buttonDone->Clicked.Add(*this, [this] { SetEditing(false); });
    _buttonReset->Clicked.Add(*this, [this] {
        for (const Ref<HudGroup>& group : _groups)
            group->ResetPosition();
    });
    GameEventUIToUI::Instance().EventCloseAllPopup.Add(*this, [this] { SetEditing(false); });
}

void LayoutCustomizer::Started()
{
    const Ref<MainWindows> main = Host()->FindInParents<MainWindows>();
    if (!main) return;
    _groups = _editor->AllInChildren<HudGroup>(true);
    for (const Ref<HudGroup>& group : _groups)
        group->Initialize(*main->Host(), *_fixedRow);
    Rectangle::Of(*_editor)->Resized.Add(*this, [this] {
        for (const Ref<HudGroup>& group : _groups)
            group->OnEditorResized();
    });
}

void LayoutCustomizer::Hold(const Ref<HudGroup>& group)
{
    if (_held) _held->SetHeld(false);
    _held = group;
    _moveIcon->SetActive(bool(group));
    if (!group) return;
    group->SetHeld(true);
    UpdateMoveIcon();
}

void LayoutCustomizer::UpdateMoveIcon() const
{
    const Rect frame = _held->Area();
    _moveIcon->SetPosition(_held->Host()->PointToWorld({frame.Centre().x, frame.min.y, 0}));
}

void LayoutCustomizer::PointerDown(const PointerEvent& event)
{
    if (_held) return;
    const auto found =
        std::ranges::find_if(_groups, [&](const Ref<HudGroup>& group) { return group->Contains(event.position); });
    if (found == _groups.end()) return;
    Hold(*found);
    _finger = event.finger;
    _cornerAtPress = _held->Corner();
}

void LayoutCustomizer::PointerUp(const PointerEvent& event)
{
    if (event.finger == _finger) Hold({});
}

void LayoutCustomizer::Drag(const PointerEvent& event)
{
    if (!_held || event.finger != _finger) return;
    glm::vec2 offset = (event.position - event.start) / Canvas::Of(*Host())->Scale();
    if (_held->GetRectangle().IsMirrored()) offset.x = -offset.x;
    _held->MoveTo(_cornerAtPress + offset);
    UpdateMoveIcon();
}
}
