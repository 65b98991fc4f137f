#include "land/DrawnLand.h"
#include <glm/common.hpp>
#include <glm/ext/matrix_transform.hpp>
#include <glm/geometric.hpp>
#include <glm/gtx/quaternion.hpp>
#include <glm/matrix.hpp>
#include <map>

namespace Platform
{
namespace
{
// Tells whether the thing at `place` has this deck. A bridge's place is in the middle of its deck, a pier's at one end.
// Each step of a deck is two triangles, which begin with its left and right corner.
bool IsDeckOf(const std::vector<glm::vec3>& deck, glm::vec3 place)
{
    constexpr size_t Step = 6;
    for (size_t i = 0; i + Step <= deck.size(); i += Step)
        if (const glm::vec3 middle = (deck[i] + deck[i + 1]) * 0.5f;
            glm::distance(glm::vec2(middle.x, middle.z), glm::vec2(place.x, place.z)) < 1)
            return true;
    return false;
}

// Merges meshes into one.
struct Pile
{
    std::map<uint32_t, std::vector<MeshVertex>> pieces{};

    void Add(const Mesh& mesh, const glm::mat4& place, uint32_t piece)
    {
        const glm::mat3 turn(place);
        std::vector<MeshVertex>& vertices = pieces[piece];
        for (const uint32_t index : mesh.Indices())
        {
            MeshVertex vertex = mesh.Vertices()[index];
            vertex.position = place * glm::vec4(vertex.position, 1);
            const glm::vec3 normal =
                glm::normalize(turn * (glm::vec3(vertex.normal[0], vertex.normal[1], vertex.normal[2]) + 1e-4f)) *
                127.0f;
            for (int i = 0; i < 3; ++i)
                vertex.normal[i] = int8_t(std::lround(normal[i]));
            vertices.push_back(vertex);
        }
    }
    // Returns the merged mesh. Triangles that cast shadows come first: all but the small ones of each piece.
    DrawnLand::Block::Detail Take() const
    {
        DrawnLand::Block::Detail detail;
        std::vector<MeshVertex> vertices;
        for (const bool casts : {true, false})
        {
            for (const auto& [piece, own] : pieces)
            {
                DrawnLand::Block::Part part{piece, vertices.size(), 0, glm::vec3(1e9f), glm::vec3(-1e9f)};
                for (const MeshVertex& vertex : own)
                {
                    part.low = glm::min(part.low, vertex.position);
                    part.high = glm::max(part.high, vertex.position);
                }
                // Square units
                const float radius = glm::distance(part.low, part.high) / 2,
                            least = std::min(0.25f, 0.004f * radius * radius);
                for (size_t i = 0; i < own.size(); i += 3)
                    if ((AreaOf(&own[i]) > least) == casts) vertices.insert(vertices.end(), &own[i], &own[i] + 3);
                part.indices = vertices.size() - part.from;
                if (part.indices) detail.parts.push_back(part);
            }
            if (casts) detail.casting = detail.parts.size();
        }
        detail.mesh = Made(std::move(vertices));
        return detail;
    }

private:
    static float AreaOf(const MeshVertex* corners)
    {
        const glm::vec3 a = corners[0].position;
        return glm::length(glm::cross(corners[1].position - a, corners[2].position - a)) / 2;
    }
    static std::shared_ptr<Mesh> Made(std::vector<MeshVertex> vertices)
    {
        if (vertices.empty()) return nullptr;
        std::vector<uint32_t> indices(vertices.size());
        for (uint32_t i = 0; i < indices.size(); ++i)
            indices[i] = i;
        return std::make_shared<Mesh>("Things", std::move(vertices), std::move(indices));
    }
};
}

static glm::vec2 Rise(const Landscape& land, glm::vec2 at)
{
    const glm::vec2 right(0.5f, 0), down(0, 0.5f);
    return {land.Height(at + right) - land.Height(at - right), land.Height(at + down) - land.Height(at - down)};
}

// Fits a plant to the slope. Stones are tilted and sunk into it. Fields and things that people have set up follow it,
// but stay upright. Other plants are lowered, so that no root hangs in the air.
static void Settle(glm::mat4& stands, const Landscape::PlantKind& kind, float size, glm::vec2 rise)
{
    constexpr float Sunk = 0.6f; // units, for a stone of size 1 on a slope of 45 degrees
    if (kind.isStone)
    {
        stands *= glm::mat4_cast(glm::rotation(glm::vec3(0, 1, 0), glm::normalize(glm::vec3(rise.x, 1, -rise.y))));
        stands = glm::translate(stands, {0, -Sunk * size * std::min(glm::length(rise), 1.0f), 0});
    }
    else if (kind.sway == 0 || kind.sway > 1)
    {
        stands[0].y = -rise.x;
        stands[2].y = rise.y;
    }
    else
        stands[3].y -= glm::length(rise) * kind.trunk * size;
}

DrawnLand::DrawnLand(Landscape made)
    : land(std::move(made)), squares(land), heights(squares.MakeHeights()), colours(squares.MakeColours())
{
    for (Landscape::Region& region : land.regions)
    {
        region.colours = {};
        region.water = {};
    }
    for (size_t i = 0; i < land.plants.size(); ++i)
        groves.push_back(MakeGrove(int(i), false));
    PutTogether();
}

DrawnLand::Grove DrawnLand::MakeGrove(int square, bool ofLow) const
{
    const int row = land.Squares().x, side = Landscape::Plant::Square;
    const glm::vec2 corner(glm::ivec2(square % row, square / row) * side - Landscape::Outside);
    Grove grove{.low = ToScene({corner.x + float(side), corner.y}, 1e9f),
                .high = ToScene({corner.x, corner.y + float(side)}, -1e9f)};
    for (const Landscape::Plant& plant : land.plants[size_t(square)])
    {
        if (IsLow(land.kinds[plant.kind]) != ofLow) continue;
        if (grove.ranges.empty() || grove.ranges.back().kind != plant.kind)
            grove.ranges.push_back({plant.kind, uint32_t(grove.plants.size()), 0});
        ++grove.ranges.back().count;
        const glm::vec2 at = corner + glm::vec2(plant.x, plant.y) / 2048.0f;
        const float height = land.Height(at), tint = float(plant.tint) / 255;
        grove.low.y = std::min(grove.low.y, height - 1);
        grove.high.y = std::max(grove.high.y, height + 16);
        const Landscape::PlantKind& kind = land.kinds[plant.kind];
        const float size = float(plant.size) / 64;
        glm::mat4 stands = glm::translate(glm::mat4(1), ToScene(at, height));
        if (!ofLow || kind.sway == 0) Settle(stands, kind, size, Rise(land, at));
        const glm::mat4 place =
            glm::transpose(glm::scale(glm::rotate(stands, float(plant.turn) * 0.0245437f, {0, 1, 0}), glm::vec3(size)));
        const Colour colour(uint8_t(215 + 40 * tint), uint8_t(222 + 33 * std::fmod(tint * 7, 1.0f)),
                            uint8_t(235 - 25 * tint));
        grove.plants.push_back({{place[0], place[1], place[2]}, colour});
    }
    return grove;
}

// The radius of a thing without its moving parts.
static float GetRadius(const Landscape& land, const Landscape::Thing& thing)
{
    const float scale = glm::length(glm::vec3(thing.place[0]));
    float radius = 0;
    for (const Landscape::Look& look : land.shapes[thing.shape])
        if (look.sway < 0) radius = std::max(radius, land.meshes[look.mesh]->Radius() * scale);
    return radius;
}

// Whether the thing is a bridge or pier that characters walk on.
static bool HasDeck(const Landscape& land, const Landscape::Thing& thing)
{
    return !thing.isSolid && std::ranges::any_of(land.decks, [&](const std::vector<glm::vec3>& deck) {
        return IsDeckOf(deck, thing.place[3]);
    });
}

// Returns how far away a shape is drawn, and the side of the blocks that unite such shapes, both in units.
static std::pair<float, float> GetReachAndBlockSize(float radius, bool isHalo, bool isLight)
{
    if (isHalo) return {90, 64};
    if (radius < 3) return {48, 64};
    if (radius < 9) return {330, isLight ? 256 : 44};
    return {2000, 256};
}

void DrawnLand::PutTogether()
{
    struct Key
    {
        int x, y; // of the square
        float reach, side;
        Landscape::Matter matter;
        bool isLight;
        auto operator<=>(const Key&) const = default;
    };
    std::map<Key, std::pair<Pile, Pile>> piles; // near and simple
    std::map<uint16_t, size_t> moving;          // index in `movers` by mesh
    pieces.resize(1);
    for (const Landscape::Thing& thing : land.things)
        pieces.resize(std::max(pieces.size(), size_t(std::max({thing.wall, thing.on[0], thing.on[1]})) + 1));
    for (const Landscape::Thing& thing : land.things)
    {
        const std::vector<Landscape::Look>& looks = land.shapes[thing.shape];
        const float radius = GetRadius(land, thing);
        const uint32_t first = thing.wall ? thing.wall : uint32_t(pieces.size());
        const bool carries = HasDeck(land, thing);
        for (const Landscape::Look& look : looks)
        {
            pieces.resize(std::max(pieces.size(), size_t(first) + look.piece + 1));
            pieces[first + look.piece] = {thing.wall || thing.on[0], thing.on, carries && look.piece == 0};
            const bool isLight = look.use & Landscape::AtNight, isHalo = look.matter == Landscape::Light;
            // A lamp that has faded still lights the ground.
            const uint32_t piece = look.use & Landscape::OnGround ? 0 : first + look.piece;
            const auto [reach, side] = GetReachAndBlockSize(radius, isHalo, isLight);
            if (look.sway >= 0)
            {
                const auto [mover, isNew] = moving.try_emplace(look.mesh, movers.size());
                if (isNew)
                    movers.push_back({land.meshes[look.mesh], look.matter, land.sways[size_t(look.sway)],
                                      bool(look.use & Landscape::Simple), isLight, reach});
                movers[mover->second].things.push_back(thing.place);
                movers[mover->second].pieces.push_back(piece);
                continue;
            }
            auto& [near, simple] =
                piles[{int(-thing.place[3].x / side), int(thing.place[3].z / side), reach, side, look.matter, isLight}];
            (look.use & Landscape::Simple ? simple : near).Add(*land.meshes[look.mesh], thing.place, piece);
            if (!thing.isSolid || look.use != Landscape::Simple || look.matter > Landscape::Alive) continue;
            for (const uint32_t index : land.meshes[look.mesh]->Indices())
                walls.emplace_back(thing.place * glm::vec4(land.meshes[look.mesh]->Vertices()[index].position, 1));
        }
    }
    for (auto& [key, pile] : piles)
    {
        Block& block = blocks.emplace_back();
        block.near = pile.first.Take();
        block.simple = pile.second.Take();
        block.matter = key.matter;
        block.isLight = key.isLight;
        block.reach = key.reach;
        block.middle = (glm::vec2(key.x, key.y) + 0.5f) * key.side;
        block.side = key.side;
    }
    land.things = {};
    land.shapes = {};
}

std::unique_ptr<DrawnLand> AssetReader<DrawnLand>::Read(AssetFile file)
{
    return std::make_unique<DrawnLand>(std::move(*AssetReader<Landscape>::Read(std::move(file))));
}
}
