// The game's screens don't use this toolkit, but `Component` and `Widgets`: see "Which implementation to use" in
// docs/architecture.md.
#pragma once
#include "ui/toolkit/UIManager.h"

namespace GameMain::UI
{
enum class EnumStateSwitcher : int32_t { LastState, Enabled, Disabled };
enum class EnumShadingStateSwitcher : int32_t { LastState = -1, Default };
enum class EnumShadingType : int32_t { None };

// The part of CloseableScreen that doesn't depend on its template parameters.
class CloseableScreenBase : public IScreen
{
public:
    Delegate<> OnClose, OnShow; // raised when its state changes

    bool Closed() const override { return _isClosed; }
    EnumScreenType ScreenType() const override { return _type; }
    bool Root() const override { return _link.root; }
    bool Queued() const override { return _link.queued; }
    bool KeyScreen() const override { return false; }
    void SetDisabled(bool disabled) override { _isDisabled = disabled; }
    Ref<IScreen> PreviousScreen() const override { return _link.previous; }
    void SetPreviousScreen(Ref<IScreen> screen) override { _link.previous = screen; }
    Ref<IScreen> RootScreen() override { return GetScreen(EnumScreenOrder::Root); }

    void RestoreScreen() override; // closes the current screen, which can't refuse
    void ShowScreenAsPrevious() override;
    void QueueScreen(EnumScreenState state) override;
    void ShowScreen(EnumScreenState state) override { HandleExceptions(ShowScreenAsync(state, /*forced=*/false)); }
    Task<bool> ShowScreenAsync(EnumScreenState state, bool forced); // false = the current screen refuses to close
    void CloseScreen() { HandleExceptions(TryCloseScreen()); }
    void CloseScreenForced() { HandleExceptions(CloseScreen(/*forced=*/true, EnumScreenOrder::Any)); }
    // false = refused, or another close is pending.
    Task<bool> TryCloseScreen() override { return CloseScreen(/*forced=*/false, EnumScreenOrder::Any); }
    Task<bool> CloseSelf(bool forced) override { return CloseScreen(forced, EnumScreenOrder::None); }
    Task<bool> ShowPreviousKeyScreen() override
    {
        return Root() ? Completed(true) : CloseScreen(/*forced=*/false, EnumScreenOrder::Key);
    }
    Task<bool> ReturnToRootScreen() override
    {
        return Root() ? Completed(true) : CloseScreen(/*forced=*/false, EnumScreenOrder::Root);
    }

protected:
    explicit CloseableScreenBase(EnumScreenType type) : _type(type) {}

    virtual bool QueuePreviousScreen() const { return false; } // true = a close returns even to a temporary screen

    // The wanted state of the surroundings while the screen is shown. The toolkit doesn't apply it: their owner can do
    // so with SwitchState().
    virtual bool RotateEnvironment() const { return false; }
    virtual bool MainEnvironment() const { return false; }
    virtual EnumShadingStateSwitcher ShadingType() const { return EnumShadingStateSwitcher::LastState; }
    virtual EnumStateSwitcher MenuChatBarVisibility() const { return EnumStateSwitcher::Enabled; }
    virtual EnumStateSwitcher TaskBarButtonsVisibility() const { return EnumStateSwitcher::Enabled; }
    virtual EnumStateSwitcher IgnorePlayerInput() const { return EnumStateSwitcher::Enabled; }
    virtual EnumStateSwitcher CameraBlur() const { return EnumStateSwitcher::Enabled; }
    virtual EnumStateSwitcher ShowEnvironment() const { return EnumStateSwitcher::LastState; }
    virtual EnumStateSwitcher EnvironmentOverlay() const { return EnumStateSwitcher::Enabled; }
    virtual EnumStateSwitcher ShowEnvironmentCamera() const { return EnumStateSwitcher::LastState; }
    virtual EnumStateSwitcher UnrestrictedFrameRate() const { return EnumStateSwitcher::Disabled; }
    // LastState = no change.
    static void SwitchState(EnumStateSwitcher switcher, const std::function<void(bool)>& action)
    {
        if (action && switcher != EnumStateSwitcher::LastState) action(switcher == EnumStateSwitcher::Enabled);
    }

    // Asks whether the screen may close. The answer may come later; false refuses.
    virtual Task<bool> CloseScreenInterruption(bool /*moveForward*/) { return Completed(true); }
    virtual void CloseAction(bool /*moveForward*/) {} // moveForward = another screen follows
    virtual Task<bool> CloseCurrentScreen(bool forced);

    // ---- for CloseableScreen, which knows the view's type
    virtual Ref<UIScreen> ConnectView(Ref<UIScreen> registered) = 0; // returns the view
    virtual void RunShowAction() = 0;
    virtual Task<> DisplayView() = 0;

private:
    struct Link // the screen's position in the chain of previous screens
    {
        Ref<IScreen> previous;
        bool root = false, queued = false;
    };
    Ref<IScreen> RemoveFromChain();
    void SetState(EnumScreenState state);
    void SetClosed(bool isClosed);
    void SetCurrentScreen();
    void OpenScreen();
    Task<bool> CloseScreen(bool forced, EnumScreenOrder order);
    void GoBack(EnumScreenOrder order);
    Ref<IScreen> GetScreen(EnumScreenOrder order);

    const EnumScreenType _type;
    Link _link;
    Ref<UIScreen> _screen;
    bool _isClosed = true, _isDisabled = false;
    std::shared_ptr<TaskSource<bool>> _pendingClose; // ends when the close is allowed, refused or replaced
};

// The view of a closeable screen: `class LoginView : public BaseScreen<Login, LoginView>`. Register it at the UIManager
// first.
template<class TController, class TScreen> class BaseScreen : public UIScreen
{
public:
    Ref<TController> ScreenController; // while it is open
    bool IsDestroyed = false;          // its object is gone
    virtual void Show(TController& controller) = 0;
    void Close() override
    {
        UIScreen::Close();
        ScreenController = {};
    }
    void Destroyed() override
    {
        IsDestroyed = true;
        UIScreen::Destroyed();
    }
};

// Decides when its view opens and closes, and where a close leads: `class Login : public CloseableScreen<Login,
// LoginView>`.
template<class T, class U> class CloseableScreen : public CloseableScreenBase
{
protected:
    using CloseableScreenBase::CloseableScreenBase;

    Ref<U> View() const { return _view; }
    virtual void ShowAction(Ref<U> /*screen*/) {} // each time it opens
    virtual Task<> DisplayScreen()
    {
        TaskSource<> shown;
        if (_view) _view->Show(static_cast<T&>(*this));
        shown.Set();
        return shown.Task();
    }

private:
    Ref<UIScreen> ConnectView(Ref<UIScreen> registered) final
    {
        if (U* view = dynamic_cast<U*>(registered.Get()))
        {
            _view = *view;
            _view->ScreenController = static_cast<T&>(*this);
        }
        return _view;
    }
    void RunShowAction() final { ShowAction(_view); }
    Task<> DisplayView() final { return DisplayScreen(); }
    Ref<U> _view;
};
}
