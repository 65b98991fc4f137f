#include "ui/WidgetIcons.h"
#include "assets/Assets.h"
#include "drawing/Picture.h"
#include "drawing/Theme.h"
#include <map>

namespace Platform
{
const Picture* FindWidgetIcon(std::string_view name)
{
    static std::map<std::string, Asset<Picture>, std::less<>> cache;
    auto found = cache.find(name);
    if (found == cache.end() || !found->second)
    {
        const std::string key(name);
        found = cache.insert_or_assign(key, Assets::LoadNow<Picture>("icons/" + key + ".png")).first;
    }
    return found->second.Get();
}

void DrawWidgetIcon(Painter& painter, std::string_view name, Rect area, const FrameStyle* frameBelow)
{
    const Picture* picture = FindWidgetIcon(name);
    if (!picture) return;
    const bool hasColour = frameBelow && frameBelow->icon.top.a;
    painter.Icon(*picture, area, hasColour ? frameBelow->icon : Theme::Tint("mist"), /*flat=*/true);
}
}
