#pragma once
#include "actors/Actor.h"

namespace GameMain
{
// Updates the actor on its object where no entity does so: in the character selection, on screens and in the gallery.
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
