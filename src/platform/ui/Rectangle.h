#pragma once
#include "drawing/Shapes.h"
#include "runtime/Object.h"
#include "runtime/Signal.h"
#include "ui/Marks.h"
#include <array>

namespace Platform
{
// The size of a thing on a screen, and how its place and size follow its parent's. The place itself is the object's
// own: its origin is our pivot, y goes up, and moving, turning or scaling the object touches nothing else.
//
// Two anchors are points in the parent, (0, 0) its lower left corner and (1, 1) its upper right one. The corners keep
// their distances (offsets) from them, so apart they stretch us. Every change counts at once, also while hidden.
class Rectangle final : public Component
{
public:
    Rectangle() { SetMark(RectangleMark); }
    static Rectangle* Of(const Object& object); // none without one
    static Rectangle& On(Object& object);       // adds one if it is missing

    glm::vec2 AnchorMin() const { return _anchorMin; }
    glm::vec2 AnchorMax() const { return _anchorMax; }
    void SetAnchors(glm::vec2 min, glm::vec2 max); // position and offsets stay
    void SetAnchor(glm::vec2 both) { SetAnchors(both, both); }

    glm::vec2 Pivot() const { return _pivot; } // 0 to 1 within ourselves: what Position names, turns and scales go about
    void SetPivot(glm::vec2 pivot);

    glm::vec2 Position() const; // of the pivot, from the same point between the anchors
    void SetPosition(glm::vec2 position);

    glm::vec2 Size() const { return _local.Size(); }
    void SetSize(glm::vec2 size); // keeps the anchors
    void SetSize(int axis, float size);

    glm::vec2 OffsetMin() const; // from the lower left anchor to our lower left corner
    glm::vec2 OffsetMax() const;
    void SetOffsets(glm::vec2 min, glm::vec2 max);

    float Turn() const; // degrees, anticlockwise
    void SetTurn(float degrees) { Host()->SetLocalAngles({0, 0, degrees}); }
    void SetScale(float scale) { Host()->SetLocalScale(glm::vec3(scale)); }

    // Places in the world; on a screen canvas that is pixels from the lower left corner of the surface.
    std::array<glm::vec2, 4> Corners() const; // lower left, upper left, upper right, lower right
    glm::vec2 WorldPosition() const { return Host()->Position(); }
    void SetWorldPosition(glm::vec2 place);
    glm::vec2 ScreenToLocal(glm::vec2 pixels) const;
    bool Contains(glm::vec2 pixels) const { return _local.Contains(ScreenToLocal(pixels)); }

    Rect Local() const { return _local; } // around the pivot

    // Stands on the other side of its parent, see Mirror. Everything above but Local is said as if it didn't.
    bool IsMirrored() const { return _mirrored; }
    void MirrorBelow(bool mirrored); // those below follow, down to the next one that was told

    Signal<void()> Resized;

    // A short text for layout files, see docs/how-to.md: "fill 24 68 24 16", "top right 24 16 200x56". False if unreadable.
    bool Read(std::string_view text);

    void Attached() override;
    void FieldsSet() override;
    void ParentChanged(bool keptWorld) override;
    static void Fields(auto& self, auto&& field)
    {
        field("AnchorMin", self._anchorMin);
        field("AnchorMax", self._anchorMax);
        field("Pivot", self._pivot);
        field("Stretch", self._stretch);
        field("Tie", self._tie);
        field("Mirrored", self._mirrored);
    }

private:
    void Resolve();
    void Follow(); // takes over from above which side is which
    void Spread(bool mirrored);
    const Rectangle* Above() const;
    Rect Room() const; // of the parent
    glm::vec2 TieNow() const;
    glm::vec2 Sided(glm::vec2 share) const { return _mirrored ? glm::vec2(1 - share.x, share.y) : share; }

    glm::vec2 _anchorMin{0.5f}, _anchorMax{0.5f}, _pivot{0.5f};
    glm::vec2 _stretch{100}; // what our size exceeds the anchors' distance by
    glm::vec2 _tie{0};       // the point between the anchors, in the parent's units: our object stands at Position from it
    Rect _local{{-50, -50}, {50, 50}};
    bool _mirrored = false, _mirrorsBelow = false, _wasTold = false;
};
}
