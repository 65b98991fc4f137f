#include "ui/Signs.h"
#include "assets/Assets.h"
#include "drawing/Picture.h"
#include "drawing/Theme.h"
#include <map>

namespace Platform
{
const Picture* Sign(std::string_view name)
{
    static std::map<std::string, Asset<Picture>, std::less<>> all;
    auto found = all.find(name);
    if (found == all.end() || !found->second)
        found = all.insert_or_assign(std::string(name), Assets::LoadNow<Picture>("icons/" + std::string(name) + ".png"))
                    .first;
    return found->second.Get();
}

void DrawSign(Painter& painter, std::string_view name, Rect area, const FrameStyle* on)
{
    const Picture* picture = Sign(name);
    if (picture) painter.Icon(*picture, area, on && on->icon.top.a ? on->icon : Theme::Tint("mist"), true);
}
}
