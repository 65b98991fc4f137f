#include "ui/ScreenCheck.h"
#include "drawing/Surface.h"
#include "machine/Device.h"
#include "ui/Button.h"
#include "ui/Canvas.h"
#include "ui/Image.h"
#include "ui/Label.h"
#include "ui/Panel.h"
#include "ui/ScreenPart.h"
#include "ui/TouchPad.h"
#include <algorithm>
#include <fmt/format.h>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <glm/vector_relational.hpp>

namespace Platform
{
namespace
{
enum class Kind {
    Text,
    Widget,
    Clear,  // an invisible widget that turns what lies below it into one large button
    Touched // takes fingers but has no frame of its own, such as slots and rows
};

struct Thing // something to read or to press
{
    const Object& object;
    std::string path;
    Rect area; // whole pixels
    Kind kind;
    bool isRound;

    bool Meets(const Thing& other) const
    {
        if ((kind == Kind::Clear && other.kind == Kind::Text) || (kind == Kind::Text && other.kind == Kind::Clear))
            return false;
        if (kind == Kind::Touched && other.kind == Kind::Touched && object.Parent() == other.object.Parent())
            return false; // tall items exceed their cells
        if (isRound)
        {
            const float reach = other.isRound ? other.area.Size().x / 2 : 0;
            const glm::vec2 nearest =
                other.isRound ? other.area.Centre() : glm::clamp(area.Centre(), other.area.min, other.area.max);
            return glm::distance(area.Centre(), nearest) < area.Size().x / 2 + reach - 1;
        }
        if (other.isRound) return other.Meets(*this);
        return glm::all(glm::lessThan(area.min, other.area.max - 1.0f)) &&
               glm::all(glm::lessThan(other.area.min, area.max - 1.0f));
    }
};

bool Holds(const Panel& ground, Rect area)
{
    const Rect own = ground.DrawnArea();
    const glm::vec2 low = ground.Host()->PointToWorld({own.min, 0}), high = ground.Host()->PointToWorld({own.max, 0});
    return glm::all(glm::lessThanEqual(low, area.min + 1.0f)) && glm::all(glm::greaterThanEqual(high, area.max - 1.0f));
}

Ref<Panel> PanelOf(const Object& object)
{
    const Ref<Panel> panel = object.Get<Panel>();
    return panel && panel->IsActive() ? panel : nullptr;
}

// Returns whether `thing` stands on a panel that hides `other` where they overlap, as in a window or dialog on top of
// another.
bool Covers(const Thing& thing, const Thing& other)
{
    const Rect both{glm::max(thing.area.min, other.area.min), glm::min(thing.area.max, other.area.max)};
    for (Ref<Object> at(const_cast<Object&>(thing.object)); at && !IsWithin(other.object, *at); at = at->Parent())
        if (const auto ground = PanelOf(*at); ground && Holds(*ground, both)) return true;
    return false;
}

// Returns the panel (window, card or well) that `thing` stands on if it exceeds that panel; otherwise null.
Ref<Panel> LeftGround(const Thing& thing)
{
    for (Ref<Object> at = thing.object.Parent(); at; at = at->Parent())
        if (const auto ground = PanelOf(*at)) return Holds(*ground, thing.area) ? nullptr : ground;
    return nullptr;
}

// Recognises the key of a missing text, such as "GUILD_NAME".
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

bool IsTouched(const Component& component)
{
    if (component.Mark() & ClipMark || dynamic_cast<const TouchRegion*>(&component))
        return false; // they are the ground below buttons
    return dynamic_cast<const ClickHandler*>(&component) || dynamic_cast<const PressHandler*>(&component);
}

bool FillsScreen(Rect area) // except for camera holes: the background of everything else
{
    const glm::vec2 share = area.Size() / Canvas::Screen();
    return share.x * share.y > 0.9f;
}

struct Finder
{
    std::vector<Thing> things;
    std::vector<std::string> faults;

    void See(const ScreenPart& part)
    {
        const bool isInWorld = part.path.find("/PanelHUD/") != std::string::npos; // names of characters may overlap
        // Its rows are shortened on purpose.
        const bool isForDevelopers = part.path.find("/Inspector/") != std::string::npos;
        if (!part.isShown || isInWorld || GroupState::Of(part.object).alpha <= 0) return;
        const auto add = [&](Rect area, Kind kind, bool isRound = false) {
            things.push_back({part.object, part.path, {glm::round(area.min), glm::round(area.max)}, kind, isRound});
        };
        for (const auto& component : part.object.Components())
        {
            if (!component->IsActive()) continue;
            if (const auto* widget = dynamic_cast<const Widget*>(component.get()))
            {
                add(part.area, widget->Style == "none" ? Kind::Clear : Kind::Widget,
                    widget->Style.starts_with("round"));
                if (dynamic_cast<const Button*>(widget) && SaysNothing(part.object))
                    faults.push_back(part.path + " says nothing");
            }
            else if (IsTouched(*component) && !FillsScreen(part.area))
                add(part.area, Kind::Touched);
            const auto* label = dynamic_cast<const Label*>(component.get());
            if (!label || label->ShownText().empty()) continue;
            add(part.Seen(label->TextArea()), Kind::Text);
            if (label->IsCut() && !isForDevelopers)
                faults.push_back(part.path + " is too long");
            else if (label->IsRich() && label->BreaksWord())
                faults.push_back(part.path + " breaks a word");
            if (IsKey(label->ShownText()))
                faults.push_back(fmt::format("{} has no text {}", part.path, label->ShownText()));
        }
    }

    void Compare()
    {
        const glm::vec2 size = Canvas::Screen();
        for (const Thing& one : things)
        {
            if (one.area.min.x < 0 || one.area.min.y < 0 || one.area.max.x > size.x || one.area.max.y > size.y)
                faults.push_back(one.path + " leaves the screen");
            else if (const auto ground = LeftGround(one))
                faults.push_back(fmt::format("{} leaves {}", one.path, ground->Host()->Name));
            for (const Thing* other = &one + 1; other < things.data() + things.size(); ++other)
                if (one.Meets(*other) && !IsWithin(one.object, other->object) && !IsWithin(other->object, one.object) &&
                    !Covers(*other, one))
                    faults.push_back(fmt::format("{} and {} overlap", one.path, other->path));
        }
    }
};
}

void TestScreen::Use() const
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
