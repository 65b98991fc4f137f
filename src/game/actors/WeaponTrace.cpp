#include "actors/WeaponTrace.h"
#include "actors/Actor.h"

namespace GameMain
{
void WeaponTraceComponent::SetInstance(Ref<Actor> actor, EnumPart part)
{
    _actor = actor;
    _part = part;
    glm::vec3 tip(0); // the corner that is farthest from the grip
    for (const Ref<MeshView>& view : Host()->AllInChildren<MeshView>(true))
        for (const MeshVertex& corner : view->Mesh->Vertices())
            if (const glm::vec3 at = Host()->PointToLocal(view->Host()->PointToWorld(corner.position)); glm::length(at) > glm::length(tip)) tip = at;

    _trail = Host()->Add<Trail>();
    _trail->Tint = Colour(240, 246, 255, 190); // of steel; warmer ones turn green before grass
    _trail2 = Host()->Add<Trail>();
    _trail2->Shimmers = true;
    _trail2->Tint = Colour(191, 216, 255, 90);
    for (const Ref<Trail>& trail : {_trail, _trail2}) trail->To = tip, trail->Seconds = LifeTime, trail->IsDrawn = false;
}

void WeaponTraceComponent::SetDrawn(bool isDrawn)
{
    for (const Ref<Trail>& trail : {_trail, _trail2})
        if (trail) trail->IsDrawn = isDrawn;
}

void WeaponTraceComponent::Destroyed()
{
    for (const Ref<Trail>& trail : {_trail, _trail2})
        if (trail) Destroy(trail);
}
}
