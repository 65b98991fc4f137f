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
    FadeOut() { SetTypeFlags(FadeOutFlag); }
    static constexpr float Seconds = 0.12f;

    // Takes over the pictures of hidden objects. To be called before the next frame is painted over the last one.
    static void KeepHidden(const Painter& last);
    static void Fields(auto&, auto&&) {}

private:
    friend struct PaintPass;
    static void DrawFading(Painter& painter);

    struct PaintedPart
    {
        Ref<FadeOut> part;
        size_t firstQuad, endQuad; // in the painter
    };
    static inline std::vector<PaintedPart> _painted; // in the last frame; a nested one comes before the one around it
    size_t _firstQuad = 0;                           // while the object is painted
};
}
