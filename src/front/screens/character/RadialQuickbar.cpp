#include "screens/character/RadialQuickbar.h"
#include "core/Log.h"
#include "drawing/Surface.h"
#include "ui/Canvas.h"
#include "ui/EventSystem.h"
#include <glm/trigonometric.hpp>

namespace GameMain
{
namespace
{
std::map<std::string, Ref<RadialQuickbar>> RadialQuickbars; // by name

bool AreDifferent(glm::vec2 a, glm::vec2 b)
{
    constexpr float Tolerance = 1e-5f; // units
    return glm::distance(a, b) >= Tolerance;
}
glm::vec2 PointOnCircle(float degrees, float radius)
{
    return radius * glm::vec2(std::cos(glm::radians(degrees)), std::sin(glm::radians(degrees)));
}
}

Ref<RadialQuickbar> RadialQuickbar::GetRadialQuickbar(const std::string& name)
{
    const auto found = RadialQuickbars.find(name);
    return found == RadialQuickbars.end() ? Ref<RadialQuickbar>() : found->second;
}

void RadialQuickbar::Created()
{
    _buttonTemplate->SetActive(false);
    if (!_name.empty()) RadialQuickbars[_name] = *this;
    while (int32_t(QuickbarParents.size()) < _setCount)
        CreateNewQuickbar();
    QuickbarActive = true;
    // A tap during a transition is meant for the new set.
    EventSystem::Current()->Pressing.Add(*this, [this] { FinishTransition(); });
    // A player who returns from another program sees the new set at once, not the rest of a transition.
    Surface::FocusChanged().Add(*this, [this](bool isFocused) {
        if (isFocused && QuickbarActive) UpdateQuickbarPositioning();
    });
}

void RadialQuickbar::Show(bool isShown)
{
    if (std::exchange(QuickbarActive, isShown) == isShown) return;
    const Ref<Group> group = Host()->Get<Group>();
    group->Alpha = isShown ? 1 : 0;
    group->Interactable = group->BlocksPointer = isShown;
}

// ---- layout

void RadialQuickbar::UpdateParentCanvas() { _parentCanvas = Canvas::Of(*Host()); }

void RadialQuickbar::UpdateQuickbarPositioning()
{
    UpdateParentCanvas();
    if (!_parentCanvas) return Log::Error("There is no parent canvas. The quick bar must be placed within a canvas");
    if (!_relative) return;
    Transitioning = false;
    const Rectangle& relative = Rectangle::GetOrAdd(*_relative);
    _relativeSize = relative.Size();
    _relativePosition = relative.WorldPosition();
    Rectangle& own = Rectangle::GetOrAdd(*Host());
    own.SetSize(_relativeSize);
    own.SetWorldPosition(_relative->PointToWorld({relative.Local().Centre(), 0}));
    ButtonSize = _buttonTenths * _relativeSize.x / 10;
    for (const QuickbarParent& set : QuickbarParents)
        ArrangeButtons(set, _orbit * _relativeSize.x);
    if (_dots) ArrangeDots(_relativeSize.x);
    ShowCurrentSet();
}

void RadialQuickbar::ArrangeButtons(const QuickbarParent& set, float radius) const
{
    const float direction = _centre > 0 ? 1 : -1;
    for (size_t i = 0; i < set.QuickbarButtons.size(); ++i)
    {
        const RadialQuickbarButton& button = *set.QuickbarButtons[i];
        const float fractionOfArc = (float(i) + 0.5f) / float(_buttonsInSet); // where the middle of the button is
        const float angle = 90 - _centre + direction * _arc * (fractionOfArc - 0.5f);
        button.buttonTransform->SetSize(glm::vec2(ButtonSize));
        button.buttonTransform->SetPosition(PointOnCircle(angle, radius));
        if (button.buttonIcon) button.buttonIcon->GetRectangle().SetScale(_iconScale);
    }
}

void RadialQuickbar::ArrangeDots(float width) const
{
    _dots->SetActive(QuickbarParents.size() > 1);
    for (size_t i = 0; i < QuickbarParents.size(); ++i)
    {
        const float offset = _dotsApart * (float(i) - float(QuickbarParents.size() - 1) / 2); // from the middle dot
        const float angle = 90 - _dotsCentre + (_areDotsClockwise ? -offset : offset);
        Rectangle& dot = QuickbarParents[i].setDisplayImage->GetRectangle();
        dot.SetSize(glm::vec2(width / 10 * _dotSize));
        dot.SetPosition(PointOnCircle(angle, width * _dotsOrbit));
        dot.SetRotation(angle + 90);
    }
}

void RadialQuickbar::ShowCurrentSet()
{
    for (size_t i = 0; i < QuickbarParents.size(); ++i)
    {
        const bool isShown = int32_t(i) == CurrentParentIndex;
        const QuickbarParent& set = QuickbarParents[i];
        set.transform->SetRotation(isShown ? 0 : 180);
        set.canvasGroup->Alpha = isShown ? 1 : 0;
        set.transform->Host()->SetActive(isShown);
        SelectDot(i, isShown);
    }
}

void RadialQuickbar::SelectDot(size_t set, bool isSelected) const
{
    const Ref<Image>& dot = QuickbarParents[set].setDisplayImage;
    if (!dot) return;
    dot->SetColour(isSelected ? Colour(255, 255, 255) : Colour(255, 255, 255, 100));
    dot->GetRectangle().SetScale(isSelected ? 1 : 0.9f);
}

// ---- transitions

void RadialQuickbar::CycleQuickbarSets(bool instantTransition)
{
    if (Transitioning || QuickbarParents.size() < 2) return;
    const int32_t nextSet = (CurrentParentIndex + 1) % int32_t(QuickbarParents.size());
    ChangeTo(nextSet, _swipe == SwipeTransition::Clockwise, instantTransition);
}

void RadialQuickbar::ChangeToQuickbarSet(int32_t quickbarIndex, bool instantTransition)
{
    const int32_t newSet = std::clamp(quickbarIndex, 0, std::max(int32_t(QuickbarParents.size()) - 1, 0));
    if (Transitioning || newSet == CurrentParentIndex) return;
    const bool isBackwards = newSet < CurrentParentIndex; // turns the other way
    ChangeTo(newSet, (_swipe == SwipeTransition::Clockwise) != isBackwards, instantTransition);
}

void RadialQuickbar::ChangeTo(int32_t newSet, bool isClockwise, bool isInstant)
{
    _outgoing = std::exchange(CurrentParentIndex, newSet);
    _direction = isClockwise ? -1 : 1;
    Transitioning = true;
    SelectDot(size_t(_outgoing), false);
    SelectDot(size_t(newSet), true);
    QuickbarParents[size_t(newSet)].transform->Host()->SetActive(true);
    ShowTransition(0);
    if (isInstant || !IsActive()) FinishTransition();
}

void RadialQuickbar::ShowTransition(float progress)
{
    if (progress >= 1) return FinishTransition();
    _progress = progress;
    const QuickbarParent& oldSet = QuickbarParents[size_t(_outgoing)];
    const QuickbarParent& newSet = QuickbarParents[size_t(CurrentParentIndex)];
    oldSet.transform->SetRotation(_direction * 180 * progress);
    newSet.transform->SetRotation(_direction * 180 * (progress - 1));
    oldSet.canvasGroup->Alpha = 1 - progress;
    newSet.canvasGroup->Alpha = progress;
}

void RadialQuickbar::FinishTransition()
{
    if (std::exchange(Transitioning, false)) ShowCurrentSet();
}

void RadialQuickbar::Update(float dt)
{
    if (Transitioning) ShowTransition(_seconds > 0 ? _progress + dt / _seconds : 1);
    if (!_relative) return;
    const Rectangle& relative = Rectangle::GetOrAdd(*_relative);
    const bool isResized = AreDifferent(relative.Size(), _relativeSize);
    const bool isMoved = AreDifferent(relative.WorldPosition(), _relativePosition);
    if (isResized || isMoved) UpdateQuickbarPositioning();
}
}
