#include "ui/ScreenDump.h"
#include "drawing/World.h"
#include "machine/Files.h"
#include "runtime/Scene.h"
#include "text/Json.h"
#include "ui/Canvas.h"
#include "ui/Image.h"
#include "ui/Label.h"
#include "ui/Widget.h"
#include <cmath>
#include <fmt/format.h>

namespace Platform
{
namespace
{
Json Pixels(Rect area)
{
    const auto whole = [](float value) { return Json(int32_t(std::lround(value))); };
    return Json::Array{whole(area.min.x), whole(area.min.y), whole(area.Size().x), whole(area.Size().y)};
}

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

Rect Common(Rect a, Rect b) { return {glm::max(a.min, b.min), glm::min(a.max, b.max)}; }

void Describe(const Component& component, Rect seen, Json& record)
{
    if (const auto* widget = dynamic_cast<const Widget*>(&component))
    {
        record["interactable"] = widget->TakesInput();
        if (widget->Style.starts_with("round")) record["round"] = true;
    }
    if (const auto* label = dynamic_cast<const Label*>(&component))
    {
        const Colour c = label->CurrentColour();
        record["text"] = label->ShownText();
        record["colour"] = fmt::format("#{:02X}{:02X}{:02X}{:02X}", c.r, c.g, c.b, c.a);
        record["written"] = Pixels(Common(OnScreen(*label->Host(), label->TextArea()), seen));
        if (label->IsCut()) record["cut"] = true;
    }
    if (const auto* image = dynamic_cast<const Image*>(&component)) record["picture"] = image->Shown() ? image->Shown()->address : "";
}

void Walk(const Object& object, const std::string& above, Rect seen, std::string& all)
{
    const std::string path = above + object.Name;
    if (const Rectangle* place = Rectangle::Of(object); place && Canvas::Of(object))
    {
        Json record;
        record["path"] = path;
        const Rect part = Common(OnScreen(object, place->Local()), seen);
        record["rectangle"] = Pixels(part);
        record["shown"] = object.ActiveInTree() && Canvas::Of(object)->IsShown() && part.Size().x > 0 && part.Size().y > 0;
        for (const auto& component : object.Components())
        {
            Describe(*component, seen, record);
            if (component->Mark() & ClipMark && component->Enabled()) seen = part;
        }
        all += record.Write() + "\n";
    }
    for (const auto& child : object.Children()) Walk(*child, path + "/", seen, all);
}
}

std::string DumpScreens()
{
    std::string all;
    for (const Scene* scene : Scene::All())
        for (size_t i = 0; i < scene->RootCount(); ++i) Walk(*scene->Root(i), "", {glm::vec2(-INFINITY), glm::vec2(INFINITY)}, all);
    return all;
}

bool SaveScreenDump(const std::string& file) { return Files::Write(file, DumpScreens() + World::Dump()); }
}
