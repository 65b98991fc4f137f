#pragma once
#include "runtime/Object.h"
#include "ui/Marks.h"

namespace Platform
{
class Painter;

// Fades out the last picture of its object when that is hidden or destroyed. The object itself is gone at once; the
// picture stays for a moment above everything else and takes no fingers. Content that a window covered disappears
// without fading.
class FadeOut final : public Component
{
public:
    FadeOut() { SetMark(FadeOutMark); }
    static constexpr float Seconds = 0.12f;

    static void KeepLeaving(const Painter& last); // to be called before the next picture is painted over the last
    static void Fields(auto&, auto&&) {}

private:
    friend struct PaintPass;
    static void DrawLeaving(Painter& painter);

    struct Shown
    {
        Ref<FadeOut> part;
        size_t first, end; // its quads
    };
    static inline std::vector<Shown> _shown; // in the last picture; a nested one comes before the one around it
    size_t _first = 0;
};
}
