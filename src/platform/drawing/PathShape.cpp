#include "drawing/PathShape.h"
#include <charconv>
#include <cmath>
#include <cstring>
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

// Converts an SVG path to the outline of a glyph, which consists of lines and cubic curves.
class PathReader
{
public:
    std::vector<glm::vec2> points;
    std::vector<char> tags;  // FreeType's tags: on the curve, or a control point
    std::vector<short> ends; // index of the last point of each closed figure

    explicit PathReader(std::string_view path) : _rest(path)
    {
        char command = 0;
        for (SkipBlanks(); !_rest.empty(); SkipBlanks())
        {
            const char next = _rest[0];
            if (std::isalpha(static_cast<unsigned char>(next)))
            {
                command = next;
                _rest.remove_prefix(1);
            }
            else if (command == 'm' || command == 'M') // numbers without a command repeat the last one,
                command = char(command - 1);           // but after a move they are lines: 'l' or 'L'
            else if (command == 'z' || command == 'Z')
                throw std::runtime_error("DrawPath - A command is missing");
            ReadSegment(command);
        }
        Close();
    }

private:
    void SkipBlanks()
    {
        while (!_rest.empty() && (_rest[0] == ' ' || _rest[0] == ',' || _rest[0] == '\n'))
            _rest.remove_prefix(1);
    }
    float ReadNumber()
    {
        SkipBlanks();
        if (_rest.starts_with('+')) _rest.remove_prefix(1);
        float value = 0;
        const auto read = std::from_chars(_rest.data(), _rest.data() + _rest.size(), value);
        if (read.ptr == _rest.data()) throw std::runtime_error("DrawPath - A number is missing");
        _rest.remove_prefix(size_t(read.ptr - _rest.data()));
        return value;
    }
    bool ReadFlag() // the next number may follow without a blank
    {
        SkipBlanks();
        if (_rest.empty() || (_rest[0] != '0' && _rest[0] != '1'))
            throw std::runtime_error("DrawPath - An arc's flag is missing");
        const bool isSet = _rest[0] == '1';
        _rest.remove_prefix(1);
        return isSet;
    }

    void ReadSegment(char command) // lower case: relative to the current point
    {
        const bool isRelative = std::islower(static_cast<unsigned char>(command));
        const char kind = char(std::toupper(static_cast<unsigned char>(command)));
        const glm::vec2 from = _pen, base = isRelative ? from : glm::vec2(0);
        const auto readPoint = [&] {
            const float x = ReadNumber();
            return base + glm::vec2(x, ReadNumber());
        };
        // The first control point of a curve that smoothly continues the last one of the same kind.
        const auto smoothControl = [&](const char* kinds) {
            return std::strchr(kinds, _lastKind) ? 2.0f * from - _lastControl : from;
        };
        switch (kind)
        {
        case 'M':
            Close();
            _start = _pen = readPoint();
            Add(_pen, FT_CURVE_TAG_ON);
            break;
        case 'L': AddLine(readPoint()); break;
        case 'H': AddLine({base.x + ReadNumber(), from.y}); break;
        case 'V': AddLine({from.x, base.y + ReadNumber()}); break;
        case 'C':
        case 'S':
        {
            const glm::vec2 firstControl = kind == 'C' ? readPoint() : smoothControl("CS");
            _lastControl = readPoint();
            AddCurve(firstControl, _lastControl, readPoint());
            break;
        }
        case 'Q':
        case 'T':
        {
            const glm::vec2 control = kind == 'Q' ? readPoint() : smoothControl("QT"), to = readPoint();
            AddCurve(glm::mix(from, control, 2.0f / 3), glm::mix(to, control, 2.0f / 3), to); // the same as a cubic one
            _lastControl = control;
            break;
        }
        case 'A':
        {
            const float radiusX = std::abs(ReadNumber()), radiusY = std::abs(ReadNumber());
            const float rotation = ReadNumber() * Pi / 180;
            const bool isLarge = ReadFlag(), isPositive = ReadFlag();
            AddArc({radiusX, radiusY}, rotation, isLarge, isPositive, readPoint());
            break;
        }
        case 'Z':
            Close();
            _pen = _start;
            break;
        default: throw std::runtime_error("DrawPath - Unknown command");
        }
        _lastKind = kind;
    }

    void Add(glm::vec2 point, char tag)
    {
        points.push_back(point);
        tags.push_back(tag);
    }
    void AddLine(glm::vec2 to)
    {
        Reopen();
        _pen = to;
        Add(to, FT_CURVE_TAG_ON);
    }
    void AddCurve(glm::vec2 firstControl, glm::vec2 secondControl, glm::vec2 to)
    {
        Reopen();
        Add(firstControl, FT_CURVE_TAG_CUBIC);
        Add(secondControl, FT_CURVE_TAG_CUBIC);
        _pen = to;
        Add(to, FT_CURVE_TAG_ON);
    }
    bool IsOpen() const // the current figure has points
    {
        return int(points.size()) > (ends.empty() ? 0 : ends.back() + 1);
    }
    void Close()
    {
        if (IsOpen()) ends.push_back(short(points.size() - 1));
    }
    void Reopen() // a figure may go on after it was closed, from its start
    {
        if (!IsOpen()) Add(_pen, FT_CURVE_TAG_ON);
    }

    // Splits an arc of an ellipse into pieces of at most a quarter turn, which a cubic curve matches to a thousandth.
    // `isLarge`: the longer one of the two possible arcs; `isPositive`: clockwise on the screen.
    void AddArc(glm::vec2 radii, float rotation, bool isLarge, bool isPositive, glm::vec2 to)
    {
        const glm::vec2 from = _pen;
        if (radii.x == 0 || radii.y == 0 || from == to) return AddLine(to);
        const float cosine = std::cos(rotation), sine = std::sin(rotation);
        const auto unrotated = [&](glm::vec2 v) {
            return glm::vec2(cosine * v.x + sine * v.y, -sine * v.x + cosine * v.y);
        };
        const auto rotated = [&](glm::vec2 v) {
            return glm::vec2(cosine * v.x - sine * v.y, sine * v.x + cosine * v.y);
        };
        // From here on, the ellipse is a circle with the radius 1, and the middle between both ends is the origin.
        glm::vec2 first = unrotated((from - to) * 0.5f) / radii;
        const float squaredLength = glm::dot(first, first);
        if (squaredLength > 1) // the ellipse is too small to reach both ends, and grows
        {
            radii *= std::sqrt(squaredLength);
            first /= std::sqrt(squaredLength);
        }
        const float toCentre =
            std::sqrt(std::max(0.0f, 1 / std::min(squaredLength, 1.0f) - 1)) * (isLarge == isPositive ? -1.0f : 1.0f);
        const glm::vec2 centre = toCentre * glm::vec2(first.y, -first.x);
        const glm::vec2 start = first - centre, end = -first - centre;
        float sweep = std::atan2(start.x * end.y - start.y * end.x, glm::dot(start, end));
        if (isPositive && sweep < 0) sweep += 2 * Pi;
        if (!isPositive && sweep > 0) sweep -= 2 * Pi;

        const int pieces = std::max(1, int(std::ceil(std::abs(sweep) / (Pi / 2) - 0.001f)));
        const float startAngle = std::atan2(start.y, start.x), step = sweep / float(pieces);
        const float controlLength = 4.0f / 3 * std::tan(step / 4);
        const glm::vec2 ellipseCentre = (from + to) * 0.5f + rotated(centre * radii);
        const auto onEllipse = [&](glm::vec2 v) { return ellipseCentre + rotated(v * radii); };
        for (int i = 0; i < pieces; ++i)
        {
            const float a = startAngle + step * float(i), b = a + step;
            const glm::vec2 p(std::cos(a), std::sin(a)), q(std::cos(b), std::sin(b));
            const bool isLast = i + 1 == pieces;
            AddCurve(onEllipse(p + controlLength * glm::vec2(-p.y, p.x)),
                     onEllipse(q - controlLength * glm::vec2(-q.y, q.x)), isLast ? to : onEllipse(q));
        }
    }

    std::string_view _rest;
    glm::vec2 _pen{0}, _start{0}; // the current point, and the first one of the figure
    glm::vec2 _lastControl{0};    // the last control point, if _lastKind is a curve
    char _lastKind = 'M';
};

glm::vec2 Rotated(glm::vec2 v, float degrees)
{
    const float radians = degrees * Pi / 180, cosine = std::cos(radians), sine = std::sin(radians);
    return {cosine * v.x - sine * v.y, sine * v.x + cosine * v.y};
}

// Returns the outline for FreeType. It is valid while `path` and `points` exist.
FT_Outline OutlineOf(PathReader& path, std::vector<FT_Vector>& points)
{
    return {short(path.ends.size()), short(points.size()), points.data(), path.tags.data(), path.ends.data(), 0};
}
FT_Vector In64ths(glm::vec2 point) { return {std::lround(point.x * 64), std::lround(point.y * 64)}; }
}

Rect BoxAround(std::string_view path, float degrees)
{
    PathReader reader(path);
    std::vector<FT_Vector> points;
    for (const glm::vec2 point : reader.points)
        points.push_back(In64ths(Rotated(point, degrees)));
    FT_Outline outline = OutlineOf(reader, points);
    FT_BBox box{};
    if (FT_Outline_Get_BBox(&outline, &box) != 0) throw std::runtime_error("BoxAround - The path has no size");
    const glm::vec2 low = glm::vec2(box.xMin, box.yMin) / 64.0f, high = glm::vec2(box.xMax, box.yMax) / 64.0f;
    const glm::vec2 centre = Rotated((low + high) / 2.0f, -degrees), half = (high - low) / 2.0f;
    return {centre - half, centre + half};
}

std::unique_ptr<Texture> DrawPath(std::string_view path, Rect box, int width, int height, float degrees)
{
    static const FT_Library library = [] {
        FT_Library created = nullptr;
        FT_Init_FreeType(&created);
        return created;
    }();
    PathReader reader(path);
    const glm::vec2 scale = glm::vec2(width, height) / box.Size();
    std::vector<FT_Vector> points;
    for (const glm::vec2 point : reader.points)
    {
        const glm::vec2 pixel = Rotated(point - box.Centre(), degrees) * scale + glm::vec2(width, height) * 0.5f;
        points.push_back(In64ths({pixel.x, float(height) - pixel.y})); // FreeType's y points up
    }
    std::vector<uint8_t> coverage(size_t(width * height));
    FT_Bitmap bitmap{};
    bitmap.width = uint32_t(width);
    bitmap.rows = uint32_t(height);
    bitmap.pitch = width;
    bitmap.buffer = coverage.data();
    bitmap.num_grays = 256;
    bitmap.pixel_mode = FT_PIXEL_MODE_GRAY;
    FT_Outline outline = OutlineOf(reader, points);
    if (FT_Outline_Get_Bitmap(library, &outline, &bitmap) != 0) throw std::runtime_error("DrawPath - Can't be drawn");

    std::vector<Colour> pixels;
    pixels.reserve(coverage.size());
    for (const uint8_t c : coverage)
        pixels.emplace_back(uint8_t(255), uint8_t(255), uint8_t(255), c);
    return std::make_unique<Texture>(width, height, std::move(pixels));
}
}
