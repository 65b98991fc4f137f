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
std::map<std::string, Ref<RadialQuickbar>> RadialQuickbars;

bool IsMoved(glm::vec2 by) { return glm::dot(by, by) >= 1e-10f; }
glm::vec2 OnCircle(float degrees, float radius)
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
    const Rect area = relative.Local();
    own.SetWorldPosition(_relative->PointToWorld({(area.min + area.max) / 2.0f, 0}));
    ButtonSize = _buttonTenths * _relativeSize.x / 10;
    for (const QuickbarParent& set : QuickbarParents)
        PlaceButtons(set, _orbit * _relativeSize.x);
    if (_dots) PlaceDots(_relativeSize.x);
    ShowCurrentSet();
}

void RadialQuickbar::PlaceButtons(const QuickbarParent& set, float radius) const
{
    const float count = float(_buttonsInSet), sense = _centre > 0 ? 1 : -1;
    for (size_t i = 0; i < set.QuickbarButtons.size(); ++i)
    {
        const RadialQuickbarButton& button = *set.QuickbarButtons[i];
        Rectangle& place = *button.buttonTransform;
        place.SetSize(glm::vec2(ButtonSize));
        place.SetPosition(OnCircle(90 - _centre + sense * _arc * ((float(i) + 0.5f) / count - 0.5f), radius));
        if (button.buttonIcon) button.buttonIcon->GetRectangle().SetScale(_iconScale);
    }
}

void RadialQuickbar::PlaceDots(float width) const
{
    _dots->SetActive(QuickbarParents.size() > 1);
    for (size_t i = 0; i < QuickbarParents.size(); ++i)
    {
        const float offset = _dotsApart * (float(i) - float(QuickbarParents.size() - 1) / 2);
        const float angle = 90 - _dotsCentre + (_areDotsClockwise ? -offset : offset);
        Rectangle& place = QuickbarParents[i].setDisplayImage->GetRectangle();
        place.SetSize(glm::vec2(width / 10 * _dotSize));
        place.SetPosition(OnCircle(angle, width * _dotsOrbit));
        place.SetRotation(angle + 90);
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
    ChangeTo((CurrentParentIndex + 1) % int32_t(QuickbarParents.size()), _swipe == SwipeTransition::Clockwise,
             instantTransition);
}

void RadialQuickbar::ChangeToQuickbarSet(int32_t quickbarIndex, bool instantTransition)
{
    const int32_t target = std::clamp(quickbarIndex, 0, std::max(int32_t(QuickbarParents.size()) - 1, 0));
    if (Transitioning || target == CurrentParentIndex) return;
    ChangeTo(target, (_swipe == SwipeTransition::Clockwise) != (target < CurrentParentIndex), instantTransition);
}

void RadialQuickbar::ChangeTo(int32_t target, bool isClockwise, bool isInstant)
{
    _outgoing = std::exchange(CurrentParentIndex, target);
    _sense = isClockwise ? -1 : 1;
    Transitioning = true;
    SelectDot(size_t(_outgoing), false);
    SelectDot(size_t(target), true);
    QuickbarParents[size_t(target)].transform->Host()->SetActive(true);
    Turn(0);
    if (isInstant || !IsActive()) FinishTransition();
}

void RadialQuickbar::Turn(float share)
{
    if (share >= 1) return FinishTransition();
    _turned = share;
    const QuickbarParent &from = QuickbarParents[size_t(_outgoing)], &to = QuickbarParents[size_t(CurrentParentIndex)];
    from.transform->SetRotation(_sense * 180 * share);
    to.transform->SetRotation(_sense * 180 * (share - 1));
    from.canvasGroup->Alpha = 1 - share;
    to.canvasGroup->Alpha = share;
}

void RadialQuickbar::FinishTransition()
{
    if (std::exchange(Transitioning, false)) ShowCurrentSet();
}

void RadialQuickbar::Update(float dt)
{
    if (Transitioning) Turn(_seconds > 0 ? _turned + dt / _seconds : 1);
    if (!_relative) return;
    const Rectangle& relative = Rectangle::GetOrAdd(*_relative);
    if (IsMoved(relative.Size() - _relativeSize) || IsMoved(relative.WorldPosition() - _relativePosition))
        UpdateQuickbarPositioning();
}
}
