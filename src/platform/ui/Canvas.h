#pragma once
#include "ui/Graphic.h"
#include "ui/Group.h"

namespace Platform
{
// Visits everything that is shown, from the bottom to the top.
struct CanvasPass
{
    virtual ~CanvasPass() = default;
    virtual bool EnterCanvas(class Canvas&) { return true; } // false: skips the canvas
    virtual void VisitGraphic(Graphic& graphic, const GroupState& state) = 0;
    virtual bool BeginClip(Rectangle&) { return true; } // false: skips the children
    virtual void EndClip() {}
    // True: the object and its children fade as one picture; false: each fades by itself.
    virtual bool BeginLayer(float /*alpha*/) { return false; }
    virtual void EndLayer() {}
    virtual void BeginFadeOut(class FadeOut&) {}
    virtual void EndFadeOut(FadeOut&) {}
};

// A layer of graphics. The topmost canvas of a tree covers the part of the screen that no camera hole or corner hides.
// Its units are scaled so that the reference size fits; world positions are pixels, y up from the lower left corner. A
// canvas inside another one is a part of it, unless it sets OverrideOrder. A disabled canvas is neither drawn nor
// touched, but updates go on.
class Canvas final : public Component
{
public:
    static constexpr glm::vec2 Reference{1280, 720};

    Canvas() { SetTypeFlags(CanvasFlag); }

    int SortingOrder = 0;       // higher = on top; equal ones in tree order
    bool OverrideOrder = false; // a nested canvas is sorted among all canvases, too
    bool InWorld = false;       // placed in the 3D scene, below all screens

    static constexpr float WholeReference = -1;
    void SetMatch(float match); // 0 fits the reference width, 1 its height, WholeReference both
    float Scale() const;        // pixels per unit, also on a canvas inside another one

    bool IsShown() const; // false if this canvas or one around it is hidden or disabled

    static void SetScreen(glm::vec2 pixels); // called by the surface when its size changes
    static glm::vec2 Screen();
    // Returns the area of a rectangle. Where it touches the edge of the canvases, it is extended to that of the screen.
    static Rect ExtendToScreenEdges(const Rectangle& rectangle);
    static inline glm::mat4 SceneToScreen{1}; // for canvases in the world; set by the surface in each frame

    static void Visit(CanvasPass& pass);         // all canvases, the topmost last
    static Ref<Canvas> Of(const Object& object); // the nearest canvas on the object or a parent, or null
    Ref<Canvas> Outer() const;                   // the canvas around this one, or null

    void Attached() override { Fit(); }
    void FieldsSet() override { Fit(); }
    void ParentChanged(bool) override { Fit(); }
    void Activated() override;
    void Deactivated() override;
    static void Fields(auto& self, auto&& field)
    {
        field("SortingOrder", self.SortingOrder);
        field("OverrideOrder", self.OverrideOrder);
        field("InWorld", self.InWorld);
        field("Match", self._match);
    }

private:
    void Fit();
    bool IsVisitedByItself() const; // not as a part of the canvas around it

    float _match = WholeReference;
    float _scale = 1; // of a topmost canvas
};
}
