#pragma once
#include "core/Names.h"
#include "physics/Collider.h"

namespace GameMain
{
// Tells the screens which things on the ground the player's character can reach.
class ActorItemPicker final : public Component
{
public:
    static void AddTo(Ref<Object> actor);
    void Attached() override;
    void TriggerEnter(Ref<Collider> other) override;
    void TriggerExit(Ref<Collider> other) override;
};
}
