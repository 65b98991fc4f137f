#pragma once
#include "runtime/Object.h"
#include "runtime/Signal.h"

namespace Platform
{
// Below it everything changes sides while the language reads from right to left: places, rows, grids, and where texts begin.
// The nearest one above counts, so another one can keep what has to stay: a bag, a map, the keys of a number pad.
class Mirror final : public Component
{
public:
    bool Off = false; // what is below stays

    static void Switch(bool rightToLeft); // for all, now and later
    void Created() override;
    static void Fields(auto& self, auto&& field) { field("Off", self.Off); }

private:
    void Follow();
    static inline bool _rightToLeft = false;
    static inline Signal<void()> _switched;
};
}
