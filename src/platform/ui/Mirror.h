#pragma once
#include "runtime/Object.h"
#include "runtime/Signal.h"

namespace Platform
{
// Mirrors everything below its object in right-to-left languages: positions, rows, grids, and the side where texts
// begin. The nearest Mirror among the parents of an object decides, so that another one with `Off` can exclude a bag, a
// map or the keys of a number pad.
class Mirror final : public Component
{
public:
    bool Off = false; // true: nothing below is mirrored

    static void Switch(bool rightToLeft); // for all existing and future ones
    void Created() override;
    static void Fields(auto& self, auto&& field) { field("Off", self.Off); }

private:
    void Apply();
    static inline bool _rightToLeft = false;
    static inline Signal<void()> _switched;
};
}
