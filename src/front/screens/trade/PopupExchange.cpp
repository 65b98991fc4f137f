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
    _inventory->EventBagRefreshed.Add(*this, [this] { LockOffered(); });
    _inventory->OverInItemEvent.Add(*this, [this](int32_t cell) {
        const auto describe = [&] {
            _tooltip->SetInventoryItem(cell, INVENTORY);
            _tooltip->AppendDescription(TR::LocalizeGame("EXCHANGE_TAP_TWICE"), UITooltip::CONDITION_COLOR);
            _tooltip->ShowTooltip();
        };
        ShowTooltip(describe, *_inventory->GetGridSlot(), UIInventory::InventoryGlobalSlotPosToLocalSlotPos(cell));
    });
    _inventory->OverOutItemEvent.Add(*this, [this] { ClearSelection(); });
    WireTooltip(_self->Slots(), &UITooltip::SetExchangeOwnerItem);
    WireTooltip(_target->Slots(), &UITooltip::SetExchangeTargetItem);
    _self->Slots().SetSelectEmptySlotEvent(*this, [this](int32_t cell) { DropOnOffer(cell); });
    _tooltip->OnClose = [this] { _tooltip->SetPanelActive(false); };

    SetClicks(*_buttonGold, *this, {[this] { OfferGold(); }});
    SetClicks(*_buttonAccept, *this, {[this] { Accept(); }});
    SetClicks(*_buttonClose, *this, {[this] {
        GameRequests::Instance().SendExchangeEndPacket();
        Host()->SetActive(false);
    }});
    WireModel();
}

void PopupExchange::WireModel()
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

void PopupExchange::WireTooltip(UIGridSlotList& grid, void (UITooltip::*describe)(int32_t))
{
    const auto letGo = [this](int32_t) {
        ClearSelection();
        if (MouseController::Instance().IsAttached()) UIInventory::TellItDoesntFit();
        MouseController::Instance().DetachObject();
    };
    grid.SetSelectItemSlotEvent(*this, letGo);
    grid.SetSelectEmptySlotEvent(*this, letGo);
    grid.SetOverOutItemEvent(*this, [this] { ClearSelection(); });
    grid.SetOverInItemEvent(*this, [this, &grid, describe](int32_t cell) {
        ShowTooltip([&] { ((*_tooltip).*describe)(cell); }, grid, cell);
    });
}

void PopupExchange::Activated()
{
    _customInventorySelf.Clear();
    _asked.fill({});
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
    // A trade that the player hasn't asked for may open in the middle of a fight: ignores taps for longer.
    EventSystem::Current()->CancelPresses(*Host(), GameExchange::Instance().IsRequester ? EventSystem::TimeToSee
                                                                                        : EventSystem::TimeToLook);
}

void PopupExchange::Init()
{
    const GameExchange& exchange = GameExchange::Instance();
    const auto guildOf = [](const Ref<IGameEntity>& entity) { return entity ? entity->GetGuildID() : 0; };
    const Ref<IGameEntity> partner = CharacterManager::Instance().GetEntity(exchange.Target.Name);
    _target->Begin(exchange.Target, guildOf(partner));
    _self->Begin(exchange.Self, guildOf(CharacterManager::Instance().GetMainEntity()));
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
    const ItemPos place(bagCell);
    if (const MetaData::ItemData* kind = ItemManager::Get(GamePlayer::Instance().GetItemIndex(place)))
        Ask(place, uint8_t(kind->Size));
}

void PopupExchange::DropOnOffer(int32_t cell)
{
    ClearSelection();
    MouseController& mouse = MouseController::Instance();
    const EnumWindow window = SlotTypeToInventoryType(mouse.GetAttachedSlotType());
    const ItemPos place(window, mouse.GetAttachedSlotNumber());
    const bool hasItem = mouse.IsAttached() && mouse.GetAttachedItemIndex() && window != RESERVED_WINDOW;
    mouse.DetachObject();
    const MetaData::ItemData* kind = hasItem ? ItemManager::Get(GamePlayer::Instance().GetItemIndex(place)) : nullptr;
    if (kind && !kind->IsAntiFlag(ANTI_GIVE)) Ask(place, uint8_t(kind->Size), cell);
}

void PopupExchange::Ask(ItemPos item, uint8_t height, int32_t wanted)
{
    const int32_t cell = _reservedCells.Reserve(_customInventorySelf, height, wanted);
    if (cell >= 0) _asked[size_t(cell)] = item;
    // Without a free cell (255), the server refuses it.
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
    ExchangeEvents::Instance().OnDialogMoneyOpen(offer, close, uint64_t(0),
                                                 int64_t(GamePlayer::Instance().GetGoldAmount()));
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
    Side(isMe).Glow();
    // Prevents accepting an offer that has just changed.
    if (!isMe) EventSystem::Current()->CancelPresses(*_buttonAccept->Host(), EventSystem::TimeToLook);
}

void PopupExchange::OnItemAdded(int32_t cell, bool isMe)
{
    const Trade& trade = GameExchange::Instance().Side(isMe);
    Side(isMe).Draw(trade, cell);
    Side(isMe).Slots().RefreshSlot();
    ShowChange(isMe);
    const TradeItem* item = trade.GetItem(uint32_t(cell));
    const MetaData::ItemData* kind = isMe && item ? ItemManager::Get(item->ItemId) : nullptr;
    if (!kind) return;
    _customInventorySelf.AddItem(uint16_t(cell), uint16_t(cell), item->ToGameItemData(), uint8_t(kind->Size));
    _inventory->RefreshBagSlotWindow();
}

void PopupExchange::OnItemRemoved(int32_t cell, bool isMe)
{
    Side(isMe).Draw(GameExchange::Instance().Side(isMe), cell);
    Side(isMe).Slots().RefreshSlot();
    ShowChange(isMe);
    if (!isMe) return;
    _customInventorySelf.RemoveItem(cell);
    _inventory->RefreshBagSlotWindow();
}

// Disables the bag cells of offered items: these stay in the bag, but can't be offered again.
void PopupExchange::LockOffered()
{
    for (size_t cell = 0; cell < _asked.size(); ++cell)
    {
        const ItemPos place = _asked[cell];
        if (!_customInventorySelf.GetDstSlot(int32_t(cell)) || place.WindowType != INVENTORY) continue;
        if (place.Cell / UIInventory::PageSize == _inventory->GetInventoryPage())
            _inventory->GetGridSlot()->GetSlot(place.Cell % UIInventory::PageSize)->DisableSlot();
    }
}
}
