#include "ui/ScreenPart.h"
#include "runtime/Scene.h"
#include "ui/Canvas.h"
#include <glm/common.hpp>

namespace Platform
{
namespace
{
// Returns the smallest rectangle on the screen that contains the area.
Rect ToPixels(const Object& object, Rect area)
{
    Rect bounds{glm::vec2(INFINITY), glm::vec2(-INFINITY)};
    for (const glm::vec2 corner : {area.min, {area.min.x, area.max.y}, area.max, {area.max.x, area.min.y}})
    {
        const glm::vec2 pixels = object.PointToWorld(glm::vec3(corner, 0));
        bounds = {glm::min(bounds.min, pixels), glm::max(bounds.max, pixels)};
    }
    return bounds;
}

struct ScreenWalk
{
    const bool withHidden;
    const std::function<void(const ScreenPart&)>& visit;

    void Visit(const Object& object, const std::string& parentPath, Rect clip, bool isShown) const
    {
        isShown = isShown && object.Active();
        if (!isShown && !withHidden) return;
        const std::string path = parentPath + object.Name;
        const Rectangle* rectangle = Rectangle::Of(object);
        const Ref<Canvas> canvas = rectangle ? Canvas::Of(object) : Ref<Canvas>();
        if (canvas)
        {
            ScreenPart part{.object = object, .path = path, .clip = clip, .area = {}, .isShown = false};
            part.area = part.ToVisiblePixels(rectangle->Local());
            part.isShown = isShown && canvas->IsShown() && part.area.Size().x > 0 && part.area.Size().y > 0;
            visit(part);
            for (const auto& component : object.Components())
                if (component->TypeFlags() & ClipFlag && component->Enabled()) clip = part.area;
        }
        for (const auto& child : object.Children())
            Visit(*child, path + "/", clip, isShown);
    }
};
}

Rect ScreenPart::ToVisiblePixels(Rect local) const
{
    const Rect pixels = ToPixels(object, local);
    return {glm::max(pixels.min, clip.min), glm::min(pixels.max, clip.max)};
}

bool IsWithin(const Object& object, const Object& outer)
{
    const Object* current = &object;
    while (current && current != &outer)
        current = current->Parent().Get();
    return current;
}

void WalkScreens(bool withHidden, const std::function<void(const ScreenPart&)>& visit)
{
    const Rect Unclipped{glm::vec2(-INFINITY), glm::vec2(INFINITY)};
    for (const Scene* scene : Scene::All())
        for (size_t i = 0; i < scene->RootCount(); ++i)
            ScreenWalk{withHidden, visit}.Visit(*scene->Root(i), "", Unclipped, true);
}
}
