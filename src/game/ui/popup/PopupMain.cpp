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
// Returns the last part of a template's address, which becomes the name of its object.
std::string_view NameOf(std::string_view address) { return address.substr(address.rfind('/') + 1); }
}

void PopupMain::Created()
{
    _menuButtonTemplate =
        Assets::LoadNow<Platform::Template>("UserInterface/GUI/PopupMain/ButtonMenu" + std::string(TemplateExtension));
    _textGold->SetText("0");
    SetClickActions(*_buttonClose, *this, {[this] { OnClickClosePopup(); }});
}

// ---- menus and tabs

void PopupMain::DisplayMenu(const MainMenu& menu, EnumSubMenu preferred)
{
    SubMenuClear();
    m_csMainMenu = &menu;
    _textPopupName->SetText(std::string(menu.Name));
    Rectangle::GetOrAdd(*Host()->Find("Layers")).SetSize({menu.Width, menu.Height});
    Host()->Find("Layers/Header/ImageGold")->SetActive(menu.HasGold);
    size_t selected = 0;
    for (size_t i = 0; i < std::min(MaxTabs, menu.SubMenuList.size()); ++i)
    {
        const SubMenu& tab = menu.SubMenuList[i];
        _tabs[i]->Host()->SetActive(true);
        LayOutTab(*_tabs[i]->Host(), tab);
        SetNoticeSubMenu(int32_t(i), false);
        const bool isSelected = preferred == EnumSubMenu::Default ? tab.IsDefault : tab.SubMenuId == preferred;
        if (isSelected) selected = i;
        _tabs[i]->Changed.Add(*this, [this, i](bool isOn) {
            if (!_missingWindows) DisplayTab(i, isOn); // otherwise SetMissingWindows() does it later
        });
    }
    const bool hasTabs = menu.SubMenuList.size() > 1;
    _tabRow->SetActive(hasTabs);
    // The menu's buttons stand right of the tabs, or at the left if there are none.
    Rectangle::GetOrAdd(*_menuRow).Read(hasTabs ? "top right 290 8 180x48" : "top left 40 8 300x48");
    _menuRow->Get<RowLayout>()->Along = hasTabs ? Align::End : Align::Start;
    _tabs[selected]->SetQuiet(true);
    DisplayTab(selected, true);
}

void PopupMain::LayOutTab(Object& toggle, const SubMenu& tab)
{
    const bool hasIcon = !tab.Icon.empty();
    const Ref<Object> icon = toggle.Find("Icon"), label = toggle.Find("Label");
    Rectangle::GetOrAdd(*label).Read(hasIcon ? "fill 50 0 14 0" : "fill 8 0 8 0");
    label->Get<Label>()->SetText(std::string(tab.Name));
    constexpr float MaxWidth = 200, Height = 52;
    const float minWidth = hasIcon ? 120.0f : 140.0f, margins = hasIcon ? 66.0f : 18.0f;
    const float width = label->Get<Label>()->PreferredSize().x + margins;
    Rectangle::GetOrAdd(toggle).SetSize({std::clamp(width, minWidth, MaxWidth), Height});
    icon->SetActive(hasIcon);
    if (hasIcon) icon->Get<Image>()->SetPicture(Assets::LoadNow<Picture>(tab.Icon));
}

// Opens or closes a tab. When the player selects another tab, this is called for both, first for the one that closes.
void PopupMain::DisplayTab(size_t tab, bool isOn)
{
    m_csSubMenu = &m_csMainMenu->SubMenuList.at(tab);
    DestroyMenu();
    for (const Ref<Object>& tabContent : _tabContents)
        tabContent->SetActive(false);
    const Ref<Object>& tabContent = _tabContents[tab];
    if (!isOn)
    {
        for (size_t i = 0; i < tabContent->ChildCount(); ++i)
            tabContent->Child(i)->SetActive(false);
        return;
    }
    tabContent->SetActive(true);
    SetMissingWindows(m_csSubMenu->Layout); // the number of its windows
    for (int32_t i = 0; i < m_csSubMenu->Layout; ++i)
        OpenWindow(m_csSubMenu->WindowPaths.at(size_t(i)), tabContent);
}

// Sets the number of windows that the open tab still waits for. At 0, a tab that the player has selected meanwhile
// opens.
void PopupMain::SetMissingWindows(int32_t missingWindows)
{
    _missingWindows = missingWindows;
    const auto openTab = size_t(m_csSubMenu - m_csMainMenu->SubMenuList.data());
    if (missingWindows || _tabs[openTab]->On()) return;
    DisplayTab(openTab, false);
    for (size_t i = 0; i < MaxTabs; ++i)
        if (_tabs[i]->On()) return DisplayTab(i, true);
}

void PopupMain::OpenWindow(std::string_view address, const Ref<Object>& tabContent)
{
    if (address.empty()) return SetMissingWindows(_missingWindows - 1);
    if (const Ref<Object> window = tabContent->Find(NameOf(address))) return ShowWindow(window);
    Start(*this, LoadWindow(std::string(address), tabContent, _clearCount));
}

Routine PopupMain::LoadWindow(std::string address, Ref<Object> tabContent, int32_t clearCount)
{
    const auto layout = co_await Assets::Load<Platform::Template>(address + std::string(TemplateExtension));
    if (!layout || clearCount != _clearCount)
        co_return; // without a layout, the tabs stay locked until the popup closes
    const Ref<Object> window = Instantiate(layout, tabContent);
    window->Name = NameOf(address);
    Rectangle::GetOrAdd(*window).Read("fill");
    if (const Ref<PopupSub> sub = window->Get<PopupSub>()) sub->SetPopupMain(*this);
    ShowWindow(window);
}

void PopupMain::ShowWindow(const Ref<Object>& window)
{
    window->SetActive(true);
    if (const Ref<PopupSub> sub = window->Get<PopupSub>()) sub->InitializeMenu();
    SetMissingWindows(_missingWindows - 1);
}

void PopupMain::SubMenuClear()
{
    ++_clearCount;
    for (const Ref<Toggle>& tab : _tabs)
    {
        tab->Changed.RemoveAll();
        tab->SetQuiet(false);
        tab->Host()->SetActive(false);
    }
    for (const Ref<Object>& tabContent : _tabContents)
        while (tabContent->ChildCount())
            DestroyNow(tabContent->Child(0));
}

void PopupMain::OnClickClosePopup()
{
    Destroy(Host());
    PopupEvents::Instance().OnEventPopupClose();
}

// ---- header

void PopupMain::SetNoticeSubMenu(int32_t tab, bool isShown)
{
    if (tab >= 0 && size_t(tab) < MaxTabs) _tabs[tab]->Host()->Find("ImageNotice")->SetActive(isShown);
}

void PopupMain::Update(float)
{
    constexpr double Interval = 1; // seconds
    if (Clock::Time() - m_flTime > Interval) UpdateResources();
}

void PopupMain::UpdateResources()
{
    m_flTime = Clock::Time();
    if (GamePlayer::Instantiated()) _textGold->SetText(Format("{0:#,##0}", GamePlayer::Instance().GetGoldAmount()));
}

Ref<Button> PopupMain::AddMenuButton(std::string_view name, const std::string& icon, EnumPopupMenuButtonType type,
                                     ClickAction action)
{
    const Ref<Object> object = Instantiate(_menuButtonTemplate, _menuRow);
    const Ref<Button> button = object->Get<Button>();
    button->Style = type == EnumPopupMenuButtonType::Highlight ? "button.primary" : "button";
    SetText(object, "Text", name);
    const Ref<Object> iconObject = object->Find("ImageIcon");
    iconObject->SetActive(!icon.empty());
    if (!icon.empty()) iconObject->Get<Image>()->SetPicture(TextureManager::Instance().GetOrCreateSprite(icon));
    SetClickActions(*button, *this, {std::move(action)});
    return _menuButtons.emplace_back(button);
}

void PopupMain::DestroyMenu()
{
    for (const Ref<Button>& button : std::exchange(_menuButtons, {}))
        if (button) Destroy(button->Host());
}
}
