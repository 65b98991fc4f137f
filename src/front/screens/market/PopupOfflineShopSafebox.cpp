#include "screens/market/PopupOfflineShopSafebox.h"
#include "locale/TR.h"
#include "model/GameOfflineShop.h"
#include "model/events/ShopEvents.h"
#include "screens/market/OfflineShops.h"
#include "session/GameNetworkStream.h"
#include "session/GameRequests.h"

namespace GameMain
{
void PopupOfflineShopSafebox::Created()
{
    OfflineShopWindow::Created();
    _shop->SetTitle(TR::LocalizeInterface("SAFE_TITLE"));
    _shop->EmptyCellTapped.Add(*this, [this] { ClearSelection(); });
    SetClickActions(*_buttonShopDelete, *this, {[this] { TakeItem(); }});
    SetClickActions(*_buttonTakeMoney, *this, {[this] { TakeMoney(); }});
    ShopEvents::Instance().EventRefreshSafeboxOfflineShop.Add(*this, [this] { RefreshSafebox(); });
    ClearSelection();
}

void PopupOfflineShopSafebox::Activated() { GameRequests::Instance().SendOfflineShopSafeboxOpen(); }
void PopupOfflineShopSafebox::Deactivated()
{
    if (GameNetworkStream::Instantiated()) GameRequests::Instance().SendOfflineShopSafeboxClose();
}

void PopupOfflineShopSafebox::RefreshSafebox()
{
    const GameShopSafebox& safebox = GameOfflineShop::Instance().GetSafebox();
    _textGoldAmount->SetText(ToMoneyStr(safebox.Gold));
    _buttonTakeMoney->Interactable = safebox.Gold != 0;
    _shop->Clear();
    for (size_t i = 0; i < safebox.Items.size(); ++i)
        _shop->Add(i, safebox.Items[i].Item.ToGameItemData());
    _shop->Show();
    if (_shop->SelectedCell() < 0) ClearSelection(); // also hides the tooltip of an item that is gone
}

void PopupOfflineShopSafebox::ClearSelection()
{
    OfflineShopWindow::ClearSelection();
    _buttonShopDelete->Host()->SetActive(false);
}

void PopupOfflineShopSafebox::SelectOffer(int32_t cell)
{
    OfflineShopWindow::SelectOffer(cell);
    _buttonShopDelete->Host()->SetActive(true);
}

void PopupOfflineShopSafebox::TakeItem()
{
    const std::vector<OfflineshopSafeboxItem>& items = GameOfflineShop::Instance().GetSafebox().Items;
    const CustomSlot* chosen = _shop->Selected();
    if (chosen && chosen->Cell < items.size()) GameRequests::Instance().SendOfflineShopTakeItem(items[chosen->Cell].Id);
    ClearSelection();
}

void PopupOfflineShopSafebox::TakeMoney()
{
    const uint64_t gold = GameOfflineShop::Instance().GetSafebox().Gold;
    if (!gold) return;
    _popupDialogMoney->Host()->SetActive(true); // must come first: activation creates the widgets
    _popupDialogMoney->SetTitle(TR::LocalizeInterface("SHOP_TAKE_GOLD"));
    const auto take = [](uint64_t amount) {
        if (amount) GameRequests::Instance().SendOfflineShopTakeMoney(amount);
    };
    _popupDialogMoney->Initialize(take, /*actionCancel=*/{}, /*initialAmount=*/0, /*max=*/int64_t(gold));
}
}
