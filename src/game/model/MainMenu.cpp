#include "model/MainMenu.h"
#include "locale/TR.h"

namespace GameMain
{
MenuName::operator std::string() const { return TR::L(Key, Type); }

void MainMenu::SortSubMenuList()
{
    std::ranges::stable_sort(SubMenuList, [](const SubMenu& a, const SubMenu& b) { return a.CompareTo(b) < 0; });
}

const MainMenu* GameMenus::GetMainMenu(EnumMainMenu menu) { return FindBy(ListMainMenu(), menu, &MainMenu::MenuId); }

namespace
{
SubMenu Tab(EnumMenu menu, EnumSubMenu subMenu, MenuName name, std::string_view window, std::string_view icon = {})
{
    return {.MenuId = menu, .SubMenuId = subMenu, .Name = name, .WindowPaths = {window}, .Icon = icon};
}

SubMenu SecondTab(EnumMenu menu, EnumSubMenu subMenu, MenuName name, std::string_view window, std::string_view icon)
{
    SubMenu tab = Tab(menu, subMenu, name, window, icon);
    tab.IsDefault = false;
    tab.SortNo = 2;
    return tab;
}
}

const std::vector<MainMenu>& GameMenus::ListMainMenu() // NOLINT(readability-function-size): a table
{
    constexpr auto GameText = EnumLocalizeType::Game;
    using Main = EnumMainMenu;
    using Menu = EnumMenu;
    using Sub = EnumSubMenu;
    static const std::vector<MainMenu> all{
        {.MenuId = Main::Character,
         .Name = {"CHARACTER_MAIN"},
         .PopupName = "PopupCharacter",
         .SubMenuList = {Tab(Menu::Info, Sub::CharacterInfo, {"CHARACTER_MAIN"},
                             "UserInterface/GUI/PopupCharacter/CharacterInfo", "icons/person.png"),
                         SecondTab(Menu::Info, Sub::CharacterSkill, {"CHARACTER_SKILL"},
                                   "UserInterface/GUI/PopupCharacter/Skill", "icons/sword-slice.png")},
         .Width = 1088,
         .Height = 632},
        {.MenuId = Main::Shop,
         .Name = {"SHOP_TITLE"},
         .PopupName = "PopupShop",
         .SubMenuList = {Tab(Menu::Shop, Sub::Shop, {"SHOP_TITLE"}, "UserInterface/GUI/PopupShop/Shop")},
         .Height = 680,
         .HasGold = false},
        {.MenuId = Main::Equipment,
         .Name = {"PRIVATESHOPSEARCH_ARMOR", GameText},
         .PopupName = "PopupEquipment",
         .SubMenuList = {Tab(Menu::Equipment, Sub::Equipment, {"PRIVATESHOPSEARCH_ARMOR", GameText},
                             "UserInterface/GUI/PopupEquipment/Equipment", "icons/chest-armor.png"),
                         SecondTab(Menu::Equipment, Sub::EquipmentCostume, {"PRIVATESHOPSEARCH_COSTUME", GameText},
                                   "UserInterface/GUI/PopupEquipment/Costume", "icons/shirt.png")}},
        {.MenuId = Main::SafeBox,
         .Name = {"SAFE_TITLE"},
         .PopupName = "PopupSafeBox",
         .SubMenuList = {Tab(Menu::SafeBox, Sub::SafeBox, {"SAFE_TITLE"}, "UserInterface/GUI/PopupSafeBox/SafeBox")}},
        {.MenuId = Main::Mall,
         .Name = {"MALL_TITLE"},
         .PopupName = "PopupMall",
         .SubMenuList = {Tab(Menu::Mall, Sub::Mall, {"MALL_TITLE"}, "UserInterface/GUI/PopupSafeBox/SafeBoxMall")}},
        {.MenuId = Main::ItemMall,
         .Name = {"ITEM_MALL"},
         .PopupName = "PopupItemMall",
         .SubMenuList = {Tab(Menu::ItemMall, Sub::ItemMall, {"ITEM_MALL"},
                             "UserInterface/GUI/PopupItemMall/ItemMall")}},
        {.MenuId = Main::Collection,
         .Name = {"COLLECTION"},
         .PopupName = "PopupCollection",
         .SubMenuList = {Tab(Menu::Collection, Sub::Collection, {"COLLECTION"},
                             "UserInterface/GUI/PopupCollection/Collection")}},
        {.MenuId = Main::Help,
         .Name = {"KEYCHANGE_HELP_WINDOW"},
         .PopupName = "PopupHelp",
         .SubMenuList = {Tab(Menu::Help, Sub::Help, {"KEYCHANGE_HELP_WINDOW"}, "UserInterface/GUI/PopupHelp/Help")}},
        {.MenuId = Main::GameSetting,
         .Name = {"OPTION_GAME"},
         .PopupName = "PopupGameSetting",
         .SubMenuList = {Tab(Menu::GameSetting, Sub::GameSetting, {"OPTION_GAME"},
                             "UserInterface/GUI/PopupGameSetting/GameSetting")},
         .Width = 1088,
         .Height = 632},
        {.MenuId = Main::PrivateShopBuilder,
         .Name = {"PREMIUM_PRIVATE_SHOP_TITLE"},
         .PopupName = "PopupPrivateShopBuilder",
         .SubMenuList = {Tab(Menu::Shop, Sub::PrivateShopBuilder, {"PREMIUM_PRIVATE_SHOP_TITLE"},
                             "UserInterface/GUI/PopupPrivateShopBuilder/PrivateShopBuilder")},
         .Height = 680,
         .HasGold = false},
        {.MenuId = Main::OfflineShop,
         .Name = {"PREMIUM_PRIVATE_SHOP_TITLE"},
         .PopupName = "PopupOfflineShop",
         .SubMenuList = {Tab(Menu::OfflineShop, Sub::OfflineShop, {"PREMIUM_PRIVATE_SHOP_TITLE"},
                             "UserInterface/GUI/PopupOfflineShop/Shop")},
         .Height = 680,
         .HasGold = false},
        {.MenuId = Main::OfflineShopBuilder,
         .Name = {"PREMIUM_PRIVATE_SHOP_TITLE"},
         .PopupName = "PopupOfflineShopBuilder",
         .SubMenuList = {Tab(Menu::OfflineShopBuilder, Sub::OfflineShopBuilder, {"PREMIUM_PRIVATE_SHOP_TITLE"},
                             "UserInterface/GUI/PopupOfflineShop/ShopBuilder")},
         .Height = 680,
         .HasGold = false},
        // Both tabs are marked as default, because this window is always opened with one of them requested.
        {.MenuId = Main::OfflineShopRemote,
         .Name = {"SHOP_TITLE"},
         .PopupName = "PopupOfflineShopSearch",
         .SubMenuList = {Tab(Menu::OfflineShopRemote, Sub::OfflineShopSearch, {"PRIVATESHOPSEARCH_SEARCH"},
                             "UserInterface/GUI/PopupOfflineShop/ShopSearch", "icons/magnifying-glass.png"),
                         Tab(Menu::OfflineShopRemote, Sub::OfflineShopSafebox, {"SAFE_TITLE"},
                             "UserInterface/GUI/PopupOfflineShop/ShopSafebox", "icons/locked-chest.png")},
         .Height = 680,
         .HasGold = false},
        {.MenuId = Main::Guild,
         .Name = {"GUILD_INFO"},
         .PopupName = "PopupGuild",
         .SubMenuList = {Tab(Menu::Guild, Sub::Guild, {"GUILD_INFO"}, "UserInterface/GUI/PopupGuild/PopupGuild")},
         .Width = 1088,
         .Height = 632,
         .HasGold = false},
        {.MenuId = Main::MailBox,
         .Name = {"MAILBOX_TITLE"},
         .PopupName = "PopupMailBox",
         .SubMenuList = {Tab(Menu::MailBox, Sub::MailBox, {"MAILBOX_MESSAGES"},
                             "UserInterface/GUI/PopupMailBox/PopupMailBoxNew", "icons/envelope.png"),
                         SecondTab(Menu::MailBox, Sub::SystemMailBox, {"MAILBOX_SYSTEM"},
                                   "UserInterface/GUI/PopupMailBox/PopupMailBox", "icons/scroll-unfurled.png")}},
        {.MenuId = Main::DailyEvent,
         .Name = {"DAILY_EVENT_TITLE"},
         .PopupName = "PopupDailyEvent",
         .SubMenuList = {Tab(Menu::DailyEvent, Sub::DailyEvent, {"DAILY_EVENT_TITLE"},
                             "UserInterface/GUI/PopupDailyEvent/DailyEvent")}},
    };
    return all;
}
}
