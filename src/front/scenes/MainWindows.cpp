#include "scenes/MainWindows.h"
#include "core/Log.h"
#include "ui/Canvas.h"
#include "ui/Group.h"
#include "ui/Panel.h"
#include "ui/PanelMenu.h"
#include "ui/popup/PopupMain.h"

namespace GameMain
{
namespace
{
// Moves a window to the front each time it is opened.
class ToFront final : public Component
{
public:
    void Activated() override { Host()->MoveLast(); }
};
}

// ---- text commands

void MainWindows::DispatchCommand(const std::string& line)
{
    const CommandWords words(line);
    if (const auto found = _commands.find(line); found != _commands.end()) return found->second(words);
    const auto begins = [&line](const auto& one) { return line.starts_with(one.first); };
    if (const auto found = std::ranges::find_if(_commandPrefixes, begins); found != _commandPrefixes.end())
        found->second(words);
}

// ---- buttons

void HudButton::SetAction(ClickAction action)
{
    _hasAction = true;
    const Ref<Platform::Button> button = Host()->Get<Platform::Button>();
    const Ref<PanelMenu> menu = Host()->Name == "ButtonAutoPotion" ? Ref<PanelMenu>() : Host()->InParents<PanelMenu>();
    SetClicks(*button, *this, {menu ? ClickAction([menu] { menu->Close(); }) : ClickAction(), std::move(action)});
    if (std::exchange(_isWanted, false)) Host()->SetActive(true);
}

void HudButton::Activated()
{
    if (_hasAction) return;
    _isWanted = true;
    Host()->SetActive(false);
}

std::vector<Ref<HudButton>> MainWindows::FindButtons(std::string_view name) const
{
    const size_t slash = name.find('/');
    const std::string_view above = slash == std::string_view::npos ? "" : name.substr(0, slash),
                           own = name.substr(slash + 1);
    std::vector<Ref<HudButton>> found;
    const Ref<Object> from = above.empty() ? Host() : Host()->FindDeep(above);
    if (from)
        for (const Ref<HudButton>& button : from->AllInChildren<HudButton>(true))
            if (button->Host()->Name == own) found.push_back(button);
    if (found.empty() && Host()->InChildren<HudButton>(true)) Complain(fmt::format("There is no button {}", name));
    return found;
}

void MainWindows::OnButton(std::string_view name, const ClickAction& action)
{
    for (const Ref<HudButton>& button : FindButtons(name))
        button->SetAction(action);
}

void MainWindows::ShowButton(std::string_view name, bool isShown)
{
    for (const Ref<HudButton>& button : FindButtons(name))
        button->Host()->SetActive(isShown);
}

// ---- windows

void MainWindows::Created()
{
    if (const Ref<PanelMenu> menu = Host()->InChildren<PanelMenu>(true))
        for (const Ref<Platform::Button>& entry : menu->Host()->AllInChildren<Platform::Button>(true))
            if (entry->Host()->Name != "ButtonHide") entry->Host()->Add<HudButton>();
}

void MainWindows::AddAllWindows()
{
    _hasAllWindows = true;
    for (const WindowAdder add :
         {&AddPromptWindows, &AddServerCommandWindows, &AddItemWindows, &AddCharacterWindows, &AddCraftingWindows,
          &AddHudWindows, &AddChatWindows, &AddGroupWindows, &AddQuestWindows, &AddTradeWindows, &AddMarketWindows,
          &AddEventWindows, &AddSettingWindows})
        Guard("MainWindows", [&] { add(*this); });
}

Ref<MainWindows> MainWindows::OpenOnly(const Ref<Object>& canvas, std::initializer_list<WindowAdder> groups)
{
    const Ref<MainWindows> main = canvas->Add<MainWindows>();
    AddPromptWindows(*main);
    for (const WindowAdder add : groups)
        add(*main);
    main->SubscribeEarlyEvents();
    main->SubscribeLateEvents();
    return main;
}

Ref<Component> MainWindows::GetWindow(const ComponentType& type)
{
    const auto found = _windows.find(&type);
    if (found == _windows.end()) throw std::logic_error("Nobody has added the window " + type.name());
    Window& window = found->second;
    if (window.made) return window.made;
    const Ref<Object> canvas = CanvasOf(window.canvas), place = canvas->Find(window.place);
    window.made = window.open(place ? place : canvas);
    if (!window.made) throw std::runtime_error("There is no window " + type.name());
    if (window.place == "PopupList") window.made->Host()->Add<ToFront>();
    return window.made;
}

Ref<Component> MainWindows::FindWindow(const ComponentType& type) const
{
    const auto found = _windows.find(&type);
    return found == _windows.end() ? Ref<Component>() : found->second.made;
}

void MainWindows::OpenPopup(EnumMainMenu menu, EnumSubMenu tab)
{
    const MainMenu* shown = GameMenus::GetMainMenu(menu);
    if (!shown || std::exchange(_isOpeningPopup, true)) return;
    Guard("MainWindows", [&] {
        if (_popupMain)
            _popupMain->SubMenuClear();
        else
            _popupMain = OpenScreen<PopupMain>(CanvasOf(MainCanvas::Canvas1));
        if (!_popupMain) return;
        _popupMain->Host()->Name = shown->PopupName;
        _shownMenu = menu;
        _popupMain->DisplayMenu(*shown, tab);
    });
    _isOpeningPopup = false;
}

void MainWindows::ClosePopup()
{
    if (_popupMain) _popupMain->OnClickClosePopup();
}

bool MainWindows::IsDimmed()
{
    const auto isDim = [](const EventSystem::Hit& hit) {
        const Ref<Panel> ground = hit.object->Get<Panel>();
        return ground && ground->Style == "dim";
    };
    return std::ranges::any_of(EventSystem::HitAll(Canvas::Screen() / 2.0f), isDim);
}

void MainWindows::CloseAll()
{
    for (const auto& [type, window] : _windows)
        if (window.place == "PopupList" && window.canvas != MainCanvas::Canvas3) CloseWindow(window.made);
    if (const Ref<PanelMenu> menu = Host()->InChildren<PanelMenu>(true)) menu->Close();
    ClosePopup();
}

// ---- canvases

void MainWindows::EnableCanvases(std::initializer_list<MainCanvas> canvases, bool isOn) const
{
    for (const MainCanvas canvas : canvases)
        CanvasOf(canvas)->Get<Canvas>()->SetEnabled(isOn);
}

void MainWindows::EnableInput(std::initializer_list<MainCanvas> canvases, bool isOn) const
{
    for (const MainCanvas canvas : canvases)
    {
        const Ref<Group> group = CanvasOf(canvas)->Get<Group>();
        group->Interactable = group->BlocksPointer = isOn;
    }
}

void MainWindows::ShowCanvases(std::initializer_list<MainCanvas> canvases, bool isShown) const
{
    for (const MainCanvas canvas : canvases)
        CanvasOf(canvas)->SetActive(isShown);
}

// ---- events and phases

void MainWindows::CheckHandlers() const
{
    for (const auto& [event, row] : _rows)
        if (!row->name)
            Complain("A handler waits for an event that the main scene doesn't hear: MainWindowsEvents.cpp lists them");
}

void MainWindows::Run(const std::vector<ClickAction>& steps)
{
    for (const ClickAction& step : steps)
        Guard("MainWindows", step);
}

void MainWindows::Miss(RowBase& row)
{
    if (!std::exchange(row.isMissed, true))
        Platform::Log::Write(LogLevel::Info, fmt::format("Nothing answers {} yet", row.name), "MainWindows");
}

void MainWindows::Complain(const std::string& what) { Log::Error("{}", what); }
}
