#pragma once
#include "screens/character/RadialQuickbar.h"

namespace GameMain
{
// A quick bar with the button that changes to its next page. This template is for players on foot; the template
// QuickBarRide, with the same component, has the slots for riders.
class PanelQuickBar final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Character/QuickBar";

    void CycleQuickBar() { _quickBar->CycleQuickbarSets(false); }
    void Created() override
    {
        _quickBarCycleButton->Clicked.Add(*this, [this] { CycleQuickBar(); });
    }
    void Widgets(auto&& bind)
    {
        bind("Bar", _quickBar);
        bind("ButtonCycle", _quickBarCycleButton);
    }

private:
    Ref<RadialQuickbar> _quickBar;
    Ref<Button> _quickBarCycleButton;
};
}
