#include "screens/items/UIInventory.h"
#include "core/GameTypes.h"
#include "model/GamePlayer.h"
#include "model/ItemManager.h"
#include "model/events/CharacterEvents.h"
#include "ui/EventSystem.h"
#include "ui/ScreenPart.h"
#include "ui/slots/MouseController.h"

// The display of the bag.
namespace GameMain
{
namespace
{
using MetaData::ItemData;

constexpr int32_t WeaponCell = 220;
int32_t WornCellOf(EnumArmorSubTypes armour) // -1 for what isn't compared
{
    switch (armour)
    {
    case ARMOR_BODY: return 216;
    case ARMOR_HEAD: return 217;
    case ARMOR_FOOTS: return 218;
    case ARMOR_SHIELD: return 226;
    default: return -1;
    }
}

// Roughly the damage over time: minimum and maximum attack with the refine bonus, and the added attack speed.
int64_t Score(const ItemData& weapon, int32_t minimum, int32_t maximum)
{
    const int64_t percent = 100 + weapon.GetAffect(APPLY_ATT_SPEED).Value;
    return percent * (weapon.GetValue(minimum) + weapon.GetValue(maximum) + 2 * weapon.GetValue(5));
}

EnumItemAntiFlag Forbids(EnumInventoryFlag flag)
{
    using enum EnumInventoryFlag;
    switch (flag)
    {
    case INVENTORY_FLAG_SHOP: return ANTI_SELL;
    case INVENTORY_FLAG_SAFEBOX:
    case INVENTORY_FLAG_SAFEBOX_MALL: return ANTI_SAFEBOX;
    case INVENTORY_FLAG_OFFLINESHOP: return ANTI_MYSHOP;
    case INVENTORY_FLAG_EXCHANGE: return ANTI_GIVE;
    default: return {};
    }
}
}

void UIInventory::Created()
{
    if (!std::exchange(_initialized, true)) Initialize();
    EventSystem::Current()->Pressed.Add(*this, [this](const Ref<Object>& what) {
        if (what && IsWithin(*what, *Host())) _touchedLast = Clock::Time();
    });
}

void UIInventory::Initialize()
{
    _slotItem->SetSelectItemSlotEvent(*this, [this](int32_t local) { SelectItemSlot(local); });
    if (_isOnlySelectable)
        _slotItem->SetSelectEmptySlotEvent(*this, [this](int32_t local) { SelectEmptySlotEvent(local); });
    else
    {
        _slotItem->SetSelectEmptySlotEvent(*this, [this](int32_t local) { SelectEmptySlot(local); });
        _slotItem->SetUseSlotEvent(*this, [this](int32_t local) { UseItemSlot(local); });
        _slotItem->SetOverInItemEvent(*this, [this](int32_t local) { OverInItem(local); });
        _slotItem->SetOverOutItemEvent(*this, [this] { OverOutItemEvent(); });
    }
    for (uint8_t page = 0; page < PageCount; ++page)
    {
        _inventoryPages[page]->Clicked.RemoveAll();
        _inventoryPages[page]->Clicked.Add(*this, [this, page] { SetInventoryPage(page, _isAutoLoad); });
    }
    SetInventoryPage(0, _isAutoLoad);
    if (!_textGoldAmount || !CharacterEvents::Instantiated()) return;
    CharacterEvents::Instance().EventOnPointChange.Remove(*this);
    CharacterEvents::Instance().EventOnPointChange.Add(*this, [this](uint32_t, EnumPointTypes type, int32_t, int32_t) {
        if (type == POINT_GOLD) RefreshGoldAmount();
    });
    CharacterEvents::Instance().EventOnUpdateStatus.Remove(*this);
    // The gold may have changed on the way to another land.
    CharacterEvents::Instance().EventOnUpdateStatus.Add(*this, [this] { RefreshGoldAmount(); });
}

// ---- pages

void UIInventory::SetInventoryPage(uint8_t page, bool autoLoad)
{
    if (page < PageCount)
    {
        if (!_isCustomPageHandler)
        {
            const uint8_t before = std::exchange(_inventoryPageIndex, page);
            SetInventoryPageInteractable(before, true);
            SetInventoryPageInteractable(page, false);
        }
        SelectInventoryPageEvent(page);
    }
    if (autoLoad) RefreshBagSlotWindow();
}

int32_t PageBelowItem::TurnTo(std::span<const Ref<Button>> pages)
{
    constexpr double Resting = 0.3; // seconds; only crossing a button doesn't turn the page
    constexpr EnumSlotType Items[] = {SLOT_TYPE_INVENTORY, SLOT_TYPE_SAFEBOX, SLOT_TYPE_MALL};
    int32_t page = -1;
    if (MouseController::Instantiated() && std::ranges::count(Items, MouseController::Instance().GetAttachedSlotType()))
    {
        const auto isBelow = [finger = MouseController::Instance().Place()](const Ref<Button>& button) {
            // Not for the shown page.
            return button->Interactable && button->IsActive() && button->Place().Contains(finger);
        };
        if (const auto found = std::ranges::find_if(pages, isBelow); found != pages.end())
            page = int32_t(found - pages.begin());
    }
    if (std::exchange(_page, page) != page) _restsSince = Clock::Time();
    return Clock::Time() - _restsSince >= Resting ? page : -1;
}

void UIInventory::Update(float)
{
    if (const int32_t page = _pageBelowItem.TurnTo(_inventoryPages); page >= 0)
        SetInventoryPage(uint8_t(page), _isAutoLoad);
    _slotItem->SetUseMode(HoldsTool());
}

void UIInventory::ShowNew(int32_t cell)
{
    constexpr double Busy = 5; // seconds after the last touch
    const int32_t page = cell / PageSize;
    if (page >= PageCount) return;
    if (page != _inventoryPageIndex)
    {
        // The item would be dropped on another page.
        const bool isDragging = MouseController::Instantiated() && MouseController::Instance().IsAttached();
        if (isDragging || Clock::Time() - _touchedLast < Busy) return;
        SetInventoryPage(uint8_t(page), true);
        EventSystem::Current()->CancelPresses(*Host(), EventSystem::TimeToSee);
    }
    ActivateSlot(cell, true);
}

void UIInventory::SetInventoryPageIndex(uint8_t page)
{
    if (page < PageCount) _inventoryPageIndex = page;
}

void UIInventory::SetInventoryPageInteractable(uint8_t page, bool isInteractable)
{
    if (page >= PageCount) return;
    Button& button = *_inventoryPages[page];
    button.Interactable = isInteractable;
    button.Style = !isInteractable && page == _inventoryPageIndex ? "page.chosen" : "page";
}

void UIInventory::SetInventoryPageVisible(uint8_t page, bool isVisible)
{
    if (page < PageCount) _inventoryPages[page]->Host()->SetActive(isVisible);
}

void UIInventory::SetPageCount(int32_t count)
{
    for (int32_t page = 0; page < PageCount; ++page)
        if (page > count) _inventoryPages[page]->Interactable = false;
}

int32_t UIInventory::InventoryLocalSlotPosToGlobalSlotPos(int32_t local) const
{
    return IsFixedCell(local) ? local : local + PageSize * _inventoryPageIndex;
}

bool UIInventory::IsFixedCell(int32_t cell)
{
    const ItemPos pos(cell);
    return GamePlayer::IsEquipmentSlot(pos) || GamePlayer::IsCostumeSlot(pos) || GamePlayer::IsBeltInventorySlot(pos);
}

// ---- cells

void UIInventory::RefreshBagSlotWindow()
{
    _slotItem->SetFirstCell(_inventoryPageIndex * PageSize);
    if (!GamePlayer::Instantiated()) return;
    for (int32_t local = PageSize - 1; local >= 0; --local)
        DrawCell(local); // upwards, so that tall items cover what is below
    _slotItem->RefreshSlot();
    EventBagRefreshed();
}

void UIInventory::DrawCell(int32_t local)
{
    const GamePlayer& player = GamePlayer::Instance();
    const int32_t cell = InventoryLocalSlotPosToGlobalSlotPos(local);
    const GameItemData* item = player.GetItemData(ItemPos(cell));
    const ItemData* row = item && item->Count ? ItemManager::Get(item->Vnum) : nullptr;
    if (!row) return _slotItem->Clear(local);

    _slotItem->SetItem(local, int32_t(item->Vnum), item->Count > 1 ? item->Count : 0, item->Attr[0].Type != APPLY_NONE);
    UISlot& slot = *_slotItem->GetSlot(local);
    if (_flag != EnumInventoryFlag::INVENTORY_FLAG_NONE)
        row->IsAntiFlag(Forbids(_flag)) ? slot.DisableSlot() : slot.EnableSlot();
    ShowWorth(slot, *row);

    bool isActive = row->Type == ITEM_TYPE_PET && item->Sockets[2] != 0;
    if (IsAutoPotion(item->Vnum))
    {
        isActive = item->Sockets[0] != 0;
        const float share = 100 - float(item->Sockets[1]) / float(item->Sockets[2] ? item->Sockets[2] : 1) * 100;
        slot.SetNumberLine(fmt::format("<b><color=white>%{:.0f}</color></b>", share));
    }
    isActive ? slot.ActivateEffect() : slot.DeactivateEffect();
}

void UIInventory::ShowWorth(UISlot& slot, const ItemData& item)
{
    const bool canEquip = item.CanEquip();
    slot.SetUsable(canEquip);
    slot.SetUpgradeItem(canEquip && item.CanEquipItem() && IsBetterItem(item));
}

bool UIInventory::IsBetterItem(const ItemData& item)
{
    const bool isWeapon = item.Type == ITEM_TYPE_WEAPON;
    const int32_t cell = isWeapon ? WeaponCell : item.Type == ITEM_TYPE_ARMOR ? WornCellOf(item.GetArmorType()) : -1;
    const ItemData* worn =
        cell < 0 ? nullptr : ItemManager::Get(GamePlayer::Instance().GetItemIndex(ItemPos(EQUIPMENT, cell)));
    if (!worn || worn->Id == item.Id) return false;
    if (!isWeapon) return item.GetValue(1) + 2 * item.GetValue(5) > worn->GetValue(1) + 2 * worn->GetValue(5);
    if (Score(item, 3, 4) > Score(*worn, 3, 4)) return true;
    const bool areMagic = item.GetValue(2) && worn->GetValue(2); // the refine bonus alone gives no magic attack
    return areMagic && Score(item, 1, 2) > Score(*worn, 1, 2);
}

void UIInventory::DeselectAllEffectSlot()
{
    for (const Ref<UISlot>& slot : _slotItem->GetSlots())
        slot->DeselectEffect();
}

void UIInventory::AddItem(uint8_t cell, uint32_t itemId, uint8_t count)
{
    GamePlayer::Instance().SetItemData(ItemPos(cell), {.Vnum = itemId, .Count = count, .Sockets = {}, .Attr = {}});
}

Routine UIInventory::CreateTestItems()
{
    co_await Seconds{1};
    constexpr std::tuple<uint8_t, uint32_t, uint8_t> items[] = {{0, 299, 1},    {3, 1349, 1},    {2, 5015, 1},
                                                                {17, 12404, 1}, {16, 11299, 1},  {20, 27002, 1},
                                                                {24, 20258, 1}, {34, 71085, 10}, {35, 71084, 10}};
    for (const auto& [cell, item, count] : items)
        AddItem(cell, item, count);
    RefreshBagSlotWindow();
}

void UIInventory::RefreshGoldAmount()
{
    if (_textGoldAmount && GamePlayer::Instantiated())
        _textGoldAmount->SetText(ToMoneyStr(GamePlayer::Instance().GetGoldAmount()));
}
}
