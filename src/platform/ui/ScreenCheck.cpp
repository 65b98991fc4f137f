#include "ui/ScreenCheck.h"
#include "drawing/Surface.h"
#include "machine/Device.h"
#include "ui/Button.h"
#include "ui/Canvas.h"
#include "ui/Image.h"
#include "ui/Label.h"
#include "ui/Panel.h"
#include "ui/ScreenPart.h"
#include <algorithm>
#include <cmath>
#include <fmt/format.h>

namespace Platform
{
namespace
{
struct Thing // something to read or to press
{
    const Object& object;
    std::string path;
    int left, bottom, right, top;
    bool isRound, isText;
    bool isClear; // makes what lies below it one large button

    bool Meets(const Thing& other) const
    {
        if ((isClear && other.isText) || (isText && other.isClear)) return false;
        if (isRound && other.isRound)
            return std::hypot(left + right - other.left - other.right, bottom + top - other.bottom - other.top) < right - left + other.right - other.left - 2;
        return left < other.right - 1 && other.left < right - 1 && bottom < other.top - 1 && other.bottom < top - 1;
    }
};

// Does the upper one stand on something that hides the other where they meet? So a window lies over another, or a dialog over all.
bool Covers(const Thing& thing, const Thing& other)
{
    const glm::vec2 min(std::max(thing.left, other.left), std::max(thing.bottom, other.bottom));
    const glm::vec2 max(std::min(thing.right, other.right), std::min(thing.top, other.top));
    for (Ref<Object> at(const_cast<Object&>(thing.object)); at && !IsWithin(other.object, *at); at = at->Parent())
        for (const auto& component : at->Components())
        {
            const auto* ground = dynamic_cast<const Panel*>(component.get());
            if (!ground || !ground->IsActive()) continue;
            const Rect area = ground->Reach();
            const glm::vec2 low = at->PointToWorld({area.min, 0}), high = at->PointToWorld({area.max, 0});
            if (low.x <= min.x + 1 && low.y <= min.y + 1 && high.x >= max.x - 1 && high.y >= max.y - 1) return true;
        }
    return false;
}

// "GUILD_NAME": what stands for a text that no table has.
bool IsKey(std::string_view text)
{
    constexpr std::string_view Letters = "ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789_";
    return text.find('_') != std::string_view::npos && text.find_first_not_of(Letters) == std::string_view::npos;
}

bool SaysNothing(const Object& button)
{
    const auto labels = Ref(const_cast<Object&>(button))->AllInChildren<Label>();
    if (labels.empty() || !Ref(const_cast<Object&>(button))->AllInChildren<Image>().empty()) return false;
    return std::ranges::all_of(labels, [](const Ref<Label>& label) { return label->ShownText().empty(); });
}

struct Finder
{
    std::vector<Thing> things;
    std::vector<std::string> faults;

    void See(const ScreenPart& part)
    {
        const bool isInWorld = part.path.find("/PanelHUD/") != std::string::npos;        // names lie as people stand
        const bool isForDevelopers = part.path.find("/Inspector/") != std::string::npos; // its rows are beginnings
        if (!part.isShown || isInWorld || GroupState::Of(part.object).alpha <= 0) return;
        const auto add = [&](Rect area, std::string_view style) {
            const auto whole = [](float value) { return int(std::lround(value)); };
            things.push_back({part.object, part.path, whole(area.min.x), whole(area.min.y), whole(area.max.x), whole(area.max.y), style.starts_with("round"),
                              style == "text", style == "none"});
        };
        for (const auto& component : part.object.Components())
        {
            if (!component->IsActive()) continue;
            if (const auto* widget = dynamic_cast<const Widget*>(component.get()))
            {
                add(part.area, widget->Style);
                if (dynamic_cast<const Button*>(widget) && SaysNothing(part.object)) faults.push_back(part.path + " says nothing");
            }
            const auto* label = dynamic_cast<const Label*>(component.get());
            if (!label || label->ShownText().empty()) continue;
            add(part.Seen(label->TextArea()), "text");
            if (label->IsCut() && !isForDevelopers) faults.push_back(part.path + " is too long");
            else if (label->IsRich() && label->BreaksWord()) faults.push_back(part.path + " breaks a word");
            if (IsKey(label->ShownText())) faults.push_back(fmt::format("{} has no text {}", part.path, label->ShownText()));
        }
    }

    void Compare()
    {
        const glm::ivec2 size(Canvas::Screen());
        for (const Thing& one : things)
        {
            if (one.left < 0 || one.bottom < 0 || one.right > size.x || one.top > size.y) faults.push_back(one.path + " leaves the screen");
            for (const Thing* other = &one + 1; other < things.data() + things.size(); ++other)
                if (one.Meets(*other) && !IsWithin(one.object, other->object) && !IsWithin(other->object, one.object) && !Covers(*other, one))
                    faults.push_back(fmt::format("{} and {} overlap", one.path, other->path));
        }
    }
};
}

void TriedScreen::Use() const
{
    Device::Margins = margins;
    Surface::Resize(size.x, size.y);
}

std::vector<std::string> FindScreenFaults()
{
    Finder finder;
    WalkScreens(false, [&finder](const ScreenPart& part) { finder.See(part); });
    finder.Compare();
    return std::move(finder.faults);
}
}
