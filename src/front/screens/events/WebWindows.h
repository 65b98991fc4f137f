#pragma once
#include "ui/popup/PopupSub.h"
#include "web/WebView.h"

namespace GameMain
{
// The item mall, a web page whose address the game server signs. It is hidden while the player is dead.
class PopupItemMall final : public PopupSub
{
public:
    static constexpr auto Template = "UserInterface/GUI/PopupItemMall/ItemMall";

    void Created() override;
    void Activated() override;
    void Destroyed() override;
    void Widgets(auto&& bind) { bind("Browser", _browser); }

private:
    void Load(std::string address);
    void Close() const
    {
        if (m_iPopupMain) m_iPopupMain->OnClickClosePopup();
    }
    Ref<WebView> _browser;
};

// The help, a web page whose address is part of the remote configuration.
class PopupHelp final : public PopupSub
{
public:
    static constexpr auto Template = "UserInterface/GUI/PopupHelp/Help";

    void Created() override;
    void Widgets(auto&& bind) { bind("Browser", _browser); }

private:
    Ref<WebView> _browser;
};
}
