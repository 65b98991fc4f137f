#pragma once
#include "drawing/World.h"
#include "runtime/Object.h"

namespace Platform
{
// Sets the light and air of the world while its object is shown. Of several, the one that was activated last applies.
class Weather final : public Component
{
public:
    Daylight Light;

    void Activated() override
    {
        if (_shown.empty()) _without = World::Light;
        _shown.push_back(this);
        World::Light = Light;
    }
    void Deactivated() override
    {
        std::erase(_shown, this);
        World::Light = _shown.empty() ? _without : _shown.back()->Light;
    }
    static void Fields(auto& self, auto&& field) { Daylight::Fields(self.Light, field); }

private:
    static inline std::vector<Weather*> _shown;
    static inline Daylight _without;
};
}
