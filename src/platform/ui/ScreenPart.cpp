#include "ui/ScreenPart.h"
#include "runtime/Scene.h"
#include "ui/Canvas.h"
#include <glm/common.hpp>

namespace Platform
{
namespace
{
Rect OnScreen(const Object& object, Rect area)
{
    Rect all{glm::vec2(INFINITY), glm::vec2(-INFINITY)};
    for (const glm::vec2 corner : {area.min, {area.min.x, area.max.y}, area.max, {area.max.x, area.min.y}})
    {
        const glm::vec2 at = object.PointToWorld(glm::vec3(corner, 0));
        all = {glm::min(all.min, at), glm::max(all.max, at)};
    }
    return all;
}

struct Walk
{
    const bool withHidden;
    const std::function<void(const ScreenPart&)>& see;

    void Down(const Object& object, const std::string& above, Rect clip, bool isShown) const
    {
        isShown = isShown && object.Active();
        if (!isShown && !withHidden) return;
        const std::string path = above + object.Name;
        if (const Rectangle* place = Rectangle::Of(object))
            if (const Ref<Canvas> canvas = Canvas::Of(object))
            {
                ScreenPart part{object, path, clip, {}, false};
                part.area = part.Seen(place->Local());
                part.isShown = isShown && canvas->IsShown() && part.area.Size().x > 0 && part.area.Size().y > 0;
                see(part);
                for (const auto& component : object.Components())
                    if (component->Mark() & ClipMark && component->Enabled()) clip = part.area;
            }
        for (const auto& child : object.Children())
            Down(*child, path + "/", clip, isShown);
    }
};
}

Rect ScreenPart::Seen(Rect own) const
{
    const Rect all = OnScreen(object, own);
    return {glm::max(all.min, clip.min), glm::min(all.max, clip.max)};
}

bool IsWithin(const Object& object, const Object& outer)
{
    const Object* at = &object;
    while (at && at != &outer)
        at = at->Parent().Get();
    return at;
}

void WalkScreens(bool withHidden, const std::function<void(const ScreenPart&)>& see)
{
    for (const Scene* scene : Scene::All())
        for (size_t i = 0; i < scene->RootCount(); ++i)
            Walk{withHidden, see}.Down(*scene->Root(i), "", {glm::vec2(-INFINITY), glm::vec2(INFINITY)}, true);
}
}
