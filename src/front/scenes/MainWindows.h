#pragma once
#include "assets/Template.h"
#include "core/CommandWords.h"
#include "core/Delegate.h"
#include "model/MainMenu.h"
#include "ui/Clicks.h"
#include <map>

namespace GameMain
{
class PopupMain;

// The canvases of the HUD, from the bottom to the top.
ENUMERATION(MainCanvas, uint8_t, CanvasTouch, CanvasHud, Canvas, Canvas1, Canvas2, CanvasLayoutCustomizer,
            CanvasObserver, CanvasBuildGuilding, CanvasDeath, CanvasLoading, Canvas3)

// A button of the HUD. It stays hidden until it has an action, even if it is activated before.
class HudButton final : public Component
{
public:
    void SetAction(ClickAction action);
    void Activated() override;

private:
    bool _hasAction = false, _isWanted = false;
};

// The registry of windows, buttons and event handlers. Each group of screens adds its own, see screens/*/Windows.cpp.
class MainWindows final : public Component
{
public:
    template<class T> void Add(MainCanvas canvas, std::string_view place = "PopupList") // created when first needed
    {
        AddWindow(TypeOf<T>, canvas, place, [](Ref<Object> parent) {
            const Ref<T> made = OpenScreen<T>(parent);
            return made ? made->Self() : Ref<Component>();
        });
    }
    template<class T> T& AddPanel(MainCanvas canvas) // created at once, behind all windows
    {
        Add<T>(canvas, "Panels");
        return Get<T>();
    }
    template<class T> T& Get() { return static_cast<T&>(*GetWindow(TypeOf<T>)); } // throws if the window wasn't added
    template<class T> bool IsOpen() const // false also for a window that wasn't created yet
    {
        const Ref<Component> window = FindWindow(TypeOf<T>);
        return window && window->Host()->ActiveInTree();
    }

    template<class T> T& Open()
    {
        T& window = Get<T>();
        window.Host()->SetActive(true);
        return window;
    }
    template<class... T> void Close() const // does nothing for those that are closed
    {
        (CloseWindow(FindWindow(TypeOf<T>)), ...);
    }
    void CloseAll(); // closes the windows that the player has opened; questions stay
    template<class T> void Toggle() { Get<T>().Host()->SetActive(!IsOpen<T>()); }

    // Sets the only handler of an event that the scene listens to: `main.On(&GameEventToUI::EventCubeClose, [&main] {
    // ... })`.
    template<class Bus, class... Payload, class F> void On(Delegate<Payload...> Bus::* event, F handler)
    {
        auto& row = RowOf(event);
        if (row.handler) return Complain("A second handler for " + TypeName<Bus>());
        if constexpr (std::invocable<F, const Payload&...>)
            row.handler = std::move(handler);
        else
            row.handler = [handler](const Payload&...) { handler(); };
    }
    // Buttons are named as in the layout. If two share a name, add the parent's: "PanelMenu/ButtonGameSetting".
    void OnButton(std::string_view name, const ClickAction& action);
    void ShowButton(std::string_view name, bool isShown);
    // Handle text commands of the server. Whole lines are tried first, then prefixes, in the order of adding.
    void OnCommand(std::string line, std::function<void(const CommandWords&)> handler)
    {
        _commands.emplace(std::move(line), std::move(handler));
    }
    void OnCommandPrefix(std::string prefix, std::function<void(const CommandWords&)> handler)
    {
        _commandPrefixes.emplace_back(std::move(prefix), std::move(handler));
    }
    // Called when a map begins to load, and when the player has entered the world; in the order of adding.
    void OnMapLoading(ClickAction step) { _onMapLoading.push_back(std::move(step)); }
    void OnWorldEntered(ClickAction step) { _onWorldEntered.push_back(std::move(step)); }

    // Shows a message. It has a second button only if there is a `cancel` action.
    void ShowInfo(const std::string& message, const ClickAction& ok = nullptr, const ClickAction& cancel = nullptr);

    // Opens the large window with tabs, or switches it to another menu. Calls while it is opening are ignored.
    void OpenPopup(EnumMainMenu menu, EnumSubMenu tab);
    void ClosePopup();
    EnumMainMenu ShownPopup() const { return _popupMain ? _shownMenu : EnumMainMenu(); }
    static bool IsDimmed(); // whether a window that must be answered first dims the HUD

    // ---- canvases
    void EnableCanvases(std::initializer_list<MainCanvas> canvases,
                        bool isOn) const; // whether they are drawn and take touches
    // Whether they take touches; drawn in any case.
    void EnableInput(std::initializer_list<MainCanvas> canvases, bool isOn) const;
    void ShowCanvases(std::initializer_list<MainCanvas> canvases, bool isShown) const;

    // Opens only some groups of windows on one canvas, with their events. For tests and the gallery.
    using WindowAdder = void (*)(MainWindows&); // adds the windows of one group of screens
    static Ref<MainWindows> OpenOnly(const Ref<Object>& canvas, std::initializer_list<WindowAdder> groups);

    // ---- for the scene
    void AddAllWindows();
    void SubscribeEarlyEvents(); // 61 events
    void SubscribeLateEvents();  // 25 events, subscribed after the request for the selected character
    template<class Bus, class... Payload> void Subscribe(Delegate<Payload...> Bus::* event, const char* name)
    {
        auto& row = RowOf(event);
        row.name = name;
        ++_subscriptions;
        (Bus::Instance().*event).Add(*this, [this, &row](const Payload&... payload) {
            if (row.handler)
                Guard(row.name, [&] { row.handler(payload...); });
            else if (_hasAllWindows)
                Miss(row);
        });
    }
    // Reports handlers of events that the scene doesn't listen to; call it once all windows were added.
    void CheckHandlers() const;
    int Subscriptions() const { return _subscriptions; }
    void DispatchCommand(const std::string& line);
    void NotifyMapLoading() const { Run(_onMapLoading); }
    void NotifyWorldEntered() const { Run(_onWorldEntered); }
    Ref<Object> CanvasOf(MainCanvas canvas) const // OpenOnly() has only one for all
    {
        const Ref<Object> own = Host()->Find(EnumName(canvas));
        return own ? own : Host();
    }

    void Created() override;

private:
    using Maker = Ref<Component> (*)(Ref<Object> parent);
    struct Window
    {
        MainCanvas canvas;
        std::string_view place; // child of the canvas to put it in, if there is one of this name
        Maker open;
        Ref<Component> made;
    };
    struct RowBase
    {
        virtual ~RowBase() = default;
        const char* name = nullptr;
        bool isMissed = false;
    };
    template<class... Payload> struct Row final : RowBase
    {
        std::function<void(const Payload&...)> handler;
    };
    template<class Bus, class... Payload> Row<Payload...>& RowOf(Delegate<Payload...> Bus::* event)
    {
        auto& row = _rows[&(Bus::Instance().*event)];
        if (!row) row = std::make_unique<Row<Payload...>>();
        return static_cast<Row<Payload...>&>(*row);
    }
    void AddWindow(const ComponentType& type, MainCanvas canvas, std::string_view place, Maker open)
    {
        _windows.try_emplace(&type, canvas, place, open, Ref<Component>());
    }
    static void CloseWindow(const Ref<Component>& window)
    {
        if (window) window->Host()->SetActive(false);
    }
    Ref<Component> GetWindow(const ComponentType& type);
    Ref<Component> FindWindow(const ComponentType& type) const;
    std::vector<Ref<HudButton>> FindButtons(std::string_view name) const;
    static void Run(const std::vector<ClickAction>& steps);
    static void Miss(RowBase& row);
    static void Complain(const std::string& what);

    std::map<const ComponentType*, Window> _windows;
    std::map<const void*, std::unique_ptr<RowBase>> _rows; // by event
    std::map<std::string, std::function<void(const CommandWords&)>, std::less<>> _commands;
    std::vector<std::pair<std::string, std::function<void(const CommandWords&)>>> _commandPrefixes;
    std::vector<ClickAction> _onMapLoading, _onWorldEntered;
    int _subscriptions = 0;
    bool _hasAllWindows = false;  // AddAllWindows() was called
    bool _isOpeningPopup = false; // the large window is being opened
    Ref<PopupMain> _popupMain;
    EnumMainMenu _shownMenu{};
};

void AddPromptWindows(MainWindows& main);        // messages and amounts
void AddServerCommandWindows(MainWindows& main); // the windows that text commands of the server open
void AddSeasonWindows(MainWindows& main);        // seasonal events and couples

// One for each group of screens, in screens/*/Windows.cpp.
void AddItemWindows(MainWindows& main);
void AddCharacterWindows(MainWindows& main);
void AddCraftingWindows(MainWindows& main);
void AddHudWindows(MainWindows& main);
void AddChatWindows(MainWindows& main);
void CloseChat(MainWindows& main); // before a window opens that the chat would cover
void AddGroupWindows(MainWindows& main);
void AddQuestWindows(MainWindows& main);
void AddTradeWindows(MainWindows& main);
void AddMarketWindows(MainWindows& main);
void AddEventWindows(MainWindows& main);
void AddSettingWindows(MainWindows& main);
}
