// Things in distant lands: ice, sand, old halls.
#include "BuildingBuilder.h"
#include "LandShapes.h"
#include <glm/common.hpp>

using namespace Platform;

// `crag high=7 count=4 colour=#8E9AA8`: splinters of rock, or of ice, that lean away from each other; `shine=#8FE0F0`
// glows at night.
void AddCrag(ModelBuilder& sketch, const ShapeDescription& line)
{
    BuildingBuilder builder(sketch, line);
    const float high = line.Number("high", 7);
    const int count = builder.isFar ? 2 : int(line.Number("count", 4));
    const Colour own = line.Colour("colour", 0x8E9AA8);
    for (int i = 0; i < count; ++i)
    {
        const float tall = high * (i ? builder.dice(0.4f, 0.75f) : 1), turn = float(i) * 2.3f + builder.dice(0, 0.8f),
                    away = i ? high * builder.dice(0.13f, 0.2f) : 0;
        const glm::vec3 foot = OnCircle(turn, away, -0.8f), lean = OnCircle(turn, tall * builder.dice(0.08f, 0.24f));
        const auto at = [&](float share) { return foot + lean * share + glm::vec3(0, (tall + 0.8f) * share, 0); };
        Column(builder.mesh,
               std::array<Ring, 3>{{{at(0), tall * 0.19f, Darker(own, 0.35f)},
                                    {at(0.55f), tall * 0.14f, own},
                                    {at(1), 0.02f, Lighter(own, 0.45f)}}},
               5, false, turn, 0.12f);
        if (line.Has("shine") && !i)
            builder.Shine(at(0.4f) + glm::vec3(0, 0, -tall * 0.2f), {0, 0}, high * 0.4f, line.Colour("shine", 0),
                          at(0.4f).y);
    }
}

// `column high=7`: of an old hall; `broken` has lost its head, which lies beside it.
void AddColumn(ModelBuilder& sketch, const ShapeDescription& line)
{
    BuildingBuilder builder(sketch, line);
    const bool isBroken = line.Has("broken");
    const float high = line.Number("high", 7) * (isBroken ? 0.45f : 1);
    const Colour stone = builder.style.stone;
    const int sides = builder.isFar ? 5 : 8;
    Block(builder.mesh, {0, -1, 0}, {2.1f, 1.4f, 2.1f}, Darker(stone, 0.4f), stone);
    Column(builder.mesh,
           std::array<Ring, 3>{{{{0, 0.4f, 0}, 0.86f, Darker(stone, 0.15f)},
                                {{0, 0.75f, 0}, 0.68f, builder.Varied(stone)},
                                {{isBroken ? 0.1f : 0, high, 0}, 0.58f, Lighter(stone, 0.06f)}}},
           sides, isBroken, 0, 0.1f);
    if (!isBroken)
        return Slab(builder.mesh, {0, high, 0}, {2.0f, 0.6f, 2.0f}, Darker(stone, 0.1f), Lighter(stone, 0.1f));
    if (builder.isFar) return;
    // The fallen part.
    const glm::vec3 ends[] = {{1.3f, 0.4f, 0.6f}, {2.2f, 0.4f, 3.1f}}, middle = (ends[0] + ends[1]) * 0.5f;
    for (const glm::vec3 end : ends)
        Pipe(builder.mesh, middle, end, 0.58f, 0.56f, Darker(stone, 0.15f), stone, 6, true);
}

// `brazier`: a bowl of embers on three legs, as high as a man's chest. It burns at all times and lights the ground at
// night.
void AddBrazier(ModelBuilder& sketch, const ShapeDescription& line)
{
    BuildingBuilder builder(sketch, line);
    const Colour iron = Colour::Hex(0x3A3A42), embers = line.Colour("fire", 0xF08A3A);
    for (int i = 0; i < 3; ++i)
        Beam(builder.mesh, OnCircle(float(i) * 2.094f, 0.55f, -0.3f), OnCircle(float(i) * 2.094f, 0.25f, 1.1f),
             {0.1f, 0.1f}, iron);
    Column(builder.mesh,
           std::array<Ring, 3>{
               {{{0, 0.95f, 0}, 0.2f, Darker(iron, 0.3f)}, {{0, 1.3f, 0}, 0.6f, iron}, {{0, 1.32f, 0}, 0.5f, embers}}},
           7, true);
    builder.Shine({0, 1.6f, 0}, {0, 0}, 2.2f, embers, 1.6f);
    sketch.Begin("Fire", {0, 1.3f, 0}, 0, {.Turn = {5, 14, 5}, .Grow = 0.09f, .Period = 0.8f});
    Flames(sketch[ModelBuilder::Glow], {0, 1.28f, 0}, 0.42f, 0.78f, embers, builder.isFar ? 1 : 5);
    sketch.Begin("More", {0, 0, 0});
}

// `palm high=7`
void AddPalm(ModelBuilder& sketch, const ShapeDescription& line)
{
    BuildingBuilder builder(sketch, line);
    const float high = line.Number("high", 7);
    const Colour bark = Colour::Hex(0x8A6A48), leaf = line.Colour("colour", 0x5E8A3C);
    const auto trunk = [&](float share) {
        return glm::vec3(high * 0.16f * share * share, high * share - 0.5f * (1 - share), 0);
    };
    Column(builder.mesh,
           std::array<Ring, 4>{{{trunk(0), 0.36f, Darker(bark, 0.3f)},
                                {trunk(0.35f), 0.24f, bark},
                                {trunk(0.7f), 0.2f, Lighter(bark, 0.1f)},
                                {trunk(1), 0.17f, bark}}},
           builder.isFar ? 4 : 6);
    const glm::vec3 top = trunk(1);
    const int leaves = builder.isFar ? 6 : 9;
    for (int i = 0; i < leaves; ++i)
    {
        const float turn = (float(i) + builder.dice(0, 0.4f)) / float(leaves) * FullTurn, wide = high * 0.075f,
                    rise = builder.dice(0.02f, 0.12f) * high;
        const glm::vec3 side = OnCircle(turn + 1.57f, wide), middle = top + OnCircle(turn, high * 0.24f, rise),
                        tip = top + OnCircle(turn, high * 0.45f, -high * 0.12f);
        Sheet(builder.mesh, top, top, middle + side, middle - side, Darker(leaf, 0.2f), leaf);
        Sheet(builder.mesh, middle - side, middle + side, tip, tip, leaf, Lighter(leaf, 0.25f));
    }
}

// `cactus high=3`
void AddCactus(ModelBuilder& sketch, const ShapeDescription& line)
{
    BuildingBuilder builder(sketch, line);
    const float high = line.Number("high", 3), thick = high * 0.11f;
    const Colour low = Colour::Hex(0x3E6844), top = Colour::Hex(0x6E9A58);
    const int sides = builder.isFar ? 4 : 6;
    Column(builder.mesh,
           std::array<Ring, 3>{{{{0, -0.3f, 0}, thick, Darker(low, 0.2f)},
                                {{0, high * 0.92f, 0}, thick, top},
                                {{0, high, 0}, thick * 0.4f, Lighter(top, 0.2f)}}},
           sides, true);
    for (const float s : {-1.0f, 1.0f})
    {
        const float from = high * builder.dice(0.3f, 0.5f), to = from + high * builder.dice(0.25f, 0.4f);
        const glm::vec3 elbow(s * high * 0.27f, from + 0.1f * high, 0);
        Pipe(builder.mesh, {0, from, 0}, elbow, thick * 0.7f, thick * 0.72f, low, low, sides);
        Pipe(builder.mesh, elbow - glm::vec3(0, thick * 0.4f, 0), {elbow.x, to, 0}, thick * 0.72f, thick * 0.5f, low,
             top, sides, true);
    }
}

// `mushroom high=2 colour=#6FC8C0`: several together; they glow at night.
void AddMushroom(ModelBuilder& sketch, const ShapeDescription& line)
{
    BuildingBuilder builder(sketch, line);
    const float high = line.Number("high", 2);
    const Colour cap = line.Colour("colour", 0x6FC8C0), stem = Colour::Hex(0xD8D2C0);
    for (int i = 0; i < (builder.isFar ? 1 : 4); ++i)
    {
        const float tall = high * (i ? builder.dice(0.3f, 0.65f) : 1), wide = tall * 0.42f;
        const glm::vec3 foot = OnCircle(float(i) * 2.2f, i ? high * builder.dice(0.3f, 0.5f) : 0),
                        up = foot + glm::vec3(tall * 0.08f, tall * 0.75f, 0);
        Pipe(builder.mesh, foot - glm::vec3(0, 0.3f, 0), up, tall * 0.1f, tall * 0.07f, Darker(stem, 0.35f), stem, 5);
        Column(builder.mesh,
               std::array<Ring, 4>{{{up - glm::vec3(0, tall * 0.03f, 0), tall * 0.06f, Lighter(cap, 0.5f)},
                                    {up, wide, Lighter(cap, 0.35f)},
                                    {up + glm::vec3(0, tall * 0.14f, 0), wide * 0.8f, cap},
                                    {up + glm::vec3(0, tall * 0.25f, 0), wide * 0.15f, Darker(cap, 0.15f)}}},
               7, true, 0, 0.08f);
        if (i < 2) builder.Shine(up - glm::vec3(0, 0, wide), {0, 0}, tall * 0.9f, cap, up.y);
    }
}

// `ribs long=14 high=5 count=7`: of a beast that died here long ago; `wreck`: of a ship, with its mast and a rag of its
// sail. It lies along z.
void AddRibs(ModelBuilder& sketch, const ShapeDescription& line)
{
    BuildingBuilder builder(sketch, line);
    const bool isWreck = line.Has("wreck");
    const float length = line.Number("long", 14), high = line.Number("high", 5);
    const int count = int(line.Number("count", 7));
    const Colour own = line.Colour("colour", isWreck ? 0x5E4C3C : 0xE2DAC4);
    const float thick = isWreck ? 0.34f : 0.26f;
    const glm::vec3 gap(0, 0, length / float(count - 1));
    Pipe(builder.mesh, {0, 0.1f, -length * 0.56f}, {0, 0.1f, length * 0.56f}, thick * 1.3f, thick * 0.8f,
         Darker(own, 0.2f), own, 5, true);
    for (int i = 0; i < count; ++i)
    {
        const float share = float(i) / float(count - 1) * 2 - 1,
                    tall = high * (1 - 0.55f * share * share) * builder.dice(0.8f, 1.05f), z = share * length * 0.5f;
        for (const float s : {-1.0f, 1.0f})
        {
            // Radians above the middle of its curve; some are broken.
            const float end = (isWreck ? 0.15f : 1.0f) - (builder.dice() < 0.2f ? 0.7f : 0);
            constexpr int Pieces = 4;
            const auto at = [&](int k) {
                const float turn = std::lerp(-1.57f, end, float(k) / Pieces);
                return glm::vec3(s * tall * 0.55f * std::cos(turn), tall * 0.54f * (1 + std::sin(turn)),
                                 z + 0.1f * float(k));
            };
            for (int k = 0; k < Pieces; ++k)
                Pipe(builder.mesh, at(k), at(k + 1), thick * (1 - 0.18f * float(k)),
                     thick * (k == Pieces - 1 && !isWreck ? 0.12f : 0.82f - 0.18f * float(k)),
                     Darker(own, 0.3f - 0.08f * float(k)), Lighter(own, 0.04f * float(k)), 4, k == Pieces - 1);
            if (isWreck && i && builder.dice() < 0.75f)
                builder.mesh.Quad(at(1), at(1) - gap, at(2) - gap, at(2), builder.Varied(own, 0.2f), {0, tall, z});
        }
    }
    if (!isWreck)
        return Block(builder.mesh, {0, -0.4f, -length * 0.66f}, {high * 0.42f, high * 0.42f, high * 0.62f},
                     Darker(own, 0.2f), own, 0.6f);
    Pipe(builder.mesh, {0, 0, 0}, {high * 0.5f, high * 2.3f, 0.6f}, 0.32f, 0.16f, Darker(own, 0.2f), own, 6, true);
    Beam(builder.mesh, {-high * 0.35f, high * 1.75f, 0.2f}, {high * 1.15f, high * 1.5f, 0.9f}, {0.2f, 0.2f}, own, true);
    Sheet(builder.mesh, {-high * 0.3f, high * 1.72f, 0.2f}, {high * 0.9f, high * 1.52f, 0.8f},
          {high * 0.6f, high * 0.75f, 1.2f}, {-high * 0.1f, high * 1.2f, 0.7f}, builder.style.second,
          Darker(builder.style.second, 0.35f));
}
