#pragma once
#include "screens/items/BagItemSnapshot.h"
#include "screens/market/PopupOfflineShop.h"
#include "ui/InputField.h"
#include "ui/PopupDialogs.h"

namespace GameMain
{
// The player's own offline shop, both while it is being set up and while it is open.
class PopupOfflineShopBuilder final : public OfflineShopWindow
{
public:
    void InitializeMenu() override;
    void Created() override;
    void Started() override { RefreshShop(); }
    void Widgets(auto&& bind)
    {
        ShopWindow::Widgets(bind);
        bind("ShopInventory/Header/InputShopTitle", _inputTitle);
        bind("ShopInventory/Time", _time);
        bind("ShopInventory/Time/Left", _textRemainTime);
        bind("ShopInventory/Capacity", _textSlotCapacity);
        bind("Buttons/ButtonShopSell", _buttonShopSell);
        bind("Buttons/ButtonShopPrice", _buttonShopPrice);
        bind("Buttons/ButtonShopDelete", _buttonShopDelete);
        bind("Dialogs/MoneyDialog", _popupDialogMoney);
        bind("Dialogs/ConfirmDialog", _confirmDialog);
        bind("Dialogs/PriceDialog", _priceDialog);
    }

private:
    static constexpr size_t _maxItemCount = 20;
    static constexpr int64_t MaxPrice = 2'000'000'000;

    void RefreshShop();
    void UpdateControls(); // for an open shop, or for one that is being set up
    void ShowCapacity(size_t count);
    void ClearSelection() override;
    void SelectOffer(int32_t cell) override;
    void SelectBagItem(int32_t pageCell, int32_t cell); // pageCell: index of the cell on the shown page of the bag
    void Confirm(std::string_view question, ClickAction action);
    void OpenShop();

    // ---- offers (PopupOfflineShopOffers.cpp)
    void AddItem();
    int64_t SuggestPrice(const GameItemData& item) const;
    bool CheckPrice(const MetaData::ItemData& kind, uint64_t price); // shows an error if the price is too low
    void OfferItem(const BagItemSnapshot& stack, uint64_t price);
    void AskToRemove();
    void AskForPrice(uint64_t initialPrice, int64_t maxPrice, std::function<void(uint64_t)> onEntered);
    void OpenPriceDialog();
    bool ChangePrice(const CustomSlot& offer, uint32_t itemId, uint64_t oldPrice, uint64_t newPrice);

    BagItemSnapshot _selectedBagItem; // empty while an offer of the shop is selected
    Ref<InputField> _inputTitle;
    Ref<Object> _time;
    Ref<Label> _textRemainTime, _textSlotCapacity;
    Ref<Button> _buttonShopOpen, _buttonShopClose; // in the header of the surrounding window; null until it adds them
    Ref<Button> _buttonShopSell, _buttonShopPrice, _buttonShopDelete;
    Ref<UI::Dialogs::PopupDialogMoney> _popupDialogMoney;
    Ref<UI::Dialogs::PopupDialogInfo> _confirmDialog;
    Ref<OfferDialog> _priceDialog;
};
}
