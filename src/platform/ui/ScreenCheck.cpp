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
    ClearButton, // an invisible widget that turns what lies below it into one large button
    TouchArea    // takes fingers but has no frame of its own, such as slots and rows
};

struct Element // something to read or to press
{
    const Object& object;
    std::string path;
    Rect area; // whole pixels
    Kind kind;
    bool isRound;
};

constexpr float Tolerance = 1; // pixels

bool MayOverlap(const Element& a, const Element& b)
{
    const auto areOfKinds = [&](Kind one, Kind other) {
        return (a.kind == one && b.kind == other) || (a.kind == other && b.kind == one);
    };
    if (areOfKinds(Kind::ClearButton, Kind::Text)) return true;
    // Tall items exceed their cells.
    return areOfKinds(Kind::TouchArea, Kind::TouchArea) && a.object.Parent() == b.object.Parent();
}

bool DoesCircleOverlap(const Element& circle, const Element& other)
{
    const glm::vec2 centre = circle.area.Centre();
    const float radius = circle.area.Size().x / 2;
    if (other.isRound) return glm::distance(centre, other.area.Centre()) < radius + other.area.Size().x / 2 - Tolerance;
    const glm::vec2 nearest = glm::clamp(centre, other.area.min, other.area.max);
    return glm::distance(centre, nearest) < radius - Tolerance;
}

bool DoOverlap(const Element& a, const Element& b)
{
    if (a.isRound) return DoesCircleOverlap(a, b);
    if (b.isRound) return DoesCircleOverlap(b, a);
    return glm::all(glm::lessThan(a.area.min, b.area.max - Tolerance)) &&
           glm::all(glm::lessThan(b.area.min, a.area.max - Tolerance));
}

bool Contains(const Panel& panel, Rect pixels)
{
    const Rect area = panel.DrawnArea();
    const glm::vec2 min = panel.Host()->PointToWorld({area.min, 0}), max = panel.Host()->PointToWorld({area.max, 0});
    return glm::all(glm::lessThanEqual(min, pixels.min + Tolerance)) &&
           glm::all(glm::greaterThanEqual(max, pixels.max - Tolerance));
}

Ref<Panel> PanelOf(const Object& object)
{
    const Ref<Panel> panel = object.Get<Panel>();
    return panel && panel->IsActive() ? panel : nullptr;
}

// Returns whether `upper` stands on a panel that hides `lower` where they overlap, as in a window or dialog on top of
// another.
bool IsHiddenBelow(const Element& upper, const Element& lower)
{
    const Rect overlap{glm::max(upper.area.min, lower.area.min), glm::min(upper.area.max, lower.area.max)};
    for (Ref<Object> parent(const_cast<Object&>(upper.object)); parent && !IsWithin(lower.object, *parent);
         parent = parent->Parent())
        if (const auto panel = PanelOf(*parent); panel && Contains(*panel, overlap)) return true;
    return false;
}

// Returns the panel (window, card or well) that the element stands on if it exceeds that panel; otherwise null.
Ref<Panel> FindExceededPanel(const Element& element)
{
    for (Ref<Object> parent = element.object.Parent(); parent; parent = parent->Parent())
        if (const auto panel = PanelOf(*parent)) return Contains(*panel, element.area) ? nullptr : panel;
    return nullptr;
}

// Recognises the key of a missing text, such as "GUILD_NAME".
bool IsTextKey(std::string_view text)
{
    constexpr std::string_view Letters = "ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789_";
    return text.find('_') != std::string_view::npos && text.find_first_not_of(Letters) == std::string_view::npos;
}

// Returns whether a button has labels, but neither text nor an image.
bool IsBlank(const Object& button)
{
    const Ref<Object> object(const_cast<Object&>(button));
    const auto labels = object->AllInChildren<Label>();
    if (labels.empty() || !object->AllInChildren<Image>().empty()) return false;
    return std::ranges::all_of(labels, [](const Ref<Label>& label) { return label->ShownText().empty(); });
}

bool TakesFingers(const Component& component)
{
    const bool isBelowButtons = component.TypeFlags() & ClipFlag || dynamic_cast<const TouchRegion*>(&component);
    if (isBelowButtons) return false;
    return dynamic_cast<const ClickHandler*>(&component) || dynamic_cast<const PressHandler*>(&component);
}

bool FillsScreen(Rect area) // except for camera holes: the background of everything else
{
    const glm::vec2 share = area.Size() / Canvas::Screen();
    return share.x * share.y > 0.9f;
}

struct FaultFinder
{
    std::vector<Element> elements;
    std::vector<std::string> faults;

    void Add(const ScreenPart& part)
    {
        const bool isInWorld = part.path.find("/PanelHUD/") != std::string::npos; // names of characters may overlap
        if (!part.isShown || isInWorld || GroupState::Of(part.object).alpha <= 0) return;
        for (const auto& component : part.object.Components())
        {
            if (!component->IsActive()) continue;
            if (const auto* widget = dynamic_cast<const Widget*>(component.get()))
                AddWidget(part, *widget);
            else if (TakesFingers(*component) && !FillsScreen(part.area))
                AddElement(part, part.area, Kind::TouchArea);
            const auto* label = dynamic_cast<const Label*>(component.get());
            if (label && !label->ShownText().empty()) AddText(part, *label);
        }
    }

    void AddElement(const ScreenPart& part, Rect area, Kind kind, bool isRound = false)
    {
        elements.push_back({part.object, part.path, {glm::round(area.min), glm::round(area.max)}, kind, isRound});
    }

    void AddWidget(const ScreenPart& part, const Widget& widget)
    {
        const Kind kind = widget.Style == "none" ? Kind::ClearButton : Kind::Widget;
        AddElement(part, part.area, kind, widget.Style.starts_with("round"));
        if (dynamic_cast<const Button*>(&widget) && IsBlank(part.object)) faults.push_back(part.path + " says nothing");
    }

    void AddText(const ScreenPart& part, const Label& label)
    {
        AddElement(part, part.ToVisiblePixels(label.TextArea()), Kind::Text);
        // The rows of this tool for developers are shortened on purpose.
        const bool mayBeCut = part.path.find("/Inspector/") != std::string::npos;
        if (label.IsCut() && !mayBeCut)
            faults.push_back(part.path + " is too long");
        else if (label.IsRich() && label.BreaksWord()) // others show what players have typed, with words of any length
            faults.push_back(part.path + " breaks a word");
        if (IsTextKey(label.ShownText()))
            faults.push_back(fmt::format("{} has no text {}", part.path, label.ShownText()));
    }

    // Finds elements that exceed the screen or their panel, and those that overlap.
    void CheckAreas()
    {
        for (size_t i = 0; i < elements.size(); ++i)
        {
            const Element& element = elements[i];
            if (LeavesScreen(element.area))
                faults.push_back(element.path + " leaves the screen");
            else if (const auto panel = FindExceededPanel(element))
                faults.push_back(fmt::format("{} leaves {}", element.path, panel->Host()->Name));
            for (size_t k = i + 1; k < elements.size(); ++k)
                if (IsOverlapFault(element, elements[k]))
                    faults.push_back(fmt::format("{} and {} overlap", element.path, elements[k].path));
        }
    }

    static bool LeavesScreen(Rect area)
    {
        const glm::vec2 size = Canvas::Screen();
        return area.min.x < 0 || area.min.y < 0 || area.max.x > size.x || area.max.y > size.y;
    }

    static bool IsOverlapFault(const Element& lower, const Element& upper)
    {
        if (MayOverlap(lower, upper) || !DoOverlap(lower, upper)) return false;
        const bool areNested = IsWithin(lower.object, upper.object) || IsWithin(upper.object, lower.object);
        return !areNested && !IsHiddenBelow(upper, lower);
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
    FaultFinder finder;
    WalkScreens(/*withHidden=*/false, [&finder](const ScreenPart& part) { finder.Add(part); });
    finder.CheckAreas();
    return std::move(finder.faults);
}
}
