#pragma once
#include "drawing/Shapes.h"
#include "runtime/Object.h"
#include "runtime/Signal.h"
#include "ui/Marks.h"
#include <array>

namespace Platform
{
// The size of an object on a screen, and how its size and position follow the parent. The position itself belongs to
// the object: its origin is the pivot, y goes up, and moving, turning or scaling it changes nothing else.
//
// The two anchors are points in the parent, from (0, 0) in its lower left corner to (1, 1) in its upper right one. The
// corners keep their distances (offsets) from the anchors, so different anchors stretch the rectangle with its parent.
// Changes apply at once, also while hidden.
class Rectangle final : public Component
{
public:
    Rectangle() { SetTypeFlags(RectangleFlag); }
    static Rectangle* Of(const Object& object); // null without one
    static Rectangle& GetOrAdd(Object& object); // adds one if it is missing

    glm::vec2 AnchorMin() const { return _anchorMin; }
    glm::vec2 AnchorMax() const { return _anchorMax; }
    void SetAnchors(glm::vec2 min, glm::vec2 max); // position and offsets stay
    void SetAnchor(glm::vec2 both) { SetAnchors(both, both); }

    // 0 to 1 within the rectangle; Position(), turning and scaling refer to this point.
    glm::vec2 Pivot() const { return _pivot; }
    void SetPivot(glm::vec2 pivot);

    glm::vec2 Position() const; // of the pivot, relative to the same point between the anchors
    void SetPosition(glm::vec2 position);

    glm::vec2 Size() const { return _local.Size(); }
    void SetSize(glm::vec2 size); // keeps the anchors
    void SetSize(int axis, float size);

    glm::vec2 OffsetMin() const; // from the lower left anchor to the lower left corner
    glm::vec2 OffsetMax() const;
    void SetOffsets(glm::vec2 min, glm::vec2 max);

    float Rotation() const; // degrees, anticlockwise
    void SetRotation(float degrees) { Host()->SetLocalAngles({0, 0, degrees}); }
    void SetScale(float scale) { Host()->SetLocalScale(glm::vec3(scale)); }

    // Positions in the world; on a screen canvas, these are pixels from the lower left corner of the surface.
    std::array<glm::vec2, 4> Corners() const; // lower left, upper left, upper right, lower right
    glm::vec2 WorldPosition() const { return Host()->Position(); }
    void SetWorldPosition(glm::vec2 position);
    glm::vec2 ScreenToLocal(glm::vec2 pixels) const;
    bool Contains(glm::vec2 pixels) const { return _local.Contains(ScreenToLocal(pixels)); }

    Rect Local() const { return _local; } // relative to the pivot

    // Whether it is mirrored within its parent, see Mirror. Anchors, pivot, position and offsets are given as if it
    // weren't.
    bool IsMirrored() const { return _mirrored; }
    // Mirrors all rectangles below this one, down to the next one on which this was called, too.
    void MirrorChildren(bool mirrored);

    Signal<void()> Resized;

    // Reads the short notation of layout files, see docs/how-to.md: "fill 24 68 24 16", "top right 24 16 200x56".
    // Returns false if it is invalid.
    bool Read(std::string_view text);

    void Attached() override;
    void FieldsSet() override;
    void ParentChanged(bool keptWorld) override;
    static void Fields(auto& self, auto&& field)
    {
        field("AnchorMin", self._anchorMin);
        field("AnchorMax", self._anchorMax);
        field("Pivot", self._pivot);
        field("Stretch", self._sizeDelta);
        // For copies: the object's position, which is copied before, depends on these two.
        field("Tie", self._anchorPoint);
        field("Mirrored", self._mirrored);
    }

private:
    void UpdateArea();       // after a change of the values or of the parent
    void InheritMirroring(); // takes over from the parent whether it is mirrored
    void SetChildrenMirrored(bool mirrored);
    const Rectangle* GetParent() const; // null if the parent has none
    Rect ParentArea() const;
    glm::vec2 FindAnchorPoint() const; // see _anchorPoint
    glm::vec2 MirrorShare(glm::vec2 share) const { return _mirrored ? glm::vec2(1 - share.x, share.y) : share; }

    glm::vec2 _anchorMin{0.5f}, _anchorMax{0.5f}, _pivot{0.5f};
    glm::vec2 _sizeDelta{100}; // the size minus the distance between the anchors
    glm::vec2 _anchorPoint{0}; // the point between the anchors, in the parent's units, which Position() refers to
    Rect _local{{-50, -50}, {50, 50}};
    bool _mirrored = false, _mirrorsChildren = false;
    bool _hasOwnSetting = false; // MirrorChildren() was called, so the parent's setting doesn't apply to the children
};
}
