#pragma once
#include "core/Items.h"
#include "ui/logic/UILogicSlotList.h"
#include "ui/skills/SkillCooldown.h"

namespace GameMain
{
// The first eight slots of the quick bar in a row, for a mouse: a click uses a slot; items and other slots can be
// dropped on it. The code that shows the bar must drive the window manager.
class UIActionBar final : public UILogicWindow
{
public:
    static constexpr auto Template = "UserInterface/GUI/Character/UIActionBar";

    EnumUIType UIType() const override { return EnumUIType::Empty; }
    void RefreshQuickSlot();

    void Created() override;
    void Activated() override { RefreshQuickSlot(); }
    void OnUpdate() override;
    void Widgets(auto&& bind) { bind("Slots", _slot); }

private:
    void Select(int32_t local);
    void Release(int32_t local);
    void AddQuickSlot(int32_t local);
    void ShowTooltip(int32_t local);
    void Draw(UILogicSlot& slot, QuickSlot entry);

    Ref<UILogicGridSlotList> _slot;
    double _lastUpdateTime = 0; // client's clock
};
}
