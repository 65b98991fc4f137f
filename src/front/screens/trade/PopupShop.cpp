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
        if (!_shop->Selected()) ClearSelection(); // a selected offer stays, to be bought again
    });
    _inventory->EventBagRefreshed.Add(*this, [this] { OnBagRefreshed(); });

    SetClicks(*_buttonBuy, *this, {[this] { Buy(); }});
    SetClicks(*_buttonSell, *this, {[this] { AskToSell(); }});
    for (const Ref<Object>& dialog : {_countDialog, _warningDialog})
    {
        SetClicks(*dialog->Find("Background/Buttons/ButtonOk")->Get<Button>(), *this, {[this] { Sell(); }});
        SetClicks(*dialog->Find("Background/Buttons/ButtonCancel")->Get<Button>(), *this,
                  {[this] { HideQuestions(); }});
    }
    _sliderCount->Changed.Add(*this, [this](float count) {
        _sellItemCount = int32_t(count);
        ShowSellCount();
    });

    ShopEvents::Instance().EventShopEnd.Add(*this, [this] { _hasEnded = true; });
    ShopEvents::Instance().EventShopRefresh.Add(*this, [this] { RefreshShop(); });
    ShopEvents::Instance().EventShopError.Add(*this, [this](const std::string& code) {
        _purchase.Answered();
        _errorDialog->Show(TR::LocalizeGame("SHOP_" + code));
    });
    ItemEvents::Instance().EventRefreshInventory.Add(*this, [this] {
        _purchase.Answered(EventSystem::TimeToSee);
        _inventory->RefreshBagSlotWindow();
    });
    ItemEvents::Instance().EventHighlightItem.Add(*this,
                                                  [this](EnumWindow, uint16_t cell) { _inventory->ShowNew(cell); });
    Begin();
}

// Closes the window a frame later, as the next trader may follow at once.
void PopupShop::Update(float)
{
    if (_hasEnded && m_iPopupMain) m_iPopupMain->OnClickClosePopup();
}

void PopupShop::Destroyed()
{
    if (GameShop::Instantiated()) GameShop::Instance().Close();
    if (GameNetworkStream::Instantiated() && !_hasEnded)
        GameRequests::Instance().SendShopEndPacket(); // would end the next trade
}

void PopupShop::Begin()
{
    _hasEnded = false;
    HideQuestions();
    _selectedSellItemList.clear();
    ShowKeeper();
    GameShop::Instance().Open(false, false);
    ClearSelection();
    RefreshShop();
    _inventory->RefreshBagSlotWindow();
}

void PopupShop::ShowKeeper()
{
    const Ref<IGameEntity> keeper = CharacterManager::Instance().GetEntity(GameShop::Instance().GetShopNpcVID());
    if (keeper) _shop->SetTitle(Escape(keeper->GetName()));
    _keeper->ShowCopy(keeper, keeper && keeper->IsPC() ? TYPE_PC : TYPE_NPC); // players can trade, too
}

// ---- buying

void PopupShop::RefreshShop()
{
    const GameShop& shop = GameShop::Instance();
    _shop->Clear();
    for (int32_t place = 0; place < GameShop::TabSize; ++place)
    {
        const int32_t index = _tabIndex * GameShop::TabSize + place;
        const GameItemData item{.Vnum = shop.GetItemId(index),
                                .Count = std::max<uint8_t>(shop.GetItemCount(index), 1),
                                .Sockets = {},
                                .Attr = {}};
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
    if (_shop->SelectedCell() != cell)
        _purchase = {}; // another offer than before
    else if (_tooltip->GetPanel()->Active())
        Buy(); // if the tooltip was closed, the tap only reopens it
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
    // Such as potions; a second sword is rarely wanted.
    const bool isBoughtInNumbers = kind && kind->HasFlag(ITEM_FLAG_STACKABLE);
    if (isBoughtInNumbers || _purchase.TryBegin()) GameRequests::Instance().SendShopBuyPacket(offer->Cell);
}

// ---- selling

void PopupShop::SelectBagItem(int32_t cell)
{
    ClearSelection();
    if (std::erase_if(_selectedSellItemList, [&](const BagItemSnapshot& mark) { return mark.Cell == cell; }))
        return ShowMarks(); // a second tap removes the mark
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
    DropChangedMarks();
    ShowMarks();
}

// Removes the marks of bag cells that have another item by now, and closes a question about them.
void PopupShop::DropChangedMarks()
{
    if (std::erase_if(_selectedSellItemList, [](const BagItemSnapshot& mark) { return !mark.IsStillThere(); }))
        HideQuestions();
}

void PopupShop::ShowMarks()
{
    UIGridSlotList& grid = *_inventory->GetGridSlot();
    for (int32_t local = 0; local < UIInventory::PageSize; ++local)
        grid.DeselectSellSlotEffect(local);
    for (const BagItemSnapshot& mark : _selectedSellItemList)
        if (mark.Cell / UIInventory::PageSize == _inventory->GetInventoryPage())
            grid.SelectSellSlotEffect(mark.Cell % UIInventory::PageSize);
    RefreshButtons();
}

void PopupShop::AskToSell()
{
    DropChangedMarks();
    if (_selectedSellItemList.empty()) return ShowMarks();
    const auto count = int32_t(GamePlayer::Instance().GetItemCount(_selectedSellItemList.front().Cell));
    if (_selectedSellItemList.size() > 1 || count < 2) return OpenWarningDialog();

    _sliderCount->SetRange(1, float(count), true);
    _sliderCount->SetQuiet(float(count));
    _sellItemCount = count;
    _slotCount->SetItem(int32_t(_selectedSellItemList.front().Item.Vnum), 0, false);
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
    int64_t sum = 0;
    bool hasBonus = false;
    for (const BagItemSnapshot& mark : _selectedSellItemList)
    {
        sum += GamePlayer::Instance().GetItemSellPrice(ItemPos(mark.Cell));
        hasBonus |= mark.Item.HasAnyAttribute();
    }
    _sellItemCount = 0;
    _textWarning->SetText(TR::LocalizeInterface("SALE_ITEM_COUNT", _selectedSellItemList.size()) + "<br>" +
                          TR::LocalizeInterface("SALE_ITEM_PRICE_SUM", ToMoneyStr(sum)) + "<br><br>" +
                          TR::LocalizeGame("SELL_ITEM_WARNING") + "<br>");
    _warningBonus->SetActive(hasBonus);
    _textWarningBonus->SetText(hasBonus ? TR::LocalizeGame("SELL_ITEM_WARNING2") : "");
    _warningDialog->SetActive(true);
}

void PopupShop::HideQuestions()
{
    _countDialog->SetActive(false);
    _warningDialog->SetActive(false);
}

void PopupShop::Sell()
{
    DropChangedMarks();
    HideQuestions();
    for (const BagItemSnapshot& mark : std::exchange(_selectedSellItemList, {}))
    {
        const auto all = int32_t(GamePlayer::Instance().GetItemCount(mark.Cell));
        GameRequests::Instance().SendShopSellPacket(
            mark.Cell, uint8_t(_sellItemCount ? std::min(_sellItemCount, all) : std::max(all, 1)), INVENTORY);
    }
    ClearSelection();
    ShowMarks();
}
}
