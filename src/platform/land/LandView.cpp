#include "land/LandView.h"
#include "drawing/Camera.h"
#include "drawing/ShaderValues.h"
#include "runtime/Clock.h"
#include <glm/common.hpp>
#include <glm/ext/matrix_transform.hpp>
#include <glm/geometric.hpp>
#include <map>
#include <numeric>

namespace Platform
{
namespace
{
constexpr float OneByOne = 76; // units; plants in nearer groves are chosen one by one
constexpr float Half = Landscape::Plant::Square / 2;
constexpr float Covering = 30; // units; nearer trees may hide the player
constexpr float Tuft = 2;      // units; broader plants are pieces of field
constexpr float Simpler = 38;  // units; things further away have fewer triangles
constexpr float Shaded = 35;   // units; nearer things cast shadows
constexpr float Dark = 0.35f;  // strength of the sun below which the clouds aren't shown
constexpr float Leap = 3;      // units; if the eye moves further in a frame, everything changes at once

// Stones don't move, trees bend a little, grass bends more.
std::shared_ptr<Material> MatterOf(const Landscape::PlantKind& kind)
{
    const auto matter = std::make_shared<Material>(
        Material{.name = "Leaves",
                 .bothSides = kind.sway > 1,
                 .shader = kind.sway > 0 ? MaterialShader::Plant : MaterialShader::Standard});
    if (kind.sway > 0) matter->values.Set("_Sway", kind.sway - 1);
    return matter;
}

std::shared_ptr<Material> MakeLight()
{
    const auto light = std::make_shared<Material>(
        Material{.name = "Light", .blend = Material::Blend::Light, .glows = true, .bothSides = true});
    light->values.Set("_Clears", 8);
    return light;
}

std::shared_ptr<Material> MatterOf(Landscape::Matter matter)
{
    static const std::shared_ptr<Material> matters[] = {
        std::make_shared<Material>(Material{.name = "Stone"}),
        std::make_shared<Material>(Material{.name = "Alive", .rim = 1.8f}),
        std::make_shared<Material>(Material{.name = "Glow", .glows = true, .bothSides = true}),
        std::make_shared<Material>(Material{.name = "Air", .blend = Material::Blend::Clear, .bothSides = true}),
        MakeLight(),
    };
    return matters[matter];
}
const RenderQueue::Instance AtOrigin{{{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}}, {}};

// Returns the level of detail of a plant, 3 = not shown.
size_t LevelAt(const Landscape::PlantKind& kind, float away)
{
    const size_t level = away < kind.reach[0] ? 0 : away < kind.reach[1] ? 1 : 2;
    return away < kind.reach[level] ? level : 3;
}

glm::vec3 Foot(const RenderQueue::Instance& plant) { return {plant.rows[0].w, plant.rows[1].w, plant.rows[2].w}; }
glm::vec2 PlaceOf(const RenderQueue::Instance& instance) { return {-instance.rows[0].w, instance.rows[2].w}; }
float AwayFrom(glm::vec3 eye, const RenderQueue::Instance& plant)
{
    return glm::length(glm::vec3(PlaceOf(plant), 0) - eye);
}
RenderQueue::Instance Seen(RenderQueue::Instance instance, float share)
{
    instance.tint = Faded(instance.tint, share);
    return instance;
}
RenderQueue::Instance Sized(const RenderQueue::Instance& instance, glm::vec3 size)
{
    RenderQueue::Instance sized = instance;
    for (glm::vec4& row : sized.rows)
        row *= glm::vec4(size, 1);
    return sized;
}

// Returns the share of a crop's height to show. Between a low eye and the player's knees it stays below the line of
// sight.
float Standing(const RenderQueue::Instance& plant, float high, const ViewFrustum& frustum)
{
    // Units below the chest, units below the line of sight, the least share, and units from that line.
    constexpr float Knees = 0.75f, Below = 0.15f, Least = 0.3f, Around = 2.5f, Whole = 9;
    if (!OcclusionFader::Target) return 1;
    const glm::vec2 way = glm::vec2(-OcclusionFader::Target->x, OcclusionFader::Target->z) - frustum.eye,
                    off = PlaceOf(plant) - frustum.eye;
    const float along = glm::clamp(glm::dot(off, way) / std::max(glm::dot(way, way), 1e-6f), 0.0f, 1.0f);
    const float look = glm::mix(frustum.from.y, OcclusionFader::Target->y - Knees, along) - Below - Foot(plant).y;
    return glm::mix(std::clamp(look / high, Least, 1.0f), 1.0f,
                    glm::smoothstep(Around, Whole, glm::distance(off, way * along)));
}
}

LandView::Field LandView::FieldOf(const Mesh& mesh)
{
    Field field;
    for (const MeshVertex& vertex : mesh.Vertices())
        field = {std::max(field.wide, std::hypot(vertex.position.x, vertex.position.z)),
                 std::max(field.high, vertex.position.y)};
    return field.wide > Tuft ? field : Field();
}

Ref<InstancedMesh> LandView::AddInstancedMesh(const std::shared_ptr<const Mesh>& mesh,
                                              const std::shared_ptr<const Material>& material, bool isShadow)
{
    const Ref<InstancedMesh> instanced = _host->Add<InstancedMesh>();
    instanced->Mesh = mesh;
    instanced->Material = material;
    instanced->IsSeen = !isShadow;
    instanced->CastsShadow = isShadow;
    return instanced;
}

void LandView::Show(const Asset<DrawnLand>& land)
{
    _land = land;
    Created();
    Activated();
}

void LandView::Created()
{
    if (!_land) return;
    const Landscape& land = _land->land;
    _host = Object::Create("Seen", Host());
    _squares.emplace(_land->squares);
    _pieces.resize(_land->pieces.size());
    _groves = _land->groves;
    _groundSteps.assign(_groves.size(), 1);
    const std::shared_ptr<Mesh> square = GroundSquares::MakeMesh(false), far = GroundSquares::MakeMesh(true);
    const auto water = std::make_shared<Material>(
        Material{.name = "Water", .blend = Material::Blend::Clear, .shader = MaterialShader::GroundWater});
    _water = AddInstancedMesh(square, water);
    _farWater = AddInstancedMesh(far, water);
    // By mesh and sway: kinds that look the same are drawn together.
    std::map<std::pair<int32_t, float>, Ref<InstancedMesh>> byMeshAndSway;
    for (const Landscape::PlantKind& kind : land.kinds)
    {
        KindView& view = _kinds.emplace_back();
        const auto leaves = MatterOf(kind);
        const auto mesh = [&](size_t level) {
            return kind.mesh[level] < 0 ? nullptr : land.meshes[size_t(kind.mesh[level])];
        };
        for (size_t level = 0; level < 3; ++level)
        {
            Ref<InstancedMesh>& instanced = byMeshAndSway[{kind.mesh[level], kind.sway}];
            view.seen[level] = instanced = instanced ? instanced : AddInstancedMesh(mesh(level), leaves);
        }
        const auto nearest = mesh(0) || kind.trunk <= 0 ? mesh(0) : mesh(1); // things that are stepped over hide nobody
        if (nearest && kind.sway > 1) view.field = FieldOf(*nearest);
        if (view.field.high == 0) view.cover = nearest;
        if (kind.shadow > 0) view.shadow = AddInstancedMesh(mesh(mesh(1) ? 1 : 0), leaves, true);
    }
    for (const DrawnLand::Block& block : _land->blocks)
    {
        const std::shared_ptr<Mesh>& mesh = block.near.mesh;
        const bool hasShadow = block.matter <= Landscape::Alive && block.near.casting;
        const auto matter = MatterOf(block.matter);
        _blocks.push_back({AddInstancedMesh(mesh, matter), AddInstancedMesh(block.simple.mesh, matter),
                           hasShadow ? AddInstancedMesh(mesh, matter, true) : Ref<InstancedMesh>()});
    }
    for (const DrawnLand::Mover& mover : _land->movers)
        _movers.push_back({AddInstancedMesh(mover.mesh, MatterOf(mover.matter)),
                           mover.matter <= Landscape::Alive ? AddInstancedMesh(mover.mesh, MatterOf(mover.matter), true)
                                                            : Ref<InstancedMesh>()});
    const auto ground = std::make_shared<Material>(Material{.name = "Ground", .shader = MaterialShader::Ground});
    _ground = AddInstancedMesh(square, ground); // last, because whatever hides it saves drawing it
    _farGround = AddInstancedMesh(far, ground);
    if (land.clouds < 0) return;
    _sky = Object::Create("Sky", Host());
    const Ref<MeshView> clouds = _sky->Add<MeshView>();
    clouds->Mesh = Asset(land.meshes[size_t(land.clouds)]);
    clouds->CastsShadow = false;
    clouds->Material =
        Asset<Material>::Make(Material{.name = "Clouds", .bothSides = true, .shader = MaterialShader::Cloud});
}

void LandView::Activated()
{
    if (!_land) return;
    _shown = this;
    ShaderValues::Set("_LandHeights", _land->heights);
    ShaderValues::Set("_LandColours", _land->colours);
}

void LandView::Deactivated()
{
    if (_shown != this) return; // another land is shown already
    _shown = nullptr;
    ShaderValues::Set("_LandHeights", Asset<Texture>());
    ShaderValues::Set("_LandColours", Asset<Texture>());
}

float LandView::CropAt(glm::vec2 at)
{
    if (!_shown) return 0;
    constexpr float Half = 2; // units; half of a piece of field, which may belong to the next square
    const int row = _shown->_land->land.Squares().x;
    for (const glm::vec2 corner :
         {glm::vec2(-Half, -Half), glm::vec2(Half, -Half), glm::vec2(-Half, Half), glm::vec2(Half, Half)})
    {
        const glm::ivec2 square((at + corner + float(Landscape::Outside)) / float(Landscape::Plant::Square));
        const size_t index = size_t(square.y * row + square.x);
        if (index >= _shown->_groves.size()) continue; // the place may be on the previous map
        const DrawnLand::Grove& grove = _shown->_groves[index];
        for (const auto& [kind, first, count] : grove.ranges)
            if (const Field& field = _shown->_kinds[kind].field; field.high > 0)
                for (const Instance& plant : std::span(&grove.plants[first], count))
                    if (glm::distance(PlaceOf(plant), at) < field.wide) return field.high;
    }
    return 0;
}

void LandView::LateUpdate(float dt)
{
    const Ref<Camera> camera = Camera::Main();
    if (!_land || !camera) return;
    const ViewFrustum frustum(_land->land, *camera, camera->Size());
    _eyeBefore = std::exchange(_eye, {frustum.eye, frustum.up});
    _step = dt;
    _squares->Choose(frustum);
    _ground->Instances.assign({_squares->Ground()});
    _farGround->Instances.assign({_squares->FarGround()});
    _water->Instances.assign({_squares->Water()});
    _farWater->Instances.assign({_squares->FarWater()});
    ShowPlants(frustum);
    ShowBlocks(frustum);
    ShowMovers(frustum);
    if (!_sky) return;
    _sky->SetLocalPosition({-frustum.eye.x, 0, frustum.eye.y});
    _sky->SetActive(World::Light.intensity > Dark);
}

void LandView::ShowPlants(const ViewFrustum& frustum)
{
    for (KindView& kind : _kinds)
    {
        for (size_t level = 0; level < 3; ++level)
        {
            kind.seen[level]->Instances.clear();
            kind.chosen[level].clear();
            kind.seen[level]->Fading.clear();
        }
        kind.shadows.clear();
    }
    std::erase_if(_inWay, [](const auto& one) { return one.second.IsOver(); });
    if (HasLeapt()) _changes.clear();
    for (auto& [plants, look] : _changes)
        look.isSettled = true; // unseen ones end here
    for (size_t i = 0; i < _groves.size(); ++i)
    {
        const DrawnLand::Grove& grove = _groves[i];
        if (grove.plants.empty()) continue;
        const glm::vec2 middle(-(grove.low.x + grove.high.x) / 2, (grove.low.z + grove.high.z) / 2);
        const float away = std::hypot(glm::distance(middle, frustum.eye), frustum.up),
                    awayBefore = glm::distance(glm::vec3(middle, 0), _eyeBefore) - Half;
        const bool isAhead = frustum.Sees(grove.low, grove.high);
        if (isAhead) Settle(i);
        if (away < OneByOne)
            ShowNear(grove, frustum, isAhead, awayBefore);
        else if (isAhead)
            ShowFar(grove, away - Half, awayBefore);
    }
    std::erase_if(_changes, [](const auto& one) { return one.second.isSettled; });
    ShowLow(frustum);
    for (KindView& kind : _kinds)
    {
        for (size_t level = 0; level < 3; ++level)
            kind.seen[level]->Instances.emplace_back(kind.chosen[level]);
        if (kind.shadow) kind.shadow->Instances.assign({kind.shadows});
    }
}

// Puts plants on the ground as it is drawn. Far ground has fewer corners: without its ridges, trees would hang in the
// sky.
void LandView::Settle(size_t grove)
{
    const Landscape& land = _land->land;
    const int row = land.Squares().x, index = int(grove),
              step = _squares->StepAt(glm::ivec2(index % row, index / row) * Landscape::Plant::Square -
                                      Landscape::Outside);
    if (std::exchange(_groundSteps[grove], step) == step) return;
    const std::vector<Instance>& plants = _land->groves[grove].plants;
    for (size_t i = 0; i < plants.size(); ++i)
        _groves[grove].plants[i].rows[1].w =
            plants[i].rows[1].w + land.Height(PlaceOf(plants[i]), step) - land.Height(PlaceOf(plants[i]));
}

// Returns the level of detail, and how many plants stand for all of a kind in a far grove. Woods get thinner with the
// distance, fields stay whole. At the limit of sight plants disappear one by one.
static std::pair<size_t, float> FarOff(const Landscape::PlantKind& kind, size_t count, float away)
{
    constexpr float Whole = OneByOne - Half, Edge = 15;
    const float share = kind.shadow > 0 ? std::clamp(std::pow(Whole / away, 1.5f), 0.1f, 1.0f) : 1;
    return {away < kind.reach[1] ? 1 : 2,
            float(count) * share * std::clamp((std::max(kind.reach[1], kind.reach[2]) - away) / Edge, 0.0f, 1.0f)};
}

void LandView::ShowFar(const DrawnLand::Grove& grove, float away, float awayBefore)
{
    for (const auto& plants : grove.ranges)
    {
        const Landscape::PlantKind& kind = _land->land.kinds[plants.kind];
        KindView& view = _kinds[plants.kind];
        const auto [level, some] = FarOff(kind, plants.count, away);
        const size_t whole(some);
        const std::span<const Instance> shown(&grove.plants[plants.first], whole);
        const auto show = [&](size_t detail, float seen) {
            if (whole && seen == 1)
                view.seen[detail]->Instances.emplace_back(shown);
            else if (seen > 0)
                for (const Instance& plant : shown)
                    view.seen[detail]->Fading.push_back(Seen(plant, seen));
        };
        const Look* change = ChangeOf(&plants, FarOff(kind, plants.count, awayBefore).first, level);
        for (size_t detail = 0; detail < Look::Unseen; ++detail)
            show(detail, change ? change->shares[detail] : float(detail == level));
        if (const float part = some - float(whole); part > 0) // the next one grows
            view.chosen[level].push_back(Sized(grove.plants[plants.first + whole], glm::vec3(part)));
    }
}

void LandView::ShowNear(const DrawnLand::Grove& grove, const ViewFrustum& frustum, bool isAhead, float awayBefore)
{
    const OcclusionFader::Beam beam(frustum.from);
    for (const auto& [number, first, count] : grove.ranges)
    {
        const Landscape::PlantKind& kind = _land->land.kinds[number];
        KindView& view = _kinds[number];
        const auto [farLevel, farCount] = FarOff(kind, count, awayBefore);
        const bool wasNear = awayBefore < OneByOne - Half;
        for (const Instance& plant : std::span(&grove.plants[first], count))
        {
            const float away = AwayFrom(_eye, plant);
            const size_t level = LevelAt(kind, away);
            const float grown = wasNear ? 1 : std::clamp(farCount - float(&plant - &grove.plants[first]), 0.0f, 1.0f);
            const size_t before = wasNear     ? LevelAt(kind, AwayFrom(_eyeBefore, plant))
                                  : grown > 0 ? farLevel
                                              : Look::Unseen;
            const Look* change = ChangeOf(&plant, before, level, before < Look::Unseen ? grown : 1);
            if (isAhead && (level < Look::Unseen || change))
            {
                const float share = away < Covering ? ShareOf(plant, view, beam) : 1;
                const float size = change ? change->size : 1;
                const float high = view.field.high;
                const Instance stands =
                    high == 0 && size == 1
                        ? plant
                        : Sized(plant, {size, size * (high > 0 ? Standing(plant, high, frustum) : 1), size});
                for (size_t detail = 0; detail < Look::Unseen; ++detail)
                {
                    const float seen = share * (change ? change->shares[detail] : float(detail == level));
                    if (seen == 1)
                        view.chosen[detail].push_back(stands);
                    else if (seen > 0)
                        view.seen[detail]->Fading.push_back(Seen(stands, seen));
                }
            }
            // Smaller, or the coarser mesh would shade the finer one.
            if (away < kind.shadow) view.shadows.push_back(Sized(plant, {0.8f, 0.93f, 0.8f}));
        }
    }
}

bool LandView::HasLeapt() const { return glm::distance(_eye, _eyeBefore) > Leap; }

void LandView::Look::Begin(size_t detail)
{
    shares = {};
    if (detail < Unseen) shares[detail] = 1;
}

void LandView::Look::Turn(size_t detail, float dt, float quick)
{
    const float step = dt / (detail < Unseen && std::ranges::count(shares, 1.0f) ? quick : Gentle);
    if (detail < Unseen) shares[detail] = std::min(shares[detail] + step, 1.0f);
    const bool othersGo = detail == Unseen || shares[detail] == 1;
    for (size_t i = 0; i < Unseen; ++i)
        if (i != detail && othersGo) shares[i] = std::max(shares[i] - step, 0.0f);
    size = std::min(size + dt / Gentle, 1.0f);
    isSettled = size == 1 && std::accumulate(shares.begin(), shares.end(), 0.0f) == float(detail < Unseen);
}

// Returns null if the level of detail doesn't change.
const LandView::Look* LandView::ChangeOf(const void* plants, size_t before, size_t now, float size)
{
    constexpr float Quick = 0.15f;
    auto found = _changes.find(plants);
    if (found == _changes.end())
    {
        if ((before == now && size == 1) || HasLeapt()) return nullptr;
        found = _changes.try_emplace(plants).first;
        found->second.Begin(before);
        found->second.size = size;
    }
    found->second.Turn(now, _step, Quick);
    return &found->second;
}

// Shows grass and flowers. They grow out of the ground as the eye approaches. Right before the eye they shrink, so that
// none looks larger than at the player's feet.
void LandView::ShowLow(const ViewFrustum& frustum)
{
    constexpr float Nearest = 1.2f, Close = 5, Usual = 12;
    const float whole =
        OcclusionFader::Target ? std::clamp(glm::distance(*OcclusionFader::Target, frustum.from), Close, Usual) : Usual;
    const float reach = 36 * World::LowPlants;
    const glm::ivec2 squares = _land->land.Squares(),
                     first((frustum.eye - reach + float(Landscape::Outside)) / float(Landscape::Plant::Square)),
                     last((frustum.eye + reach + float(Landscape::Outside)) / float(Landscape::Plant::Square));
    for (int y = std::max(first.y, 0); y <= std::min(last.y, squares.y - 1); ++y)
        for (int x = std::max(first.x, 0); x <= std::min(last.x, squares.x - 1); ++x)
        {
            LowGrove& low = _low[size_t(y % 4 * 4 + x % 4)];
            if (low.square != y * squares.x + x) low = {y * squares.x + x, _land->MakeGrove(y * squares.x + x, true)};
            if (!frustum.Sees(low.grove.low, low.grove.high)) continue;
            for (const auto& [number, begin, count] : low.grove.ranges)
                for (uint32_t i = 0; i < count; ++i)
                {
                    const Instance& plant = low.grove.plants[begin + i];
                    const float share = 1 - 0.12f * float(i % 4); // they get sparser with the distance
                    const float away = std::hypot(glm::distance(PlaceOf(plant), frustum.eye), frustum.up),
                                size = std::min(
                                    {1.0f, (_land->land.kinds[number].reach[0] * World::LowPlants * share - away) / 7,
                                     (away - Nearest) / (whole - Nearest)});
                    if (size > 0) _kinds[number].chosen[0].push_back(Sized(plant, glm::vec3(size)));
                }
        }
}

float LandView::ShareOf(const Instance& plant, const KindView& kind, const OcclusionFader::Beam& beam)
{
    if (!kind.cover) return 1;
    const auto& [x, y, z] = plant.rows;
    const OcclusionFader::InWay way =
        beam.Meets(*kind.cover, glm::transpose(glm::mat4(x, y, z, glm::vec4(0, 0, 0, 1))));
    const bool isInWay = way != OcclusionFader::InWay::No;
    auto found = std::ranges::find(_inWay, &plant, [](const auto& one) { return one.first; });
    if (found == _inWay.end() && !isInWay) return 1;
    if (found == _inWay.end()) found = _inWay.insert(found, {&plant, {}});
    if (isInWay) found->second.Begin(way);
    // All trees in the way together hide no more than one.
    return found->second.Share(OcclusionFader::Ghost / float(_inWay.size()));
}

void LandView::FadePieces(const OcclusionFader::Beam& beam)
{
    for (const DrawnLand::Block& block : _land->blocks)
    {
        const auto& [mesh, parts, casting] = block.near;
        if (!mesh || block.matter > Landscape::Alive ||
            !beam.Meets(mesh->Centre() - mesh->Radius(), mesh->Centre() + mesh->Radius()))
            continue;
        for (const auto& [piece, from, indices, low, high] : parts)
            if (beam.Meets(low, high)) Fade(piece, beam, *mesh, from, indices);
    }
}

// Fades the piece if this part of it is in the way.
void LandView::Fade(uint32_t piece, const OcclusionFader::Beam& beam, const Mesh& mesh, size_t from, size_t indices,
                    const glm::mat4& place)
{
    if (_land->pieces[piece].carries) return;
    if (!_land->pieces[piece].isOfHall)
    {
        if (const OcclusionFader::InWay way = beam.Meets(mesh, from, indices, place); way != OcclusionFader::InWay::No)
            _pieces[piece].Begin(way);
    }
    else if (!_pieces[piece].IsInWay() && beam.IsCutBy(mesh, from, indices, place))
        _pieces[piece].Begin();
}

float LandView::ShareOf(uint32_t piece)
{
    const auto shareOf = [&](uint32_t one) {
        return _pieces[one].Share(_land->pieces[one].isOfHall ? 0 : OcclusionFader::Ghost);
    };
    const auto [first, second] = _land->pieces[piece].on;
    return std::min({shareOf(piece), shareOf(first), shareOf(second)});
}

// Shows all parts that haven't faded away. Neighbours with equal shares become one.
void LandView::LeaveOut(InstancedMesh& seen, std::span<const DrawnLand::Block::Part> parts, float whole)
{
    std::vector<InstancedMesh::Part>& left = seen.Parts;
    const bool shines = seen.Material->glows;
    left.clear();
    for (const auto& [piece, from, indices, low, high] : parts)
    {
        // Lit windows fade faster, or they would hang in the air.
        const float shown = ShareOf(piece), share = shown * whole * (shines ? shown : 1);
        seen.IsWhole = seen.IsWhole && share == 1;
        if (!left.empty() && left.back().share == share && left.back().from + left.back().indices == from)
            left.back().indices += indices;
        else if (share > 0)
            left.push_back({from, indices, share});
    }
}

void LandView::ShowDetail(InstancedMesh& seen, const DrawnLand::Block::Detail& detail, float share,
                          const ViewFrustum& frustum)
{
    seen.Instances.clear();
    seen.IsWhole = true;
    if (!detail.mesh || share == 0) return;
    const Mesh& mesh = *detail.mesh;
    if (!frustum.Sees(mesh.Centre() - mesh.Radius(), mesh.Centre() + mesh.Radius())) return;
    seen.Instances.emplace_back(&AtOrigin, 1);
    LeaveOut(seen, detail.parts, share);
}

void LandView::ShowBlocks(const ViewFrustum& frustum)
{
    FadePieces(OcclusionFader::Beam(frustum.from));
    constexpr float House = 0.5f; // seconds
    const bool isNight = World::Light.IsDusk();
    for (size_t i = 0; i < _blocks.size(); ++i)
    {
        const DrawnLand::Block& block = _land->blocks[i];
        auto& [near, simple, shadow, look] = _blocks[i];
        const float away =
            std::hypot(std::max(glm::distance(block.middle, frustum.eye) - block.side * 0.7f, 0.0f), frustum.up);
        const bool isSeen = (!block.isLight || isNight) && away <= block.reach;
        const size_t detail = !isSeen ? Look::Unseen : away < Simpler || !block.simple.mesh ? 0 : 1;
        if (HasLeapt())
            look.Begin(detail);
        else
            look.Turn(detail, _step, House);
        ShowDetail(*near, block.near, look.shares[0], frustum);
        ShowDetail(*simple, block.simple, look.shares[1], frustum);
        if (!shadow) continue;
        shadow->Instances.clear();
        shadow->Parts.clear();
        shadow->IsWhole = false;
        if (isSeen && away < Shaded)
        {
            shadow->Instances.emplace_back(&AtOrigin, 1);
            LeaveOut(*shadow, std::span(block.near.parts).first(block.near.casting));
        }
    }
}

// Shows sails, wheels and flags. Each has a phase of its own.
void LandView::ShowMovers(const ViewFrustum& frustum)
{
    // Units: growing into sight takes this distance; sails are larger, flags aren't.
    constexpr float Edge = 5, Large = 1.5f;
    const bool isNight = World::Light.IsDusk();
    const OcclusionFader::Beam beam(frustum.from);
    for (size_t i = 0; i < _movers.size(); ++i)
    {
        const DrawnLand::Mover& mover = _land->movers[i];
        auto& [seen, shadow, instances, shaded] = _movers[i];
        instances.clear();
        shaded.clear();
        seen->Fading.clear();
        for (size_t k = 0; k < mover.things.size(); ++k)
        {
            const glm::mat4& thing = mover.things[k];
            const glm::vec3 at = thing * mover.sway.pivot[3];
            const float away = std::hypot(glm::distance(glm::vec2(-at.x, at.z), frustum.eye), frustum.up),
                        radius = mover.mesh->Radius() + glm::length(mover.mesh->Centre());
            if ((mover.isLight && !isNight) || away > mover.reach || mover.isSimple != (away > Simpler)) continue;
            // Perhaps only its shadow is in the picture.
            const bool isAhead = frustum.Sees(at - radius, at + radius), isShaded = shadow && away < Shaded;
            if (!isAhead && !isShaded) continue;
            const Swing::Away moved = mover.sway.swing.At(Clock::Time(), at.x * 0.07f + at.z * 0.11f);
            const glm::mat4 turned = glm::translate(glm::mat4(1), moved.position) *
                                     glm::scale(glm::mat4_cast(moved.rotation),
                                                glm::vec3(moved.scale * std::min((mover.reach - away) / Edge, 1.0f)));
            // Without the wind, which must not make it fade.
            const glm::mat4 calm = thing * mover.sway.pivot, place = glm::transpose(calm * turned);
            const Instance instance{{place[0], place[1], place[2]}, {}};
            if (away < Covering && mover.matter <= Landscape::Alive && mover.mesh->Radius() > Large &&
                beam.Meets(at - radius, at + radius))
                Fade(mover.pieces[k], beam, *mover.mesh, 0, mover.mesh->Indices().size(), calm);
            const float share = ShareOf(mover.pieces[k]);
            if (isShaded && share > 0) shaded.push_back(instance);
            if (isAhead && share == 1)
                instances.push_back(instance);
            else if (isAhead && share > 0)
                seen->Fading.push_back(Seen(instance, share));
        }
        seen->Instances.assign({instances});
        if (shadow) shadow->Instances.assign({shaded});
    }
}
}
