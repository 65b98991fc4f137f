#pragma once
#include "screens/character/QuickBarButton.h"
#include "ui/Canvas.h"
#include "ui/Group.h"
#include <map>

namespace GameMain
{
// The direction in which sets change. Disabled turns counter-clockwise, too.
ENUMERATION(SwipeTransition, int32_t, Clockwise, CounterClockwise, Disabled)

// Quick bar buttons on an arc. They are grouped in sets, of which one is visible; to change sets, the old one rotates
// out and the new one in. Angles are in degrees, counter-clockwise from the right; in the layout file, clockwise from
// the top.
class RadialQuickbar final : public Component
{
public:
    struct QuickbarParent // one set
    {
        Ref<Rectangle> transform;
        Ref<Group> canvasGroup;
        Ref<Image> setDisplayImage; // the dot that stands for this set; may be null
        std::vector<std::shared_ptr<RadialQuickbarButton>> QuickbarButtons;
    };
    std::vector<QuickbarParent> QuickbarParents;
    int32_t CurrentParentIndex = 0;
    bool QuickbarActive = false, Transitioning = false;
    float ButtonSize = 0; // units, set by the last layout

    void UpdateParentCanvas();        // finds the canvas that contains the bar
    void UpdateQuickbarPositioning(); // lays out all sets, and ends a transition
    void EnableQuickbar() { Show(true); }
    void DisableQuickbar() { Show(false); }
    void CycleQuickbarSets(bool instantTransition);
    void ChangeToQuickbarSet(int32_t quickbarIndex, bool instantTransition); // the index is clamped
    void AddNewQuickbarSet() { CreateNewQuickbar(); }
    void RemoveEmptyQuickbarSets();
    void ClearQuickbar(); // removes all sets but the first

    // Finds a bar by the name in its layout; null if there is none. Call() then logs a warning.
    static Ref<RadialQuickbar> GetRadialQuickbar(const std::string& name);
    template<class... A>
    static void Call(const std::string& name, void (RadialQuickbar::*operation)(A...), const A&... arguments)
    {
        const Ref<RadialQuickbar> bar = GetRadialQuickbar(name);
        if (bar)
            ((*bar).*operation)(arguments...);
        else
            Log::Warning("No quick bar is registered as \"{}\" in the scene", name);
    }

    void Created() override;
    void ParentChanged(bool) override { UpdateParentCanvas(); }
    void Update(float dt) override;
    void Deactivated() override { FinishTransition(); } // else it would block all later transitions
    static void Fields(auto& self, auto&& field)
    {
        field("Name", self._name);
        field("Relative", self._relative);
        field("Button", self._buttonTemplate);
        field("Sets", self._setCount);
        field("ButtonsInSet", self._buttonsInSet);
        field("BaseIndex", self._baseIndex);
        field("Arc", self._arc);
        field("Centre", self._centre);
        field("ButtonSize", self._buttonTenths);
        field("IconScale", self._iconScale);
        field("Orbit", self._orbit);
        field("Seconds", self._seconds);
        field("Swipe", self._swipe);
        field("Dots", self._dots);
        field("Dot", self._dotPicture);
        field("DotsCentre", self._dotsCentre);
        field("DotsApart", self._dotsApart);
        field("DotsClockwise", self._areDotsClockwise);
        field("DotsOrbit", self._dotsOrbit);
        field("DotSize", self._dotSize);
    }

private:
    void Show(bool isShown);
    void CreateNewQuickbar();
    Ref<Image> CreateDot(size_t set) const;
    void DeleteThisParent(size_t set);
    void ShowCurrentSet();
    void ArrangeButtons(const QuickbarParent& set, float radius) const;
    void ArrangeDots(float width) const;
    void SelectDot(size_t set, bool isSelected) const;
    void ChangeTo(int32_t newSet, bool isClockwise, bool isInstant);
    void ShowTransition(float progress); // 0 to 1
    void FinishTransition();

    Ref<Canvas> _parentCanvas;
    Ref<Object> _relative; // the bar covers this object; all sizes are fractions of its width
    Ref<Object> _buttonTemplate;
    Ref<Object> _dots; // parent of the dots; null without dots
    std::string _name;
    int32_t _setCount = 1, _buttonsInSet = 4;
    int32_t _baseIndex = 0;          // slot of the first button in the whole quick bar
    float _arc = 180, _centre = -45; // degrees; the sign of the centre sets the direction of the buttons
    float _buttonTenths = 2.5f;      // size in tenths of the width, as for dots
    float _iconScale = 1;            // for the additional pictures of the buttons
    float _orbit = 0.75f;            // radius as a fraction of the width, as for dots
    float _seconds = 0.25f;          // duration of a transition
    SwipeTransition _swipe = SwipeTransition::Clockwise;
    Asset<Picture> _dotPicture;
    float _dotsCentre = 0, _dotsApart = 11.25f, _dotsOrbit = 0.5f, _dotSize = 1;
    bool _areDotsClockwise = false;

    glm::vec2 _relativeSize{0}, _relativePosition{0}; // at the last layout
    int32_t _outgoing = 0;                            // index of the set that rotates out
    float _progress = 0;                              // of the transition, 0 to 1
    float _direction = 1;                             // of the transition: 1 = counter-clockwise, -1 = clockwise
};
}
