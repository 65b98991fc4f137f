#include "screens/items/UIInventory.h"
#include "core/GameTypes.h"
#include "model/CustomInventory.h"
#include "model/GamePlayer.h"
#include "model/ItemManager.h"
#include "model/events/CharacterEvents.h"
#include "screens/items/ItemSlots.h"
#include "screens/items/ItemValues.h"
#include "ui/EventSystem.h"
#include "ui/ScreenPart.h"
#include "ui/slots/MouseController.h"

// The display of the bag.
namespace GameMain
{
namespace
{
using MetaData::ItemData;

// Returns the cell of the worn item with which a weapon or armour is compared; -1 = it isn't compared.
int32_t GetComparedCell(const ItemData& item)
{
    if (item.Type == ITEM_TYPE_WEAPON) return Equipment_Weapon;
    if (item.Type != ITEM_TYPE_ARMOR) return -1;
    switch (item.GetArmorType())
    {
    case ARMOR_BODY: return Equipment_Body;
    case ARMOR_HEAD: return Equipment_Head;
    case ARMOR_FOOTS: return Equipment_Shoes;
    case ARMOR_SHIELD: return Equipment_Shield;
    default: return -1;
    }
}

// Returns a number for comparing the damage of weapons over time: the attack, increased by the weapon's attack speed.
int64_t GetDamageScore(const ItemData& weapon, int32_t minAttackIndex, int32_t maxAttackIndex)
{
    const int64_t speedPercent = 100 + weapon.GetAffect(APPLY_ATT_SPEED).Value;
    return speedPercent * (weapon.GetValue(minAttackIndex) + weapon.GetValue(maxAttackIndex) +
                           2 * weapon.GetValue(WeaponValue::RefineBonus)); // it raises both values
}

bool IsBetterWeapon(const ItemData& weapon, const ItemData& worn)
{
    using namespace WeaponValue;
    if (GetDamageScore(weapon, MinAttack, MaxAttack) > GetDamageScore(worn, MinAttack, MaxAttack)) return true;
    // The refine bonus, which is part of the score, isn't magic attack by itself.
    const bool areMagic = weapon.GetValue(MaxMagicAttack) && worn.GetValue(MaxMagicAttack);
    return areMagic && GetDamageScore(weapon, MinMagicAttack, MaxMagicAttack) >
                           GetDamageScore(worn, MinMagicAttack, MaxMagicAttack);
}

// Returns the flag of the items that can't be used in a window.
EnumItemAntiFlag GetForbiddenFlag(EnumInventoryFlag window)
{
    using enum EnumInventoryFlag;
    switch (window)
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
    Initialize();
    EventSystem::Current()->Pressed.Add(*this, [this](const Ref<Object>& pressed) {
        if (pressed && IsWithin(*pressed, *Host())) _lastTouchTime = Clock::Time();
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
            const uint8_t previousPage = std::exchange(_inventoryPageIndex, page);
            SetInventoryPageInteractable(previousPage, true);
            SetInventoryPageInteractable(page, false);
        }
        SelectInventoryPageEvent(page);
    }
    if (autoLoad) RefreshBagSlotWindow();
}

int32_t DragPageTurner::FindPageToOpen(std::span<const Ref<Button>> pageButtons)
{
    constexpr double HoverTime = 0.3; // seconds; an item that only crosses a button doesn't turn the page
    constexpr EnumSlotType ItemTypes[] = {SLOT_TYPE_INVENTORY, SLOT_TYPE_SAFEBOX, SLOT_TYPE_MALL};
    int32_t page = -1;
    if (MouseController::Instantiated() &&
        std::ranges::count(ItemTypes, MouseController::Instance().GetAttachedSlotType()))
    {
        const glm::vec2 finger = MouseController::Instance().GetFingerPosition();
        const auto isHovered = [finger](const Ref<Button>& button) {
            return button->Interactable && button->IsActive() && button->GetRectangle().Contains(finger);
        };
        const auto found = std::ranges::find_if(pageButtons, isHovered);
        if (found != pageButtons.end()) page = int32_t(found - pageButtons.begin());
    }
    if (std::exchange(_hoveredPage, page) != page) _hoveredSince = Clock::Time();
    return Clock::Time() - _hoveredSince >= HoverTime ? page : -1;
}

void UIInventory::Update(float)
{
    if (const int32_t page = _pageTurner.FindPageToOpen(_inventoryPages); page >= 0)
        SetInventoryPage(uint8_t(page), _isAutoLoad);
    _slotItem->SetUseMode(IsDraggingUsableItem());
}

void UIInventory::HighlightNewItem(int32_t bagCell)
{
    constexpr double BusyTime = 5; // seconds after the last touch
    const int32_t page = bagCell / PageSize;
    if (page >= PageCount) return;
    if (page != _inventoryPageIndex)
    {
        // If the page turned during a drag, the item would be dropped on another page than intended.
        const bool isDragging = MouseController::Instantiated() && MouseController::Instance().IsAttached();
        if (isDragging || Clock::Time() - _lastTouchTime < BusyTime) return;
        SetInventoryPage(uint8_t(page), /*autoLoad=*/true);
        EventSystem::Current()->CancelPresses(
            *Host(),
            EventSystem::ExpectedContentDelay); // ignores a tap meant for the other page
    }
    ActivateSlot(bagCell, /*isGlobal=*/true);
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

void UIInventory::SetPageCount(int32_t lastPage)
{
    for (int32_t page = 0; page < PageCount; ++page)
        if (page > lastPage) _inventoryPages[page]->Interactable = false;
}

int32_t UIInventory::InventoryLocalSlotPosToGlobalSlotPos(int32_t local) const
{
    return IsSameOnEveryPage(local) ? local : local + PageSize * _inventoryPageIndex;
}

bool UIInventory::IsSameOnEveryPage(int32_t cell)
{
    const ItemPos pos(cell);
    return GamePlayer::IsEquipmentSlot(pos) || GamePlayer::IsCostumeSlot(pos) || GamePlayer::IsBeltInventorySlot(pos);
}

// ---- cells

void UIInventory::RefreshBagSlotWindow()
{
    _slotItem->SetFirstCell(_inventoryPageIndex * PageSize);
    if (!GamePlayer::Instantiated()) return;
    for (int32_t local = PageSize - 1; local >= 0; --local) // upwards, so that a tall item covers the cells below it
        DrawCell(local);
    _slotItem->RefreshSlot();
    EventBagRefreshed();
}

void UIInventory::DrawCell(int32_t local)
{
    const int32_t cell = InventoryLocalSlotPosToGlobalSlotPos(local);
    const GameItemData* item = GamePlayer::Instance().GetItemData(ItemPos(cell));
    const ItemData* kind = item && item->Count ? ItemManager::Get(item->Vnum) : nullptr;
    if (!kind) return _slotItem->Clear(local);

    ShowItem(*_slotItem, local, *item);
    UISlot& slot = *_slotItem->GetSlot(local);
    if (_flag != EnumInventoryFlag::INVENTORY_FLAG_NONE)
        kind->IsAntiFlag(GetForbiddenFlag(_flag)) ? slot.DisableSlot() : slot.EnableSlot();
    ShowEquipmentMarks(slot, *kind);

    constexpr size_t PetIsSummonedSocket = 2;
    bool isActive = kind->Type == ITEM_TYPE_PET && item->Sockets[PetIsSummonedSocket] != 0;
    if (IsAutoPotion(item->Vnum))
    {
        isActive = item->Sockets[AutoPotionSocket::IsActive] != 0;
        // The percent sign comes first, as in UILogicText.
        const float rest = GetPercentLeftInAutoPotion(item->Sockets[AutoPotionSocket::Used],
                                                      item->Sockets[AutoPotionSocket::Capacity]);
        slot.SetNumberLine(fmt::format("<b><color=white>%{:.0f}</color></b>", rest));
    }
    isActive ? slot.ActivateEffect() : slot.DeactivateEffect();
}

void UIInventory::ShowEquipmentMarks(UISlot& slot, const ItemData& item)
{
    const bool canEquip = item.CanEquip();
    slot.SetUsable(canEquip);
    // CanEquipItem() tells, despite its name, whether the values can be compared with those of the worn item.
    slot.SetUpgradeItem(canEquip && item.CanEquipItem() && IsBetterThanWornItem(item));
}

bool UIInventory::IsBetterThanWornItem(const ItemData& item)
{
    const int32_t cell = GetComparedCell(item);
    if (cell < 0) return false;
    const ItemData* worn = ItemManager::Get(GamePlayer::Instance().GetItemIndex(ItemPos(EQUIPMENT, cell)));
    if (!worn || worn->Id == item.Id) return false;
    return item.Type == ITEM_TYPE_WEAPON ? IsBetterWeapon(item, *worn) : GetTotalDefence(item) > GetTotalDefence(*worn);
}

void UIInventory::DeselectAllEffectSlot()
{
    for (const Ref<UISlot>& slot : _slotItem->GetSlots())
        slot->DeselectEffect();
}

CustomInventory UIInventory::CopyBagGrid()
{
    CustomInventory grid(PageCount, Inventory_Page_Column, Inventory_Page_Row);
    grid.SetInventory(GamePlayer::Instance().GetItems());
    return grid;
}

void UIInventory::AddItem(uint8_t cell, uint32_t itemId, uint8_t count)
{
    GamePlayer::Instance().SetItemData(ItemPos(cell), {.Vnum = itemId, .Count = count, .Sockets = {}, .Attr = {}});
}

Routine UIInventory::CreateTestItems()
{
    co_await Seconds{1};
    struct TestItem
    {
        uint8_t cell;
        uint32_t itemId;
        uint8_t count;
    };
    constexpr TestItem items[] = {{0, 299, 1},    {3, 1349, 1},   {2, 5015, 1},    {17, 12404, 1}, {16, 11299, 1},
                                  {20, 27002, 1}, {24, 20258, 1}, {34, 71085, 10}, {35, 71084, 10}};
    for (const TestItem& item : items)
        AddItem(item.cell, item.itemId, item.count);
    RefreshBagSlotWindow();
}

void UIInventory::RefreshGoldAmount()
{
    if (_textGoldAmount && GamePlayer::Instantiated())
        _textGoldAmount->SetText(ToMoneyStr(GamePlayer::Instance().GetGoldAmount()));
}
}
