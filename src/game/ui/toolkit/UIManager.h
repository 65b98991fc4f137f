// The game's screens don't use this toolkit, but `Component` and `Widgets`: see "Which implementation to use" in
// docs/architecture.md.
#pragma once
#include "runtime/Task.h"
#include "ui/toolkit/UIElement.h"

namespace GameMain
{
namespace UI
{
ENUMERATION(EnumScreenType, int32_t, None, Welcome, MainMenu, Create, Empire, Game, Login, Load, Logo, Select)
// Screens form a chain: each knows the previous one, which appears again when it closes. Temporary screens are skipped
// then, and a root screen has no previous one.
ENUMERATION(EnumScreenState, int32_t, Temporary, Queued, Root)
// The screen that appears after a close: none, the previous one, the nearest key or root screen, the nearest root
// screen.
ENUMERATION(EnumScreenOrder, int32_t, None, Any, Key, Root)

class ICloseableScreen : public Referable
{
public:
    virtual ~ICloseableScreen() = default;
    virtual bool Closed() const = 0;
    virtual EnumScreenType ScreenType() const = 0;
    virtual Task<bool> TryCloseScreen() = 0;
};

// Decides when a screen opens and closes. Its owner keeps it alive; references to a destroyed one are null.
class IScreen : public ICloseableScreen
{
public:
    virtual bool Root() const = 0;
    virtual bool Queued() const = 0;
    virtual bool KeyScreen() const = 0; // a main screen, where ShowPreviousKeyScreen() stops
    // True = a newer screen of this type replaces it. When later screens close, it is skipped from then on: nothing
    // enables it again.
    virtual void SetDisabled(bool disabled) = 0;
    virtual Ref<IScreen> PreviousScreen() const = 0;
    virtual void SetPreviousScreen(Ref<IScreen> screen) = 0;
    virtual Ref<IScreen> RootScreen() = 0;

    virtual void RestoreScreen() = 0;
    virtual void ShowScreenAsPrevious() = 0;
    virtual void QueueScreen(EnumScreenState state) = 0; // shown when all later screens have closed
    virtual void ShowScreen(EnumScreenState state) = 0;
    virtual Task<bool> ShowPreviousKeyScreen() = 0;
    virtual Task<bool> ReturnToRootScreen() = 0;
    virtual Task<bool> CloseSelf(bool forced) = 0; // without showing the previous screen
};
}

// Keeps the views of all screens by type, and the current screen.
class UIManager
{
public:
    static void RegisterScreen(UI::EnumScreenType type, Ref<UI::UIScreen> screen);
    static void ReleaseScreen(UI::EnumScreenType type, Ref<UI::UIScreen> screen); // only if it is this one
    static Ref<UI::UIScreen> TryGetScreen(UI::EnumScreenType type);

    static Ref<UI::IScreen> Screen();
    static void SetScreen(Ref<UI::IScreen> screen);
    static bool CheckCurrentScreen(UI::EnumScreenType type);

    // These functions return defaults: the manager has no controllers yet. IScreen has functions to return to others.
    static Ref<UI::ICloseableScreen> CurrentScreenController() { return {}; }
    static UI::EnumScreenType RootScreenType() { return UI::EnumScreenType::None; }
    static Task<bool> TryReturnToKeyScreen() { return Completed(true); }
    static Task<bool> TryReturnToRootScreen() { return Completed(true); }

    static Task<bool> TryCloseAllScreens() { return CloseAllScreens(/*forced=*/false); }
    static void CloseAllScreensForced();
    // Shows the last of two or more screens. The others lie below it, the first one at the bottom. Returns false if the
    // current screen refuses to close.
    static Task<bool> ShowScreenSequence(bool rootFirstScreen, bool queueLastScreen,
                                         std::vector<Ref<UI::IScreen>> controllers);

private:
    static Task<bool> CloseAllScreens(bool forced);
};
}
