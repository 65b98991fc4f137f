#pragma once
#include "actors/Actor.h"

namespace GameMain
{
// Steps the actor on its object while no entity does: in the character list, on screens, in the gallery.
class ActorStepper final : public Component
{
public:
    void Update(float) override;
    void LateUpdate(float) override;
};
}
