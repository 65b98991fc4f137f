#pragma once
#include "ui/Graphic.h"
#include "ui/PointerEvents.h"

namespace Platform
{
// An invisible area that turns the movement of a finger into two axes, for looking around.
class TouchPad final : public Graphic, public PressHandler, public ClickHandler
{
public:
    glm::vec2 Sensitivity{1}; // per axis
    bool Inertia = false;     // keeps moving for a moment after the release
    Signal<void(glm::vec2 pixels)> Tapped;
    Signal<void()> Released; // a finger was released

    glm::vec2 Axes() const { return _axes; } // movement in this frame, in canvas units times Sensitivity
    glm::vec2 TouchPosition() const { return _touchPosition; } // pixels; (0, 0) while no finger touches it

    void PointerDown(const PointerEvent& event) override
    {
        _finger = event.finger;
        _touchPosition = event.position;
        _isDragged = false;
    }
    void PointerUp(const PointerEvent& event) override;
    void PointerClick(const PointerEvent& event) override; // ignored if the finger has looked around
    void Update(float dt) override;
    void Deactivated() override
    {
        _finger = -1;
        _axes = _touchPosition = {0, 0};
    }
    void Draw(Painter&) override {}
    static void Fields(auto& self, auto&& field)
    {
        Graphic::Fields(self, field);
        field("Sensitivity", self.Sensitivity);
        field("Inertia", self.Inertia);
        field("Tapped", self.Tapped);
    }

private:
    int _finger = -1;        // ID of the finger that moves the axes; -1 = none
    bool _isDragged = false; // since that finger came down
    glm::vec2 _axes{0}, _touchPosition{0};
};

// An invisible area that signals where a finger has tapped it.
class TouchRegion final : public Graphic, public PressHandler
{
public:
    Signal<void(glm::vec2 pixels)> PointerWentUp;
    void PointerUp(const PointerEvent& event) override;
    void Draw(Painter&) override {}
    static void Fields(auto& self, auto&& field) { Graphic::Fields(self, field); }
};
}
