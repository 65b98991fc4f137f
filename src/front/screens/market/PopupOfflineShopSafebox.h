#pragma once
#include "screens/market/PopupOfflineShop.h"
#include "ui/PopupDialogs.h"

namespace GameMain
{
// The earnings and returned items of the player's offline shop. The server sends them while this window is open.
class PopupOfflineShopSafebox final : public OfflineShopWindow
{
public:
    void Created() override;
    void Started() override { RefreshSafebox(); }
    void Activated() override;
    void Deactivated() override;
    void Widgets(auto&& bind)
    {
        ShopWindow::Widgets(bind);
        bind("ShopInventory/Header/Gold/Amount", _textGoldAmount);
        bind("Buttons/Row/ButtonTakeMoney", _buttonTakeMoney);
        bind("Buttons/Row/ButtonTakeItem", _buttonShopDelete);
        bind("Dialogs/MoneyDialog", _popupDialogMoney);
    }

private:
    void RefreshSafebox();
    void ClearSelection() override;
    void SelectOffer(int32_t cell) override;
    void TakeItem();
    void TakeMoney();

    Ref<Label> _textGoldAmount;
    Ref<Button> _buttonTakeMoney;
    Ref<Button> _buttonShopDelete; // despite its name, takes the selected item out
    Ref<UI::Dialogs::PopupDialogMoney> _popupDialogMoney;
};
}
