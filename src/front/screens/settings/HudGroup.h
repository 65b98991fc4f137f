#pragma once
#include "ui/Graphic.h"

namespace GameMain
{
// Elements of the HUD that the player can move as a group, and their frame in the layout editor. The position outlives
// restarts and adapts to other screen sizes.
// The "corner" of a group is the lower left one of its frame, measured from that of the editor. For right-to-left
// languages, both are mirrored.
class HudGroup final : public Graphic
{
public:
    // Finds the elements below `view` and restores the saved position. The group never covers `fixedRow`.
    void Initialize(const Object& view, const Rectangle& fixedRow);
    glm::vec2 Corner() const;
    void MoveTo(glm::vec2 corner); // stays inside the editor; saves the position
    void ResetPosition();          // to the default; deletes the saved one
    void OnEditorResized();        // keeps the distance to the nearest screen corner

    bool Contains(glm::vec2 pixels) const; // whether the point is inside the outline
    void SetHeld(bool isHeld) { _isHeld = isHeld; }

    void Draw(Painter& painter) override;
    static void Fields(auto& self, auto&& field)
    {
        Graphic::Fields(self, field);
        field("Member", self._elementPaths);
        field("Point", self._points);
    }

private:
    struct Element
    {
        Ref<Object> object;
        glm::vec2 defaultPosition;
    };
    glm::vec2 EditorSize() const;
    glm::vec2 AvoidFixedRow(glm::vec2 corner) const;
    void SetCorner(glm::vec2 corner);
    std::string PreferenceKey() const;
    std::vector<glm::vec2> Outline() const; // in the graphic's own coordinates, mirrored if the group is
    void DrawDash(Painter& painter, glm::vec2 middle, glm::vec2 direction, glm::vec2 size, float alpha) const;
    void DrawEdgeDistances(Painter& painter) const;

    std::vector<std::string> _elementPaths; // relative to the view
    std::vector<glm::vec2> _points;         // of the outline, relative to the corner; empty = the whole rectangle
    std::vector<Element> _elements;
    glm::vec2 _defaultAnchor{0}, _defaultPosition{0}; // of the frame
    const Rectangle* _fixedRow = nullptr;             // in a parent of the same size as the frame's
    bool _isHeld = false;                             // a finger is dragging the group
};
}
