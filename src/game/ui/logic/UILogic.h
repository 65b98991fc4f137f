// For the boards of the playing view and for mouse control; the game's own slots are in ui/slots: see "Which
// implementation to use" in docs/architecture.md.
#pragma once
#include "core/UIExtensions.h"
#include "runtime/Enumeration.h"
#include "ui/PointerEvents.h"
#include "ui/Rectangle.h"

namespace GameMain
{
// From the bottom up. The element in the highest layer gets the mouse.
ENUMERATION(EnumUILayer, int32_t, Game = 5000, Bottom = 5100, Ui = 5200, TopMost = 5300, Curtain = 5400)
ENUMERATION(EnumUIType, int32_t, Empty, Window, Slot, GridSlot, AnimatedImage)
// SNAP, FLOAT, IGNORE_SIZE and RTL have no effect.
enum EnumWindowFlag : uint32_t {
    FLAG_MOVABLE = 1, // the mouse can drag the window
    FLAG_LIMIT = 2,   // the window stays within the screen
    FLAG_SNAP = 4,
    FLAG_DRAGABLE = 8,      // the window gets the mouse's drags
    FLAG_ATTACH = 16,       // a press counts for the root window
    FLAG_RESTRICT_X = 32,   // the mouse can't change the window's x
    FLAG_RESTRICT_Y = 64,   // the same for y
    FLAG_NOT_CAPTURE = 128, // a press doesn't capture the mouse
    FLAG_FLOAT = 256,
    FLAG_NOT_PICK = 512, // PickWindow() returns null
    FLAG_IGNORE_SIZE = 1024,
    FLAG_RTL = 2048
};

// A part of a screen that the window manager knows. It has a layer, may have a parent, and gets mouse events.
class UILogic : public Component
{
public:
    virtual EnumUIType UIType() const { return EnumUIType::Empty; } // those of type Empty are never picked
    virtual EnumUILayer Layer() const { return EnumUILayer::Ui; }

    virtual void OnUpdate() {} // nothing calls this yet, nor the functions of the right button
    virtual bool OnMouseLeftButtonDown() { return false; } // true: handled
    virtual bool OnMouseLeftButtonUp() { return false; }   // false: a captured window stays captured
    virtual bool OnMouseRightButtonDown() { return false; }
    virtual bool OnMouseRightButtonUp() { return false; }
    virtual void OnMoveWindow(float /*x*/, float /*y*/) {}
    virtual void OnMouseDragging(float /*x*/, float /*y*/) {}
    virtual void OnMouseOverOut() {}
    virtual void OnMouseOverIn() {}
    virtual void OnMouseOver2() {}                          // with each move of the mouse over the element
    virtual DisplayRect GetLimitBias() const { return {}; } // margins that it keeps to the screen's edges when dragged

    bool IsType(EnumUIType type) const { return UIType() == type; }
    bool IsFlag(uint32_t flags) const { return (_flags & flags) == flags; }
    void SetFlags(uint32_t flags) { _flags = flags; }
    void SetParent(Ref<UILogic> parent) { _parent = parent; }
    Ref<UILogic> GetParent() const { return _parent; }
    bool HasParent() const { return bool(_parent); }
    Ref<UILogic> GetRoot(); // itself without a parent

    bool IsWindow() const { return true; } // all elements count as windows, whatever their type
    bool IsShow() const { return Host()->Active(); }
    void Show() { Host()->SetActive(true); }
    void Hide() { Host()->SetActive(false); }

    Rectangle& GetRectTransform() const { return Rectangle::GetOrAdd(*Host()); }
    Rect GetRect() const { return GetRectTransform().Local(); }
    glm::vec2 GetPosition() const { return GetRectTransform().WorldPosition(); }
    void SetPosition(float x, float y) { GetRectTransform().SetWorldPosition({x, y}); }
    float GetWidth() const { return GetRect().Size().x; }
    float GetHeight() const { return GetRect().Size().y; }

    Ref<UILogic> PickWindow(float x, float y); // the position is ignored
    bool IsIn() const { return _isAdded; }     // whether a pointer is over it
    static Ref<UILogic> GetPicked();           // the element entered last in the highest layer; null = none

    void Created() override; // overrides must call it first
    void Deactivated() override { LeaveHovered(); }
    void Destroyed() override; // overrides must call it, too
    static void Fields(auto& self, auto&& field) { field("Flags", self._flags); }

protected:
    void EnterHovered();
    void LeaveHovered();

private:
    uint32_t _flags = 0; // EnumWindowFlag
    Ref<UILogic> _parent;
    bool _isAdded = false; // to the list of hovered elements
};

// An element that pointers enter and leave. To get presses, implement the platform's handlers; otherwise they go to the
// parent objects.
class UILogicElement : public UILogic, public HoverHandler
{
public:
    void PointerEnter(const PointerEvent&) override { EnterHovered(); }
    void PointerExit(const PointerEvent&) override { LeaveHovered(); }
};

class UILogicWindow : public UILogicElement
{
public:
    EnumUIType UIType() const override { return EnumUIType::Window; }
};
}
