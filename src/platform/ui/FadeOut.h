#pragma once
#include "runtime/Object.h"
#include "ui/Marks.h"

namespace Platform
{
class Painter;

// What its object showed fades away when it is hidden or destroyed. For the program it is gone at once: only its last picture
// stays for a moment, above all else, and takes no fingers.
class FadeOut final : public Component
{
public:
    FadeOut() { SetMark(FadeOutMark); }
    static constexpr float Seconds = 0.12f;

    void Deactivated() override;
    static void Fields(auto&, auto&&) {}

private:
    friend struct PaintPass;
    static void DrawLeaving(Painter& painter);

    static inline uint32_t _pass = 0; // over all screens
    uint32_t _seen = 0;               // the last one that painted it
    size_t _first = 0, _end = 0;      // its quads there
};
}
