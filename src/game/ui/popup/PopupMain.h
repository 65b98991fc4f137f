#pragma once
#include "ui/Label.h"
#include "ui/Toggle.h"
#include "ui/popup/PopupSub.h"

namespace GameMain
{
// The one large window with tabs. A tab has up to three windows, which are loaded when it is opened first and stay until the
// shell closes or shows another menu.
class PopupMain final : public Component, public IPopupMain
{
public:
    static constexpr auto Template = "UserInterface/GUI/PopupMain/PopupMain";

    void DisplayMenu(const MainMenu& menu, EnumSubMenu tab); // Default: the menu's own choice
    void SubMenuClear();                                     // before it shows another menu
    void SetNoticeSubMenu(int32_t tab, bool isShown);        // a dot at the tab
    void UpdateResources();                                  // the gold, now

    const SubMenu* GetCurrentSubMenu() const override { return m_csSubMenu; }
    Ref<Button> AddMenuButton(std::string_view name, const std::string& icon, EnumPopupMenuButtonType type, ClickAction action) override;
    void DestroyMenu() override;
    void OnClickClosePopup() override;

private:
    const MainMenu* m_csMainMenu = nullptr;
    const SubMenu* m_csSubMenu = nullptr;
};
}
