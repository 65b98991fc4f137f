#pragma once
#include "core/Enumerations.h"
#include <glm/vec3.hpp>

namespace GameMain
{
class IActor;

// Events from the main character's actor. The player's model reports them to the server.
class IActorEvent
{
public:
    struct State
    {
        glm::vec3 Position{0}; // in the scene
        float Rotation = 0;    // degrees
    };

    virtual ~IActorEvent() = default;
    virtual void OnSyncing(const State& state) = 0; // the server has moved the actor; not raised yet
    virtual void OnWaiting(const State& state) = 0; // in each frame of a movement that makes no progress
    // In all other frames of a movement. The position is up to 10 metres ahead.
    virtual void OnMoving(const State& state) = 0;
    virtual void OnMove(const State& state) = 0; // a movement begins
    virtual void OnStop(const State& state) = 0; // a movement, skill, fall or push has ended, or the actor wakes up
    virtual void OnWarp(const State& state) = 0; // a skill has moved the actor at once, or only turned it at a wall
    virtual void OnSetAffect(EnumAffect affect) = 0;
    virtual void OnResetAffect(EnumAffect affect) = 0;
    virtual void OnClearAffects() = 0; // at death, and before the body changes
    virtual void OnAttack(const State& state, uint32_t motion) = 0;
    // A skill that moves its user adds 16 to the loop count.
    virtual void OnUseSkill(const State& state, uint32_t motion, uint32_t loopCount) = 0;
    virtual void OnHit(uint32_t skill, IActor& victim, bool isSendPacket) = 0; // skill 0 = an attack without one
    virtual void OnChangeShape() = 0;
    virtual void OnPickPetOrderPick(uint32_t petVid, uint32_t vid) = 0; // not raised yet
};
}
