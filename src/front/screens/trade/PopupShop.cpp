#include "screens/trade/PopupShop.h"
#include "core/GameTypes.h"
#include "locale/TR.h"
#include "model/GameShop.h"
#include "model/ItemManager.h"
#include "model/events/ItemEvents.h"
#include "model/events/ShopEvents.h"
#include "session/GameNetworkStream.h"
#include "text/TextLayout.h"
#include "ui/EventSystem.h"

namespace GameMain
{
void PopupShop::Created()
{
    ShopWindow::Created();
    _inventory->SetInventoryFlag(EnumInventoryFlag::INVENTORY_FLAG_SHOP);
    AddSlotHandlers();
    SetClickActions(*_buttonBuy, *this, {[this] { Buy(); }});
    SetClickActions(*_buttonSell, *this, {[this] { ConfirmSale(); }});
    for (const Ref<Object>& dialog : {_countDialog, _warningDialog})
    {
        const Ref<Object> buttons = dialog->Find("Background/Buttons");
        SetClickActions(*buttons->Find("ButtonOk")->Get<Button>(), *this, {[this] { Sell(); }});
        SetClickActions(*buttons->Find("ButtonCancel")->Get<Button>(), *this, {[this] { CloseDialogs(); }});
    }
    _sliderCount->Changed.Add(*this, [this](float count) {
        _sellItemCount = int32_t(count);
        ShowSellCount();
    });
    SubscribeToModel();
    ShowCurrentTrader();
}

void PopupShop::AddSlotHandlers()
{
    _shop->OfferTapped.Add(*this, [this](int32_t cell) { OnShopItemSelected(cell); });
    _shop->EmptyCellTapped.Add(*this, [this] { ClearSelection(); });
    _shop->SelectionLost.Add(*this, [this] { ClearSelection(); });
    UIGridSlotList& offers = *_shop->View().GetGridSlot();
    offers.SetOverInItemEvent(*this, [this](int32_t local) {
        ClearSelection();
        SelectShopItem(_shop->View().InventoryLocalSlotPosToGlobalSlotPos(local));
    });
    offers.SetOverOutItemEvent(*this, [this] { ClearSelection(); });

    _inventory->SelectItemSlotEvent.Add(*this, [this](int32_t, int32_t cell) { SelectBagItem(cell); });
    _inventory->SelectInventoryPageEvent.Add(*this, [this](int32_t) {
        const bool isOfferSelected = _shop->Selected(); // it stays selected, to be bought again
        if (!isOfferSelected) ClearSelection();
    });
    _inventory->EventBagRefreshed.Add(*this, [this] { OnBagRefreshed(); });
}

void PopupShop::SubscribeToModel()
{
    ShopEvents::Instance().EventShopEnd.Add(*this, [this] { _hasEnded = true; });
    ShopEvents::Instance().EventShopRefresh.Add(*this, [this] { RefreshShop(); });
    ShopEvents::Instance().EventShopError.Add(*this, [this](const std::string& code) {
        _purchase.End();
        _errorDialog->Show(TR::LocalizeGame("SHOP_" + code));
    });
    ItemEvents::Instance().EventRefreshInventory.Add(*this, [this] {
        _purchase.End(EventSystem::ExpectedContentDelay);
        _inventory->RefreshBagSlotWindow();
    });
    ItemEvents::Instance().EventHighlightItem.Add(
        *this, [this](EnumWindow, uint16_t cell) { _inventory->HighlightNewItem(cell); });
}

void PopupShop::Update(float)
{
    // Not at once when the trade ends, as the next trader may follow in the same frame.
    if (_hasEnded && m_iPopupMain) m_iPopupMain->OnClickClosePopup();
}

void PopupShop::Destroyed()
{
    if (GameShop::Instantiated()) GameShop::Instance().Close();
    // If the server has ended the trade, the request would end the next one.
    if (GameNetworkStream::Instantiated() && !_hasEnded) GameRequests::Instance().SendShopEndPacket();
}

void PopupShop::ShowCurrentTrader()
{
    _hasEnded = false;
    CloseDialogs();
    _selectedSellItemList.clear();
    ShowKeeper();
    GameShop::Instance().Open(/*isPrivateShop=*/false, /*isMainPrivateShop=*/false);
    ClearSelection();
    RefreshShop();
    _inventory->RefreshBagSlotWindow();
}

void PopupShop::ShowKeeper()
{
    const Ref<IGameEntity> keeper = CharacterManager::Instance().GetEntity(GameShop::Instance().GetShopNpcVID());
    if (keeper) _shop->SetTitle(Escape(keeper->GetName()));
    const bool isPlayer = keeper && keeper->IsPC();
    _keeper->ShowCopy(keeper, isPlayer ? TYPE_PC : TYPE_NPC);
}

// ---- buying

void PopupShop::RefreshShop()
{
    const GameShop& shop = GameShop::Instance();
    _shop->Clear();
    const int32_t firstIndex = _tabIndex * GameShop::TabSize;
    for (int32_t index = firstIndex; index < firstIndex + GameShop::TabSize; ++index)
    {
        // Servers may send a count of 0 for a single item.
        const GameItemData item{.Vnum = shop.GetItemId(index),
                                .Count = std::max<uint8_t>(shop.GetItemCount(index), 1),
                                .Sockets = {},
                                .Attr = {}}; // only the tooltip shows bonuses and sockets
        _shop->Add(size_t(index), item, shop.GetItemPrice(index));
    }
    _shop->Show();
    RefreshButtons();
}

void PopupShop::RefreshButtons()
{
    _buttonBuy->Interactable = _shop->Selected() != nullptr;
    _buttonSell->Interactable = !_selectedSellItemList.empty();
}

void PopupShop::ClearSelection()
{
    _shop->Select(-1);
    _inventory->DeselectAllEffectSlot();
    _selectedBagItem = {};
    _tooltip->HidePanel();
    RefreshButtons();
}

void PopupShop::OnShopItemSelected(int32_t cell)
{
    const bool isSecondTap = _shop->SelectedCell() == cell;
    if (!isSecondTap)
        _purchase = {}; // the guard was for another offer
    else if (_tooltip->GetPanel()->Active())
        Buy(); // without a tooltip, the tap only shows it again
    SelectShopItem(cell);
}

void PopupShop::SelectShopItem(int32_t cell)
{
    const CustomSlot* offer = _shop->At(cell);
    if (!offer) return;
    ClearSelection();
    _shop->Select(cell);
    ShowTooltip([&](UITooltip& tooltip) { tooltip.SetShopItem(offer->Cell); });
    RefreshButtons();
}

void PopupShop::Buy()
{
    const CustomSlot* offer = _shop->Selected();
    if (!offer) return ClearSelection();
    const MetaData::ItemData* kind = ItemManager::Get(offer->GetItemData().Vnum);
    // Items such as potions are bought in numbers, but hardly anybody wants a second sword.
    const bool isBoughtInNumbers = kind && kind->HasFlag(ITEM_FLAG_STACKABLE);
    if (isBoughtInNumbers || _purchase.TryBegin()) GameRequests::Instance().SendShopBuyPacket(offer->Cell);
}

// ---- selling

void PopupShop::SelectBagItem(int32_t cell)
{
    ClearSelection();
    const auto isTapped = [&](const BagItemSnapshot& marked) { return marked.Cell == cell; };
    const bool wasMarked = std::erase_if(_selectedSellItemList, isTapped);
    if (wasMarked) return ShowMarks(); // a second tap only removes the mark
    _selectedBagItem = BagItemSnapshot::At(cell);
    if (_selectedBagItem.Cell < 0) return;
    _inventory->SelectEffectSlot(cell, true);
    ShowTooltip([&](UITooltip& tooltip) { tooltip.SetInventoryItem(cell, INVENTORY); });
    _selectedSellItemList.push_back(_selectedBagItem);
    ShowMarks();
}

void PopupShop::OnBagRefreshed()
{
    if (_selectedBagItem.Cell >= 0 && !_selectedBagItem.IsStillThere()) ClearSelection();
    RemoveOutdatedMarks();
    ShowMarks();
}

// Removes the marks of bag cells that hold another item by now, and closes a dialog about them.
void PopupShop::RemoveOutdatedMarks()
{
    if (std::erase_if(_selectedSellItemList, [](const BagItemSnapshot& marked) { return !marked.IsStillThere(); }))
        CloseDialogs();
}

void PopupShop::ShowMarks()
{
    UIGridSlotList& grid = *_inventory->GetGridSlot();
    for (int32_t local = 0; local < UIInventory::PageSize; ++local)
        grid.DeselectSellSlotEffect(local);
    for (const BagItemSnapshot& marked : _selectedSellItemList)
        if (marked.Cell / UIInventory::PageSize == _inventory->GetInventoryPage())
            grid.SelectSellSlotEffect(marked.Cell % UIInventory::PageSize);
    RefreshButtons();
}

void PopupShop::ConfirmSale()
{
    RemoveOutdatedMarks();
    if (_selectedSellItemList.empty()) return ShowMarks();
    const BagItemSnapshot& first = _selectedSellItemList.front();
    const auto count = int32_t(GamePlayer::Instance().GetItemCount(first.Cell));
    const bool isSingleStack = _selectedSellItemList.size() == 1 && count > 1;
    if (!isSingleStack) return OpenWarningDialog();

    _sliderCount->SetRange(1, float(count), true);
    _sliderCount->SetQuiet(float(count));
    _sellItemCount = count;
    _slotCount->SetItem(int32_t(first.Item.Vnum), 0, false);
    _textMaxCount->SetText(fmt::to_string(count));
    ShowSellCount();
    _countDialog->SetActive(true);
}

void PopupShop::ShowSellCount()
{
    if (_selectedSellItemList.empty()) return;
    const BagItemSnapshot& stack = _selectedSellItemList.front();
    const int64_t price = GamePlayer::Instance().GetItemSellPrice(ItemPos(stack.Cell), uint32_t(_sellItemCount));
    _textCount->SetText(fmt::to_string(_sellItemCount));
    _textCountDialog->SetText(
        TR::LocalizeGame("DO_YOU_SELL_ITEM2", TR::LocalizeItem(stack.Item.Vnum), _sellItemCount, ToMoneyStr(price)));
}

void PopupShop::OpenWarningDialog()
{
    int64_t priceSum = 0;
    bool hasBonus = false; // of any item
    for (const BagItemSnapshot& marked : _selectedSellItemList)
    {
        priceSum += GamePlayer::Instance().GetItemSellPrice(ItemPos(marked.Cell));
        hasBonus |= marked.Item.HasAnyAttribute();
    }
    _sellItemCount = 0;
    _textWarning->SetText(TR::LocalizeInterface("SALE_ITEM_COUNT", _selectedSellItemList.size()) + "<br>" +
                          TR::LocalizeInterface("SALE_ITEM_PRICE_SUM", ToMoneyStr(priceSum)) + "<br><br>" +
                          TR::LocalizeGame("SELL_ITEM_WARNING") + "<br>");
    _warningBonus->SetActive(hasBonus);
    _textWarningBonus->SetText(hasBonus ? TR::LocalizeGame("SELL_ITEM_WARNING2") : "");
    _warningDialog->SetActive(true);
}

void PopupShop::CloseDialogs()
{
    _countDialog->SetActive(false);
    _warningDialog->SetActive(false);
}

void PopupShop::Sell()
{
    RemoveOutdatedMarks();
    CloseDialogs();
    for (const BagItemSnapshot& marked : std::exchange(_selectedSellItemList, {}))
    {
        const auto stackCount = int32_t(GamePlayer::Instance().GetItemCount(marked.Cell));
        // A single item may have a count of 0.
        const int32_t count = _sellItemCount ? std::min(_sellItemCount, stackCount) : std::max(stackCount, 1);
        GameRequests::Instance().SendShopSellPacket(marked.Cell, uint8_t(count), INVENTORY);
    }
    ClearSelection();
    ShowMarks();
}
}
