#pragma once
#include "ui/Widget.h"

namespace Platform
{
class ToggleGroup;

// A switch, a tab or a row that can be chosen, depending on its style.
class Toggle : public Widget, public ClickHandler
{
public:
    Toggle() : Widget("toggle") {}
    Signal<void(bool)> Changed;

    bool On() const { return _on; }
    void Set(bool on) { Switch(on, true); }
    void SetQuiet(bool on) { Switch(on, false); } // the other toggles of the group raise no signal either
    void SetGroup(Ref<ToggleGroup> group);

    void PointerClick(const PointerEvent&) override;
    void FieldsSet() override { SetGroup(_group); }
    void Draw(Painter& painter) override;
    static void Fields(auto& self, auto&& field)
    {
        Widget::Fields(self, field);
        field("On", self._on);
        field("Group", self._group);
        field("Changed", self.Changed);
    }
    static void Operations(auto&& operation) { operation("Set", &Toggle::Set); }

protected:
    std::string_view State() const override
    {
        if (_on) return IsPressed() ? "chosen.pressed" : "chosen";
        return IsPressed() ? "pressed" : "";
    }

private:
    void Switch(bool on, bool notify);
    bool _on = false;
    Ref<ToggleGroup> _group;
};

// A group of toggles of which at most one is on.
class ToggleGroup final : public Component
{
public:
    bool AllowAllOff = false; // lets the player switch the last one off; code always may

    const std::vector<Ref<Toggle>>& Toggles() const { return _toggles; } // in the order in which they joined
    Ref<Toggle> Chosen() const;                                          // null if all are off
    static void Fields(auto& self, auto&& field) { field("AllowAllOff", self.AllowAllOff); }

private:
    friend class Toggle;
    std::vector<Ref<Toggle>> _toggles;
};
}
