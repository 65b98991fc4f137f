#pragma once
#include "runtime/Routine.h"

namespace GameMain
{
ENUMERATION(EnumQuickbarState, int32_t, Normal, Horse, Mining, Fishing)

// Shows the quick bar for what the player is doing: walking, riding, mining or fishing. It checks ten times a second.
class PanelQuickBars final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Character/QuickBars";

    void Refresh() { Restart(_enumeratorRefreshQuickbar, *this, RefreshQuickbar()); }
    void Widgets(auto&& bind)
    {
        bind("Normal", _quickbars[0]);
        bind("Horse", _quickbars[1]);
        bind("Mining", _quickbars[2]);
        bind("Fishing", _quickbars[3]);
        bind("Fish1", _goFish1);
        bind("Fish2", _goFish2);
    }

private:
    static EnumQuickbarState StateNow();
    void Show(EnumQuickbarState state) const;
    Routine RefreshQuickbar();

    std::array<Ref<Object>, 4> _quickbars;
    Ref<Object> _goFish1, _goFish2;
    RoutineHandle _enumeratorRefreshQuickbar;
};
}
