#pragma once
#include "assets/Template.h"

namespace Platform
{
// Shows a world behind a screen: an object in the scene, not on the canvas, that exists as long as this component and
// is active while the screen is.
class Backdrop final : public Component
{
public:
    void Show(const Asset<Template>& world); // replaces the current one
    Ref<Object> World() const { return _object; }

    void Created() override;
    void Activated() override { SetWorldActive(true); }
    void Deactivated() override { SetWorldActive(false); }
    void Destroyed() override;
    static void Fields(auto& self, auto&& field) { field("World", self._world); }

private:
    void SetWorldActive(bool isActive);
    Asset<Template> _world;
    Ref<Object> _object; // made from _world
};
}
