#include "actors/ActorStepper.h"
#include "world/MapManager.h"

namespace GameMain
{
// In the same order as the steps of an entity.
void ActorStepper::Step(Actor& actor)
{
    actor.UpdateTime();
    actor.PhysicsProcess();
    actor.RotationProcess();
    actor.ComboProcess();
    actor.AccumulationMovement();
    if (MapManager::Instantiated() && MapManager::Instance().IsMapReady()) actor.UpdateHeightPosition();
    if (actor.IsAttached()) actor.UpdateAttach();
    actor.UpdateAdvancingPoint();
    if (actor.CanCheckAttacking()) actor.AttackingProcess();
    actor.MotionProcess();
    actor.EntityTransform();
}

void ActorStepper::LateUpdate(float)
{
    const Ref<Actor> actor = Host()->Get<Actor>();
    if (!actor) return;
    actor->OnLateUpdate();
    if (actor->IsAttached()) actor->UpdateAttach();
    actor->UpdateAttachingInstances();
}
}
