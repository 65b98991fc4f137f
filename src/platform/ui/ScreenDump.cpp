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
void Describe(const Component& component, Json& record)
{
    if (const auto* widget = dynamic_cast<const Widget*>(&component)) record["interactable"] = widget->TakesInput();
    if (const auto* label = dynamic_cast<const Label*>(&component))
    {
        const Colour c = label->CurrentColour();
        record["text"] = label->Text();
        record["colour"] = fmt::format("#{:02X}{:02X}{:02X}{:02X}", c.r, c.g, c.b, c.a);
        if (label->IsCut()) record["cut"] = true;
    }
    if (const auto* image = dynamic_cast<const Image*>(&component)) record["picture"] = image->Shown() ? image->Shown()->address : "";
}

void Walk(const Object& object, const std::string& above, std::string& all)
{
    const std::string path = above + object.Name;
    if (const Rectangle* place = Rectangle::Of(object); place && Canvas::Of(object))
    {
        Json record;
        record["path"] = path;
        glm::vec2 min(INFINITY), max(-INFINITY);
        for (const glm::vec2 corner : place->Corners()) min = glm::min(min, corner), max = glm::max(max, corner);
        const auto pixels = [](float value) { return Json(int32_t(std::lround(value))); };
        record["rectangle"] = Json::Array{pixels(min.x), pixels(min.y), pixels(max.x - min.x), pixels(max.y - min.y)};
        record["shown"] = object.ActiveInTree() && Canvas::Of(object)->Enabled();
        for (const auto& component : object.Components()) Describe(*component, record);
        all += record.Write() + "\n";
    }
    for (const auto& child : object.Children()) Walk(*child, path + "/", all);
}
}

std::string DumpScreens()
{
    std::string all;
    for (const Scene* scene : Scene::All())
        for (size_t i = 0; i < scene->RootCount(); ++i) Walk(*scene->Root(i), "", all);
    return all;
}

bool SaveScreenDump(const std::string& file) { return Files::Write(file, DumpScreens() + World::Dump()); }
}
