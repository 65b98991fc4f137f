// Objects of distant lands: ice, deserts, old halls
#include "BuildingBuilder.h"
#include "LandShapes.h"
#include <glm/common.hpp>

using namespace Platform;

// `crag high=7 count=4 colour=#8E9AA8`: splinters of rock or ice that lean away from each other. shine: glows at night
// in that colour
void AddCrag(ModelBuilder& model, const ShapeDescription& description)
{
    BuildingBuilder builder(model, description);
    const float height = description.Number("high", 7);
    const int count = builder.isFar ? 2 : int(description.Number("count", 4));
    const Colour rock = description.Colour("colour", 0x8E9AA8);
    for (int i = 0; i < count; ++i)
    {
        const float splinterHeight = height * (i ? builder.random(0.4f, 0.75f) : 1),
                    angle = float(i) * 2.3f + builder.random(0, 0.8f),
                    distance = i ? height * builder.random(0.13f, 0.2f) : 0;
        const glm::vec3 foot = OnCircle(angle, distance, -0.8f),
                        lean = OnCircle(angle, splinterHeight * builder.random(0.08f, 0.24f));
        const auto pointAt = [&](float share) {
            return foot + lean * share + glm::vec3(0, (splinterHeight + 0.8f) * share, 0);
        };
        Column(builder.mesh,
               {{pointAt(0), splinterHeight * 0.19f, Darker(rock, 0.35f)},
                {pointAt(0.55f), splinterHeight * 0.14f, rock},
                {pointAt(1), 0.02f, Lighter(rock, 0.45f)}},
               5, {.rotation = angle, .variation = 0.12f});
        if (description.Has("shine") && !i)
            builder.Halo(pointAt(0.4f) + glm::vec3(0, 0, -splinterHeight * 0.2f), height * 0.4f,
                         description.Colour("shine", 0), pointAt(0.4f).y);
    }
}

// `column high=7`: of an old hall. broken: its upper part lies beside it
void AddColumn(ModelBuilder& model, const ShapeDescription& description)
{
    BuildingBuilder builder(model, description);
    const bool isBroken = description.Has("broken");
    const float height = description.Number("high", 7) * (isBroken ? 0.45f : 1);
    const Colour stone = builder.style.stone;
    const int sides = builder.isFar ? 5 : 8;
    Block(builder.mesh, {0, -1, 0}, {2.1f, 1.4f, 2.1f}, Darker(stone, 0.4f), stone);
    Column(builder.mesh,
           {{{0, 0.4f, 0}, 0.86f, Darker(stone, 0.15f)},
            {{0, 0.75f, 0}, 0.68f, builder.Varied(stone)},
            {{isBroken ? 0.1f : 0, height, 0}, 0.58f, Lighter(stone, 0.06f)}},
           sides, {.isClosed = isBroken, .variation = 0.1f});
    if (!isBroken)
        return Slab(builder.mesh, {0, height, 0}, {2.0f, 0.6f, 2.0f}, Darker(stone, 0.1f), Lighter(stone, 0.1f));
    if (builder.isFar) return;
    // The fallen part
    const glm::vec3 ends[] = {{1.3f, 0.4f, 0.6f}, {2.2f, 0.4f, 3.1f}}, middle = (ends[0] + ends[1]) * 0.5f;
    for (const glm::vec3 end : ends)
        Pipe(builder.mesh, middle, end, 0.58f, 0.56f, Darker(stone, 0.15f), stone, 6, Closed);
}

// `brazier`: a bowl of embers on three legs, 1.3 high. It burns by day, too, and lights the ground at night.
void AddBrazier(ModelBuilder& model, const ShapeDescription& description)
{
    BuildingBuilder builder(model, description);
    const Colour iron = Colour::Hex(0x3A3A42), embers = description.Colour("fire", 0xF08A3A);
    for (int i = 0; i < 3; ++i) // the legs, a third of a turn apart
        Beam(builder.mesh, OnCircle(float(i) * 2.094f, 0.55f, -0.3f), OnCircle(float(i) * 2.094f, 0.25f, 1.1f),
             {0.1f, 0.1f}, iron);
    Column(builder.mesh,
           {{{0, 0.95f, 0}, 0.2f, Darker(iron, 0.3f)}, {{0, 1.3f, 0}, 0.6f, iron}, {{0, 1.32f, 0}, 0.5f, embers}}, 7,
           {.isClosed = true});
    builder.Halo({0, 1.6f, 0}, 2.2f, embers, 1.6f);
    model.BeginPart("Fire", {0, 1.3f, 0}, {.Turn = {5, 14, 5}, .Grow = 0.09f, .Period = 0.8f});
    Flames(model[ModelBuilder::Unlit], {0, 1.28f, 0}, 0.42f, 0.78f, embers, builder.isFar ? 1 : 5);
    model.BeginStaticPart();
}

// `palm high=7`
void AddPalm(ModelBuilder& model, const ShapeDescription& description)
{
    BuildingBuilder builder(model, description);
    const float height = description.Number("high", 7);
    const Colour bark = Colour::Hex(0x8A6A48), leaf = description.Colour("colour", 0x5E8A3C);
    const auto trunk = [&](float share) {
        return glm::vec3(height * 0.16f * share * share, height * share - 0.5f * (1 - share), 0);
    };
    Column(builder.mesh,
           {{trunk(0), 0.36f, Darker(bark, 0.3f)},
            {trunk(0.35f), 0.24f, bark},
            {trunk(0.7f), 0.2f, Lighter(bark, 0.1f)},
            {trunk(1), 0.17f, bark}},
           builder.isFar ? 4 : 6);
    const glm::vec3 top = trunk(1);
    const int leaves = builder.isFar ? 6 : 9;
    for (int i = 0; i < leaves; ++i)
    {
        const float angle = (float(i) + builder.random(0, 0.4f)) / float(leaves) * FullTurn, width = height * 0.075f,
                    rise = builder.random(0.02f, 0.12f) * height;
        const glm::vec3 side = OnCircle(angle + QuarterTurn, width),
                        middle = top + OnCircle(angle, height * 0.24f, rise),
                        tip = top + OnCircle(angle, height * 0.45f, -height * 0.12f);
        Sheet(builder.mesh, top, top, middle + side, middle - side, Darker(leaf, 0.2f), leaf);
        Sheet(builder.mesh, middle - side, middle + side, tip, tip, leaf, Lighter(leaf, 0.25f));
    }
}

// `cactus high=3`
void AddCactus(ModelBuilder& model, const ShapeDescription& description)
{
    BuildingBuilder builder(model, description);
    const float height = description.Number("high", 3), thickness = height * 0.11f;
    const Colour low = Colour::Hex(0x3E6844), top = Colour::Hex(0x6E9A58);
    const int sides = builder.isFar ? 4 : 6;
    Column(builder.mesh,
           {{{0, -0.3f, 0}, thickness, Darker(low, 0.2f)},
            {{0, height * 0.92f, 0}, thickness, top},
            {{0, height, 0}, thickness * 0.4f, Lighter(top, 0.2f)}},
           sides, {.isClosed = true});
    for (const float side : {-1.0f, 1.0f})
    {
        const float from = height * builder.random(0.3f, 0.5f), to = from + height * builder.random(0.25f, 0.4f);
        const glm::vec3 elbow(side * height * 0.27f, from + 0.1f * height, 0);
        Pipe(builder.mesh, {0, from, 0}, elbow, thickness * 0.7f, thickness * 0.72f, low, low, sides);
        Pipe(builder.mesh, elbow - glm::vec3(0, thickness * 0.4f, 0), {elbow.x, to, 0}, thickness * 0.72f,
             thickness * 0.5f, low, top, sides, Closed);
    }
}

// `mushroom high=2 colour=#6FC8C0`: a group of mushrooms that glow at night
void AddMushroom(ModelBuilder& model, const ShapeDescription& description)
{
    BuildingBuilder builder(model, description);
    const float height = description.Number("high", 2);
    const Colour cap = description.Colour("colour", 0x6FC8C0), stem = Colour::Hex(0xD8D2C0);
    for (int i = 0; i < (builder.isFar ? 1 : 4); ++i)
    {
        const float stemHeight = height * (i ? builder.random(0.3f, 0.65f) : 1), capRadius = stemHeight * 0.42f;
        const glm::vec3 foot = OnCircle(float(i) * 2.2f, i ? height * builder.random(0.3f, 0.5f) : 0),
                        top = foot + glm::vec3(stemHeight * 0.08f, stemHeight * 0.75f, 0);
        Pipe(builder.mesh, foot - glm::vec3(0, 0.3f, 0), top, stemHeight * 0.1f, stemHeight * 0.07f,
             Darker(stem, 0.35f), stem, 5);
        Column(builder.mesh,
               {{top - glm::vec3(0, stemHeight * 0.03f, 0), stemHeight * 0.06f, Lighter(cap, 0.5f)},
                {top, capRadius, Lighter(cap, 0.35f)},
                {top + glm::vec3(0, stemHeight * 0.14f, 0), capRadius * 0.8f, cap},
                {top + glm::vec3(0, stemHeight * 0.25f, 0), capRadius * 0.15f, Darker(cap, 0.15f)}},
               7, {.isClosed = true, .variation = 0.08f});
        if (i < 2) builder.Halo(top - glm::vec3(0, 0, capRadius), stemHeight * 0.9f, cap, top.y);
    }
}

// `ribs long=14 high=5 count=7`: the skeleton of a large animal, along z. wreck: of a ship, with its mast and the rest
// of a sail
void AddRibs(ModelBuilder& model, const ShapeDescription& description)
{
    BuildingBuilder builder(model, description);
    const bool isWreck = description.Has("wreck");
    const float length = description.Number("long", 14), height = description.Number("high", 5);
    const int count = int(description.Number("count", 7));
    const Colour tint = description.Colour("colour", isWreck ? 0x5E4C3C : 0xE2DAC4);
    const float thickness = isWreck ? 0.34f : 0.26f;
    const glm::vec3 gap(0, 0, length / float(count - 1));
    Pipe(builder.mesh, {0, 0.1f, -length * 0.56f}, {0, 0.1f, length * 0.56f}, thickness * 1.3f, thickness * 0.8f,
         Darker(tint, 0.2f), tint, 5, Closed);
    for (int i = 0; i < count; ++i)
    {
        const float share = float(i) / float(count - 1) * 2 - 1,
                    ribHeight = height * (1 - 0.55f * share * share) * builder.random(0.8f, 1.05f),
                    z = share * length * 0.5f;
        for (const float side : {-1.0f, 1.0f})
        {
            // Radians above the middle of the rib's curve. Some ribs are broken.
            const float end = (isWreck ? 0.15f : 1.0f) - (builder.random() < 0.2f ? 0.7f : 0);
            constexpr int Pieces = 4;
            const auto pointAt = [&](int piece) {
                const float angle = std::lerp(-QuarterTurn, end, float(piece) / Pieces);
                return glm::vec3(side * ribHeight * 0.55f * std::cos(angle), ribHeight * 0.54f * (1 + std::sin(angle)),
                                 z + 0.1f * float(piece));
            };
            for (int piece = 0; piece < Pieces; ++piece)
                Pipe(builder.mesh, pointAt(piece), pointAt(piece + 1), thickness * (1 - 0.18f * float(piece)),
                     thickness * (piece == Pieces - 1 && !isWreck ? 0.12f : 0.82f - 0.18f * float(piece)),
                     Darker(tint, 0.3f - 0.08f * float(piece)), Lighter(tint, 0.04f * float(piece)), 4,
                     piece == Pieces - 1);
            if (isWreck && i && builder.random() < 0.75f)
                builder.mesh.Quad(pointAt(1), pointAt(1) - gap, pointAt(2) - gap, pointAt(2),
                                  builder.Varied(tint, 0.2f), {0, ribHeight, z});
        }
    }
    if (!isWreck)
        return Block(builder.mesh, {0, -0.4f, -length * 0.66f}, {height * 0.42f, height * 0.42f, height * 0.62f},
                     Darker(tint, 0.2f), tint, {.taper = 0.6f});
    Pipe(builder.mesh, {0, 0, 0}, {height * 0.5f, height * 2.3f, 0.6f}, 0.32f, 0.16f, Darker(tint, 0.2f), tint, 6,
         Closed);
    Beam(builder.mesh, {-height * 0.35f, height * 1.75f, 0.2f}, {height * 1.15f, height * 1.5f, 0.9f}, {0.2f, 0.2f},
         tint, Closed);
    Sheet(builder.mesh, {-height * 0.3f, height * 1.72f, 0.2f}, {height * 0.9f, height * 1.52f, 0.8f},
          {height * 0.6f, height * 0.75f, 1.2f}, {-height * 0.1f, height * 1.2f, 0.7f}, builder.style.secondCloth,
          Darker(builder.style.secondCloth, 0.35f));
}
