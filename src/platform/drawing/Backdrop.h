#pragma once
#include "assets/Template.h"

namespace Platform
{
// Shows a world behind a screen: a template that is placed in the scene, not on the canvas, while the screen is shown.
class Backdrop final : public Component
{
public:
    void Show(const Asset<Template>& world); // instead of the one before
    Ref<Object> World() const { return _shown; }

    void Created() override;
    void Activated() override { Turn(true); }
    void Deactivated() override { Turn(false); }
    void Destroyed() override;
    static void Fields(auto& self, auto&& field) { field("World", self._world); }

private:
    void Turn(bool on);
    Asset<Template> _world;
    Ref<Object> _shown;
};
}
