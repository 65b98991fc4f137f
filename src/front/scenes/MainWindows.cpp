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
constexpr std::string_view PopupList = "PopupList"; // parent of the windows that the player opens and closes

// Moves a window to the front each time it is opened.
class FrontWhenOpened final : public Component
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
    for (const auto& [prefix, handler] : _commandPrefixes)
        if (line.starts_with(prefix)) return handler(words);
}

// ---- buttons

void HudButton::SetAction(ClickAction action)
{
    _hasAction = true;
    const Ref<Platform::Button> button = Host()->Get<Platform::Button>();
    const Ref<PanelMenu> menu = Host()->FindInParents<PanelMenu>();
    ClickAction closeMenu;
    if (menu && Host()->Name != "ButtonAutoPotion") // the only entry that leaves the menu open
        closeMenu = [menu] { menu->Close(); };
    SetClickActions(*button, *this, {std::move(closeMenu), std::move(action)});
    if (std::exchange(_wasActivated, false)) Host()->SetActive(true);
}

void HudButton::Activated()
{
    if (_hasAction) return;
    _wasActivated = true;
    Host()->SetActive(false);
}

std::vector<Ref<HudButton>> MainWindows::FindButtons(std::string_view name) const
{
    const size_t slash = name.find('/');
    const bool hasParent = slash != std::string_view::npos;
    const std::string_view buttonName = hasParent ? name.substr(slash + 1) : name;
    const Ref<Object> parent = hasParent ? Host()->FindDeep(name.substr(0, slash)) : Host();
    std::vector<Ref<HudButton>> found;
    if (parent)
        for (const Ref<HudButton>& button : parent->AllInChildren<HudButton>(true))
            if (button->Host()->Name == buttonName) found.push_back(button);
    const bool hasHud = bool(Host()->FindInChildren<HudButton>(true)); // not with OpenOnly()
    if (found.empty() && hasHud) LogError(fmt::format("There is no button {}", name));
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
    if (const Ref<PanelMenu> menu = Host()->FindInChildren<PanelMenu>(true))
        for (const Ref<Platform::Button>& entry : menu->Host()->AllInChildren<Platform::Button>(true))
            if (entry->Host()->Name != "ButtonHide") // closes the menu, and has its action already
                entry->Host()->Add<HudButton>();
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

Ref<Component> MainWindows::FindOrCreateWindow(const ComponentType& type)
{
    const auto found = _windows.find(&type);
    if (found == _windows.end()) throw std::logic_error("Nobody has added the window " + type.name());
    Window& window = found->second;
    if (window.instance) return window.instance;
    const Ref<Object> canvas = GetCanvas(window.canvas), parent = canvas->Find(window.parentName);
    window.instance = window.create(parent ? parent : canvas);
    if (!window.instance) throw std::runtime_error("There is no window " + type.name());
    if (window.parentName == PopupList) window.instance->Host()->Add<FrontWhenOpened>();
    return window.instance;
}

Ref<Component> MainWindows::FindWindow(const ComponentType& type) const
{
    const auto found = _windows.find(&type);
    return found == _windows.end() ? Ref<Component>() : found->second.instance;
}

void MainWindows::OpenPopup(EnumMainMenu menu, EnumSubMenu tab)
{
    const MainMenu* definition = GameMenus::GetMainMenu(menu);
    if (!definition || std::exchange(_isOpeningPopup, true)) return;
    Guard("MainWindows", [&] {
        if (!_popupMain) _popupMain = OpenScreen<PopupMain>(GetCanvas(MainCanvas::Canvas1));
        if (!_popupMain) return;
        _popupMain->Host()->Name = definition->PopupName;
        _shownMenu = menu;
        _popupMain->DisplayMenu(*definition, tab);
    });
    _isOpeningPopup = false;
}

void MainWindows::ClosePopup()
{
    if (_popupMain) _popupMain->OnClickClosePopup();
}

bool MainWindows::IsModalWindowOpen()
{
    const auto isDim = [](const EventSystem::Hit& hit) {
        const Ref<Panel> background = hit.object->Get<Panel>();
        return background && background->Style == "dim";
    };
    // The dim background of a modal window fills the screen, so its middle is enough.
    return std::ranges::any_of(EventSystem::HitAll(Canvas::Screen() / 2.0f), isDim);
}

void MainWindows::CloseAll()
{
    for (const auto& [type, window] : _windows)
        if (window.parentName == PopupList && window.canvas != MainCanvas::Canvas3) // Canvas3 has the questions
            CloseWindow(window.instance);
    if (const Ref<PanelMenu> menu = Host()->FindInChildren<PanelMenu>(true)) menu->Close();
    ClosePopup();
}

// ---- canvases

void MainWindows::EnableCanvases(std::initializer_list<MainCanvas> canvases, bool isOn) const
{
    for (const MainCanvas canvas : canvases)
        GetCanvas(canvas)->Get<Canvas>()->SetEnabled(isOn);
}

void MainWindows::EnableInput(std::initializer_list<MainCanvas> canvases, bool isOn) const
{
    for (const MainCanvas canvas : canvases)
    {
        const Ref<Group> group = GetCanvas(canvas)->Get<Group>();
        group->Interactable = group->BlocksPointer = isOn;
    }
}

void MainWindows::ShowCanvases(std::initializer_list<MainCanvas> canvases, bool isShown) const
{
    for (const MainCanvas canvas : canvases)
        GetCanvas(canvas)->SetActive(isShown);
}

// ---- events and phases

void MainWindows::CheckHandlers() const
{
    for (const auto& [event, entry] : _events)
        if (!entry->name)
            LogError("A handler waits for an event that the main scene doesn't hear: MainWindowsEvents.cpp lists them");
}

void MainWindows::Run(const std::vector<ClickAction>& actions)
{
    for (const ClickAction& action : actions)
        Guard("MainWindows", action);
}

void MainWindows::LogUnhandledEvent(EventEntryBase& entry)
{
    if (!std::exchange(entry.isLogged, true))
        Platform::Log::Write(LogLevel::Info, fmt::format("Nothing answers {} yet", entry.name), "MainWindows");
}

void MainWindows::LogError(const std::string& message) { Log::Error("{}", message); }
}
