#include "screens/settings/HudGroup.h"
#include "core/Log.h"
#include "drawing/Theme.h"
#include "machine/Preferences.h"
#include "runtime/Fields.h"
#include <fmt/format.h>
#include <glm/common.hpp>
#include <glm/ext/matrix_transform.hpp>
#include <glm/geometric.hpp>

namespace GameMain
{
namespace
{
// Lower left corner of a rectangle, measured from that of its parent.
glm::vec2 CornerOf(const Rectangle& rectangle, glm::vec2 parentSize)
{
    return rectangle.AnchorMin() * parentSize + rectangle.Position() - rectangle.Pivot() * rectangle.Size();
}

// Adds a rounded corner at `corner`: a quadratic curve between points on the lines to its neighbours.
void AddRoundedCorner(std::vector<glm::vec2>& outline, glm::vec2 previous, glm::vec2 corner, glm::vec2 next)
{
    constexpr float Radius = 12;
    constexpr int Steps = 4;
    const auto pointTowards = [corner](glm::vec2 neighbour) {
        const glm::vec2 side = neighbour - corner;
        return corner + side * std::min(0.5f, Radius / glm::length(side));
    };
    const glm::vec2 start = pointTowards(previous), end = pointTowards(next);
    for (int step = 0; step <= Steps; ++step)
    {
        const float t = float(step) / Steps;
        outline.push_back(glm::mix(glm::mix(start, corner, t), glm::mix(corner, end, t), t));
    }
}
}

// ---- position

void HudGroup::Initialize(const Object& view, const Rectangle& fixedRow)
{
    _fixedRow = &fixedRow;
    _defaultAnchor = GetRectangle().AnchorMin();
    _defaultPosition = GetRectangle().Position();
    for (const std::string& path : _elementPaths)
        if (const Ref<Object> element = view.Find(path))
            _elements.push_back({.object = element, .defaultPosition = Rectangle::GetOrAdd(*element).Position()});
        else
            Log::Error("HudGroup: there is no {} to be moved", path);

    // Saved are the nearest corner of the screen (0 or 1 for x and y) and the distance from it.
    glm::vec4 saved;
    if (!ReadField(Preferences::Get(PreferenceKey(), ""), saved)) return;
    const glm::vec2 screenCorner = glm::clamp(glm::vec2(saved), 0.0f, 1.0f), distance(saved.z, saved.w);
    SetCorner(distance + screenCorner * (EditorSize() - GetRectangle().Size()));
}

std::string HudGroup::PreferenceKey() const { return "HudGroup." + Host()->Name; }
glm::vec2 HudGroup::EditorSize() const { return Rectangle::Of(*Host()->Parent())->Size(); }

glm::vec2 HudGroup::Corner() const { return CornerOf(GetRectangle(), EditorSize()); }

// Moves a group that would cover the fixed row above or below it, whichever is nearer.
glm::vec2 HudGroup::AvoidFixedRow(glm::vec2 corner) const
{
    const glm::vec2 size = GetRectangle().Size(), rowMin = CornerOf(*_fixedRow, EditorSize()),
                    rowMax = rowMin + _fixedRow->Size();
    const bool isBeside =
        glm::any(glm::greaterThanEqual(corner, rowMax)) || glm::any(glm::lessThanEqual(corner + size, rowMin));
    if (isBeside) return corner;
    const bool isNearerToTop = corner.y + size.y / 2 > (rowMin.y + rowMax.y) / 2;
    const bool fitsAbove = rowMax.y + size.y <= EditorSize().y;
    return {corner.x, isNearerToTop && fitsAbove ? rowMax.y : rowMin.y - size.y};
}

// Moves the frame and all elements. Anchors the frame to the nearest corner of the screen, so that it stays there if
// the size of the screen changes.
void HudGroup::SetCorner(glm::vec2 corner)
{
    Rectangle& frame = GetRectangle();
    const glm::vec2 editorSize = EditorSize(), maxCorner = glm::max(editorSize - frame.Size(), 0.0f);
    corner = AvoidFixedRow(glm::clamp(corner, glm::vec2(0), maxCorner));
    const glm::vec2 anchor = glm::step(maxCorner * 0.5f, corner); // 0 or 1 for x and y
    const glm::vec2 pivot = corner + frame.Pivot() * frame.Size();
    frame.SetAnchor(anchor);
    frame.SetPosition(pivot - anchor * editorSize);
    const glm::vec2 offset = pivot - _defaultAnchor * editorSize - _defaultPosition;
    for (const Element& element : _elements)
        if (element.object) Rectangle::Of(*element.object)->SetPosition(element.defaultPosition + offset);
}

void HudGroup::MoveTo(glm::vec2 corner)
{
    SetCorner(corner);
    const glm::vec2 screenCorner = GetRectangle().AnchorMin(),
                    distance = Corner() - screenCorner * (EditorSize() - GetRectangle().Size());
    Preferences::Set(PreferenceKey(),
                     fmt::format("{},{},{},{}", screenCorner.x, screenCorner.y, distance.x, distance.y));
}

void HudGroup::ResetPosition()
{
    SetCorner(_defaultAnchor * EditorSize() + _defaultPosition - GetRectangle().Pivot() * GetRectangle().Size());
    Preferences::Remove(PreferenceKey());
}

void HudGroup::OnEditorResized() { SetCorner(Corner()); }

// ---- frame

std::vector<glm::vec2> HudGroup::Outline() const
{
    const Rect area = Area();
    const glm::vec2 size = area.Size();
    const std::vector<glm::vec2> corners =
        _points.empty() ? std::vector<glm::vec2>{{0, 0}, {size.x, 0}, size, {0, size.y}} : _points;
    std::vector<glm::vec2> outline;
    for (size_t i = 0; i < corners.size(); ++i)
    {
        const size_t previous = (i + corners.size() - 1) % corners.size(), next = (i + 1) % corners.size();
        AddRoundedCorner(outline, corners[previous], corners[i], corners[next]);
    }
    for (glm::vec2& point : outline)
        point = area.min + (GetRectangle().IsMirrored() ? glm::vec2(size.x - point.x, point.y) : point);
    return outline;
}

// A point is inside if a horizontal line from it crosses the outline an odd number of times.
bool HudGroup::Contains(glm::vec2 pixels) const
{
    const glm::vec2 point = GetRectangle().ScreenToLocal(pixels);
    const std::vector<glm::vec2> outline = Outline();
    bool isInside = false;
    for (size_t i = 0; i < outline.size(); ++i)
    {
        const glm::vec2 from = outline[i], to = outline[(i + 1) % outline.size()];
        if ((from.y > point.y) == (to.y > point.y)) continue;
        const float crossing = from.x + (to.x - from.x) * (point.y - from.y) / (to.y - from.y);
        if (point.x < crossing) isInside = !isInside;
    }
    return isInside;
}

void HudGroup::DrawDash(Painter& painter, glm::vec2 middle, glm::vec2 direction, glm::vec2 size, float alpha) const
{
    const glm::mat4 transform = glm::translate(Host()->World(), glm::vec3(middle, 0));
    const float angle = std::atan2(direction.y, direction.x);
    painter.SetTransform(glm::rotate(transform, angle, glm::vec3(0, 0, 1)), alpha);
    painter.Box({-size * 0.5f, size * 0.5f}, Theme::Colour(_isHeld ? "brass.light" : "mist"));
}

// The held group has a solid, glowing outline, the others a dashed one.
void HudGroup::Draw(Painter& painter)
{
    constexpr float DashInterval = 13, DashLength = 8, Thickness = 2, GlowThickness = 10;
    const std::vector<glm::vec2> outline = Outline();
    float nextDash = 0; // distance from the start of the current line; dashes go on round the corners
    for (size_t i = 0; i < outline.size(); ++i)
    {
        const glm::vec2 from = outline[i], line = outline[(i + 1) % outline.size()] - from;
        const float length = glm::length(line);
        if (_isHeld)
        {
            DrawDash(painter, from + line * 0.5f, line, {length + 1, GlowThickness}, 0.2f);
            DrawDash(painter, from + line * 0.5f, line, {length + 1, Thickness}, 1);
            continue;
        }
        for (; nextDash < length; nextDash += DashInterval)
            DrawDash(painter, from + line * (nextDash / length), line, {DashLength, Thickness}, 0.85f);
        nextDash -= length;
    }
    if (_isHeld) DrawEdgeDistances(painter);
}

// Draws dotted lines to the nearest vertical and the nearest horizontal edge of the editor.
void HudGroup::DrawEdgeDistances(Painter& painter) const
{
    constexpr float DotInterval = 7, DotSize = 2;
    const Rect area = Area();
    const glm::vec2 toMin = Corner(), toMax = EditorSize() - toMin - area.Size();
    for (const int axis : {0, 1})
    {
        const bool isMirrored = axis == 0 && GetRectangle().IsMirrored();
        const bool goesToMin = (toMin[axis] < toMax[axis]) != isMirrored; // in the graphic's own coordinates
        glm::vec2 start = area.Centre(), direction{0};
        start[axis] = goesToMin ? area.min[axis] : area.max[axis];
        direction[axis] = goesToMin ? -1.0f : 1.0f;
        const float length = std::min(toMin[axis], toMax[axis]);
        for (float distance = DotInterval; distance < length; distance += DotInterval)
            DrawDash(painter, start + direction * distance, direction, {DotSize, DotSize}, 0.85f);
    }
}
}
