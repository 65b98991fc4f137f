#pragma once
#include "ui/Graphic.h"

namespace GameMain
{
// Elements of the HUD that the player can move as a group, and their frame in the layout editor. The position outlives
// restarts and adapts to other screen sizes. Positions are those of the frame's lower left corner on the editor's
// ground, mirrored for right-to-left languages.
class HudGroup final : public Graphic
{
public:
    // Finds its members and restores the saved position; the group never covers `row`.
    void Take(const Object& view, const Rectangle& row);
    glm::vec2 Corner() const;      // lower left corner of the frame
    void MoveTo(glm::vec2 corner); // stays on the ground; saves the position
    void Return();                 // to the default position; deletes the saved one
    void Stay();                   // keeps the distance to the nearest screen corner after the ground was resized

    bool Holds(glm::vec2 pixels) const; // whether the point is inside the outline
    void SetHeld(bool isHeld) { _isHeld = isHeld; }

    void Draw(Painter& painter) override;
    static void Fields(auto& self, auto&& field)
    {
        Graphic::Fields(self, field);
        field("Member", self._members);
        field("Point", self._points);
    }

private:
    struct Thing
    {
        Ref<Object> object;
        glm::vec2 home; // default position
    };
    glm::vec2 Room() const; // the size of the editor's ground
    glm::vec2 BesideRow(glm::vec2 corner) const;
    void Put(glm::vec2 corner);
    std::string Key() const;
    std::vector<glm::vec2> Outline() const; // in the graphic's own coordinates, mirrored if the group is
    void DrawDash(Painter& painter, glm::vec2 middle, glm::vec2 way, glm::vec2 size, float alpha) const;
    void DrawWays(Painter& painter) const;

    std::vector<std::string> _members; // paths of the elements, relative to the view
    std::vector<glm::vec2> _points;    // of the outline, relative to the lower left corner; empty = the whole area
    std::vector<Thing> _things;
    glm::vec2 _anchor{0}, _home{0};  // the frame's default place
    const Rectangle* _row = nullptr; // never covered; on the same ground
    bool _isHeld = false;
};
}
