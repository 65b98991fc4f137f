#pragma once
#include "ui/Graphic.h"

namespace GameMain
{
// Things of the playing view that keep together, and their frame in the editor: where that goes they go, also behind the next start and on
// screens of other sizes. Places here are corners of the frame on the editor's ground, from the side where reading begins.
class HudGroup final : public Graphic
{
public:
    void Take(const Object& view, const Rectangle& row); // finds its things, and brings them where the player had put them; it never covers that row
    glm::vec2 Corner() const;                            // the lower left one
    void MoveTo(glm::vec2 corner);                       // as far as the ground goes; remembered
    void Return();                                       // where everybody has it; nothing is remembered
    void Stay();                                         // on a ground of another size

    bool Holds(glm::vec2 pixels) const; // within its outline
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
        glm::vec2 home; // its own Position
    };
    glm::vec2 Room() const; // the size of the editor's ground
    glm::vec2 BesideRow(glm::vec2 corner) const;
    void Put(glm::vec2 corner);
    std::string Key() const;
    std::vector<glm::vec2> Outline() const; // of the graphic's area, as it is seen
    void DrawDash(Painter& painter, glm::vec2 middle, glm::vec2 way, glm::vec2 size, float alpha) const;
    void DrawWays(Painter& painter) const;

    std::vector<std::string> _members; // paths from the view
    std::vector<glm::vec2> _points;    // of the outline, from the lower left corner; without any it follows the area
    std::vector<Thing> _things;
    glm::vec2 _anchor{0}, _home{0};  // of the frame, as the layout says
    const Rectangle* _row = nullptr; // on the same ground
    bool _isHeld = false;
};
}
