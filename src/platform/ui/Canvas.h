#pragma once
#include "ui/Graphic.h"
#include "ui/Group.h"

namespace Platform
{
// Walks over what is shown, from the bottom to the top.
struct CanvasPass
{
    virtual ~CanvasPass() = default;
    virtual bool Enter(class Canvas&) { return true; } // false: leaves it out
    virtual void See(Graphic& graphic, const GroupState& state) = 0;
    virtual bool BeginClip(Rectangle&) { return true; } // false: leaves out what is below
    virtual void EndClip() {}
    virtual bool BeginLayer(float /*alpha*/) { return false; } // what is below fades as one picture; false: each thing by itself
    virtual void EndLayer() {}
    virtual void BeginFadeOut(class FadeOut&) {}
    virtual void EndFadeOut(FadeOut&) {}
};

// A layer of graphics. At the top of its tree it covers the part of the screen that nothing hides: then its units are scaled so
// that the reference size fits, and the world of its objects is in pixels, y up from the lower left corner. Inside another canvas it is part
// of that one, unless it has an order of its own. Switched off, nothing of it is drawn or touched; updates go on.
class Canvas final : public Component
{
public:
    static constexpr glm::vec2 Reference{1280, 720};

    Canvas() { SetMark(CanvasMark); }

    int SortingOrder = 0;       // higher lies on top; equal ones as they stand in the tree
    bool OverrideOrder = false; // for a nested one: SortingOrder counts among all canvases
    bool InWorld = false;       // stands in the scene as it is placed, below all screens

    static constexpr float WholeReference = -1;
    void SetMatch(float match);            // 0 fits the width, 1 the height
    float Scale() const { return _scale; } // pixels per unit

    bool IsShown() const; // neither it nor one above is hidden or switched off

    static void SetScreen(glm::vec2 pixels); // by the surface, when its size changes
    static glm::vec2 Screen();
    static Rect ToEdges(const Rectangle& place); // its area, and on to the screen's edge where it touches that of the canvases
    static inline glm::mat4 SceneToScreen{1};    // for canvases in the world, by the camera each frame

    static void Visit(CanvasPass& pass);         // all canvases, the topmost last
    static Ref<Canvas> Of(const Object& object); // the nearest one at or above it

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
    bool Alone() const; // is walked by itself

    float _match = WholeReference;
    float _scale = 1;
};
}
