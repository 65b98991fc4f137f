#pragma once
#include "model/GameCollection.h"
#include "screens/crafts/BagPicker.h"

namespace GameMain
{
// Asks the player to confirm that a piece of the only matching stack is handed in for a collection.
class DialogCollectionAdd final : public Component
{
public:
    void SetItem(const CollectionItemData& item); // opens the dialog for an item of a collection

    void Created() override;
    void Widgets(auto&& bind)
    {
        bind("Background/Tooltip/Item", _slot);
        bind(UITooltip::PathBelow("Background/Tooltip"), _tooltip);
        bind("Background/Buttons/ButtonOk", _buttonOk);
        bind("Background/Buttons/ButtonCancel", _buttonCancel);
    }

private:
    void Confirm();

    const CollectionItemData* _itemDescription = nullptr; // what the collection needs
    BagItemSnapshot _stack;
    Ref<UISlot> _slot;
    Ref<UITooltip> _tooltip;
    Ref<Button> _buttonOk, _buttonCancel;
};

// Lets the player select from which of several matching stacks a piece is handed in.
class DialogCollectionSelectItem final : public BagPicker
{
public:
    void SetItem(const CollectionItemData& item) { _item = &item; } // call it before the dialog is shown

    void Created() override;
    void Activated() override;
    void Widgets(auto&& bind)
    {
        bind("BackgroundSelectedItem/Required", _requiredPanel);
        bind("BackgroundSelectedItem/Required/Item", _requiredSlot);
        bind(UITooltip::PathBelow("BackgroundSelectedItem/Required"), _requiredTooltip);
        bind("BackgroundSelectedItem/Bag", _inventory);
        bind("BackgroundSelectedItem/Content/ItemDisplay", _selectedPanel);
        bind("BackgroundSelectedItem/Content/ItemDisplay/Item", _selectedSlot);
        bind(UITooltip::PathBelow("BackgroundSelectedItem/Content/ItemDisplay"), _selectedTooltip);
        bind("BackgroundSelectedItem/Content/TextMessage", _textMessage);
        bind("BackgroundSelectedItem/Buttons/ButtonOk", _buttonOk);
        bind("BackgroundSelectedItem/Buttons/ButtonCancel", _buttonCancel);
    }

private:
    void ShowSelected(bool isSelected) override;
    void Confirm();

    const CollectionItemData* _item = nullptr; // what the collection needs
    Ref<Object> _requiredPanel, _selectedPanel, _textMessage;
    Ref<UISlot> _requiredSlot, _selectedSlot;
    Ref<UITooltip> _requiredTooltip, _selectedTooltip;
    Ref<Button> _buttonOk, _buttonCancel;
};

GameItemData MakeSample(const CollectionItemData& item); // returns a single piece, for its tooltip
bool Matches(const CollectionItemData& needed, const GameItemData& item);
}
