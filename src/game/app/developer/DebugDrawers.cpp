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
    constexpr float HeightAboveGround = 0.1f;
    constexpr uint8_t DrawnFlags = uint8_t(AttrFlags::BanPK) | uint8_t(AttrFlags::Block) | uint8_t(AttrFlags::Water);
    const Ref<MapAttribute> attribute = Host()->Get<MapAttribute>();
    if (!attribute || !attribute->Sector) return;
    const SectorGrids& grids = *attribute->Sector;
    int sectorX = 0, sectorY = 0; // the object's name is "001002" for sector 1, 2
    if (std::sscanf(Host()->Name.c_str(), "%3d%3d", &sectorX, &sectorY) != 2) return;
    const glm::vec2 corner = glm::vec2(sectorX, sectorY) * float(SectorGrids::Side);
    const auto positionOf = [&](int i, int j) {
        const float height = grids.HeightAt(float(i), float(j)) + HeightAboveGround;
        return Host()->Position() + glm::vec3(-corner.x - float(i), height, corner.y + float(j));
    };
    for (int i = 0; i < SectorGrids::Side; ++i)
        for (int j = 0; j < SectorGrids::Side; ++j)
        {
            const uint8_t cell = grids.CellAt(i, j);
            if (!(cell & DrawnFlags)) continue;
            const DrawPosition quad{positionOf(i, j), positionOf(i, j + 1), positionOf(i + 1, j + 1),
                                    positionOf(i + 1, j)};
            if (HasAttr(cell, AttrFlags::BanPK)) _positionBanPk.push_back(quad);
            if (HasAttr(cell, AttrFlags::Block)) _positionBlock.push_back(quad);
            if (HasAttr(cell, AttrFlags::Water)) _positionWater.push_back(quad);
        }
}

void MapAttributeDrawer::DebugDraw(const Camera& camera)
{
    constexpr float MaxDistance = 60;
    const glm::vec3 cameraPosition = camera.Host()->Position();
    const auto draw = [&](const std::vector<DrawPosition>& quads, Colour colour) {
        for (const DrawPosition& quad : quads)
            if (glm::distance(quad.A, cameraPosition) < MaxDistance)
                DebugLines::Quad({quad.A, quad.B, quad.C, quad.D}, colour);
    };
    constexpr uint8_t HalfTransparent = 128;
    draw(_positionBlock, {255, 0, 0, HalfTransparent});
    draw(_positionBanPk, {255, 235, 4, HalfTransparent});
    draw(_positionWater, {0, 0, 255, HalfTransparent});
}

bool EntityCollisionDrawer::IsActive() const
{
    return _actor && GameDebug::Instantiated() && GameDebug::Instance().IsDrawEntityCollider;
}

void EntityCollisionDrawer::DebugDraw(const Camera&)
{
    constexpr uint8_t Faint = 26, Clear = 102; // alpha
    constexpr Colour Body(0, 255, 0, Faint), Defending(0, 0, 255, Faint), Weapon(255, 0, 0, Faint);
    constexpr Colour Hit(0, 255, 0, Clear);
    constexpr float HitRadius = 0.2f;
    // The body's positions of the frame before are red. So is a weapon, with a blue sphere at its grip.
    for (const DynamicSphereInstance& sphere : _actor->GetBodyPointInstance().GetSpheres())
    {
        DebugLines::Sphere(sphere.Position, sphere.Radius, Body);
        DebugLines::Sphere(sphere.LastPosition, sphere.Radius, Weapon);
    }
    for (const DynamicSphereInstance& sphere : _actor->GetDefendingPointInstance().GetSpheres())
        DebugLines::Sphere(sphere.Position, sphere.Radius, Defending);
    for (const DynamicSphereInstance& weapon : _actor->GetHitBoxList())
    {
        DebugLines::Sphere(weapon.Position, weapon.Radius, Weapon);
        DebugLines::Capsule(weapon.Position, weapon.LastPosition, weapon.Radius, Weapon);
        DebugLines::Sphere(weapon.LastPosition, weapon.Radius, Defending);
    }
    for (const glm::vec3 position : _actor->GetHitPositionList())
        DebugLines::Sphere(position, HitRadius, Hit);
    if (_actor->IsInSplashTime()) return; // drawn only afterwards, as it is too short to see
    for (const AreaSphere& sphere : _actor->GetSplashArea().SphereInstances)
        DebugLines::Sphere(sphere.Position, sphere.Radius, Weapon);
}

void BoneDebug::DrawChildren(const Object& bone)
{
    constexpr float AxisLength = 0.05f;
    constexpr float Gap = 0.1f; // part of a bone's line that is left out at each end
    const glm::vec3 from = bone.Position();
    for (const auto& child : bone.Children())
    {
        const glm::vec3 to = child->Position();
        DebugLines::Line(glm::mix(from, to, 1 - Gap), glm::mix(from, to, Gap), {});
        DebugLines::Line(to, to + child->Right() * AxisLength, {255, 0, 0});
        DebugLines::Line(to, to + child->Up() * AxisLength, {0, 255, 0});
        DebugLines::Line(to, to + child->Forward() * AxisLength, {0, 0, 255});
        DrawChildren(*child);
    }
}

void TestAnimation::Started()
{
    const Ref<BoneAnimator> body = Host()->FindInChildren<BoneAnimator>(true);
    if (!body) return;
    _graph.emplace(body);
    _graph->Push(ClipSource(_clip));
    _graph->Play();
}

void TestAnimation::Update(float)
{
    constexpr double End = 0.9; // seconds
    if (_graph && _graph->Sources[0].time >= End) _graph->Sources[0].time = 0;
}

void TestMovement::Update(float)
{
    constexpr int MillisecondsPerSecond = 1000;
    ElapsedTimer::SetServerTime(ElapsedTimer::GetTime() * MillisecondsPerSecond);
}
}
