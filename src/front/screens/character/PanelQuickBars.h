#pragma once
#include "runtime/Routine.h"

namespace GameMain
{
ENUMERATION(EnumQuickbarState, int32_t, Normal, Horse, Mining, Fishing)

// Shows the quick bar that fits the player: on foot, on horseback, with a pickaxe or with a fishing rod. Checks this
// ten times a second.
class PanelQuickBars final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Character/QuickBars";

    void StartRefreshing() // call it when the player has entered the world
    {
        Restart(_enumeratorRefreshQuickbar, *this, RefreshQuickbar());
    }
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
    static EnumQuickbarState GetState();
    void Show(EnumQuickbarState state) const;
    Routine RefreshQuickbar();

    std::array<Ref<Object>, 4> _quickbars; // by EnumQuickbarState
    Ref<Object> _goFish1, _goFish2;        // buttons to cast the line, in place of those to attack
    RoutineHandle _enumeratorRefreshQuickbar;
};
}
