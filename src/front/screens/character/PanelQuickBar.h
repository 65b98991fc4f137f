#pragma once
#include "screens/character/RadialQuickbar.h"

namespace GameMain
{
// The quick bar with the button that turns its pages. Its layout is for players on foot; QuickBarRide has the slots for
// riders.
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
