#pragma once
#include "actors/Actor.h"

namespace GameMain
{
// Steps the actor on its object while no entity does: in the character list, on screens, in the gallery.
class ActorStepper final : public Component
{
public:
    static void Step(Actor& actor);
    void Update(float) override
    {
        if (const Ref<Actor> actor = Host()->Get<Actor>()) Step(*actor);
    }
    void LateUpdate(float) override;
};
}
