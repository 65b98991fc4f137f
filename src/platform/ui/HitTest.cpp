#include "ui/Canvas.h"
#include "ui/EventSystem.h"
#include "ui/ScreenPart.h"
#include <algorithm>
#include <cmath>

namespace Platform
{
namespace
{
// Collects the objects whose graphics take fingers at a point of the screen.
struct HitPass final : CanvasPass
{
    explicit HitPass(glm::vec2 point) : pixels(point) {}

    // Tests in the plane of the rectangle, which also works for canvases in the 3D scene.
    bool IsIn(const Object& host, const Rect& area) const
    {
        const glm::mat4 m = toScreen * host.World();
        // From (x, y, 1) in the plane to homogeneous coordinates on the screen.
        const glm::mat3 planeToScreen(glm::vec3(m[0].x, m[0].y, m[0].w), glm::vec3(m[1].x, m[1].y, m[1].w),
                                      glm::vec3(m[3].x, m[3].y, m[3].w));
        const bool isInvertible = std::abs(glm::determinant(planeToScreen)) > 1e-12f; // false for NaN, too
        if (!isInvertible) return false;
        const glm::vec3 local = glm::inverse(planeToScreen) * glm::vec3(pixels, 1);
        return local.z > 0 && area.Contains(glm::vec2(local) / local.z); // z <= 0: behind the camera
    }
    bool EnterCanvas(Canvas& canvas) override
    {
        toScreen = canvas.InWorld ? Canvas::SceneToScreen : glm::mat4(1);
        return true;
    }
    void VisitGraphic(Graphic& graphic, const GroupState& state) override
    {
        if (graphic.PointerTarget && state.blocksPointer && IsIn(*graphic.Host(), graphic.DrawnArea()))
            hits.push_back(&*graphic.Host());
    }
    bool BeginClip(Rectangle& rectangle) override { return IsIn(*rectangle.Host(), rectangle.Local()); }

    const glm::vec2 pixels;
    glm::mat4 toScreen{1};
    std::vector<Object*> hits; // the topmost last
};
}

std::vector<EventSystem::Hit> EventSystem::HitAll(glm::vec2 pixels)
{
    HitPass pass(pixels);
    Canvas::Visit(pass);
    const auto end = std::unique(pass.hits.begin(), pass.hits.end()); // several graphics of one object
    std::vector<Hit> all;
    for (auto next = end; next != pass.hits.begin();)
    {
        Object& object = **--next;
        all.push_back({object, object.Layer});
    }
    return all;
}

Ref<Object> EventSystem::HitTop(glm::vec2 pixels)
{
    HitPass pass(pixels);
    Canvas::Visit(pass);
    return pass.hits.empty() ? Ref<Object>() : Ref<Object>(*pass.hits.back());
}

bool EventSystem::IsReachable(const Object& object)
{
    const Rectangle* rectangle = Rectangle::Of(object);
    if (!rectangle) return false;
    const Ref<Object> hit = HitTop(object.PointToWorld(glm::vec3(rectangle->Local().Centre(), 0)));
    return hit && IsWithin(*hit, object);
}
}
