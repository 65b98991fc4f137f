#pragma once
#include "core/Items.h"
#include "ui/logic/UILogicSlotList.h"
#include "ui/skills/SkillCooldown.h"

namespace GameMain
{
// A page of the quick bar as a row of eight slots, for a mouse: a click uses a slot; items and other slots can be
// dropped on it. The code that shows the bar must pass the mouse's events to WindowManager.
//
// `local` is a slot's index in this row, the global index that in the whole quick bar.
class UIActionBar final : public UILogicWindow
{
public:
    static constexpr auto Template = "UserInterface/GUI/Character/UIActionBar";

    EnumUIType UIType() const override { return EnumUIType::Empty; } // the mouse only picks the slots
    void RefreshQuickSlot();

    void Created() override;
    void Activated() override { RefreshQuickSlot(); }
    void OnUpdate() override;
    void Widgets(auto&& bind) { bind("Slots", _slot); }

private:
    void OnMouseDown(int32_t local);
    void OnMouseUp(int32_t local);
    void AddQuickSlot(int32_t local); // stores what is attached to the mouse
    void ShowTooltip(int32_t local);
    void Draw(UILogicSlot& slot, QuickSlot entry);

    Ref<UILogicGridSlotList> _slot;
    double _lastUpdateTime = 0; // ElapsedTimer, seconds
};
}
