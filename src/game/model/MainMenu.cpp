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

const std::vector<MainMenu>& GameMenus::ListMainMenu() // NOLINT(readability-function-size): a table
{
#define GUI "UserInterface/GUI/"
    constexpr auto Game = EnumLocalizeType::Game;
    using Main = EnumMainMenu;
    using Menu = EnumMenu;
    using Sub = EnumSubMenu;
    static const std::vector<MainMenu> all{
        {Main::Character,
         {"CHARACTER_MAIN"},
         "PopupCharacter",
         {{Menu::Info, Sub::CharacterInfo, {"CHARACTER_MAIN"}, {GUI "PopupCharacter/CharacterInfo"}, true, 1, 1, 0, "icons/person.png"},
          {Menu::Info, Sub::CharacterSkill, {"CHARACTER_SKILL"}, {GUI "PopupCharacter/Skill"}, false, 2, 1, 0, "icons/sword-slice.png"}},
         1088,
         632},
        {Main::Shop, {"SHOP_TITLE"}, "PopupShop", {{Menu::Shop, Sub::Shop, {"SHOP_TITLE"}, {GUI "PopupShop/Shop"}}}, 1256, 680, false},
        {Main::Equipment,
         {"PRIVATESHOPSEARCH_ARMOR", Game},
         "PopupEquipment",
         {{Menu::Equipment, Sub::Equipment, {"PRIVATESHOPSEARCH_ARMOR", Game}, {GUI "PopupEquipment/Equipment"}, true, 1, 1, 0, "icons/chest-armor.png"},
          {Menu::Equipment, Sub::EquipmentCostume, {"PRIVATESHOPSEARCH_COSTUME", Game}, {GUI "PopupEquipment/Costume"}, false, 2, 1, 0, "icons/shirt.png"}}},
        {Main::SafeBox, {"SAFE_TITLE"}, "PopupSafeBox", {{Menu::SafeBox, Sub::SafeBox, {"SAFE_TITLE"}, {GUI "PopupSafeBox/SafeBox"}}}},
        {Main::Mall, {"MALL_TITLE"}, "PopupMall", {{Menu::Mall, Sub::Mall, {"MALL_TITLE"}, {GUI "PopupSafeBox/SafeBoxMall"}}}},
        {Main::ItemMall, {"ITEM_MALL"}, "PopupItemMall", {{Menu::ItemMall, Sub::ItemMall, {"ITEM_MALL"}, {GUI "PopupItemMall/ItemMall"}}}},
        {Main::Collection, {"COLLECTION"}, "PopupCollection", {{Menu::Collection, Sub::Collection, {"COLLECTION"}, {GUI "PopupCollection/Collection"}}}},
        {Main::Help, {"KEYCHANGE_HELP_WINDOW"}, "PopupHelp", {{Menu::Help, Sub::Help, {"KEYCHANGE_HELP_WINDOW"}, {GUI "PopupHelp/Help"}}}},
        {Main::GameSetting,
         {"OPTION_GAME"},
         "PopupGameSetting",
         {{Menu::GameSetting, Sub::GameSetting, {"OPTION_GAME"}, {GUI "PopupGameSetting/GameSetting"}}},
         1088,
         632},
        {Main::PrivateShopBuilder,
         {"PREMIUM_PRIVATE_SHOP_TITLE"},
         "PopupPrivateShopBuilder",
         {{Menu::Shop, Sub::PrivateShopBuilder, {"PREMIUM_PRIVATE_SHOP_TITLE"}, {GUI "PopupPrivateShopBuilder/PrivateShopBuilder"}}},
         1256,
         680,
         false},
        {Main::OfflineShop,
         {"PREMIUM_PRIVATE_SHOP_TITLE"},
         "PopupOfflineShop",
         {{Menu::OfflineShop, Sub::OfflineShop, {"PREMIUM_PRIVATE_SHOP_TITLE"}, {GUI "PopupOfflineShop/Shop"}}},
         1256,
         680,
         false},
        {Main::OfflineShopBuilder,
         {"PREMIUM_PRIVATE_SHOP_TITLE"},
         "PopupOfflineShopBuilder",
         {{Menu::OfflineShopBuilder, Sub::OfflineShopBuilder, {"PREMIUM_PRIVATE_SHOP_TITLE"}, {GUI "PopupOfflineShop/ShopBuilder"}}},
         1256,
         680,
         false},
        {Main::OfflineShopRemote,
         {"SHOP_TITLE"},
         "PopupOfflineShopSearch",
         {{Menu::OfflineShopRemote,
           Sub::OfflineShopSearch,
           {"PRIVATESHOPSEARCH_SEARCH"},
           {GUI "PopupOfflineShop/ShopSearch"},
           true,
           1,
           1,
           0,
           "icons/magnifying-glass.png"},
          {Menu::OfflineShopRemote, Sub::OfflineShopSafebox, {"SAFE_TITLE"}, {GUI "PopupOfflineShop/ShopSafebox"}, true, 1, 1, 0, "icons/locked-chest.png"}},
         1256,
         680,
         false},
        {Main::Guild, {"GUILD_INFO"}, "PopupGuild", {{Menu::Guild, Sub::Guild, {"GUILD_INFO"}, {GUI "PopupGuild/PopupGuild"}}}, 1088, 632, false},
        {Main::MailBox,
         {"MAILBOX_TITLE"},
         "PopupMailBox",
         {{Menu::MailBox, Sub::MailBox, {"MAILBOX_MESSAGES"}, {GUI "PopupMailBox/PopupMailBoxNew"}, true, 1, 1, 0, "icons/envelope.png"},
          {Menu::MailBox, Sub::SystemMailBox, {"MAILBOX_SYSTEM"}, {GUI "PopupMailBox/PopupMailBox"}, false, 2, 1, 0, "icons/scroll-unfurled.png"}}},
        {Main::DailyEvent,
         {"DAILY_EVENT_TITLE"},
         "PopupDailyEvent",
         {{Menu::DailyEvent, Sub::DailyEvent, {"DAILY_EVENT_TITLE"}, {GUI "PopupDailyEvent/DailyEvent"}}}},
    };
#undef GUI
    return all;
}
}
