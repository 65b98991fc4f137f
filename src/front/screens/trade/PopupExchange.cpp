#include "screens/trade/PopupExchange.h"
#include "core/UIExtensions.h"
#include "locale/TR.h"
#include "model/GamePlayer.h"
#include "model/ItemManager.h"
#include "model/events/ExchangeEvents.h"
#include "model/events/ItemEvents.h"
#include "model/events/PopupEvents.h"
#include "runtime/Numbers.h"
#include "session/GameRequests.h"
#include "ui/Clicks.h"
#include "ui/EventSystem.h"
#include "ui/slots/MouseController.h"

namespace GameMain
{
void PopupExchange::Created()
{
    _inventory->SetInventoryFlag(EnumInventoryFlag::INVENTORY_FLAG_EXCHANGE);
    _inventory->SetRestrictUse(true);
    _inventory->UseSlotEvent.Add(*this, [this](int32_t cell) { OfferFromBag(cell); });
    _inventory->EventBagRefreshed.Add(*this, [this] { DisableOfferedItems(); });
    _inventory->OverInItemEvent.Add(*this, [this](int32_t cell) {
        const auto describe = [&] {
            _tooltip->SetInventoryItem(cell, INVENTORY);
            _tooltip->AppendDescription(TR::LocalizeGame("EXCHANGE_TAP_TWICE"), UITooltip::CONDITION_COLOR);
            _tooltip->ShowTooltip();
        };
        ShowTooltip(describe, *_inventory->GetGridSlot(), UIInventory::InventoryGlobalSlotPosToLocalSlotPos(cell));
    });
    _inventory->OverOutItemEvent.Add(*this, [this] { ClearSelection(); });
    AddOfferHandlers(_self->Slots(), &UITooltip::SetExchangeOwnerItem);
    AddOfferHandlers(_target->Slots(), &UITooltip::SetExchangeTargetItem);
    // The player can add items only to the own offer.
    _self->Slots().SetSelectEmptySlotEvent(*this, [this](int32_t cell) { DropOnOffer(cell); });
    _tooltip->OnClose = [this] { _tooltip->SetPanelActive(false); };

    SetClickActions(*_buttonGold, *this, {[this] { OfferGold(); }});
    SetClickActions(*_buttonAccept, *this, {[this] { Accept(); }});
    SetClickActions(*_buttonClose, *this, {[this] {
        GameRequests::Instance().SendExchangeEndPacket();
        Host()->SetActive(false);
    }});
    SubscribeToModel();
}

void PopupExchange::SubscribeToModel()
{
    ExchangeEvents& events = ExchangeEvents::Instance();
    events.EventExchangeAccept.Add(*this, [this](bool isAccepted, bool isMe) {
        Side(isMe).SetAccepted(isAccepted);
        if (isMe) _buttonAccept->Interactable = !isAccepted; // after a change, the player has to accept again
    });
    events.EventExchangeGoldAdd.Add(*this, [this](uint32_t, bool isMe) {
        Side(isMe).ShowGold(GameExchange::Instance().Side(isMe));
        ShowChange(isMe);
    });
    events.EventExchangeItemAdd.Add(*this, [this](uint32_t cell, bool isMe) { OnItemAdded(int32_t(cell), isMe); });
    events.EventExchangeItemDel.Add(*this, [this](uint32_t cell, bool isMe) { OnItemRemoved(int32_t(cell), isMe); });
    ItemEvents::Instance().EventRefreshInventory.Add(*this, [this] {
        if (IsActive()) _inventory->RefreshBagSlotWindow();
    });
}

void PopupExchange::AddOfferHandlers(UIGridSlotList& grid, void (UITooltip::*describe)(int32_t cell))
{
    const auto refuseDrop = [this](int32_t) {
        ClearSelection();
        if (MouseController::Instance().IsAttached()) UIInventory::ShowDoesntFitError();
        MouseController::Instance().DetachObject();
    };
    grid.SetSelectItemSlotEvent(*this, refuseDrop);
    grid.SetSelectEmptySlotEvent(*this, refuseDrop);
    grid.SetOverOutItemEvent(*this, [this] { ClearSelection(); });
    grid.SetOverInItemEvent(*this, [this, &grid, describe](int32_t cell) {
        const auto describeCell = [&] { ((*_tooltip).*describe)(cell); };
        ShowTooltip(describeCell, grid, cell);
    });
}

void PopupExchange::Activated()
{
    _customInventorySelf.Clear();
    _offeredFrom.fill({});
    _reservedCells = {};
    ClearSelection();
    _inventory->RefreshBagSlotWindow();
}

void PopupExchange::Deactivated()
{
    if (GameExchange::Instantiated()) GameExchange::Instance().Clear();
    _preview->Clear();
    _tooltip->HidePanel();
}

void PopupExchange::Open()
{
    Host()->SetActive(true); // must come first: activation creates the widgets
    Init();
    // Ignores taps for a moment. It is longer for a trade that the player hasn't requested, which may open in a fight.
    const bool isExpected = GameExchange::Instance().IsRequester;
    EventSystem::Current()->CancelPresses(*Host(), isExpected ? EventSystem::ExpectedContentDelay
                                                              : EventSystem::UnexpectedContentDelay);
}

void PopupExchange::Init()
{
    const GameExchange& exchange = GameExchange::Instance();
    const auto guildOf = [](const Ref<IGameEntity>& entity) { return entity ? entity->GetGuildID() : 0; };
    const Ref<IGameEntity> partner = CharacterManager::Instance().GetEntity(exchange.Target.Name);
    _target->ShowAll(exchange.Target, guildOf(partner));
    _self->ShowAll(exchange.Self, guildOf(CharacterManager::Instance().GetMainEntity()));
    _buttonAccept->Interactable = true;
    _preview->ShowCopy(partner, TYPE_PC);
    _tooltip->HidePanel();
}

// ---- tooltips

void PopupExchange::ShowTooltip(const std::function<void()>& describe, UIGridSlotList& grid, int32_t cell)
{
    if (MouseController::Instance().IsAttached()) return;
    ClearSelection();
    _tooltip->SetPanelActive(true);
    describe();
    _tooltip->ScrollToTop();
    grid.SelectSlotEffect(cell);
}

void PopupExchange::ClearSelection()
{
    _tooltip->HidePanel();
    _inventory->DeselectAllEffectSlot();
    _self->DeselectAll();
    _target->DeselectAll();
}

// ---- the player's offer

void PopupExchange::OfferFromBag(int32_t bagCell)
{
    const ItemPos item(bagCell);
    const MetaData::ItemData* kind = ItemManager::Get(GamePlayer::Instance().GetItemIndex(item));
    if (kind) RequestOffer(item, kind->Size); // the bag has disabled items that can't be given away
}

void PopupExchange::DropOnOffer(int32_t cell)
{
    ClearSelection();
    MouseController& mouse = MouseController::Instance();
    const EnumWindow window = SlotTypeToInventoryType(mouse.GetAttachedSlotType());
    const ItemPos item(window, mouse.GetAttachedSlotNumber());
    const bool hasItem = mouse.IsAttached() && mouse.GetAttachedItemIndex() && window != RESERVED_WINDOW;
    mouse.DetachObject();
    if (!hasItem) return;
    const MetaData::ItemData* kind = ItemManager::Get(GamePlayer::Instance().GetItemIndex(item));
    if (kind && !kind->IsAntiFlag(ANTI_GIVE)) RequestOffer(item, kind->Size, cell);
}

void PopupExchange::RequestOffer(ItemPos item, uint8_t height, int32_t preferredCell)
{
    const int32_t cell = _reservedCells.Reserve(_customInventorySelf, height, preferredCell);
    if (cell >= 0) _offeredFrom[size_t(cell)] = item;
    // Without a free cell, -1 becomes 255, and the server refuses the item.
    GameRequests::Instance().SendExchangeItemAddPacket(item, uint8_t(cell));
}

void PopupExchange::OfferGold()
{
    if (GameExchange::Instance().Self.Gold)
        return PopupEvents::Instance().OnErrorMessage(TR::LocalizeGame("EXCHANGE_CANT_EDIT_MONEY"));
    const auto close = [] { ExchangeEvents::Instance().OnDialogMoneyClose(); };
    const auto offer = [close](uint64_t amount) {
        GameRequests::Instance().SendExchangeGoldAddPacket(Saturate<uint32_t>(amount));
        close();
    };
    constexpr uint64_t InitialAmount = 0;
    const auto maxAmount = int64_t(GamePlayer::Instance().GetGoldAmount());
    ExchangeEvents::Instance().OnDialogMoneyOpen(offer, close, InitialAmount, maxAmount);
}

void PopupExchange::Accept()
{
    _self->SetAccepted(true);
    _buttonAccept->Interactable = false;
    GameRequests::Instance().SendExchangeAcceptPacket();
}

// ---- changes from the server

void PopupExchange::ShowChange(bool isMe)
{
    Side(isMe).HighlightChange();
    // The player mustn't accept an offer by accident that the partner has just changed.
    if (!isMe) EventSystem::Current()->CancelPresses(*_buttonAccept->Host(), EventSystem::UnexpectedContentDelay);
}

void PopupExchange::OnItemAdded(int32_t cell, bool isMe)
{
    const Trade& trade = GameExchange::Instance().Side(isMe);
    Side(isMe).RefreshCell(trade, cell);
    Side(isMe).Slots().RefreshSlot();
    ShowChange(isMe);
    if (!isMe) return;
    const TradeItem* item = trade.GetItem(uint32_t(cell));
    const MetaData::ItemData* kind = item ? ItemManager::Get(item->ItemId) : nullptr;
    if (!kind) return;
    _customInventorySelf.AddItem(uint16_t(cell), uint16_t(cell), item->ToGameItemData(), kind->Size);
    _inventory->RefreshBagSlotWindow();
}

void PopupExchange::OnItemRemoved(int32_t cell, bool isMe)
{
    Side(isMe).RefreshCell(GameExchange::Instance().Side(isMe), cell);
    Side(isMe).Slots().RefreshSlot();
    ShowChange(isMe);
    if (!isMe) return;
    _customInventorySelf.RemoveItem(cell);
    _inventory->RefreshBagSlotWindow();
}

// Offered items stay in the bag until the trade ends. Disables their slots, so that they aren't offered again.
void PopupExchange::DisableOfferedItems()
{
    for (size_t cell = 0; cell < _offeredFrom.size(); ++cell)
    {
        const ItemPos item = _offeredFrom[cell];
        const bool isOffered = _customInventorySelf.GetDstSlot(int32_t(cell));
        if (!isOffered || item.WindowType != INVENTORY) continue;
        if (item.Cell / UIInventory::PageSize == _inventory->GetInventoryPage())
            _inventory->GetGridSlot()->GetSlot(item.Cell % UIInventory::PageSize)->DisableSlot();
    }
}
}
