#include "core/Log.h"
#include "core/Timer.h"
#include "entities/GameEntity.h"
#include "runtime/Numbers.h"

// Actions of entities as sent by the server. They are replayed in server time with a short delay, so that late packets
// still come in order. An action starts at once if the entity is at the given position; otherwise the entity walks
// there first.
namespace GameMain
{
// Returns the milliseconds since `time`. The server's clock has 32 bits and wraps around after 50 days.
static int32_t Since(int64_t time)
{
    return int32_t(uint32_t(Truncate<int64_t>(ElapsedTimer::GetServerFrameTime())) - uint32_t(time));
}

void GameEntity::PushTCPState(uint64_t time, glm::vec3 position, float rotation, EnumFunc func, uint32_t arg)
{
    if (IsMain()) return Log::Error("GameEntity.PushTCPState You can't send move packets to yourself!");
    const int64_t late = Since(int64_t(time));
    _averageNetworkGap = (late * 30 + _averageNetworkGap * 70) / 100;
    _commandQueue.Add({int64_t(time) + _averageNetworkGap, rotation, uint8_t(func), arg, 0, position});
}

void GameEntity::PushTCPState(uint64_t time, glm::vec3 position, float rotation, EnumFunc func, uint32_t arg,
                              uint32_t vid)
{
    _commandQueue.Add({Saturate<int64_t>(time) + 100, rotation, uint8_t(func), arg, vid, position});
}

bool GameEntity::CanProcessNetworkStatePacket() const
{
    const bool isStunned = IsMain() && IsSleep(); // the server decides what other entities do then
    return !IsDead() && !isStunned && !_actor->IsKnockDown() && !(_actor->IsUsingSkill() && !_actor->CanCancelSkill());
}

bool GameEntity::IsEnableTCPProcess(uint8_t func) const
{
    return !IsActingEmotion() && (func == FUNC_EMOTION || _enableTCPState);
}

void GameEntity::StateProcess()
{
    constexpr int32_t Moment = 300; // milliseconds
    UpdateEmotion();
    // A skill ends a little later here than for its user. The next action waits for that; otherwise it would never be
    // seen.
    const auto awaitsSkill = [this](const Command& next) {
        const bool isDeed = next.Func != FUNC_WAIT && next.Func != FUNC_EMOTION;
        return isDeed && IsUsingSkill() && !_actor->CanCancelSkill() && !IsDead() && Since(next.ChkTime) < Moment;
    };
    while (!_commandQueue.Empty() && Since(_commandQueue.Next().ChkTime) >= 0)
    {
        if (awaitsSkill(_commandQueue.Next())) return;
        const Command command = _commandQueue.Take();
        if (CanProcessNetworkStatePacket() && IsEnableTCPProcess(command.Func))
        {
            Replay(command);
            continue;
        }
        if (command.Func == FUNC_EMOTION) ReleaseEmotion();
        return; // an entity that can't act drops one command per frame
    }
}

void GameEntity::WalkThere(const Command& command)
{
    const glm::vec3 here = GetPixelPosition();
    if (command.Func != FUNC_MOB_SKILL) _actor->SetSrcPixelPosition({here.x, 0, here.z});
    _actor->SetDestPixelPosition(command.PosDst);
    _destRot = command.DstRot;
    _isGoing = true;
    if (command.Func != FUNC_EMOTION || !IsMain()) EnableSkipCollision();
    _moveAfterFunc = {EnumFunc(command.Func), command.Arg, command.TargetVID};
    if (!IsMoving()) StartMoving();
}

void GameEntity::Arrive(glm::vec3 position)
{
    _isGoing = false;
    if (IsMoving()) EndMoving(0.15f);
    SetPixelPosition(position, false);
}

void GameEntity::Replay(const Command& command)
{
    const float distance = GetDistanceFromDestPixelPosition(command.PosDst);
    const uint8_t func = command.Func;
    const bool isMeeting = _emotion.IsWanted && _emotion.PartnerVID == command.TargetVID;
    if ((func > FUNC_EMOTION && func < FUNC_SKILL) || (func == FUNC_EMOTION && !isMeeting)) return;
    const bool isThere = func == FUNC_WAIT      ? distance <= 0.005f
                         : func == FUNC_EMOTION ? distance <= 1
                                                : distance < 0.5f;
    if (func == FUNC_MOVE || !isThere) return WalkThere(command);
    if (func == FUNC_EMOTION) return ProcessFunctionEmotion(command.Arg, command.TargetVID);
    if (func == FUNC_WAIT)
    {
        EndGoing();
        SetPixelPosition(command.PosDst, false);
        SetAdvancingRotation(command.DstRot);
        SetRotation(command.DstRot);
        return;
    }
    Arrive(command.PosDst);
    if (func & FUNC_SKILL)
    {
        SetAdvancingRotation(command.DstRot);
        SetRotation(command.DstRot);
    }
    else if (func != FUNC_COMBO)
        BlendRotation(command.DstRot, 0.1f);
    Act(func, command.Arg, command.DstRot);
}

void GameEntity::Act(uint8_t func, uint32_t arg, float rotation)
{
    if (func & FUNC_SKILL)
        UseSkill(0, func & 0x7F, arg & 0xF, arg > 15);
    else if (func == FUNC_ATTACK)
        RunNormalAttack(rotation);
    else if (func == FUNC_COMBO)
        RunComboAttack(rotation, arg);
    else if (func == FUNC_MOB_SKILL)
        _actor->InterceptOnceMotion(EnumAnimationName(NAME_SPECIAL_1 + arg), 0.1f, 0, 1);
}
}
