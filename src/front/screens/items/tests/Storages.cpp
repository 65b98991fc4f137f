#include "ItemScreenTest.h"
#include "model/GameSafeBox.h"
#include "screens/items/PopupSafeBox.h"
#include "testing/Fingers.h"
#include "ui/popup/PopupMain.h"
#include "ui/slots/MouseController.h"

using namespace GameMain;
using namespace GameMain::Testing;

namespace
{
constexpr uint32_t RedPotion = 27001, BluePotion = 27004;
constexpr int32_t PotionCell = 0; // bag cell of 50 red potions

// The mall's tab is the second one, and not the default.
const MainMenu MenuWithTwoTabs{
    EnumMainMenu::SafeBox,
    {"SAFE_TITLE"},
    "Both",
    {{EnumMenu::SafeBox, EnumSubMenu::SafeBox, {"SAFE_TITLE"}, {"UserInterface/GUI/PopupSafeBox/SafeBox"}},
     {EnumMenu::Mall, EnumSubMenu::Mall, {"MALL_TITLE"}, {"UserInterface/GUI/PopupSafeBox/SafeBoxMall"}, false, 2}}};

// The large window with tabs, for a player on the server who has opened the safebox.
struct Storages : ItemScreenTest
{
    void SetUp() override
    {
        ItemScreenTest::SetUp();
        popup = OpenScreen<PopupMain>(canvas);
        game.SendChatPacket("/safebox_password 000000", CHAT_TYPE_TALKING);
        WaitForReplies();
    }

    Ref<Object> OpenMenu(EnumMainMenu menu, const char* path)
    {
        popup->DisplayMenu(*GameMenus::GetMainMenu(menu), EnumSubMenu::Default);
        return WaitForWindow(path);
    }
    Ref<Object> OpenSafeBox() { return OpenMenu(EnumMainMenu::SafeBox, "SubMenu1/SafeBox"); }
    Ref<Object> WaitForWindow(const char* path)
    {
        Ref<Object> found;
        FramesUntil([&] { return bool(found = popup->Host()->Find(std::string("Layers/Content/") + path)); });
        EXPECT_TRUE(found) << path;
        return found;
    }
    Ref<Object> Part(const char* path) const { return popup->Host()->Find(std::string("Layers/") + path); }

    static UIInventory& BagOf(const Ref<Object>& window) { return *window->Find("Bag")->Get<UIInventory>(); }
    static UIGridSlotList& StorageOf(const Ref<Object>& window)
    {
        return *window->Find("OtherInventory/Slots")->Get<UIGridSlotList>();
    }
    static uint32_t StoredItem(int32_t cell) // 0 = empty
    {
        return GameSafeBox::Instance().GetSlotItemId(uint8_t(cell)).value_or(0);
    }

    Ref<PopupMain> popup;
};
}

TEST_F(Storages, SafeBoxHasThreePages)
{
    const Ref<Object> window = OpenSafeBox();
    EXPECT_FALSE(Part("ToggleList")->Active()) << "a single tab needs no buttons";
    EXPECT_TRUE(window->Find("OtherInventory/Pages/ButtonPage3")->Active());
    EXPECT_FALSE(window->Find("OtherInventory/Pages/ButtonPage4")->Active());
}

TEST_F(Storages, DoubleTapsMoveItems)
{
    const Ref<Object> window = OpenSafeBox();
    window->Find("OtherInventory/Pages/ButtonPage2")->Get<Button>()->Click();
    BagOf(window).UseSlotEvent(PotionCell);
    WaitForReplies();
    EXPECT_EQ(StoredItem(0), RedPotion);
    EXPECT_EQ(StorageOf(window).GetSlot(0)->GetItemIndex(), RedPotion)
        << "the safebox should turn to the page of the item";

    BagOf(window).SetInventoryPage(2, true);
    // Both events of one double tap.
    StorageOf(window).UnselectItemSlotEvent(0);
    StorageOf(window).UseSlotEvent(0);
    WaitForReplies();
    EXPECT_EQ(StoredItem(0), 0u);
    EXPECT_EQ(BagOf(window).GetInventoryPage(), 0) << "the bag should turn to the page of the item";
    EXPECT_EQ(player.GetItemCountById(RedPotion), 50u);
}

TEST_F(Storages, DropsMoveItems)
{
    constexpr int32_t Slot = 4, Cell = UIInventory::PageSize + Slot; // on the second page
    const Ref<Object> window = OpenSafeBox();
    window->Find("OtherInventory/Pages/ButtonPage2")->Get<Button>()->Click();
    MouseController& mouse = MouseController::Instance();
    mouse.AttachObject(SLOT_TYPE_SKILL, 1, 1, 0);
    StorageOf(window).SelectEmptySlotEvent(Slot);
    EXPECT_TRUE(mouse.IsAttached()) << "a skill can't be stored";
    mouse.AttachObject(SLOT_TYPE_INVENTORY, PotionCell, RedPotion, 50);
    StorageOf(window).SelectEmptySlotEvent(Slot);
    EXPECT_FALSE(mouse.IsAttached());
    WaitForReplies();
    EXPECT_EQ(StoredItem(Cell), RedPotion);
    EXPECT_EQ(StorageOf(window).GetSlot(Slot)->GetItemIndex(), RedPotion);

    constexpr int32_t OutsideSlots = -1;
    StorageOf(window).UseSlotEvent(OutsideSlots);
    WaitForReplies();
    EXPECT_EQ(StoredItem(Cell), RedPotion);

    PutItem({SAFEBOX, Cell + 1}, BluePotion);
    mouse.AttachObject(SLOT_TYPE_SAFEBOX, Cell + 1, BluePotion, 1);
    StorageOf(window).SelectItemSlotEvent(Slot);
    EXPECT_FALSE(mouse.IsAttached());
    WaitForReplies();
    EXPECT_EQ(StoredItem(Cell), BluePotion) << "the two potions should swap their cells";
    EXPECT_EQ(StoredItem(Cell + 1), RedPotion);
}

TEST_F(Storages, ClosedWindowClosesSafeBoxOnServer)
{
    const Ref<Object> window = OpenSafeBox();
    BagOf(window).UseSlotEvent(PotionCell);
    WaitForReplies();
    ASSERT_EQ(StoredItem(0), RedPotion);
    popup->OnClickClosePopup();
    Frames(1, 0.01);
    WaitForReplies();
    game.SendSafeboxCheckoutPacket(PotionCell, 0);
    WaitForReplies();
    EXPECT_EQ(player.GetItemCountById(RedPotion), 0u) << "the server should refuse the request";
}

// The second request must not name the cell of the first, even on a slow connection.
TEST_F(Storages, TwoItemsGoInAndOutAtOnce)
{
    const Ref<Object> window = OpenSafeBox();
    for (const uint32_t potion : {RedPotion, BluePotion})
        BagOf(window).UseSlotEvent(player.GetItemById(potion).first);
    WaitForReplies();
    EXPECT_EQ(StoredItem(0), RedPotion);
    EXPECT_EQ(StoredItem(1), BluePotion);
    for (const int32_t cell : {0, 1})
        StorageOf(window).UseSlotEvent(cell);
    WaitForReplies();
    EXPECT_TRUE(player.IsAnyItemById(RedPotion) && player.IsAnyItemById(BluePotion));
}

TEST_F(Storages, MallItemMergesWithEqualStack)
{
    game.SendChatPacket("/mall_password 000000", CHAT_TYPE_TALKING);
    WaitForReplies();
    connection->inventory.Put({MALL, 0}, DevServer::MakeItem(RedPotion, 5));
    const Ref<Object> window = OpenMenu(EnumMainMenu::Mall, "SubMenu1/SafeBoxMall");
    MouseController::Instance().AttachObject(SLOT_TYPE_MALL, 0, RedPotion, 0);
    BagOf(window).GetGridSlot()->SelectItemSlotEvent(PotionCell);
    EXPECT_FALSE(MouseController::Instance().IsAttached());
    WaitForReplies();
    EXPECT_EQ(player.GetItemCount(PotionCell), 55u);
}

TEST_F(Storages, TooltipStaysOpenWhileWornItemAges)
{
    constexpr uint32_t Ring = 71001; // lasts for an hour while it is worn
    PutItem(ItemPos(Equipment_Unique1), Ring);
    const Ref<Object> window = OpenSafeBox();
    Frames(1);
    BagOf(window).OverInItemEvent(PotionCell);
    connection->PassTime(30);
    WaitForReplies();
    Frames(1);
    EXPECT_TRUE(window->Find("TooltipPanel")->Active());
    PutItem(ItemPos(PotionCell), BluePotion);
    EXPECT_FALSE(window->Find("TooltipPanel")->Active()) << "another item is there now";
}

TEST_F(Storages, TallItemIsPutWhereMarked)
{
    constexpr uint32_t Scroll = 25040, TallSword = 3010;
    PutItem(ItemPos(PotionCell), Scroll);
    PutItem({SAFEBOX, 0}, TallSword);
    const Ref<Object> window = OpenSafeBox();
    UIGridSlotList& bag = *BagOf(window).GetGridSlot();
    Frames(5);
    Finger finger;
    // While a scroll is held, the bag marks whole items instead of cells. This must end with the scroll.
    finger.Down(bag.GetSlot(PotionCell)->Host());
    Frames(3);
    finger.Up();
    Frames(5);
    finger.Down(StorageOf(window).GetSlot(0)->Host());
    Frames(3);
    constexpr int32_t DropCell = 22, CellAbove = DropCell - Inventory_Page_Column;
    finger.Move(CentreOf(bag.GetSlot(DropCell)->Host()));
    finger.Up();
    WaitForReplies();
    EXPECT_EQ(player.GetItemIndex(CellAbove), TallSword) << "the finger should hold the item by its middle";
}

TEST_F(Storages, PagesTurnBelowDraggedItem)
{
    PutItem({SAFEBOX, 0}, BluePotion);
    const Ref<Object> window = OpenSafeBox();
    UIGridSlotList &bag = *BagOf(window).GetGridSlot(), &storage = StorageOf(window);
    Frames(5);
    const auto dragOverPageButton = [&](const Ref<UISlot>& from, const char* pageButton, const Ref<UISlot>& to) {
        Finger finger;
        finger.Down(from->Host());
        Frames(3);
        finger.Move(CentreOf(window->Find(pageButton)));
        Frames(4);
        finger.Move(CentreOf(to->Host()));
        finger.Up();
        WaitForReplies();
    };
    dragOverPageButton(storage.GetSlot(0), "OtherInventory/Pages/ButtonPage3", storage.GetSlot(2));
    EXPECT_EQ(StoredItem(2 * UIInventory::PageSize + 2), BluePotion);
    dragOverPageButton(storage.GetSlot(2), "Bag/Pages/ButtonPage2", bag.GetSlot(8));
    EXPECT_EQ(player.GetItemIndex(UIInventory::PageSize + 8), BluePotion);
}

TEST_F(Storages, ReturnedPotionsRegainQuickSlot)
{
    constexpr uint8_t QuickSlotNumber = 3;
    constexpr int32_t OtherCell = 20;
    connection->inventory.Put({SAFEBOX, 0}, DevServer::MakeItem(RedPotion, 1));
    game.SendQuickSlotAddPacket(QuickSlotNumber, SLOT_TYPE_INVENTORY, PotionCell);
    GameRequests::Instance().SendSafeboxCheckInPacket(INVENTORY, PotionCell, 0);
    WaitForReplies();
    EXPECT_EQ(player.GetGlobalQuickSlotData(QuickSlotNumber), QuickSlot())
        << "the stack has merged with the stored one";
    GameRequests::Instance().SendSafeboxCheckoutPacket(INVENTORY, OtherCell, 0);
    WaitForReplies();
    EXPECT_EQ(player.GetItemCount(OtherCell), 51u);
    EXPECT_EQ(player.GetGlobalQuickSlotData(QuickSlotNumber), (QuickSlot{SLOT_TYPE_INVENTORY, OtherCell}));
}

TEST_F(Storages, TabsKeepTheirWindows)
{
    popup->DisplayMenu(MenuWithTwoTabs, EnumSubMenu::Mall);
    popup->DisplayMenu(MenuWithTwoTabs, EnumSubMenu::Default); // while the tab loads
    const Ref<Object> safeBox = WaitForWindow("SubMenu1/SafeBox");
    EXPECT_EQ(Part("Content/SubMenu2")->ChildCount(), 0u);
    EXPECT_TRUE(Part("ToggleList")->Active());
    EXPECT_FALSE(Part("ToggleList/Toggle2")->Active());

    popup->AddMenuButton("Open", "", EnumPopupMenuButtonType::Highlight, {});
    EXPECT_EQ(Part("Header/Menu")->ChildCount(), 1u);
    Part("ToggleList/Toggle1")->Get<Toggle>()->Set(true);
    EXPECT_EQ(Part("Header/Menu")->ChildCount(), 0u) << "the button belongs to the other tab";
    EXPECT_EQ(popup->GetCurrentSubMenu()->SubMenuId, EnumSubMenu::Mall);
    Part("ToggleList/Toggle0")->Get<Toggle>()->PointerClick({}); // while the other tab loads
    WaitForWindow("SubMenu2/SafeBoxMall");
    EXPECT_EQ(Part("Content/SubMenu1/SafeBox"), safeBox);
    EXPECT_TRUE(safeBox->ActiveInTree());
    EXPECT_FALSE(Part("Content/SubMenu2")->Active());
    popup->SubMenuClear();
    EXPECT_FALSE(safeBox) << "the window should be destroyed";
}

// ---- the window of the worn items

namespace
{
struct EquipmentWindow : Storages
{
    void SetUp() override
    {
        Storages::SetUp();
        window = OpenMenu(EnumMainMenu::Equipment, "SubMenu1/Equipment");
        equip = window->Find("ButtonEquip")->Get<Button>();
        unequip = window->Find("ButtonUnequip")->Get<Button>();
        list = window->Find("List/Bag")->Get<UIInventory>();
    }
    UISlotList& WornItems() const { return *window->Find("Slots")->Get<UISlotList>(); }
    int32_t SlotNumber(const char* name) const
    {
        return window->Find(std::string("Slots/") + name)->Get<UISlot>()->GetSlotNumber();
    }
    void EquipFirstListedItem()
    {
        list->SelectItemSlotEvent(0, 0);
        equip->Click();
        WaitForReplies();
    }
    void Unequip()
    {
        unequip->Click();
        WaitForReplies();
    }

    Ref<Object> window;
    Ref<Button> equip, unequip;
    Ref<UIInventory> list; // items that can be worn in the selected slot
};
}

TEST_F(EquipmentWindow, ListedItemCanBeWornAndTakenOff)
{
    EXPECT_FALSE(window->Find("List")->Active());
    WornItems().SelectEmptySlotEvent(SlotNumber("Weapon"));
    const auto weapon = uint32_t(list->GetGridSlot()->GetSlot(0)->GetItemIndex());
    ASSERT_NE(weapon, 0u);
    EXPECT_FALSE(equip->Interactable || unequip->Interactable);
    EquipFirstListedItem();
    Frames(1, 0.01);
    EXPECT_EQ(player.GetItemIndex(Equipment_Weapon), weapon);
    EXPECT_FALSE(equip->Interactable) << "the item should no longer be selected in the list";
    EXPECT_TRUE(unequip->Interactable);
    EXPECT_TRUE(WornItems().GetSlot(SlotNumber("Weapon"))->Has(SlotSelected));
    Unequip();
    EXPECT_EQ(player.GetItemIndex(Equipment_Weapon), 0u);
}

TEST_F(EquipmentWindow, ItemGoesIntoSelectedOfTwoSlots)
{
    constexpr uint32_t Ring = 71001, Book = 71002, Token = 71114;
    PutItem(ItemPos(Equipment_Unique1), Ring);
    PutItem(ItemPos(Equipment_Unique2), Book);
    PutItem(ItemPos(30), Token);
    WornItems().SelectItemSlotEvent(SlotNumber("Unique2"));
    EquipFirstListedItem();
    EXPECT_EQ(player.GetItemIndex(Equipment_Unique1), Ring);
    EXPECT_EQ(player.GetItemIndex(Equipment_Unique2), Token);
    Unequip();
    WornItems().SelectItemSlotEvent(SlotNumber("Unique1"));
    EquipFirstListedItem();
    EXPECT_NE(player.GetItemIndex(Equipment_Unique1), Ring)
        << "the item must go into the selected slot, even if the other one is free";
}
