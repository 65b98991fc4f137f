#include "app/developer/DebugDrawers.h"
#include "app/GameDebug.h"
#include "core/Timer.h"
#include "drawing/DebugLines.h"
#include "drawing/RendererFeatures.h"

namespace GameMain
{
void DebugDrawerBase::Created()
{
    RendererFeatures::SetActive("DebugLinesFeature", true);
    OnAwake();
}

bool MapAttributeDrawer::IsActive() const
{
    return GameDebug::Instantiated() && GameDebug::Instance().IsDrawMapAttribute;
}

void MapAttributeDrawer::OnAwake()
{
    constexpr float Above = 0.1f;
    const Ref<MapAttribute> attribute = Host()->Get<MapAttribute>();
    if (!attribute || !attribute->Sector) return;
    const SectorGrids& grids = *attribute->Sector;
    int x = 0, y = 0; // of the sector, as its object is named
    if (std::sscanf(Host()->Name.c_str(), "%3d%3d", &x, &y) != 2) return;
    const glm::vec2 corner = glm::vec2(x, y) * float(SectorGrids::Side);
    const auto at = [&](int i, int j) {
        return Host()->Position() +
               glm::vec3(-corner.x - float(i), grids.HeightAt(float(i), float(j)) + Above, corner.y + float(j));
    };
    for (int i = 0; i < SectorGrids::Side; ++i)
        for (int j = 0; j < SectorGrids::Side; ++j)
        {
            const uint8_t cell = grids.CellAt(i, j);
            if (!(cell & 7)) continue; // none of the three below
            const DrawPosition quad{at(i, j), at(i, j + 1), at(i + 1, j + 1), at(i + 1, j)};
            if (HasAttr(cell, AttrFlags::BanPK)) _positionBanPk.push_back(quad);
            if (HasAttr(cell, AttrFlags::Block)) _positionBlock.push_back(quad);
            if (HasAttr(cell, AttrFlags::Water)) _positionWater.push_back(quad);
        }
}

void MapAttributeDrawer::DebugDraw(const Camera& camera)
{
    constexpr float Sight = 60;
    const glm::vec3 eye = camera.Host()->Position();
    const auto draw = [&](const std::vector<DrawPosition>& quads, Colour colour) {
        for (const DrawPosition& quad : quads)
            if (glm::distance(quad.A, eye) < Sight) DebugLines::Quad({quad.A, quad.B, quad.C, quad.D}, colour);
    };
    draw(_positionBlock, {255, 0, 0, 128});
    draw(_positionBanPk, {255, 235, 4, 128});
    draw(_positionWater, {0, 0, 255, 128});
}

bool EntityCollisionDrawer::IsActive() const
{
    return _actor && GameDebug::Instantiated() && GameDebug::Instance().IsDrawEntityCollider;
}

void EntityCollisionDrawer::DebugDraw(const Camera&)
{
    constexpr uint8_t Faint = 26;
    constexpr Colour Body(0, 255, 0, Faint), Defending(0, 0, 255, Faint), Weapon(255, 0, 0, Faint), Hit(0, 255, 0, 102);
    constexpr float HitRadius = 0.2f;
    for (const DynamicSphereInstance& sphere : _actor->GetBodyPointInstance().GetSpheres())
    {
        DebugLines::Sphere(sphere.Position, sphere.Radius, Body);
        DebugLines::Sphere(sphere.LastPosition, sphere.Radius, Weapon);
    }
    for (const DynamicSphereInstance& sphere : _actor->GetDefendingPointInstance().GetSpheres())
        DebugLines::Sphere(sphere.Position, sphere.Radius, Defending);
    for (const DynamicSphereInstance& way : _actor->GetHitBoxList())
    {
        DebugLines::Sphere(way.Position, way.Radius, Weapon);
        DebugLines::Capsule(way.Position, way.LastPosition, way.Radius, Weapon);
        DebugLines::Sphere(way.LastPosition, way.Radius, Defending);
    }
    for (const glm::vec3 place : _actor->GetHitPositionList())
        DebugLines::Sphere(place, HitRadius, Hit);
    if (_actor->IsInSplashTime()) return; // drawn only afterwards, as it is too short to see
    for (const AreaSphere& sphere : _actor->GetSplashArea().SphereInstances)
        DebugLines::Sphere(sphere.Position, sphere.Radius, Weapon);
}

void BoneDebug::DrawBelow(const Object& bone)
{
    constexpr float Axis = 0.05f, Gap = 0.1f;
    const glm::vec3 from = bone.Position();
    for (const auto& child : bone.Children())
    {
        const glm::vec3 to = child->Position();
        DebugLines::Line(glm::mix(from, to, 1 - Gap), glm::mix(from, to, Gap), {});
        DebugLines::Line(to, to + child->Right() * Axis, {255, 0, 0});
        DebugLines::Line(to, to + child->Up() * Axis, {0, 255, 0});
        DebugLines::Line(to, to + child->Forward() * Axis, {0, 0, 255});
        DrawBelow(*child);
    }
}

void TestAnimation::Started()
{
    const Ref<BoneAnimator> body = Host()->InChildren<BoneAnimator>(true);
    if (!body) return;
    _graph.emplace(body);
    _graph->Push(ClipSource(_clip));
    _graph->Play();
}

void TestAnimation::Update(float)
{
    constexpr double End = 0.9;
    if (_graph && _graph->Sources[0].time >= End) _graph->Sources[0].time = 0;
}

void TestMovement::Update(float) { ElapsedTimer::SetServerTime(ElapsedTimer::GetTime() * 1000); }
}
