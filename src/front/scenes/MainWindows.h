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

// The canvases of the scene, from the bottom to the top. CanvasTouch takes touches on the world, CanvasHud has the bars
// and action buttons, Canvas the menus, small panels and most windows, Canvas1 the chat and the large window with tabs,
// Canvas2 the question where to revive, the game settings and received rewards, CanvasLayoutCustomizer the editor of
// the HUD's layout, CanvasObserver the button to leave a watched fight, CanvasBuildGuilding the placing of guild
// buildings, CanvasDeath the buttons of a soul, CanvasLoading the picture while a map loads, and Canvas3 questions and
// messages above everything else.
ENUMERATION(MainCanvas, uint8_t, CanvasTouch, CanvasHud, Canvas, Canvas1, Canvas2, CanvasLayoutCustomizer,
            CanvasObserver, CanvasBuildGuilding, CanvasDeath, CanvasLoading, Canvas3)

// A button of the HUD. It stays hidden until it has an action, also if it is activated earlier.
class HudButton final : public Component
{
public:
    void SetAction(ClickAction action);
    void Activated() override;

private:
    bool _hasAction = false;
    bool _wasActivated = false; // before it had an action: SetAction() shows it then
};

// The registry of windows, buttons and event handlers. Each group of screens adds its own, see screens/*/Windows.cpp.
class MainWindows final : public Component
{
public:
    template<class T>
    void Add(MainCanvas canvas, std::string_view parentName = "PopupList") // created when first needed
    {
        AddWindow(TypeOf<T>, canvas, parentName, [](Ref<Object> parent) {
            const Ref<T> window = OpenScreen<T>(parent);
            return window ? window->Self() : Ref<Component>();
        });
    }
    template<class T> T& AddPanel(MainCanvas canvas) // created at once, behind all windows
    {
        Add<T>(canvas, "Panels");
        return Get<T>();
    }
    template<class T> T& Get() // creates the window if necessary; throws if it wasn't added
    {
        return static_cast<T&>(*FindOrCreateWindow(TypeOf<T>));
    }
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
    template<class... T> void Close() const // does nothing for closed windows
    {
        (CloseWindow(FindWindow(TypeOf<T>)), ...);
    }
    void CloseAll(); // closes the windows that the player has opened; questions stay
    template<class T> void Toggle() { Get<T>().Host()->SetActive(!IsOpen<T>()); }

    // Sets the only handler of an event that the scene listens to: `main.On(&GameEventToUI::EventCubeClose, [&main] {
    // ... })`.
    template<class Bus, class... Payload, class F> void On(Delegate<Payload...> Bus::* event, F handler)
    {
        auto& entry = EntryOf(event);
        if (entry.handler) return LogError("A second handler for " + TypeName<Bus>());
        if constexpr (std::invocable<F, const Payload&...>)
            entry.handler = std::move(handler);
        else
            entry.handler = [handler](const Payload&...) { handler(); };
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
    // Add actions for when a map begins to load, and for when the player has entered the world. They run in the order
    // of adding.
    void OnMapLoading(ClickAction action) { _onMapLoading.push_back(std::move(action)); }
    void OnWorldEntered(ClickAction action) { _onWorldEntered.push_back(std::move(action)); }

    // Shows a message. It has a second button only if there is a `cancel` action.
    void ShowInfo(const std::string& message, const ClickAction& ok = nullptr, const ClickAction& cancel = nullptr);

    // Opens the large window with tabs, or switches it to another menu. Calls while it is opening are ignored.
    void OpenPopup(EnumMainMenu menu, EnumSubMenu tab);
    void ClosePopup();
    EnumMainMenu CurrentPopup() const { return _popupMain ? _shownMenu : EnumMainMenu(); } // 0 = closed
    static bool IsModalWindowOpen(); // whether a modal window, which must be answered first, dims the HUD

    // ---- canvases
    // Whether they are drawn and take touches. Their objects stay active, so windows on them go on working.
    void EnableCanvases(std::initializer_list<MainCanvas> canvases, bool isOn) const;
    // Whether they take touches. They are drawn in any case.
    void EnableInput(std::initializer_list<MainCanvas> canvases, bool isOn) const;
    // Whether their objects are active.
    void ShowCanvases(std::initializer_list<MainCanvas> canvases, bool isShown) const;

    // Opens only some groups of windows on one canvas, with their events. For tests and the gallery.
    using WindowAdder = void (*)(MainWindows&); // adds the windows of one group of screens
    static Ref<MainWindows> OpenOnly(const Ref<Object>& canvas, std::initializer_list<WindowAdder> groups);

    // ---- for the scene
    void AddAllWindows();
    void SubscribeEarlyEvents();
    void SubscribeLateEvents(); // for events that only occur once a character is selected
    template<class Bus, class... Payload> void Subscribe(Delegate<Payload...> Bus::* event, const char* name)
    {
        auto& entry = EntryOf(event);
        entry.name = name;
        ++_subscriptions;
        (Bus::Instance().*event).Add(*this, [this, &entry](const Payload&... payload) {
            if (entry.handler)
                Guard(entry.name, [&] { entry.handler(payload...); });
            else if (_hasAllWindows)
                LogUnhandledEvent(entry);
        });
    }
    // Reports handlers of events that the scene doesn't listen to; call it once all windows were added.
    void CheckHandlers() const;
    int Subscriptions() const { return _subscriptions; } // number of events that the scene listens to
    void DispatchCommand(const std::string& line);
    void NotifyMapLoading() const { Run(_onMapLoading); }
    void NotifyWorldEntered() const { Run(_onWorldEntered); }
    Ref<Object> GetCanvas(MainCanvas canvas) const // with OpenOnly(), one object serves as all canvases
    {
        const Ref<Object> own = Host()->Find(EnumName(canvas));
        return own ? own : Host();
    }

    void Created() override;

private:
    using Factory = Ref<Component> (*)(Ref<Object> parent);
    struct Window
    {
        MainCanvas canvas;
        std::string_view parentName; // child of the canvas to put it in; without such a child, the canvas itself
        Factory create;
        Ref<Component> instance; // null until the window is needed
    };
    // An event that the scene listens to, that has a handler, or both.
    struct EventEntryBase
    {
        virtual ~EventEntryBase() = default;
        const char* name = nullptr; // null until the scene listens to the event
        bool isLogged = false;      // a missing handler is logged only once
    };
    template<class... Payload> struct EventEntry final : EventEntryBase
    {
        std::function<void(const Payload&...)> handler;
    };
    template<class Bus, class... Payload> EventEntry<Payload...>& EntryOf(Delegate<Payload...> Bus::* event)
    {
        auto& entry = _events[&(Bus::Instance().*event)];
        if (!entry) entry = std::make_unique<EventEntry<Payload...>>();
        return static_cast<EventEntry<Payload...>&>(*entry);
    }
    void AddWindow(const ComponentType& type, MainCanvas canvas, std::string_view parentName, Factory create)
    {
        _windows.try_emplace(&type, canvas, parentName, create, Ref<Component>());
    }
    static void CloseWindow(const Ref<Component>& window)
    {
        if (window) window->Host()->SetActive(false);
    }
    Ref<Component> FindOrCreateWindow(const ComponentType& type);
    Ref<Component> FindWindow(const ComponentType& type) const; // null if it wasn't created yet
    std::vector<Ref<HudButton>> FindButtons(std::string_view name) const;
    static void Run(const std::vector<ClickAction>& actions);
    static void LogUnhandledEvent(EventEntryBase& entry);
    static void LogError(const std::string& message);

    std::map<const ComponentType*, Window> _windows;
    std::map<const void*, std::unique_ptr<EventEntryBase>> _events; // by the address of the event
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
void AddSeasonWindows(MainWindows& main);        // seasonal events and couples; called by the one above

// Each group of screens has such a function, in screens/*/Windows.cpp.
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
