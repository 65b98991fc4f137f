#include "drawing/PathShape.h"
#include <charconv>
#include <cmath>
#include <ft2build.h>
#include <glm/geometric.hpp>
#include <numbers>
#include <stdexcept>
#include FT_BBOX_H
#include FT_OUTLINE_H

namespace Platform
{
namespace
{
constexpr float Pi = std::numbers::pi_v<float>;

// Converts the commands of a path to cubic curves.
class PathReader
{
public:
    std::vector<glm::vec2> points;
    std::vector<char> tags; // FreeType's tags: on the curve, or a control point
    std::vector<short> ends;

    explicit PathReader(std::string_view text) : _rest(text)
    {
        char command = 0;
        while (SkipBlanks(), !_rest.empty())
        {
            if (std::isalpha(static_cast<unsigned char>(_rest[0])))
            {
                command = _rest[0];
                _rest.remove_prefix(1);
            }
            else if (command == 'm' || command == 'M')
                command = char(command - 1); // more points of a move are lines
            Step(command);
        }
        Close();
    }

private:
    void SkipBlanks()
    {
        while (!_rest.empty() && (_rest[0] == ' ' || _rest[0] == ',' || _rest[0] == '\n'))
            _rest.remove_prefix(1);
    }
    float Number()
    {
        SkipBlanks();
        if (_rest.starts_with('+')) _rest.remove_prefix(1);
        float value = 0;
        const auto read = std::from_chars(_rest.data(), _rest.data() + _rest.size(), value);
        if (read.ptr == _rest.data()) throw std::runtime_error("DrawPath - A number is missing");
        _rest.remove_prefix(size_t(read.ptr - _rest.data()));
        return value;
    }
    bool Flag() // may stand without a blank after it
    {
        SkipBlanks();
        if (_rest.empty() || (_rest[0] != '0' && _rest[0] != '1'))
            throw std::runtime_error("DrawPath - An arc's flag is missing");
        const bool set = _rest[0] == '1';
        _rest.remove_prefix(1);
        return set;
    }

    void Step(char command)
    {
        const bool relative = std::islower(static_cast<unsigned char>(command));
        const glm::vec2 from = _pen, base = relative ? _pen : glm::vec2(0);
        const auto point = [&] {
            const float x = Number();
            return base + glm::vec2(x, Number());
        };
        const char kind = char(std::toupper(static_cast<unsigned char>(command)));
        const glm::vec2 mirrored = 2.0f * from - _control;
        glm::vec2 control = from;
        switch (kind)
        {
        case 'M':
            Close();
            _start = _pen = control = point();
            Add(_pen, FT_CURVE_TAG_ON);
            break;
        case 'L': Line(control = point()); break;
        case 'H': Line(control = {base.x + Number(), from.y}); break;
        case 'V': Line(control = {from.x, base.y + Number()}); break;
        case 'C':
        case 'S':
        {
            const glm::vec2 first = kind == 'C' ? point() : _last == 'C' || _last == 'S' ? mirrored : from;
            control = point();
            Curve(first, control, point());
            break;
        }
        case 'Q':
        case 'T':
        {
            control = kind == 'Q' ? point() : _last == 'Q' || _last == 'T' ? mirrored : from;
            const glm::vec2 to = point();
            Curve(glm::mix(from, control, 2.0f / 3), glm::mix(to, control, 2.0f / 3), to);
            break;
        }
        case 'A':
        {
            const glm::vec2 radii = {std::abs(Number()), std::abs(Number())};
            const float turn = Number() * Pi / 180;
            const bool isLarge = Flag(), isPositive = Flag();
            Arc(radii, turn, isLarge, isPositive, control = point());
            break;
        }
        case 'Z':
            Close();
            _pen = control = _start;
            break;
        default: throw std::runtime_error("DrawPath - Unknown command");
        }
        _control = control;
        _last = kind;
    }

    void Add(glm::vec2 p, char tag)
    {
        points.push_back(p);
        tags.push_back(tag);
    }
    void Line(glm::vec2 to)
    {
        Reopen();
        Add(_pen = to, FT_CURVE_TAG_ON);
    }
    void Curve(glm::vec2 a, glm::vec2 b, glm::vec2 to)
    {
        Reopen();
        Add(a, FT_CURVE_TAG_CUBIC);
        Add(b, FT_CURVE_TAG_CUBIC);
        Add(_pen = to, FT_CURVE_TAG_ON);
    }
    void Close()
    {
        if (int(points.size()) > (ends.empty() ? 0 : ends.back() + 1)) ends.push_back(short(points.size() - 1));
    }
    void Reopen() // a figure may go on after it was closed, from its start
    {
        if (int(points.size()) == (ends.empty() ? 0 : ends.back() + 1)) Add(_pen, FT_CURVE_TAG_ON);
    }

    // Splits an arc into pieces of at most a quarter turn, which a cubic curve matches to a thousandth.
    void Arc(glm::vec2 radii, float turn, bool isLarge, bool isPositive, glm::vec2 to)
    {
        const glm::vec2 from = _pen;
        if (radii.x == 0 || radii.y == 0 || from == to) return Line(to);
        const float cosine = std::cos(turn), sine = std::sin(turn);
        const auto back = [&](glm::vec2 v) { return glm::vec2(cosine * v.x + sine * v.y, -sine * v.x + cosine * v.y); };
        const auto forth = [&](glm::vec2 v) { return glm::vec2(cosine * v.x - sine * v.y, sine * v.x + cosine * v.y); };
        const glm::vec2 half = back((from - to) * 0.5f) / radii; // on the unit circle's scale
        const float distance = glm::dot(half, half);
        if (distance > 1) radii *= std::sqrt(distance);
        const glm::vec2 chord = distance > 1 ? half / std::sqrt(distance) : half;
        const float away =
            std::sqrt(std::max(0.0f, 1 / std::min(distance, 1.0f) - 1)) * (isLarge == isPositive ? -1.0f : 1.0f);
        const glm::vec2 centre = away * glm::vec2(chord.y, -chord.x);
        const glm::vec2 first = chord - centre, last = -chord - centre;
        float sweep = std::atan2(first.x * last.y - first.y * last.x, glm::dot(first, last));
        if (isPositive && sweep < 0) sweep += 2 * Pi;
        if (!isPositive && sweep > 0) sweep -= 2 * Pi;

        const int pieces = std::max(1, int(std::ceil(std::abs(sweep) / (Pi / 2) - 0.001f)));
        const float angle = std::atan2(first.y, first.x), step = sweep / float(pieces),
                    reach = 4.0f / 3 * std::tan(step / 4);
        const glm::vec2 middle = (from + to) * 0.5f + forth(centre * radii);
        for (int i = 0; i < pieces; ++i)
        {
            const float a = angle + step * float(i), b = a + step;
            const glm::vec2 p(std::cos(a), std::sin(a)), q(std::cos(b), std::sin(b));
            const auto place = [&](glm::vec2 v) { return middle + forth(v * radii); };
            Curve(place(p + reach * glm::vec2(-p.y, p.x)), place(q - reach * glm::vec2(-q.y, q.x)),
                  i + 1 < pieces ? place(q) : to);
        }
    }

    std::string_view _rest;
    glm::vec2 _pen{0}, _start{0}, _control{0};
    char _last = 0;
};

glm::vec2 Turned(glm::vec2 v, float degrees)
{
    const float turn = degrees * Pi / 180, cosine = std::cos(turn), sine = std::sin(turn);
    return {cosine * v.x - sine * v.y, sine * v.x + cosine * v.y};
}

// Returns the outline for FreeType. It is valid while `read` and `points` exist.
FT_Outline OutlineOf(PathReader& read, std::vector<FT_Vector>& points)
{
    return {short(read.ends.size()), short(points.size()), points.data(), read.tags.data(), read.ends.data(), 0};
}
FT_Vector In64ths(glm::vec2 at) { return {std::lround(at.x * 64), std::lround(at.y * 64)}; }
}

Rect BoxAround(std::string_view path, float degrees)
{
    PathReader read(path);
    std::vector<FT_Vector> points;
    for (const glm::vec2 point : read.points)
        points.push_back(In64ths(Turned(point, degrees)));
    FT_Outline outline = OutlineOf(read, points);
    FT_BBox box{};
    if (FT_Outline_Get_BBox(&outline, &box) != 0) throw std::runtime_error("BoxAround - The path has no size");
    const glm::vec2 low = glm::vec2(box.xMin, box.yMin) / 64.0f, high = glm::vec2(box.xMax, box.yMax) / 64.0f;
    const glm::vec2 middle = Turned((low + high) / 2.0f, -degrees), half = (high - low) / 2.0f;
    return {middle - half, middle + half};
}

std::unique_ptr<Texture> DrawPath(std::string_view path, Rect box, int width, int height, float degrees)
{
    static const FT_Library library = [] {
        FT_Library made = nullptr;
        FT_Init_FreeType(&made);
        return made;
    }();
    PathReader read(path);
    const glm::vec2 scale = glm::vec2(width, height) / box.Size();
    std::vector<FT_Vector> points;
    for (const glm::vec2 point : read.points)
    {
        const glm::vec2 at = Turned(point - box.Centre(), degrees) * scale + glm::vec2(width, height) * 0.5f;
        points.push_back(In64ths({at.x, float(height) - at.y}));
    }
    std::vector<uint8_t> coverage(size_t(width * height));
    FT_Bitmap bitmap{};
    bitmap.width = uint32_t(width);
    bitmap.rows = uint32_t(height);
    bitmap.pitch = width;
    bitmap.buffer = coverage.data();
    bitmap.num_grays = 256;
    bitmap.pixel_mode = FT_PIXEL_MODE_GRAY;
    FT_Outline outline = OutlineOf(read, points);
    if (FT_Outline_Get_Bitmap(library, &outline, &bitmap) != 0) throw std::runtime_error("DrawPath - Can't be drawn");

    std::vector<Colour> pixels;
    pixels.reserve(coverage.size());
    for (const uint8_t c : coverage)
        pixels.emplace_back(uint8_t(255), uint8_t(255), uint8_t(255), c);
    return std::make_unique<Texture>(width, height, std::move(pixels));
}
}
