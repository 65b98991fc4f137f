#pragma once
#include "screens/items/BagItemSnapshot.h"
#include "screens/items/UITooltip.h"

namespace GameMain
{
// Asks before a stone is put into a socket of an item. Shows the item without and with the stone.
class PanelAttachRuvek final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Item/PanelAttachRuvek";

    void Show(int32_t itemRuvekPos, int32_t itemTargetPos); // bag cells of the stone and of the item

    void Created() override;
    void Widgets(auto&& bind)
    {
        bind(UITooltip::PathBelow("Window/Before"), _tooltipBefore);
        bind(UITooltip::PathBelow("Window/After"), _tooltipAfter);
        bind("Window/Before/Item", _iconBefore);
        bind("Window/After/Item", _iconAfter);
        bind("Window/Stone", _iconRuvek);
        bind("Window/Buttons/ButtonOk", _btnOk);
        bind("Window/Buttons/ButtonCancel", _btnCancel);
        bind("Window/Close", _btnClose);
    }

private:
    void Accept();
    void Close() { Host()->SetActive(false); }

    Ref<UITooltip> _tooltipBefore, _tooltipAfter;
    Ref<UISlot> _iconBefore, _iconAfter, _iconRuvek;
    Ref<Button> _btnOk, _btnCancel, _btnClose;
    BagItemSnapshot _stone, _target;
};

// Returns the sockets with the stone in the first free one that fits: a golden stone needs a gold socket, others fit
// into any.
std::array<int32_t, 3> AddStone(std::array<int32_t, 3> sockets, const MetaData::ItemData& stone);
}
