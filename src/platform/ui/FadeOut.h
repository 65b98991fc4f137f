#pragma once
#include "runtime/Object.h"
#include "ui/Marks.h"

namespace Platform
{
class Painter;

// What its object showed fades away when it is hidden or destroyed. For the program it is gone at once: only its last picture
// stays for a moment, above all else, and takes no fingers. What lay below a window just goes.
class FadeOut final : public Component
{
public:
    FadeOut() { SetMark(FadeOutMark); }
    static constexpr float Seconds = 0.12f;

    static void KeepLeaving(const Painter& last); // before the next picture is painted over the last
    static void Fields(auto&, auto&&) {}

private:
    friend struct PaintPass;
    static void DrawLeaving(Painter& painter);

    struct Shown
    {
        Ref<FadeOut> part;
        size_t first, end; // its quads
    };
    static inline std::vector<Shown> _shown; // in the last picture; what lies in another comes before it
    size_t _first = 0;
};
}
