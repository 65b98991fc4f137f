#include "screens/market/PopupOfflineShopBuilder.h"
#include "locale/TR.h"
#include "model/GameOfflineShop.h"
#include "model/GamePlayer.h"
#include "model/events/ItemEvents.h"
#include "model/events/ShopEvents.h"
#include "screens/market/OfflineShops.h"
#include "session/GameRequests.h"
#include "text/Encoding.h"

namespace GameMain
{
void PopupOfflineShopBuilder::InitializeMenu()
{
    _buttonShopOpen =
        AddMenuButton(TR::LocalizeGame("SHOP_OPEN"), "ui/Main/ico_shop_open.png", EnumPopupMenuButtonType::Normal,
                      [this] { Confirm("SHOP_OPEN_QUESTION", [this] { OpenShop(); }); });
    if (_buttonShopOpen) _buttonShopOpen->Style = "button.primary";
    _buttonShopClose = AddMenuButton(
        TR::LocalizeGame("SHOP_CLOSE"), "ui/Main/ico_shop_close.png", EnumPopupMenuButtonType::Normal,
        [this] { Confirm("SHOP_CLOSE_QUESTION", [] { GameRequests::Instance().SendOfflineShopClose(); }); });
    UpdateControls();
}

void PopupOfflineShopBuilder::Created()
{
    OfflineShopWindow::Created();
    _inventory->SetInventoryFlag(EnumInventoryFlag::INVENTORY_FLAG_OFFLINESHOP);
    _inventory->SetSelectItemSlotEvent(*this,
                                       [this](int32_t pageCell, int32_t cell) { SelectBagItem(pageCell, cell); });
    _inventory->SetSelectEmptySlotEvent(*this, [this](int32_t) { ClearSelection(); });
    _inventory->SetSelectInventoryPageEvent(*this, [this](int32_t) { ClearSelection(); });
    _inventory->RefreshBagSlotWindow();
    _shop->EmptyCellTapped.Add(*this, [this] { ClearSelection(); });
    SetClickActions(*_buttonShopSell, *this, {[this] { AddItem(); }});
    SetClickActions(*_buttonShopPrice, *this, {[this] { OpenPriceDialog(); }});
    SetClickActions(*_buttonShopDelete, *this, {[this] { AskToRemove(); }});
    ShopEvents::Instance().EventOfflineShopRefresh.Add(*this, [this](bool) {
        RefreshShop();
        ClearSelection();
    });
    ItemEvents::Instance().EventRefreshInventory.Add(*this, [this] {
        if (_selectedBagItem.Cell >= 0 && !_selectedBagItem.IsStillThere()) ClearSelection();
        if (GameOfflineShop::Instance().IsBuilding()) RefreshShop();
    });
    ClearSelection();
}

// ---- display

void PopupOfflineShopBuilder::UpdateControls()
{
    const GameOfflineShop& model = GameOfflineShop::Instance();
    if (_buttonShopOpen)
    {
        _buttonShopOpen->Host()->SetActive(model.IsBuilding());
        _buttonShopOpen->Interactable = !model.GetTempItems().empty();
    }
    if (_buttonShopClose) _buttonShopClose->Host()->SetActive(model.IsMyShop());
    _time->SetActive(model.IsMyShop());
    _inputTitle->Interactable = !model.IsMyShop();
    if (model.IsMyShop()) _inputTitle->SetQuiet(ShopTitle(model.GetMyShop().Shop.Name));
}

void PopupOfflineShopBuilder::RefreshShop()
{
    GameOfflineShop& model = GameOfflineShop::Instance();
    const GameShopInfo& own = model.GetMyShop();
    model.DropChangedTempItems();
    UpdateControls();
    if (model.IsMyShop())
    {
        constexpr int32_t SecondsPerMinute = 60;
        _textRemainTime->SetText(TimeHelper::SecondToDHM(int32_t(own.Shop.Duration) * SecondsPerMinute));
        ShowOffers(own.Items);
        return ShowCapacity(own.Items.size());
    }
    const auto items = model.GetTempItems();
    _shop->Clear();
    for (const OfflineshopShopItemInfo& item : items)
        if (const GameItemData* data = GamePlayer::Instance().GetItemData(item.Pos))
            _shop->Add(item.Pos, *data, int64_t(item.PriceInfo.Gold));
    _shop->Show();
    // The selected offer may be gone: hides its tooltip and disables its buttons.
    if (_shop->SelectedCell() < 0 && _selectedBagItem.Cell < 0) ClearSelection();
    ShowCapacity(items.size());
}

void PopupOfflineShopBuilder::ShowCapacity(size_t count)
{
    const std::string text = fmt::format("{}/{}", count, _maxItemCount);
    _textSlotCapacity->SetText(count < _maxItemCount ? text : "<color=#ff0000>" + text + "</color>");
}

// ---- selection

void PopupOfflineShopBuilder::ClearSelection()
{
    OfflineShopWindow::ClearSelection();
    _selectedBagItem = {};
    _inventory->DeselectAllEffectSlot();
    for (const Ref<Button>& button : {_buttonShopSell, _buttonShopPrice, _buttonShopDelete})
        button->Interactable = false;
}

void PopupOfflineShopBuilder::SelectOffer(int32_t cell)
{
    OfflineShopWindow::SelectOffer(cell);
    _buttonShopPrice->Interactable = _buttonShopDelete->Interactable = true;
}

void PopupOfflineShopBuilder::SelectBagItem(int32_t pageCell, int32_t cell)
{
    ClearSelection();
    _selectedBagItem = BagItemSnapshot::At(cell);
    if (_selectedBagItem.Cell < 0) return;
    _inventory->SelectEffectSlot(pageCell, /*isGlobal=*/false);
    ShowTooltip([cell](UITooltip& tooltip) { tooltip.SetInventoryItem(cell, INVENTORY); });
    _buttonShopSell->Interactable = true;
}

// ---- opening and closing the shop

void PopupOfflineShopBuilder::Confirm(std::string_view question, ClickAction action)
{
    _confirmDialog->Host()->SetActive(true); // must come first: activation creates the widgets
    _confirmDialog->ShowDialog(TR::LocalizeInterface("PREMIUM_PRIVATE_SHOP_TITLE"), TR::LocalizeGame(question), "OK",
                               std::move(action), "CANCEL", {});
}

void PopupOfflineShopBuilder::OpenShop()
{
    constexpr uint32_t Duration = 24 * 60; // minutes
    RefreshShop();                         // drops offers whose items have changed
    GameOfflineShop& model = GameOfflineShop::Instance();
    const auto items = model.GetTempItems();
    if (!model.IsBuilding() || items.empty()) return;
    const std::string title = Trim(_inputTitle->Value());
    if (title.empty()) return _errorDialog->Show(TR::LocalizeGame("PRIVATE_SHOP_NAME")); // asks for a name
    // The server knows the owner.
    GameRequests::Instance().SendOfflineShopCreate(
        {.OwnerId = 0, .Duration = Duration, .Name = title, .Count = uint32_t(items.size())}, items);
}
}
