#pragma once
#include "runtime/Enumeration.h"
#include "ui/Image.h"
#include "ui/PointerEvents.h"
#include "ui/Rectangle.h"

namespace GameMain
{
using namespace Platform;
ENUMERATION(EnumAttackType, uint8_t, Attack, HorseAttack, Fishing, Mining)

// Attacks while it is held. If it has an aiming pad, a ring with a knob, a drag sets a direction, which attacks don't
// use yet. A separate widget beside it draws the button.
class ButtonAutoAttack final : public Component, public PressHandler, public DragHandler
{
public:
    enum class ButtonState : uint8_t { Active, Inactive, Pressed };

    void PointerDown(const PointerEvent& event) override;
    void PointerUp(const PointerEvent& event) override;
    void BeginDrag(const PointerEvent& event) override;
    void Drag(const PointerEvent& event) override;
    void EndDrag(const PointerEvent& event) override;
    void SetActiveState(bool active);
    float horizontal() const { return _direction.x; } // aim direction; length 1 = the ring's width from its centre
    float vertical() const { return _direction.y; }
    static void Press(EnumAttackType type, bool isPressed); // begins or ends the attack, or starts fishing or mining

    void Created() override;
    void Deactivated() override { Release(); }
    static void Fields(auto& self, auto&& field)
    {
        field("Kind", self._attackType);
        field("Aimer", self._aimer);
        field("Pointer", self._pointer);
        field("IsActive", self._isActive);
    }

private:
    static constexpr int NoFinger = -99; // unlike the IDs of fingers and the mouse
    bool IsAimable() const { return _aimer && _pointer; }
    void ShowPad(bool isShown) const;
    void Release();
    void Aim(glm::vec2 pixels);

    EnumAttackType _attackType = EnumAttackType::Attack;
    Ref<Rectangle> _aimer, _pointer; // the ring and the knob of the pad
    bool _isActive = true;
    ButtonState _state = ButtonState::Active;
    int _fingerId = NoFinger;
    glm::vec2 _direction{0};
};
}
