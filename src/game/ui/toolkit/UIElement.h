// The game's screens don't use this toolkit, but `Component` and `Widgets`: see "Which implementation to use" in
// docs/architecture.md.
#pragma once
#include "core/UIExtensions.h"
#include "ui/Group.h"
#include "ui/toolkit/InputNode.h"
#include "ui/toolkit/UIContainer.h"

namespace GameMain::UI
{
// The clean-up list of a view. It can own lists of child views, too.
class UIView final : public UIDisposable
{
public:
    template<class T, class U>
    auto AddViewList(std::vector<T> items, Ref<U> view, Ref<Object> parent, typename UIItem<T, U>::ShowAction action)
    {
        return AddDisposable(std::make_shared<UIContainer<T, U>>(std::move(items), view, parent, std::move(action)));
    }
    template<class T, class U>
    auto AddViewListAsync(std::vector<T> items, Ref<U> view, Ref<Object> parent,
                          typename UIItem<T, U>::ShowAction action)
    {
        const auto list = std::make_shared<UIContainerAsync<T, U>>();
        static_cast<void>(list->InitAsync(
            std::move(items), [view](const T&) { return view; }, [parent](const T&) { return parent; },
            std::move(action)));
        return AddDisposable(list);
    }
};

struct IShowable
{
    virtual void Display() = 0;
    virtual void Close() = 0;

protected:
    ~IShowable() = default;
};

// A part of a screen with a clean-up list.
class UIElement : public Component, public IDisposable, public IShowable
{
public:
    UIView UI;

    void Dispose() override { UI.Dispose(); }
    void Display() override {}
    void Close() override { UI.Dispose(); }

    // These two neither show nor hide the element. They only change a lock that nothing reads yet.
    void ShowSceneObject(bool show) { _isLocked = _isLocked && !show; }
    void HideSceneObject(bool hide) { _isLocked = _isLocked || hide; }

private:
    bool _isLocked = false;
};

// A view that takes part in the input of its tree.
class UIInputNode : public InputSystem::InputNode, public IShowable
{
public:
    UIView UI;

    Rectangle& UIRect() const { return Rectangle::GetOrAdd(*Host()); }
    void Display() override { ShowSceneObject(/*instant=*/false); }
    void Close() override
    {
        UI.Dispose();
        HideSceneObject();
    }
    virtual void ShowSceneObject(bool /*instant*/) { Host()->SetActive(true); }
    virtual void HideSceneObject() { Host()->SetActive(false); }
    // Keeps these margins to the screen's edges.
    void CorrectPosition(DisplayRect block) { CorrectPositionResolution(UIRect(), block); }
};

// A whole screen. While it is shown, nodes behind it get no axes, and the cursor is visible. ShowSceneObject(true)
// shows it. With false, and so with Display(), it stays hidden or shown, unless a derived screen does more.
class UIScreen : public UIInputNode
{
public:
    Group& ScreenGroup() const { return *GetOrAddComponent<Group>(*Host()); }
    void ShowSceneObject(bool instant) override
    {
        if (instant) Host()->SetActive(true);
    }
    void Destroyed() override { UI.Dispose(); }

protected:
    void TranslateAxes(Axes& axes) override { axes.reset(); }
    InputSystem::EnumCursorResult ShouldLockCursor() override { return InputSystem::EnumCursorResult::ShowCursor; }
};
}
