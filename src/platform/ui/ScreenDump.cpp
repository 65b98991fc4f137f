#include "ui/ScreenDump.h"
#include "drawing/World.h"
#include "machine/Files.h"
#include "text/Json.h"
#include "ui/Image.h"
#include "ui/Label.h"
#include "ui/ScreenPart.h"
#include "ui/Widget.h"
#include <cmath>
#include <fmt/format.h>

namespace Platform
{
namespace
{
Json Pixels(Rect area)
{
    const auto rounded = [](float value) { return Json(int32_t(std::lround(value))); };
    return Json::Array{rounded(area.min.x), rounded(area.min.y), rounded(area.Size().x), rounded(area.Size().y)};
}

void AddComponent(const Component& component, const ScreenPart& part, Json& record)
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
        record["written"] = Pixels(part.ToVisiblePixels(label->TextArea()));
        if (label->IsCut()) record["cut"] = true;
    }
    if (const auto* image = dynamic_cast<const Image*>(&component))
        record["picture"] = image->Shown() ? image->Shown()->address : "";
}
}

std::string DumpScreens()
{
    std::string lines;
    WalkScreens(/*withHidden=*/true, [&lines](const ScreenPart& part) {
        Json record;
        record["path"] = part.path;
        record["rectangle"] = Pixels(part.area);
        record["shown"] = part.isShown;
        for (const auto& component : part.object.Components())
            AddComponent(*component, part, record);
        lines += record.Write() + "\n";
    });
    return lines;
}

bool SaveScreenDump(const std::string& file) { return Files::Write(file, DumpScreens() + World::Dump()); }
}
