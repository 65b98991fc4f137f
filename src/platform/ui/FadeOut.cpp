#include "ui/FadeOut.h"
#include "drawing/Painter.h"
#include "runtime/Clock.h"
#include "text/GlyphAtlas.h"

namespace Platform
{
namespace
{
struct FadingPicture
{
    PaintedQuads picture;
    size_t firstQuad;      // in the frame that it was taken from
    uint32_t atlasVersion; // of the glyphs in that frame
    double since;          // Clock::UnscaledTime()
};
std::vector<FadingPicture> fading;
}

void FadeOut::KeepHidden(const Painter& last)
{
    const size_t oldCount = fading.size();
    for (const PaintedPart& part : _painted)
    {
        const bool isStillShown = part.part && part.part->Host()->ActiveInTree();
        const bool isEmpty = part.firstQuad == part.endQuad;
        if (isEmpty || isStillShown || last.IsCovered(part.firstQuad, part.endQuad)) continue;
        while (fading.size() > oldCount && fading.back().firstQuad >= part.firstQuad)
            fading.pop_back(); // it is nested in this one
        fading.push_back({last.CopyQuads(part.firstQuad, part.endQuad), part.firstQuad, GlyphAtlas::Version(),
                          Clock::UnscaledTime()});
    }
    _painted.clear();
}

void FadeOut::DrawFading(Painter& painter)
{
    const double now = Clock::UnscaledTime();
    std::erase_if(fading, [now](const FadingPicture& old) {
        return now - old.since >= Seconds || old.atlasVersion != GlyphAtlas::Version();
    });
    for (const FadingPicture& old : fading)
    {
        Clock::KeepSmooth();
        painter.BeginLayer(1 - float(now - old.since) / Seconds);
        painter.DrawAgain(old.picture);
        painter.EndLayer();
    }
}
}
