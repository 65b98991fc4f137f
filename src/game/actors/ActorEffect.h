#pragma once
#include "races/Motions.h"
#include "runtime/Object.h"

namespace GameMain
{
using namespace VuriZaz;
class Actor;

// On an object that shows an effect of an actor: it goes where something else is.
class ActorEffect final : public Component
{
public:
    void Attach(Ref<Object> transform) { _attachedTransform = transform; } // none: it stays where it is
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

// Takes the events of clips that an artist has given some. Those of motions stand in their files, so nothing follows.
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
