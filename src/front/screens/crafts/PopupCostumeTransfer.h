#pragma once
#include "screens/crafts/BagPicker.h"

namespace GameMain
{
// The list in which the player selects a costume for PopupCostumeTransfer.
class PopupSelectCostumeItem final : public BagPicker
{
public:
    std::function<void(uint8_t /*bagCell*/)> OnSelectedItem; // the player has confirmed the selection

    void ShowSelect(); // opens at the first page

    void Created() override;
    void Widgets(auto&& bind)
    {
        bind("Window/Bag", _inventory);
        bind("Window/Tooltip", _panel);
        bind("Window/Tooltip/Item", _slot);
        bind(UITooltip::PathBelow("Window/Tooltip"), _tooltip);
        bind("Window/ButtonSelect", _buttonSelect);
        bind("Window/Close", _buttonClose);
    }

private:
    void ShowSelected(bool isSelected) override;
    void Confirm();

    Ref<Object> _panel;
    Ref<UISlot> _slot;
    Ref<UITooltip> _tooltip;
    Ref<Button> _buttonSelect, _buttonClose;
};

// The window that moves the bonuses of one costume to another one of the same kind. The first costume is used up.
class PopupCostumeTransfer final : public Component
{
public:
    static constexpr auto Template = "UserInterface/GUI/Character/PopupCostumeTransfer";

    void Created() override;
    void Activated() override;
    void Widgets(auto&& bind)
    {
        bind("Window/Source/Item", _slotSource);
        bind(UITooltip::PathBelow("Window/Source"), _tooltipSource);
        bind("Window/Target/Item", _slotTarget);
        bind(UITooltip::PathBelow("Window/Target"), _tooltipTarget);
        bind("Window/TransferItem", _slotTransferItem);
        bind("Window/ButtonSelectSource", _buttonSelectSource);
        bind("Window/ButtonSelectTarget", _buttonSelectTarget);
        bind("Window/Buttons/ButtonOk", _buttonOk);
        bind("Window/Buttons/ButtonCancel", _buttonCancel);
        bind("Window/Close", _buttonClose);
        bind("Select", _popupSelect);
    }

private:
    void OnClickSelectSource();
    void OnClickSelectTarget();
    void RefreshSourceItem();
    void RefreshTargetItem();
    void ClearTargetItem();
    void Accept();
    void Close() { Host()->SetActive(false); }

    BagItemSnapshot _itemSource, _itemTarget; // as they were when the player selected them
    Ref<UISlot> _slotSource, _slotTarget, _slotTransferItem;
    Ref<UITooltip> _tooltipSource, _tooltipTarget;
    Ref<Button> _buttonSelectSource, _buttonSelectTarget, _buttonOk, _buttonCancel, _buttonClose;
    Ref<PopupSelectCostumeItem> _popupSelect;
};
}
