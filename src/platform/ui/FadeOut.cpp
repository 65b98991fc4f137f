#include "ui/FadeOut.h"
#include "drawing/Painter.h"
#include "runtime/Clock.h"
#include "text/GlyphAtlas.h"

namespace Platform
{
namespace
{
struct Leaving
{
    Painted picture;
    size_t first;     // index of its first quad in the picture that it was taken from
    uint32_t letters; // version of the glyph atlas in that picture
    double since;
};
std::vector<Leaving> leaving;
}

void FadeOut::KeepLeaving(const Painter& last)
{
    const size_t before = leaving.size();
    for (const Shown& shown : _shown)
    {
        if (shown.first == shown.end || (shown.part && shown.part->Host()->ActiveInTree()) ||
            last.IsCovered(shown.first, shown.end))
            continue;
        while (leaving.size() > before && leaving.back().first >= shown.first)
            leaving.pop_back(); // it is a part of this one
        leaving.push_back({last.Take(shown.first, shown.end), shown.first, GlyphAtlas::Version(), Clock::RealTime()});
    }
    _shown.clear();
}

void FadeOut::DrawLeaving(Painter& painter)
{
    std::erase_if(leaving, [](const Leaving& part) {
        return Clock::RealTime() - part.since >= Seconds || part.letters != GlyphAtlas::Version();
    });
    for (const Leaving& part : leaving)
    {
        Clock::KeepSmooth();
        painter.BeginLayer(1 - float(Clock::RealTime() - part.since) / Seconds);
        painter.Repeat(part.picture);
        painter.EndLayer();
    }
}
}
