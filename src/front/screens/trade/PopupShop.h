#pragma once
#include "screens/items/BagItemSnapshot.h"
#include "screens/items/RequestGuard.h"
#include "screens/trade/ShopWindow.h"
#include "ui/Slider.h"

namespace GameMain
{
// The window of a trader. A second tap on an offer buys it. A tap on an item of the bag marks it for sale.
class PopupShop final : public ShopWindow
{
public:
    void ShowCurrentTrader(); // also while the window is open, if another trader follows

    void Created() override;
    void Update(float) override;
    void Destroyed() override;
    void Widgets(auto&& bind)
    {
        ShopWindow::Widgets(bind);
        bind("Buttons/ButtonBuy", _buttonBuy);
        bind("Buttons/ButtonSell", _buttonSell);
        bind("Dialogs/WarningDialog", _warningDialog);
        bind("Dialogs/WarningDialog/Background/Content", _textWarning);
        bind("Dialogs/WarningDialog/Background/Warning", _warningBonus);
        bind("Dialogs/WarningDialog/Background/Warning/Text", _textWarningBonus);
        bind("Dialogs/CountDialog", _countDialog);
        bind("Dialogs/CountDialog/Background/Item", _slotCount);
        bind("Dialogs/CountDialog/Background/Content", _textCountDialog);
        bind("Dialogs/CountDialog/Background/Amount/Count", _textCount);
        bind("Dialogs/CountDialog/Background/Amount/MaxCount", _textMaxCount);
        bind("Dialogs/CountDialog/Background/Amount/Slider", _sliderCount);
    }

private:
    void AddSlotHandlers();
    void SubscribeToModel();
    void ShowKeeper();
    void RefreshShop();
    void RefreshButtons();
    void ClearSelection();

    void OnShopItemSelected(int32_t cell);
    void SelectShopItem(int32_t cell);
    void Buy();

    void SelectBagItem(int32_t cell);
    void OnBagRefreshed();
    void RemoveOutdatedMarks();
    void ShowMarks();
    void ConfirmSale(); // opens the dialog for the count of a single stack, or for all marked items
    void ShowSellCount();
    void OpenWarningDialog();
    void CloseDialogs();
    void Sell();

    static constexpr int32_t _tabIndex = 0; // the only tab that is shown
    RequestGuard _purchase;
    BagItemSnapshot _selectedBagItem;                   // empty while an offer of the shop is selected
    std::vector<BagItemSnapshot> _selectedSellItemList; // items marked for sale, in this order
    int32_t _sellItemCount = 0;                         // how many to sell of a single stack; 0 = all
    bool _hasEnded = false;                             // the server has ended the trade

    Ref<Button> _buttonBuy, _buttonSell;
    Ref<Object> _warningDialog, _warningBonus, _countDialog;
    Ref<Label> _textWarning, _textWarningBonus, _textCountDialog, _textCount, _textMaxCount;
    Ref<UISlot> _slotCount;
    Ref<Slider> _sliderCount;
};
}
