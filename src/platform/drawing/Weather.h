#pragma once
#include "drawing/World.h"
#include "runtime/Object.h"

namespace Platform
{
// Sets the light and air of the world while its object is active. Of several, the one that was activated last applies.
class Weather final : public Component
{
public:
    Daylight Light;

    void Activated() override
    {
        if (_active.empty()) _default = World::Light;
        _active.push_back(this);
        World::Light = Light;
    }
    void Deactivated() override
    {
        std::erase(_active, this);
        World::Light = _active.empty() ? _default : _active.back()->Light;
    }
    static void Fields(auto& self, auto&& field) { Daylight::Fields(self.Light, field); }

private:
    static inline std::vector<Weather*> _active;
    static inline Daylight _default; // the light without any of these components
};
}
