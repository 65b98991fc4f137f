// Trees. `level`: see DetailLevel; `seed`: another tree of the kind
#include "BuildingBuilder.h"
#include "LandShapes.h"
#include <glm/geometric.hpp>

using namespace Platform;

namespace
{
// Adds a layer of leaves: a dome whose edge hangs down in points. `low`, `top`: colours
void AddLeaves(LowPoly& mesh, glm::vec3 centre, float radius, float height, Colour low, Colour top,
               RandomSequence& random, int points, bool hasBottom = true)
{
    const float start = random(0, 6);
    const auto rim = [&](int i) {
        const int corner = i % (points * 2);
        const float direction = start + float(corner) / float(points * 2) * FullTurn,
                    unevenness = Hash(float(corner) + start, radius);
        return centre + OnCircle(direction, radius * (corner & 1 ? 0.86f : 1.0f + 0.1f * unevenness),
                                 (corner & 1 ? 0.06f : -0.14f - 0.14f * unevenness) * height);
    };
    const auto shoulder = [&](int i) {
        const int corner = i % points;
        const float direction = start + (float(corner) + 0.2f) / float(points) * FullTurn,
                    unevenness = Hash(float(corner), start);
        return centre +
               OnCircle(direction, radius * (0.66f + 0.16f * unevenness), height * (0.56f + 0.2f * unevenness));
    };
    const glm::vec3 peak = centre + glm::vec3(random(-0.2f, 0.2f) * radius, height, random(-0.2f, 0.2f) * radius),
                    hollow = centre + glm::vec3(0, height * 0.06f, 0);
    for (int i = 0; i < points; ++i)
    {
        const auto uneven = [&](Colour colour) { return Darker(colour, random(0, 0.16f)); };
        const Colour tip = Mix(low, top, 0.5f), notch = Darker(Mix(low, top, 0.1f), 0.12f),
                     middle = uneven(Mix(low, top, 0.75f));
        mesh.Triangle({shoulder(i), shoulder(i + 1), peak}, {middle, middle, uneven(top)}, hollow);
        mesh.Triangle({rim(2 * i), rim(2 * i + 1), shoulder(i)}, {tip, notch, middle}, hollow);
        mesh.Triangle({rim(2 * i + 1), rim(2 * i + 2), shoulder(i + 1)}, {notch, tip, middle}, hollow);
        mesh.Triangle({rim(2 * i + 1), shoulder(i + 1), shoulder(i)}, {notch, middle, middle}, hollow);
        if (!hasBottom) continue;
        const glm::vec3 offsetBefore = mesh.NormalOffset;
        mesh.NormalOffset = {0, 0.93f, 0};
        mesh.Triangle({rim(2 * i), rim(2 * i + 1), hollow}, {low, low, Darker(low, 0.4f)}, peak);
        mesh.Triangle({rim(2 * i + 1), rim(2 * i + 2), hollow}, {low, low, Darker(low, 0.4f)}, peak);
        mesh.NormalOffset = offsetBefore;
    }
}
}

// `fir high=7`: a fir with branches in tiers. snow: how much lies on it, 0 to 1
void AddFir(ModelBuilder& model, const ShapeDescription& description)
{
    RandomSequence random(description);
    const DetailLevel level = LevelOf(description);
    const float height = description.Number("high", 7) * random(0.92f, 1.08f), start = random(0, 6),
                snow = description.Number("snow", 0);
    const Colour green = Mix(description.Colour("colour", 0x24463F), Colour::Hex(0x4F6B43), random(0, 0.4f)),
                 bark = Colour::Hex(0x4A3830);
    const auto tipColour = [&](float share) {
        return Mix(Lighter(green, 0.05f + 0.08f * share), Colour::Hex(0xE6EEF4), snow * 0.85f);
    };
    LowPoly& mesh = model[ModelBuilder::Lit];
    const glm::vec3 bend(random(-0.03f, 0.03f) * height, 0, random(-0.03f, 0.03f) * height);
    if (level != FarLevel)
        Pipe(mesh, {0, -0.4f, 0}, {0, height * 0.3f, 0}, height * 0.036f, height * 0.026f, Darker(bark, 0.25f), bark,
             level != NearLevel ? 3 : 5);
    constexpr int Points[] = {7, 4, 2}, Tiers[] = {5, 4, 2}; // by level
    const int points = Points[level], tiers = Tiers[level];
    for (int tier = 0; tier < tiers; ++tier)
    {
        const float foot = level == FarLevel ? 0.02f : 0.14f; // without a trunk it has to reach the ground
        const float share = float(tier) / float(tiers), low = height * std::lerp(foot, 0.94f, share),
                    tierHeight = level == FarLevel ? 0.62f : 0.32f - 0.1f * share + 0.1f * float(level),
                    top = std::min(height, low + height * tierHeight);
        const float radius = height * (0.235f - 0.185f * share) * random(0.94f, 1.06f);
        const glm::vec3 middle = bend * share * share,
                        peak = bend * std::pow(share + 0.2f, 2.0f) + glm::vec3(0, tier == tiers - 1 ? height : top, 0);
        const auto edge = [&](int i) { // every second corner sticks out and hangs lower
            const float direction = start + float(tier) * 0.5f + float(i % (points * 2)) / float(points * 2) * FullTurn;
            const bool sticksOut = !(i & 1);
            const float rise = sticksOut ? 0 : 0.035f * height;
            return middle + OnCircle(direction, radius * (sticksOut ? 1.05f : 0.74f), low + rise);
        };
        const glm::vec3 hollow = middle + glm::vec3(0, low + height * 0.06f, 0);
        for (int i = 0; i < points * 2; ++i)
        {
            const auto colourAt = [&](int corner) { return corner & 1 ? Darker(green, 0.3f) : tipColour(share); };
            mesh.Triangle({edge(i), edge(i + 1), peak}, {colourAt(i), colourAt(i + 1), Darker(green, 0.1f)}, hollow);
            if (level == NearLevel) mesh.Triangle(edge(i), edge(i + 1), hollow, Darker(green, 0.55f), peak);
        }
    }
}

// `oak high=8`: broad and old. gold, red: in autumn; colour: of its leaves
void AddOak(ModelBuilder& model, const ShapeDescription& description)
{
    RandomSequence random(description);
    const DetailLevel level = LevelOf(description);
    const float height = description.Number("high", 8) * random(0.92f, 1.08f),
                scale = height / 7; // the numbers below are for an oak of 7 units
    const Colour top = description.Has("gold")  ? Colour::Hex(0xE9B53F)
                       : description.Has("red") ? Colour::Hex(0xD2643A)
                                                : description.Colour("colour", 0x86A84C);
    const Colour low = description.Has("gold")  ? Colour::Hex(0xA8622C)
                       : description.Has("red") ? Colour::Hex(0x7E2F2C)
                                                : Mix(Darker(top, 0.55f), Colour::Hex(0x20503E), 0.5f);
    const Colour bark = Colour::Hex(0x5E4A3C);
    LowPoly& mesh = model[ModelBuilder::Lit];
    if (level == FarLevel)
        return AddFarShape(mesh, 3.1f * scale, 3.7f * scale, height, Mix(low, top, 0.35f), Mix(low, top, 0.8f), bark);
    const float start = random(0, 6);
    const glm::vec3 knee = glm::vec3(random(-0.3f, 0.3f), 1.5f, random(-0.3f, 0.3f)) * scale,
                    fork = knee + glm::vec3(random(-0.3f, 0.3f), 1.1f, random(-0.3f, 0.3f)) * scale;
    if (level != NearLevel)
        Column(mesh,
               {{{0, -0.3f, 0}, 0.5f * scale, Darker(bark, 0.3f)},
                {fork + glm::vec3(0, 1.2f * scale, 0), 0.25f * scale, bark}},
               3);
    else
    {
        Column(mesh,
               {{{0, -0.4f, 0}, 0.75f * scale, Darker(bark, 0.4f)},
                {{0, 0.35f * scale, 0}, 0.45f * scale, Darker(bark, 0.2f)},
                {knee, 0.33f * scale, bark},
                {fork, 0.34f * scale, Darker(bark, 0.1f)}},
               5);
        for (int i = 0; i < 3; ++i) // branches
            Pipe(mesh, fork - glm::vec3(0, 0.25f, 0),
                 fork + OnCircle(start + float(i) * 2.1f, 1.5f * scale, random(1.25f, 1.6f) * scale), 0.22f * scale,
                 0.1f * scale, bark, Darker(bark, 0.3f), 3);
    }
    mesh.NormalOffset = {0, 0.4f, 0};
    struct Layer
    {
        float angle, distance, height; // of its bottom, from the fork
        float radius, thickness, light;
        int points;
        bool hasBottom = true;
    };
    const auto addLayer = [&](const Layer& layer) {
        const glm::vec3 centre = fork + OnCircle(start + layer.angle, layer.distance * scale, layer.height * scale);
        AddLeaves(mesh, centre, layer.radius * scale * random(0.92f, 1.1f), layer.thickness * scale,
                  Mix(low, top, layer.light * 0.3f), Mix(low, top, 0.7f + layer.light * 0.3f), random, layer.points,
                  layer.hasBottom);
    };
    if (level == NearLevel)
    {
        for (int i = 0; i < 3; ++i)
            addLayer({.angle = float(i) * 2.1f,
                      .distance = 1.65f,
                      .height = random(0.5f, 1.1f),
                      .radius = 1.85f,
                      .thickness = 1.6f,
                      .light = 0.1f,
                      .points = 5});
        addLayer({.angle = 1,
                  .distance = 0.5f,
                  .height = 1.6f,
                  .radius = 2.45f,
                  .thickness = 1.8f,
                  .light = 0.5f,
                  .points = 6});
        addLayer({.angle = 1,
                  .distance = 0.5f,
                  .height = 2.35f,
                  .radius = 1.85f,
                  .thickness = 2,
                  .light = 1,
                  .points = 5,
                  .hasBottom = false}); // its edge lies in the layer below
    }
    else
        addLayer(
            {.angle = 1, .distance = 0, .height = 0.8f, .radius = 3, .thickness = 3.5f, .light = 0.5f, .points = 5});
    mesh.NormalOffset = {0, 0, 0};
}

// `birch high=8`: slim and light. gold: in autumn
void AddBirch(ModelBuilder& model, const ShapeDescription& description)
{
    RandomSequence random(description);
    const DetailLevel level = LevelOf(description);
    const float height = description.Number("high", 8) * random(0.9f, 1.1f), scale = height / 8;
    const Colour top = description.Has("gold") ? Colour::Hex(0xF0CB55) : description.Colour("colour", 0x9AB055),
                 low = description.Has("gold") ? Colour::Hex(0xB07A30)
                                               : Mix(Darker(top, 0.45f), Colour::Hex(0x37664A), 0.5f);
    const Colour bark = Colour::Hex(0xC6C0B2), scar = Colour::Hex(0x3A3836);
    LowPoly& mesh = model[ModelBuilder::Lit];
    if (level == FarLevel)
        return AddFarShape(mesh, 1.7f * scale, 3.8f * scale, height, Mix(low, top, 0.35f), Mix(low, top, 0.85f), bark);
    const glm::vec3 lean(random(-0.5f, 0.5f) * scale, 0, random(-0.5f, 0.5f) * scale);
    const auto pointAt = [&](float y) {
        return lean * std::pow(std::max(0.0f, y) / 5, 1.5f) + glm::vec3(0, y * scale, 0);
    };
    if (level != NearLevel)
        Column(mesh, {{pointAt(-0.3f), 0.17f * scale, bark}, {pointAt(4), 0.1f * scale, bark}}, 3);
    else
    {
        Column(mesh,
               {{pointAt(-0.4f), 0.3f * scale, scar},
                {pointAt(0.4f), 0.17f * scale, Mix(bark, scar, 0.3f)},
                {pointAt(2.6f), 0.13f * scale, bark},
                {pointAt(4.8f), 0.06f * scale, Mix(bark, scar, 0.4f)}},
               5);
        for (int i = 0; i < 5; ++i) // dark scars
        {
            const float y = 0.8f + 0.5f * float(i) + random(0, 0.3f),
                        angle = std::floor(random(0, 4.99f)) * FullTurn / 5, radius = (0.185f - 0.018f * y) * scale;
            mesh.Triangle(pointAt(y) + OnCircle(angle - 0.6f, radius),
                          pointAt(y + 0.03f) + OnCircle(angle + 0.6f, radius),
                          pointAt(y + 0.16f) + OnCircle(angle, radius * 0.85f), scar,
                          pointAt(y)); // flat on a side of the trunk
        }
        Pipe(mesh, pointAt(2.4f), pointAt(3.6f) + OnCircle(random(0, 6), 1.0f * scale), 0.07f * scale, 0.03f * scale,
             bark, scar, 3);
    }
    const float start = random(0, 6);
    const int layers = level != NearLevel ? 2 : 4;
    mesh.NormalOffset = {0, 0.4f, 0};
    for (int i = 0; i < layers; ++i) // of leaves, smaller towards the top
    {
        const float share = float(i) / float(layers - 1);
        const float distance = level != NearLevel ? 0 : 0.55f * (1 - share),
                    radius = (level != NearLevel ? 1.75f : 1.5f) - 0.75f * share,
                    thickness = level != NearLevel ? 2.6f : 1.9f - 0.2f * share;
        AddLeaves(mesh,
                  pointAt((level != NearLevel ? 3.5f : 3.2f) + (level != NearLevel ? 2.2f : 3.1f) * share) +
                      OnCircle(start + float(i) * GoldenAngle, distance * scale),
                  radius * scale * random(0.92f, 1.1f), thickness * scale, Mix(low, top, share * 0.35f),
                  Mix(low, top, 0.7f + share * 0.3f), random, level != NearLevel ? 4 : 5);
    }
    mesh.NormalOffset = {0, 0, 0};
}
