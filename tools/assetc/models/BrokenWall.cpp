#include "BrokenWall.h"
#include <algorithm>

using namespace Platform;

namespace
{
// The wall consists of columns, each with some courses of stones left.
class BrokenWall
{
public:
    BrokenWall(BuildingBuilder& builder, float length, float height)
        : _builder(builder), _length(length), _columns(std::max(4, int(length / 0.75f)))
    {
        for (int i = 0; i < _columns; ++i)
        {
            const float along = (float(i) + 0.5f) / float(_columns) * 2 - 1; // -1 to 1; the ends are lower
            const bool isStep = i == 0 || _builder.random() < 0.6f;
            const float share = (1.08f - 0.5f * along * along) * _builder.random(0.68f, 1.05f);
            const int courses = std::max(1, int(std::lround(height / CourseHeight * share)));
            _courses.push_back(isStep ? courses : _courses.back());
        }
    }

    // Adds both sides, in stones that are two columns wide and shifted by one in every second course.
    void AddSides()
    {
        const int stoneWidth = _builder.isFar ? 4 : 2;
        for (int course = -1; course < std::ranges::max(_courses); ++course)
            for (int start = -(course & 1); start < _columns; start += stoneWidth)
            {
                int first = std::max(start, 0), end = std::min(start + stoneWidth, _columns);
                while (first < end && CoursesAt(first) <= course)
                    ++first;
                while (first < end && CoursesAt(end - 1) <= course)
                    --end;
                if (first == end) continue; // fallen
                for (const float side : {-1.0f, 1.0f})
                    AddStone(PointAt(first, course, side), PointAt(end, course, side), PointAt(end, course + 1, side),
                             PointAt(first, course + 1, side), {0, 0, 0});
            }
    }

    // Adds the upright faces between columns of different heights, and at both ends.
    void AddSteps()
    {
        for (int i = 0; i <= _columns; ++i)
        {
            const int before = CoursesAt(i - 1), behind = CoursesAt(i);
            for (int course = std::min(before, behind); course < std::max(before, behind); ++course)
            {
                const auto addStone = [&](float from, float to) {
                    AddStone(PointAt(i, course, from), PointAt(i, course, to), PointAt(i, course + 1, to),
                             PointAt(i, course + 1, from), behind > before ? FacingMinusX : FacingPlusX);
                };
                if (course & 1)
                {
                    addStone(-1, 0.1f);
                    addStone(0.1f, 1);
                }
                else
                    addStone(-1, 1);
            }
        }
    }

    void AddTop(bool hasSnow)
    {
        for (int first = 0, end = 0; first < _columns; first = end) // columns of the same height together
        {
            const int courses = CoursesAt(first);
            while (end < _columns && CoursesAt(end) == courses)
                ++end;
            const glm::vec3 corners[] = {PointAt(first, courses, -1), PointAt(end, courses, -1),
                                         PointAt(end, courses, 1), PointAt(first, courses, 1)};
            if (hasSnow)
                AddSnow(corners);
            else
                _builder.mesh.Quad(corners[0], corners[1], corners[2], corners[3], Lighter(_builder.style.stone, 0.12f),
                                   FacingUp);
        }
    }

    void AddFallenStones(bool hasSnow)
    {
        for (int i = 0; i < 4 && !_builder.isFar; ++i)
            Block(
                _builder.mesh,
                {_builder.random(-0.5f, 0.5f) * _length, -0.15f, (i & 1 ? 1.0f : -1.0f) * _builder.random(1.3f, 2.1f)},
                {_builder.random(0.5f, 0.9f), _builder.random(0.35f, 0.6f), 0.55f}, Darker(_builder.style.stone, 0.25f),
                hasSnow ? Colour::Hex(0xD8E0EA) : _builder.style.stone,
                {.taper = 0.85f, .rotation = _builder.random(0, 3)});
    }

private:
    static constexpr float CourseHeight = 0.62f, Depth = 3; // Depth: how far it reaches into the ground

    // -1 beside the wall, so that its ends reach down into the ground.
    int CoursesAt(int column) const { return column < 0 || column >= _columns ? -1 : _courses[size_t(column)]; }

    // side: -1 and 1 are the faces of the wall. Course -1 begins below the ground.
    glm::vec3 PointAt(int column, int course, float side) const
    {
        const float y = course >= 0 ? float(course) * CourseHeight : -Depth, step = _length / float(_columns);
        return {-_length / 2 + float(column) * step, y, side * (0.85f - 0.04f * y)};
    }

    // inside: a point behind the visible side, see LowPoly.
    void AddStone(glm::vec3 a, glm::vec3 b, glm::vec3 c, glm::vec3 d, glm::vec3 inside)
    {
        const Colour stone = _builder.Varied(_builder.style.stone, 0.2f);
        _builder.mesh.Quad(a, b, c, d, Darker(stone, 0.34f), Lighter(stone, 0.05f), inside);
    }

    // Adds a small roof of snow on a quad, which hangs over in front and behind.
    void AddSnow(std::span<const glm::vec3, 4> corners)
    {
        const Colour white = Colour::Hex(0xF2F6FA), shade = Colour::Hex(0xC4D2E4);
        const glm::vec3 overhang(0, 0, 0.06f), up(0, 0.22f, 0);
        const glm::vec3 left = (corners[0] + corners[3]) * 0.5f + up, right = (corners[1] + corners[2]) * 0.5f + up;
        _builder.mesh.Quad(corners[0] - overhang, corners[1] - overhang, right, left, shade, white, FacingUp);
        _builder.mesh.Quad(corners[3] + overhang, corners[2] + overhang, right, left, shade, white, FacingUp);
        _builder.mesh.Triangle(corners[0], corners[3], left, shade, FacingMinusX);
        _builder.mesh.Triangle(corners[1], corners[2], right, shade, FacingPlusX);
    }

    BuildingBuilder& _builder;
    const float _length;
    const int _columns;
    std::vector<int> _courses; // of each column
};
}

void AddBrokenWall(BuildingBuilder& builder, float length, float height, bool hasSnow)
{
    BrokenWall wall(builder, length, height);
    wall.AddSides();
    wall.AddSteps();
    wall.AddTop(hasSnow);
    wall.AddFallenStones(hasSnow);
}
