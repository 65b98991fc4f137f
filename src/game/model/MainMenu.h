#pragma once
#include "locale/Languages.h"
#include <array>
#include <vector>

namespace GameMain
{
ENUMERATION(EnumMainMenu, int32_t, Character = 1, Skill, Shop, Equipment, SafeBox, Mall, ItemMall, GameSetting, PrivateShopBuilder, OfflineShop,
            OfflineShopBuilder, OfflineShopRemote, Guild, Help, MailBox, Collection, DailyEvent)
ENUMERATION(EnumSubMenu, int32_t, Default, CharacterInfo = 101, Shop, Equipment, EquipmentCostume, CharacterSkill, SafeBox, Mall, ItemMall, GameSetting,
            PrivateShopBuilder, OfflineShop, OfflineShopBuilder, OfflineShopSearch, OfflineShopSafebox, Guild, Help, MailBox, Collection, DailyEvent)
ENUMERATION(EnumMenu, int32_t, Info = 1, Shop, Equipment, SafeBox, Mall, ItemMall, GameSetting, OfflineShop, OfflineShopBuilder, OfflineShopRemote, Guild, Help,
            MailBox, Collection, DailyEvent)

// A text of the tables, shown in whatever language is the player's now.
struct MenuName
{
    std::string_view Key;
    EnumLocalizeType Type = EnumLocalizeType::Interface;
    operator std::string() const;
};

// A tab of a popup window.
struct SubMenu
{
    EnumMenu MenuId;
    EnumSubMenu SubMenuId;
    MenuName Name;
    std::array<std::string_view, 3> WindowPaths; // addresses without extension; the first `Layout` of them count
    bool IsDefault = true;                       // opened when nobody asks for another one
    int32_t SortNo = 1;
    int32_t Layout = 1;
    int32_t ContentId = 0;
};

// A popup window of the main screen.
struct MainMenu
{
    EnumMainMenu MenuId;
    MenuName Name;
    std::string_view PopupName;
    std::vector<SubMenu> SubMenuList;
};

class GameMenus
{
public:
    static const std::vector<MainMenu>& ListMainMenu();
    static const MainMenu* GetMainMenu(EnumMainMenu menu); // none for those that have no window
};
}
