// Things that people wear over their clothes: belts, skirts and armour, collars, signs and fur. Numbers are for a man,
// as in Dress.cpp.
#include "Dress.h"
#include <cmath>
#include <glm/trigonometric.hpp>

using namespace Platform;

void Dresser::Belt(Colour colour, Colour buckle)
{
    _mesh.Loft({Round(0.995f, 0.044f, Darker(colour, 0.2f)), Round(1.055f, 0.044f, colour)}, 10);
    const Slice slice = At(1.03f);
    _mesh.Box({0, 1.028f * _tall, slice.ahead + slice.deep + 0.044f}, {0.07f, 0.056f, 0.02f}, buckle, Spine(1.03f));
    _mesh.Box({0, 1.028f * _tall, slice.ahead + slice.deep + 0.054f}, {0.036f, 0.026f, 0.012f}, Darker(buckle, 0.45f),
              Spine(1.03f));
    // a bag
    _mesh.Box({0.135f, 0.985f * _tall, 0.075f}, {0.07f, 0.08f, 0.045f}, Lighter(colour, 0.08f), Bone("Hips"),
              {0, 40, 0}, 0.85f);
}

void Dresser::Skirt(Colour colour, Colour trim, float length, float out, float split)
{
    constexpr int Sides = 14;
    const int rows = length > 0.6f ? 6 : 3;
    const Slice belt = At(1.02f);
    const auto corner = [&](int i, int k) {
        const float t = float(k) / float(rows), height = 1.02f - length * t;
        float turn = std::remainder((float(i) + 0.5f) / Sides * 2 * glm::pi<float>(), 2 * glm::pi<float>());
        // Wide below, to show both legs.
        if (split > 0)
            turn += std::copysign(0.65f * t * std::max(0.0f, 1 - std::abs(turn) / glm::half_pi<float>()), turn);
        const float wave = length > 0.6f ? (i & 1 ? 0.018f : -0.008f) * t : 0,
                    wide = std::lerp(belt.wide + 0.022f, 0.2f + out, std::sqrt(t)) + wave;
        const float deep = std::lerp(belt.deep + 0.022f, 0.17f + out, std::sqrt(t)) + wave;
        const glm::vec3 place(std::sin(turn) * wide, height * _tall, std::cos(turn) * deep);
        return SkinnedMesh::Corner{place, Platform::Mix(colour, Darker(colour, 0.35f), t), Below(place)};
    };
    for (int i = 0; i < Sides; ++i)
    {
        const bool isOpen = split > 0 && i == Sides - 1;
        for (int k = 0; k < rows; ++k)
        {
            if (isOpen && float(k) / float(rows) >= 1 - split) continue;
            SkinnedMesh::Corner a = corner(i, k), b = corner(i + 1, k), c = corner(i + 1, k + 1), d = corner(i, k + 1);
            const glm::vec3 inside(0, a.position.y, 0);
            if (k == rows - 1 && trim != colour)
            {
                const auto part = [](const SkinnedMesh::Corner& from, const SkinnedMesh::Corner& to, float t,
                                     Colour colour) {
                    return SkinnedMesh::Corner{glm::mix(from.position, to.position, t), colour,
                                               BoneWeights::Mix(from.weights, to.weights, t)};
                };
                const float edge = 1 - 0.045f / (length / float(rows));
                const SkinnedMesh::Corner e = part(b, c, edge, c.colour), f = part(a, d, edge, d.colour);
                _mesh.Quad(a, b, e, f, inside);
                _mesh.Quad(part(a, d, edge, trim), part(b, c, edge, trim), part(b, c, 1, trim), part(a, d, 1, trim),
                           inside);
            }
            else
                _mesh.Quad(a, b, c, d, inside);
            for (SkinnedMesh::Corner* corner : {&a, &b, &c, &d})
                corner->colour = Darker(corner->colour, 0.45f); // its inner side
            _mesh.Quad(a, b, c, d, inside + glm::normalize(a.position - inside) * 5.0f);
        }
    }
    // Dark cloth behind the legs, which closes the gap between them.
    for (int k = int(std::ceil((1 - split) * float(rows))); k < rows; ++k)
    {
        constexpr int Left = Sides - 5, Right = 4;
        SkinnedMesh::Corner a = corner(Left, k), b = corner(Right, k), c = corner(Right, k + 1),
                            d = corner(Left, k + 1);
        for (SkinnedMesh::Corner* corner : {&a, &b, &c, &d})
            corner->colour = Darker(corner->colour, 0.7f);
        _mesh.Quad(a, b, c, d, a.position - glm::vec3(0, 0, 5));
    }
}

void Dresser::Plates(Colour colour, Colour trim, int count, float length)
{
    for (int i = 0; i < count; ++i)
    {
        const float turn = (float(i) + 0.5f) / float(count) * 2 * glm::pi<float>(),
                    half = 0.46f * 2 * glm::pi<float>() / float(count);
        if (_kind != Kind::Woman && std::cos(turn) > 0.97f) continue;
        const Slice belt = At(1.0f);
        const auto corner = [&](float angle, float down, Colour at) {
            const float far = std::sqrt(down); // outside of a skirt
            const glm::vec3 place(std::sin(angle) * std::lerp(belt.wide + 0.036f, 0.284f, far),
                                  (1.015f - length * down) * _tall,
                                  std::cos(angle) * std::lerp(belt.deep + 0.036f, 0.258f, far));
            return SkinnedMesh::Corner{place, at, Below({std::sin(turn) * 0.2f, place.y, 0})};
        };
        const Colour low = Darker(colour, 0.18f);
        const glm::vec3 inside(0, 0.9f * _tall, 0);
        const SkinnedMesh::Corner a = corner(turn - half, 0, colour), b = corner(turn + half, 0, colour),
                                  c = corner(turn + half, 0.82f, low), d = corner(turn - half, 0.82f, low);
        _mesh.Quad(a, b, c, d, inside);
        _mesh.Quad(corner(turn - half, 0.82f, trim), corner(turn + half, 0.82f, trim),
                   corner(turn + half * 0.6f, 1, trim), corner(turn - half * 0.6f, 1, trim), inside);
        const glm::vec3 outside = inside + glm::vec3(std::sin(turn), 0, std::cos(turn)) * 5.0f;
        _mesh.Quad(corner(turn - half, 0, Darker(low, 0.4f)), corner(turn + half, 0, Darker(low, 0.4f)),
                   corner(turn + half * 0.6f, 1, Darker(low, 0.4f)), corner(turn - half * 0.6f, 1, Darker(low, 0.4f)),
                   outside);
    }
}

void Dresser::Pads(Colour colour, Colour trim, float size, const std::string& kind)
{
    if (_kind == Kind::Woman) size *= 0.84f;
    if (_kind == Kind::Wolfman) size *= 1.2f;
    for (const char side : {'L', 'R'})
    {
        const float s = side == 'L' ? -1 : 1;
        const BoneWeights pad = Bone(std::string("Pad") + side);
        const glm::vec3 top = Spot(std::string("Arm") + side) + glm::vec3(0.018f * s, 0.012f, 0) * size;
        // Half a ball that hangs over the arm.
        const auto dome = [&](glm::vec3 centre, float radius, float high, Colour at, float lean) {
            constexpr int Sides = 9;
            const glm::mat3 tilt = glm::mat3_cast(glm::angleAxis(glm::radians(-lean * s), glm::vec3(0, 0, 1)));
            const auto corner = [&](int i, float ring, float up, Colour shade) {
                const float turn = (float(i) + 0.5f) / Sides * 2 * glm::pi<float>();
                return SkinnedMesh::Corner{centre + tilt * glm::vec3(std::sin(turn) * radius * ring, up * high,
                                                                     std::cos(turn) * radius * ring),
                                           shade, pad};
            };
            for (int i = 0; i < Sides; ++i)
            {
                const Colour low = Darker(at, 0.16f);
                _mesh.Quad(corner(i, 1, 0, trim), corner(i + 1, 1, 0, trim), corner(i + 1, 1.0f, 0.18f, trim),
                           corner(i, 1.0f, 0.18f, trim), centre);
                _mesh.Quad(corner(i, 0.97f, 0.18f, low), corner(i + 1, 0.97f, 0.18f, low),
                           corner(i + 1, 0.72f, 0.72f, at), corner(i, 0.72f, 0.72f, at), centre);
                _mesh.Triangle(corner(i, 0.72f, 0.72f, at), corner(i + 1, 0.72f, 0.72f, at),
                               corner(0, 0, 1, Lighter(at, 0.1f)), centre);
                _mesh.Triangle(corner(i, 1, 0, Darker(at, 0.5f)), corner(i + 1, 1, 0, Darker(at, 0.5f)),
                               corner(0, 0, 0.3f, Darker(at, 0.6f)), centre + glm::vec3(0, 3, 0));
            }
        };
        if (kind == "plate")
        {
            dome(top + glm::vec3(0.025f * s, -0.055f, 0) * size, 0.115f * size, 0.09f * size, Darker(colour, 0.12f),
                 30);
            dome(top + glm::vec3(0.004f * s, -0.005f, 0) * size, 0.128f * size, 0.095f * size, colour, 14);
        }
        else if (kind == "horned")
        {
            dome(top, 0.12f * size, 0.095f * size, colour, 16);
            const glm::vec3 root = top + glm::vec3(0.05f * s, 0.06f, 0) * size,
                            tip = top + glm::vec3(0.15f * s, 0.2f, -0.02f) * size,
                            bow = top + glm::vec3(0.125f * s, 0.105f, 0) * size;
            _mesh.Tube(root, bow, 0.034f * size, 0.024f * size, Darker(trim, 0.2f), trim, pad, 5);
            _mesh.Tube(bow, tip, 0.024f * size, 0.003f, trim, Lighter(trim, 0.25f), pad, 5);
        }
        else if (kind == "fur")
            for (int i = 0; i < 9; ++i)
            {
                const float turn = float(i) / 9 * 6.283f;
                const glm::vec3 out(std::sin(turn) * 0.085f, 0, std::cos(turn) * 0.085f);
                _mesh.Tube(top + out * 0.4f * size + glm::vec3(0, 0.045f * size, 0),
                           top + (out * 1.4f + glm::vec3(0.03f * s, -0.075f, 0)) * size, 0.05f * size, 0.01f,
                           i & 1 ? colour : Lighter(colour, 0.12f), Darker(colour, 0.2f), pad, 5);
            }
        else
            dome(top, 0.108f * size, 0.08f * size, colour, 18);
    }
}

void Dresser::Knees(Colour colour, float size)
{
    for (const char side : {'L', 'R'})
    {
        const glm::vec3 knee = Spot(std::string("Knee") + side);
        _mesh.Ball(knee + glm::vec3(0, 0.01f, 0.014f), glm::vec3(0.075f, 0.07f, 0.075f) * size, Lighter(colour, 0.1f),
                   Bone(std::string("Kneecap") + side), 6, 4);
    }
}

void Dresser::Collar(Colour colour, Colour trim, float high)
{
    constexpr int Sides = 10;
    const auto corner = [&](int i, float up, Colour at) { // open in front
        const float turn = glm::radians(40 + 280.0f * float(i) / Sides);
        const Slice slice = At(1.455f);
        const float back = 0.5f - 0.5f * std::cos(turn), out = 0.012f + up * 0.07f * high;
        return SkinnedMesh::Corner{{std::sin(turn) * (slice.wide * 0.9f + out),
                                    (1.455f + up * high * (0.07f + 0.12f * back)) * _tall,
                                    slice.ahead + std::cos(turn) * (slice.deep + out)},
                                   at,
                                   Bone("Chest")};
    };
    for (int i = 0; i < Sides; ++i)
    {
        const glm::vec3 inside(0, 1.5f * _tall, 0);
        _mesh.Quad(corner(i, 0, colour), corner(i + 1, 0, colour), corner(i + 1, 0.8f, colour), corner(i, 0.8f, colour),
                   inside);
        _mesh.Quad(corner(i, 0.8f, trim), corner(i + 1, 0.8f, trim), corner(i + 1, 1, trim), corner(i, 1, trim),
                   inside);
        const SkinnedMesh::Corner a = corner(i, 0, Darker(colour, 0.35f));
        _mesh.Quad(a, corner(i + 1, 0, a.colour), corner(i + 1, 1, a.colour), corner(i, 1, a.colour),
                   inside + (a.position - inside) * 9.0f);
    }
}

void Dresser::Sign(Colour colour, const std::string& kind, bool glows)
{
    const Slice slice = At(1.32f);
    const float front = slice.ahead + (kind == "stone" ? slice.deep * 0.95f + 0.024f : slice.deep + 0.043f);
    _mesh.Glows = glows;
    const auto line = [&](float x0, float y0, float x1, float y1) {
        _mesh.Tube({x0, y0 * _tall, front - (1.38f - y0) * 0.02f}, {x1, y1 * _tall, front - (y1 > 1.36f ? 0.02f : 0)},
                   0.011f, 0.006f, colour, colour, Bone("Chest"), 4);
    };
    if (kind == "raven")
        for (const float x : {-0.045f, 0.0f, 0.045f})
            line(0, 1.26f, x, 1.36f);
    else if (kind == "rune")
    {
        line(-0.035f, 1.37f, 0, 1.3f);
        line(0.035f, 1.37f, 0, 1.3f);
        line(0, 1.36f, 0, 1.2f);
    }
    else
        _mesh.Ball({0, 1.31f * _tall, front}, {0.03f, 0.036f, 0.018f}, colour, Bone("Chest"), 6, 4); // a stone
    _mesh.Glows = false;
}

void Dresser::Scarf(Colour colour)
{
    SkinnedMesh::Ring low = Round(1.42f, 0.03f, Darker(colour, 0.2f)), middle = Round(1.47f, 0.045f, colour),
                      high = Round(1.52f, 0.035f, Lighter(colour, 0.06f));
    high.weights = Bone("Neck");
    _mesh.Loft({low, middle, high}, 9);
    _mesh.Tube({0.05f, 1.44f * _tall, -0.12f}, {0.07f, 1.16f * _tall, -0.19f}, 0.04f, 0.05f, colour,
               Darker(colour, 0.2f), BoneWeights::Mix(Bone("Chest"), Bone("Cape1"), 0.7f), 5, 0.4f);
}

void Dresser::Fur(Colour colour, float from, float to, float out, uint32_t seed)
{
    const auto roll = [&seed] { return float(seed = uint32_t(uint64_t(seed) * 16807 % 2147483647)) / 2147483647.0f; };
    for (float height = from; height < to; height += 0.06f)
        for (int i = 0; i < 9; ++i)
        {
            const float turn = (float(i) + roll()) / 9 * 2 * glm::pi<float>();
            const Slice slice = At(height);
            const auto at = [&](float down, float more) {
                return glm::vec3(std::sin(turn) * (slice.wide + out + more), (height - down) * _tall,
                                 slice.ahead + std::cos(turn) * (slice.deep + out + more));
            };
            _mesh.Tube(at(-0.03f, -0.01f), at(0.07f, 0.02f), 0.034f, 0.006f,
                       Platform::Mix(colour, Lighter(colour, 0.2f), roll()), Darker(colour, 0.2f), Spine(height), 4);
        }
}
