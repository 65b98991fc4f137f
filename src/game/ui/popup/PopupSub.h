#pragma once
#include "model/MainMenu.h"
#include "ui/Button.h"
#include "ui/Clicks.h"

namespace GameMain
{
ENUMERATION(EnumPopupMenuButtonType, int32_t, Normal, Highlight)

// The part of PopupMain, the window with tabs, that the windows in its tabs use.
struct IPopupMain
{
    virtual const SubMenu* GetCurrentSubMenu() const = 0; // the open tab; null = none
    virtual Ref<Button> AddMenuButton(std::string_view name, const std::string& icon, EnumPopupMenuButtonType type,
                                      ClickAction action) = 0;
    virtual void DestroyMenu() = 0; // removes the buttons of AddMenuButton()
    virtual void OnClickClosePopup() = 0;

protected:
    ~IPopupMain() = default;
};

// A window in a tab of PopupMain. It belongs to the root object of its layout, whose address is in GameMenus.
class PopupSub : public Component
{
public:
    virtual void InitializeMenu() {} // called each time its tab opens; adds buttons to the header of PopupMain
    virtual void DestroyMenu()
    {
        if (m_iPopupMain) m_iPopupMain->DestroyMenu();
    }
    Ref<Button> AddMenuButton(std::string_view name, const std::string& icon, EnumPopupMenuButtonType type,
                              ClickAction action)
    {
        return m_iPopupMain ? m_iPopupMain->AddMenuButton(name, icon, type, std::move(action)) : Ref<Button>();
    }
    void SetPopupMain(Ref<IPopupMain> popupMain) { m_iPopupMain = popupMain; }

protected:
    Ref<IPopupMain> m_iPopupMain; // null if the window is shown elsewhere
};
}
