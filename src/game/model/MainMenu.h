#pragma once
#include "locale/Languages.h"
#include "runtime/Find.h"
#include <array>
#include <vector>

namespace GameMain
{
// Popup windows, their tabs, and the features to which the tabs belong.
ENUMERATION(EnumMainMenu, int32_t, Character = 1, Skill, Shop, Equipment, SafeBox, Mall, ItemMall, GameSetting,
            PrivateShopBuilder, OfflineShop, OfflineShopBuilder, OfflineShopRemote, Guild, Help, MailBox, Collection,
            DailyEvent)
ENUMERATION(EnumSubMenu, int32_t, Default, CharacterInfo = 101, Shop, Equipment, EquipmentCostume, CharacterSkill,
            SafeBox, Mall, ItemMall, GameSetting, PrivateShopBuilder, OfflineShop, OfflineShopBuilder,
            OfflineShopSearch, OfflineShopSafebox, Guild, Help, MailBox, Collection, DailyEvent, SystemMailBox)
ENUMERATION(EnumMenu, int32_t, Info = 1, Shop, Equipment, SafeBox, Mall, ItemMall, GameSetting, OfflineShop,
            OfflineShopBuilder, OfflineShopRemote, Guild, Help, MailBox, Collection, DailyEvent)

// A text key. It converts to the text in the player's current language.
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
    std::array<std::string_view, 3> WindowPaths; // templates to show, without the extension
    bool IsDefault = true;                       // opened unless another tab is requested
    int32_t SortNo = 1;                          // tabs are shown in this order
    int32_t Layout = 1;                          // number of `WindowPaths` in use
    int32_t ContentId = 0;                       // of a MenuContent; 0 = none
    std::string_view Icon{};                     // beside the name; may be empty

    // Returns a value below 0 if this tab comes first, above 0 if the other one does.
    int32_t CompareTo(const SubMenu& other) const { return SortNo < other.SortNo ? -1 : SortNo > other.SortNo; }
};

// A popup window of the main screen.
struct MainMenu
{
    EnumMainMenu MenuId;
    MenuName Name;
    std::string_view PopupName;
    std::vector<SubMenu> SubMenuList;
    float Width = 1256, Height = 672; // of the window
    bool HasGold = true;              // the header shows the player's gold

    // Null if missing.
    const SubMenu* GetSubMenu(EnumSubMenu subMenu) const { return FindBy(SubMenuList, subMenu, &SubMenu::SubMenuId); }
    void SortSubMenuList();
};

// A feature that a menu may show, with its conditions. There are no such data yet: ListMenu and ListMenuContent are
// empty.
struct Menu
{
    EnumMenu MenuId;
    MenuName Name;
    std::string ImageName{};
    int32_t RequiredLevel = 0, RequiredMainQuestNo = 0;
    int32_t MenuGroup = 0;
    int32_t SortNo = 0;
};

struct MenuContentTutorialStep // no members yet
{
};

// A part of a feature, with its own conditions and tutorial.
struct MenuContent
{
    int32_t ContentId = 0;
    EnumMenu MenuId;
    MenuName Name{}, Description{};
    std::string ImageName{};
    int32_t RequiredConditionType = 0, RequiredHeroLevel = 0, RequiredMainQuestNo = 0;
    bool IsDisplay = false;
    std::vector<MenuContentTutorialStep> TutorialSteps{};
};

// Look-ups return null or an empty list without a match.
class GameMenus
{
public:
    static const std::vector<MainMenu>& ListMainMenu();
    static const MainMenu* GetMainMenu(EnumMainMenu menu); // null for menus without a window

    static inline std::vector<Menu> ListMenu;
    static inline std::vector<MenuContent> ListMenuContent;
    static const Menu* GetMenu(EnumMenu menu) { return FindBy(ListMenu, menu, &Menu::MenuId); }
    static std::vector<const Menu*> GetMenuListByMenuGroup(int32_t group)
    {
        return All(ListMenu, group, &Menu::MenuGroup);
    }
    static const MenuContent* GetMenuContent(int32_t contentId)
    {
        return FindBy(ListMenuContent, contentId, &MenuContent::ContentId);
    }
    static std::vector<const MenuContent*> GetMenuContentListByMenu(EnumMenu menu)
    {
        return All(ListMenuContent, menu, &MenuContent::MenuId);
    }

private:
    template<class T> static std::vector<const T*> All(const std::vector<T>& list, const auto& value, auto field)
    {
        std::vector<const T*> found;
        for (const T& entry : list)
            if (entry.*field == value) found.push_back(&entry);
        return found;
    }
};
}
