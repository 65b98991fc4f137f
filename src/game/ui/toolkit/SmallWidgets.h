// The game's screens don't use this toolkit, but `Component` and `Widgets`: see "Which implementation to use" in
// docs/architecture.md.
#pragma once
#include "core/UpdateManager.h"
#include "locale/Languages.h"
#include "ui/Button.h"
#include "ui/Canvas.h"
#include "ui/Clicks.h"
#include "ui/Tooltip.h"

namespace GameMain::UI
{
// Scales its canvas by the width on screens narrower than the reference, and by the height on all others.
class UIScaleAspectSwitcher final : public Component
{
public:
    void Activated() override;
    void Deactivated() override { Rectangle::GetOrAdd(*Host()).Resized.Remove(*this); }

private:
    void UpdateScale();
    float _match = -1; // 0 = scaled by the width, 1 = by the height, -1 = not set yet
};

// A tooltip whose text is a localization key. Placeholders stay empty; long lines are wrapped.
class LocalizedTooltipStringViewer final : public Tooltip
{
public:
    EnumLocalizeType Kind = EnumLocalizeType::Game;
    std::string TextNow() const override { return Localize(Text); }
    std::string Localize(std::string_view key) const;
    static void Fields(auto& self, auto&& field)
    {
        Tooltip::Fields(self, field);
        field("Kind", self.Kind);
    }
};

// Presses its button as soon as a pointer comes over it.
class UIAutoClick final : public Component, public HoverHandler
{
public:
    void PointerEnter(const PointerEvent&) override { _button->Click(); }
    void Widgets(auto&& bind) { bind(".", _button); }

private:
    Ref<Button> _button;
};

// Rotates its object without end.
class UIImageSpinner final : public UpdateableBehaviour
{
public:
    void OnUpdate(float time) override;
    static void Fields(auto& self, auto&& field)
    {
        field("Speed", self._speed);
        field("Clockwise", self._clockwise);
    }

private:
    float _speed = 1.5f; // hundreds of degrees a second
    bool _clockwise = true;
};

// Makes its button open and close a panel. Other actions of the button are removed.
class TogglePanel final : public Component
{
public:
    Ref<Object> DropDownPanelObj;

    void Created() override
    {
        if (const Ref<Button> button = Host()->Get<Button>())
            SetClickActions(*button, *this, {[this] { Button_ToggleDropDownPanel(); }});
    }
    void Button_ToggleDropDownPanel() const
    {
        if (DropDownPanelObj) DropDownPanelObj->SetActive(!DropDownPanelObj->Active());
    }
    static void Fields(auto& self, auto&& field) { field("Panel", self.DropDownPanelObj); }
};

// Raises an event when its object is hidden.
class OnGameobjectDisabled final : public Component
{
public:
    Signal<void()> OnDisabledEvent;
    void Deactivated() override { OnDisabledEvent(); }
    static void Fields(auto& self, auto&& field) { field("Disabled", self.OnDisabledEvent); }
};
}
