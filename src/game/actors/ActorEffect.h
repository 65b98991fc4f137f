#pragma once
#include "races/Motions.h"
#include "runtime/Object.h"

namespace GameMain
{
using namespace VuriZaz;
class Actor;

// Makes an effect follow another object, such as a bone of an actor. The game uses Actor::AttachEffect() instead.
class ActorEffect final : public Component
{
public:
    void Attach(Ref<Object> transform) { _attachedTransform = transform; } // null: the effect stays where it is
    bool IsAttached() const { return bool(_attachedTransform); }
    void Update(float) override
    {
        if (!_attachedTransform) return;
        Host()->SetPosition(_attachedTransform->Position());
        Host()->SetRotation(_attachedTransform->Rotation());
    }
    EnumPart Part = PART_MAIN;

private:
    Ref<Object> _attachedTransform;
};

// Receives the events that animation clips contain, and ignores them: the game takes its events from the motion files.
class ActorEventHandler final : public Component
{
public:
    void SetActor(Ref<Actor> actor) { _actor = actor; }
    void ProcessEvent(int32_t /*index*/) {}
    void ProcessEventSound(int32_t /*index*/) {}

private:
    Ref<Actor> _actor;
};
}
