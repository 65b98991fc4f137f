#include "ui/popup/PopupMain.h"
#include "core/TextureManager.h"
#include "model/GamePlayer.h"
#include "model/events/PopupEvents.h"
#include "runtime/Clock.h"
#include "text/Format.h"
#include "ui/Image.h"
#include "ui/Layout.h"
#include "ui/LiveView.h"
#include "ui/Rectangle.h"

namespace GameMain
{
namespace
{
std::string_view NameOf(std::string_view address) { return address.substr(address.rfind('/') + 1); }
}

void PopupMain::Created()
{
    _menuButton =
        Assets::LoadNow<Platform::Template>("UserInterface/GUI/PopupMain/ButtonMenu" + std::string(TemplateExtension));
    _textGold->SetText("0");
    SetClicks(*_buttonClose, *this, {[this] { OnClickClosePopup(); }});
}

// ---- menus and tabs

void PopupMain::DisplayMenu(const MainMenu& menu, EnumSubMenu preferred)
{
    ++_display;
    m_csMainMenu = &menu;
    _textPopupName->SetText(std::string(menu.Name));
    Rectangle::On(*Host()->Find("Layers")).SetSize({menu.Width, menu.Height});
    Host()->Find("Layers/Header/ImageGold")->SetActive(menu.HasGold);
    size_t chosen = 0;
    for (size_t i = 0; i < MostTabs; ++i)
    {
        const bool exists = i < menu.SubMenuList.size();
        _tabs[i]->Host()->SetActive(exists);
        _tabs[i]->Changed.RemoveAll();
        if (!exists) continue;
        const SubMenu& tab = menu.SubMenuList[i];
        NameTab(*_tabs[i]->Host(), tab);
        SetNoticeSubMenu(int32_t(i), false);
        if (preferred == EnumSubMenu::Default ? tab.IsDefault : tab.SubMenuId == preferred) chosen = i;
        _tabs[i]->Changed.Add(*this, [this, i](bool isOn) {
            if (!_missingWindows) DisplayTab(i, isOn);
        });
    }
    const bool hasTabs = menu.SubMenuList.size() > 1;
    _tabRow->SetActive(hasTabs);
    // Buttons take the place of missing tabs.
    Rectangle::On(*_menuRow).Read(hasTabs ? "top right 290 8 180x48" : "top left 40 8 300x48");
    _menuRow->Get<RowLayout>()->Along = hasTabs ? Align::End : Align::Start;
    _tabs[chosen]->SetQuiet(true);
    DisplayTab(chosen, true);
}

void PopupMain::NameTab(Object& place, const SubMenu& tab)
{
    const bool hasIcon = !tab.Icon.empty();
    const Ref<Object> icon = place.Find("Icon"), label = place.Find("Label");
    Rectangle::On(*label).Read(hasIcon ? "fill 50 0 14 0" : "fill 8 0 8 0");
    label->Get<Label>()->SetText(std::string(tab.Name));
    const float width = label->Get<Label>()->Need(0).preferred;
    Rectangle::On(place).SetSize({std::clamp(width + (hasIcon ? 66 : 18), hasIcon ? 120.0f : 140.0f, 200.0f), 52});
    icon->SetActive(hasIcon);
    if (hasIcon) icon->Get<Image>()->SetPicture(Assets::LoadNow<Picture>(tab.Icon));
}

// Called for both tabs of a change, first for the one that closes.
void PopupMain::DisplayTab(size_t tab, bool isOn)
{
    m_csSubMenu = &m_csMainMenu->SubMenuList.at(tab);
    DestroyMenu();
    for (const Ref<Object>& area : _areas)
        area->SetActive(false);
    const Ref<Object>& area = _areas[tab];
    if (!isOn)
    {
        for (size_t i = 0; i < area->ChildCount(); ++i)
            area->Child(i)->SetActive(false);
        return;
    }
    area->SetActive(true);
    AwaitWindows(m_csSubMenu->Layout);
    for (int32_t i = 0; i < m_csSubMenu->Layout; ++i)
        OpenWindow(m_csSubMenu->WindowPaths.at(size_t(i)), area);
}

// If the player has selected another tab meanwhile, it opens once all windows of this one are loaded.
void PopupMain::AwaitWindows(int32_t missingWindows)
{
    _missingWindows = missingWindows;
    const auto open = size_t(m_csSubMenu - m_csMainMenu->SubMenuList.data());
    if (missingWindows || _tabs[open]->On()) return;
    DisplayTab(open, false);
    for (size_t i = 0; i < MostTabs; ++i)
        if (_tabs[i]->On()) return DisplayTab(i, true);
}

void PopupMain::OpenWindow(std::string_view address, const Ref<Object>& area)
{
    if (address.empty()) return AwaitWindows(_missingWindows - 1);
    if (const Ref<Object> window = area->Find(NameOf(address))) return ShowWindow(window);
    Start(*this, LoadWindow(std::string(address), area, _display));
}

Routine PopupMain::LoadWindow(std::string address, Ref<Object> area, int32_t display)
{
    const auto layout = co_await Assets::Load<Platform::Template>(address + std::string(TemplateExtension));
    if (!layout || display != _display) co_return;
    const Ref<Object> window = Instantiate(layout, area);
    window->Name = NameOf(address);
    Rectangle::On(*window).Read("fill");
    if (const Ref<PopupSub> sub = window->Get<PopupSub>()) sub->SetPopupMain(*this);
    ShowWindow(window);
}

void PopupMain::ShowWindow(const Ref<Object>& window)
{
    window->SetActive(true);
    if (const Ref<PopupSub> sub = window->Get<PopupSub>()) sub->InitializeMenu();
    AwaitWindows(_missingWindows - 1);
}

void PopupMain::SubMenuClear()
{
    ++_display;
    for (const Ref<Toggle>& tab : _tabs)
    {
        tab->Changed.RemoveAll();
        tab->SetQuiet(false);
        tab->Host()->SetActive(false);
    }
    for (const Ref<Object>& area : _areas)
        while (area->ChildCount())
            DestroyNow(area->Child(0));
}

void PopupMain::OnClickClosePopup()
{
    Destroy(Host());
    PopupEvents::Instance().OnEventPopupClose();
}

// ---- header

void PopupMain::SetNoticeSubMenu(int32_t tab, bool isShown)
{
    if (tab >= 0 && size_t(tab) < MostTabs) _tabs[tab]->Host()->Find("ImageNotice")->SetActive(isShown);
}

void PopupMain::Update(float)
{
    if (Clock::Time() - m_flTime > 1) UpdateResources();
}

void PopupMain::UpdateResources()
{
    m_flTime = Clock::Time();
    if (GamePlayer::Instantiated()) _textGold->SetText(Format("{0:#,##0}", GamePlayer::Instance().GetGoldAmount()));
}

Ref<Button> PopupMain::AddMenuButton(std::string_view name, const std::string& icon, EnumPopupMenuButtonType type,
                                     ClickAction action)
{
    const Ref<Object> made = Instantiate(_menuButton, _menuRow);
    const Ref<Button> button = made->Get<Button>();
    button->Style = type == EnumPopupMenuButtonType::Highlight ? "button.primary" : "button";
    SetText(made, "Text", name);
    made->Find("ImageIcon")->SetActive(!icon.empty());
    if (!icon.empty())
        made->Find("ImageIcon")->Get<Image>()->SetPicture(TextureManager::Instance().GetOrCreateSprite(icon));
    SetClicks(*button, *this, {std::move(action)});
    return _menuButtons.emplace_back(button);
}

void PopupMain::DestroyMenu()
{
    for (const Ref<Button>& button : std::exchange(_menuButtons, {}))
        if (button) Destroy(button->Host());
}
}
