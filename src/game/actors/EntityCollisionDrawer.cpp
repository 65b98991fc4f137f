#include "actors/EntityCollisionDrawer.h"
#include "actors/Actor.h"
#include "drawing/LowPoly.h"

namespace GameMain
{
void EntityCollisionDrawer::Draw(glm::vec3 place, float radius, Colour colour)
{
    static const Asset<Mesh> ball = [] {
        LowPoly shape;
        shape.Ball({0, 0, 0}, glm::vec3(1), Colour(), 12, 8);
        return Asset<Mesh>(shape.Take("Ball"));
    }();
    static const auto air = Asset<Material>::Make(Material{.name = "Ball", .blend = Material::Blend::Clear, .glows = true});
    if (_drawn == _balls.size())
    {
        const Ref<MeshView> view = _balls.emplace_back(Object::Create("Ball", Host()->Parent()))->Add<MeshView>();
        view->Mesh = ball, view->Material = air, view->CastsShadow = false;
    }
    const Ref<Object> one = _balls[_drawn++];
    if (!one) return;
    one->SetActive(true);
    one->SetPosition(place);
    one->SetLocalScale(glm::vec3(radius));
    one->Get<MeshView>()->Tint = colour;
}

void EntityCollisionDrawer::LateUpdate(float)
{
    const Ref<Actor> actor = Host()->Get<Actor>();
    if (!actor) return;
    _drawn = 0;
    for (const DynamicSphereInstance& sphere : actor->GetBodyPointInstance().GetSpheres()) Draw(sphere.Position, sphere.Radius, Colour(0, 255, 0, 40));
    for (const DynamicSphereInstance& sphere : actor->GetDefendingPointInstance().GetSpheres()) Draw(sphere.Position, sphere.Radius, Colour(60, 110, 255, 50));
    for (const DynamicSphereInstance& way : actor->GetHitBoxList())
        for (const float share : {0.0f, 0.5f, 1.0f}) Draw(glm::mix(way.LastPosition, way.Position, share), 0.05f, Colour(255, 40, 40, 120));
    if (actor->IsInSplashTime())
        for (const AreaSphere& sphere : actor->GetSplashArea().SphereInstances) Draw(sphere.Position, sphere.Radius, Colour(255, 0, 0, 40));
    for (const glm::vec3 hit : actor->GetHitPositionList()) Draw(hit, 0.1f, Colour(160, 255, 60, 220));
    for (size_t i = _drawn; i < _balls.size(); ++i)
        if (_balls[i]) _balls[i]->SetActive(false);
}

void EntityCollisionDrawer::Destroyed()
{
    for (const Ref<Object>& ball : _balls)
        if (ball) Destroy(ball);
}
}
