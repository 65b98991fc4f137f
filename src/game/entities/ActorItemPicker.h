#pragma once
#include "core/Namespaces.h"
#include "physics/Collider.h"

namespace GameMain
{
// Tells the screens which items on the ground are in reach of the player's character.
class ActorItemPicker final : public Component
{
public:
    static void AddTo(Ref<Object> actor);
    void Attached() override;
    void TriggerEnter(Ref<Collider> other) override;
    void TriggerExit(Ref<Collider> other) override;
};
}
