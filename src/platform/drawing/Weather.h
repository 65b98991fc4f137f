#pragma once
#include "drawing/World.h"
#include "runtime/Object.h"

namespace Platform
{
// Gives the world its light and air while its object is shown.
class Weather final : public Component
{
public:
    Daylight Light;

    void Activated() override { _before = std::exchange(World::Light, Light); }
    void Deactivated() override { World::Light = _before; }
    static void Fields(auto& self, auto&& field) { Daylight::Fields(self.Light, field); }

private:
    Daylight _before;
};
}
