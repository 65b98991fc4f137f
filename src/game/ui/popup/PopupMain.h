#pragma once
#include "assets/Template.h"
#include "ui/Label.h"
#include "ui/Toggle.h"
#include "ui/popup/PopupSub.h"

namespace GameMain
{
// The large popup with tabs that all menus use. A tab has up to three windows. They are loaded when the tab is first
// opened, and stay until the popup closes or shows another menu.
class PopupMain final : public Component, public IPopupMain
{
public:
    static constexpr auto Template = "UserInterface/GUI/PopupMain/PopupMain";

    // Replaces the shown menu and its windows. Default = the menu's default tab.
    void DisplayMenu(const MainMenu& menu, EnumSubMenu tab);
    void SubMenuClear();                              // hides all tabs and destroys their windows
    void SetNoticeSubMenu(int32_t tab, bool isShown); // a dot at the tab
    void UpdateResources();                           // refreshes the gold

    const SubMenu* GetCurrentSubMenu() const override { return m_csSubMenu; }
    Ref<Button> AddMenuButton(std::string_view name, const std::string& icon, EnumPopupMenuButtonType type,
                              ClickAction action) override;
    void DestroyMenu() override;
    void OnClickClosePopup() override;

    void Created() override;
    void Update(float) override;
    void Widgets(auto&& bind)
    {
        bind("Layers/Header/TitleBar/TextPopupName", _textPopupName);
        bind("Layers/Header/TitleBar/ButtonClose", _buttonClose);
        bind("Layers/Header/ImageGold/TextGold", _textGold);
        bind("Layers/Header/Menu", _menuRow);
        bind("Layers/ToggleList", _tabRow);
        bind("Layers/ToggleList/Toggle0", _tabs[0]);
        bind("Layers/ToggleList/Toggle1", _tabs[1]);
        bind("Layers/ToggleList/Toggle2", _tabs[2]);
        bind("Layers/Content/SubMenu1", _tabContents[0]);
        bind("Layers/Content/SubMenu2", _tabContents[1]);
        bind("Layers/Content/SubMenu3", _tabContents[2]);
    }

private:
    static constexpr size_t MaxTabs = 3;
    static void LayOutTab(Object& toggle, const SubMenu& tab); // text, icon and width
    void DisplayTab(size_t tab, bool isOn);
    void OpenWindow(std::string_view address, const Ref<Object>& tabContent);
    Routine LoadWindow(std::string address, Ref<Object> tabContent, int32_t clearCount);
    void ShowWindow(const Ref<Object>& window);
    void SetMissingWindows(int32_t missingWindows);

    const MainMenu* m_csMainMenu = nullptr;
    const SubMenu* m_csSubMenu = nullptr;
    double m_flTime = 0;         // time of the last refresh of the gold, seconds
    int32_t _clearCount = 0;     // calls of SubMenuClear(); a window that is still loading then is dropped
    int32_t _missingWindows = 0; // windows of the open tab that are still loading
    std::vector<Ref<Button>> _menuButtons;
    Asset<Platform::Template> _menuButtonTemplate;

    Ref<Label> _textPopupName, _textGold;
    Ref<Button> _buttonClose;
    Ref<Object> _menuRow, _tabRow, _tabContents[MaxTabs];
    Ref<Toggle> _tabs[MaxTabs];
};
}
