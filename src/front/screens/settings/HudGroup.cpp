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
glm::vec2 CornerOf(const Rectangle& place, glm::vec2 room)
{
    return place.AnchorMin() * room + place.Position() - place.Pivot() * place.Size();
}
}

// ---- position

void HudGroup::Take(const Object& view, const Rectangle& row)
{
    _row = &row;
    _anchor = GetRectangle().AnchorMin();
    _home = GetRectangle().Position();
    for (const std::string& path : _members)
        if (const Ref<Object> found = view.Find(path))
            _things.push_back({found, Rectangle::GetOrAdd(*found).Position()});
        else
            Log::Error("HudGroup: there is no {} to be moved", path);

    // Saved are the nearest corner of the screen (0 or 1 for x and y) and the distance from it.
    glm::vec4 kept;
    if (!ReadField(Preferences::Get(Key(), ""), kept) || glm::any(glm::isnan(kept)) || glm::any(glm::isinf(kept)))
        return;
    const glm::vec2 share = glm::clamp(glm::vec2(kept), 0.0f, 1.0f);
    Put(glm::vec2(kept.z, kept.w) + share * (Room() - GetRectangle().Size()));
}

std::string HudGroup::Key() const { return "HudGroup." + Host()->Name; }
glm::vec2 HudGroup::Room() const { return Rectangle::Of(*Host()->Parent())->Size(); }

glm::vec2 HudGroup::Corner() const { return CornerOf(GetRectangle(), Room()); }

// Moves a group that would cover the row above or below it, whichever is nearer.
glm::vec2 HudGroup::BesideRow(glm::vec2 corner) const
{
    const glm::vec2 size = GetRectangle().Size(), low = CornerOf(*_row, Room()), high = low + _row->Size();
    if (glm::any(glm::greaterThanEqual(corner, high)) || glm::any(glm::lessThanEqual(corner + size, low)))
        return corner;
    const bool isAbove = 2 * corner.y + size.y > low.y + high.y && high.y + size.y <= Room().y;
    return {corner.x, isAbove ? high.y : low.y - size.y};
}

void HudGroup::Put(glm::vec2 corner)
{
    Rectangle& place = GetRectangle();
    const glm::vec2 ground = Room(), most = glm::max(ground - place.Size(), 0.0f), pivot = place.Pivot() * place.Size();
    corner = BesideRow(glm::clamp(corner, glm::vec2(0), most));
    const glm::vec2 share = glm::step(most * 0.5f, corner);
    place.SetAnchor(share);
    place.SetPosition(corner + pivot - share * ground);
    const glm::vec2 way = corner + pivot - _anchor * ground - _home;
    for (const Thing& thing : _things)
        if (thing.object) Rectangle::Of(*thing.object)->SetPosition(thing.home + way);
}

void HudGroup::MoveTo(glm::vec2 corner)
{
    Put(corner);
    const glm::vec2 share = GetRectangle().AnchorMin(), away = Corner() - share * (Room() - GetRectangle().Size());
    Preferences::Set(Key(), fmt::format("{},{},{},{}", share.x, share.y, away.x, away.y));
}

void HudGroup::Return()
{
    Put(_anchor * Room() + _home - GetRectangle().Pivot() * GetRectangle().Size());
    Preferences::Remove(Key());
}

void HudGroup::Stay() { Put(Corner()); }

// ---- frame

std::vector<glm::vec2> HudGroup::Outline() const
{
    constexpr float Radius = 12;
    constexpr int Steps = 4;
    const Rect area = Area();
    const glm::vec2 size = area.Size();
    const std::vector<glm::vec2> corners =
        _points.empty() ? std::vector<glm::vec2>{{0, 0}, {size.x, 0}, size, {0, size.y}} : _points;
    std::vector<glm::vec2> line;
    for (size_t i = 0; i < corners.size(); ++i)
    {
        const glm::vec2 at = corners[i], before = corners[(i + corners.size() - 1) % corners.size()] - at,
                        behind = corners[(i + 1) % corners.size()] - at;
        const auto cut = [&](glm::vec2 side) { return at + side * std::min(0.5f, Radius / glm::length(side)); };
        const glm::vec2 from = cut(before), to = cut(behind);
        for (int step = 0; step <= Steps; ++step)
        {
            const float share = float(step) / Steps;
            line.push_back(glm::mix(glm::mix(from, at, share), glm::mix(at, to, share), share));
        }
    }
    for (glm::vec2& point : line)
        point = area.min + (GetRectangle().IsMirrored() ? glm::vec2(size.x - point.x, point.y) : point);
    return line;
}

bool HudGroup::Holds(glm::vec2 pixels) const
{
    const glm::vec2 at = GetRectangle().ScreenToLocal(pixels);
    const std::vector<glm::vec2> line = Outline();
    bool isIn = false;
    for (size_t i = 0, last = line.size() - 1; i < line.size(); last = i++)
        if ((line[i].y > at.y) != (line[last].y > at.y) &&
            at.x < line[i].x + (line[last].x - line[i].x) * (at.y - line[i].y) / (line[last].y - line[i].y))
            isIn = !isIn;
    return isIn;
}

void HudGroup::DrawDash(Painter& painter, glm::vec2 middle, glm::vec2 way, glm::vec2 size, float alpha) const
{
    const glm::mat4 place = glm::translate(Host()->World(), glm::vec3(middle, 0));
    painter.SetPlace(glm::rotate(place, std::atan2(way.y, way.x), glm::vec3(0, 0, 1)), alpha);
    painter.Box({-size * 0.5f, size * 0.5f}, Theme::Colour(_isHeld ? "brass.light" : "mist"));
}

// The held group has a solid, glowing outline, the others a dashed one.
void HudGroup::Draw(Painter& painter)
{
    constexpr float Step = 13, Dash = 8, Thick = 2, Glow = 10;
    const std::vector<glm::vec2> line = Outline();
    float next = 0;
    for (size_t i = 0; i < line.size(); ++i)
    {
        const glm::vec2 from = line[i], way = line[(i + 1) % line.size()] - from;
        const float length = glm::length(way);
        if (_isHeld)
        {
            DrawDash(painter, from + way * 0.5f, way, {length + 1, Glow}, 0.2f);
            DrawDash(painter, from + way * 0.5f, way, {length + 1, Thick}, 1);
            continue;
        }
        for (; next < length; next += Step)
            DrawDash(painter, from + way * (next / length), way, {Dash, Thick}, 0.85f);
        next -= length;
    }
    if (_isHeld) DrawWays(painter);
}

// Draws dotted lines to the two nearest edges of the ground.
void HudGroup::DrawWays(Painter& painter) const
{
    constexpr float Apart = 7, Dot = 2;
    const Rect area = Area();
    const glm::vec2 corner = Corner(), left = corner, right = Room() - corner - area.Size();
    for (const int axis : {0, 1})
    {
        const bool isLow = left[axis] < right[axis], isMirrored = axis == 0 && GetRectangle().IsMirrored();
        glm::vec2 at = area.Centre(), way{0};
        at[axis] = isLow != isMirrored ? area.min[axis] : area.max[axis];
        way[axis] = isLow != isMirrored ? -1.0f : 1.0f;
        for (float gone = Apart; gone < std::min(left[axis], right[axis]); gone += Apart)
            DrawDash(painter, at + way * gone, way, {Dot, Dot}, 0.85f);
    }
}
}
