#include "ui/FadeOut.h"
#include "drawing/Painter.h"
#include "drawing/Surface.h"
#include "runtime/Clock.h"
#include "text/GlyphAtlas.h"

namespace Platform
{
namespace
{
struct Leaving
{
    Painted picture;
    size_t first, end;      // its quads in the pass that painted it
    uint32_t pass, letters; // that pass and the version of the letters there
    double since;
};
std::vector<Leaving> leaving;
}

void FadeOut::Deactivated()
{
    if (_seen != _pass || _first == _end) return;
    std::erase_if(leaving, [this](const Leaving& part) { return part.pass == _pass && part.first >= _first && part.end <= _end; });
    leaving.push_back({Surface::Screens().Take(_first, _end), _first, _end, _pass, GlyphAtlas::Version(), Clock::RealTime()});
}

void FadeOut::DrawLeaving(Painter& painter)
{
    std::erase_if(leaving, [](const Leaving& part) { return Clock::RealTime() - part.since >= Seconds || part.letters != GlyphAtlas::Version(); });
    for (const Leaving& part : leaving)
    {
        Clock::KeepSmooth();
        painter.BeginLayer(1 - float(Clock::RealTime() - part.since) / Seconds);
        painter.Repeat(part.picture);
        painter.EndLayer();
    }
}
}
