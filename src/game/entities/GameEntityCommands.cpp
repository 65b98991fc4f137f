#include "core/Log.h"
#include "core/Timer.h"
#include "entities/GameEntity.h"
#include "runtime/Numbers.h"

// Actions of entities as sent by the server. They are replayed in server time with a short delay, so that late packets
// still come in order. An action starts at once if the entity is at the given position; otherwise the entity walks
// there first.
namespace GameMain
{
// Returns the milliseconds since a server time. The server's clock has 32 bits and wraps around after 50 days.
static int32_t MillisecondsSince(int64_t serverTime)
{
    return int32_t(uint32_t(Truncate<int64_t>(ElapsedTimer::GetServerFrameTime())) - uint32_t(serverTime));
}

// ---- queue

void GameEntity::PushTCPState(uint64_t time, glm::vec3 position, float rotation, EnumFunc func, uint32_t arg)
{
    if (IsMain()) return Log::Error("GameEntity.PushTCPState You can't send move packets to yourself!");
    constexpr int64_t WeightOfNewest = 30; // percent
    const int64_t age = MillisecondsSince(int64_t(time));
    _averageNetworkGap = (age * WeightOfNewest + _averageNetworkGap * (100 - WeightOfNewest)) / 100;
    _commandQueue.Add({.ChkTime = int64_t(time) + _averageNetworkGap,
                       .DstRot = rotation,
                       .Func = uint8_t(func),
                       .Arg = arg,
                       .PosDst = position});
}

// For emotions, which the client itself requests. So there is no network delay, and the main character may do it, too.
void GameEntity::PushTCPState(uint64_t time, glm::vec3 position, float rotation, EnumFunc func, uint32_t arg,
                              uint32_t vid)
{
    constexpr int64_t Delay = 100; // milliseconds
    _commandQueue.Add({.ChkTime = Saturate<int64_t>(time) + Delay,
                       .DstRot = rotation,
                       .Func = uint8_t(func),
                       .Arg = arg,
                       .TargetVID = vid,
                       .PosDst = position});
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

// A skill ends a little later here than for its user. The next action waits for that; otherwise the entity would drop
// it.
bool GameEntity::MustWaitForSkill(const Command& command) const
{
    constexpr int32_t MaxWait = 300; // milliseconds
    if (command.Func == FUNC_WAIT || command.Func == FUNC_EMOTION) return false;
    return IsUsingSkill() && !_actor->CanCancelSkill() && !IsDead() && MillisecondsSince(command.ChkTime) < MaxWait;
}

void GameEntity::StateProcess()
{
    UpdateDualEmotion();
    StartWaitingGesture();
    while (!_commandQueue.Empty() && MillisecondsSince(_commandQueue.Next().ChkTime) >= 0)
    {
        if (MustWaitForSkill(_commandQueue.Next())) return;
        const Command command = _commandQueue.Take();
        _missedStop.reset();
        const bool canAct = CanProcessNetworkStatePacket();
        if (!canAct || !IsEnableTCPProcess(command.Func))
        {
            if (command.Func == FUNC_EMOTION) CancelDualEmotion();
            if (command.Func == FUNC_WAIT) _missedStop = command;
            return; // an entity that can't act drops one command per frame
        }
        ExecuteCommand(command);
    }
    MakeUpForMissedStop();
}

// Without a newer command, nothing else would bring the entity to the position where its player has come to rest. After
// a fall, there may be a newer one: the player gets up later on its own client, and then reports where the fall has
// ended.
void GameEntity::MakeUpForMissedStop()
{
    constexpr double MaxReportDelay = 1; // seconds from getting up here to that report
    if (IsDead()) _missedStop.reset();   // it will revive elsewhere
    if (_actor->IsKnockDown() || _actor->IsStandUpMotion()) _lastFallTime = Clock::Time();
    const bool isBusy = !CanProcessNetworkStatePacket() || !IsEnableTCPProcess(FUNC_WAIT) || !IsWaiting();
    if (!_missedStop || isBusy || Clock::Time() - _lastFallTime < MaxReportDelay) return;
    ExecuteCommand(*std::exchange(_missedStop, std::nullopt));
}

// ---- execution

static bool IsNearEnough(float distance, uint8_t func) // for the action to start without a walk
{
    switch (func)
    {
    case FUNC_WAIT: return distance <= 0.005f;
    case FUNC_EMOTION: return distance <= 1;
    default: return distance < 0.5f;
    }
}

void GameEntity::ExecuteCommand(const Command& command)
{
    const uint8_t func = command.Func;
    const bool isUnknown = func > FUNC_EMOTION && func < FUNC_SKILL;
    const bool isCancelled =
        func == FUNC_EMOTION && !(_dualEmotion.IsPending && _dualEmotion.PartnerVID == command.TargetVID);
    if (isUnknown || isCancelled) return;
    if (func == FUNC_MOVE || !IsNearEnough(GetDistanceFromDestPixelPosition(command.PosDst), func))
        return WalkToCommand(command);
    if (func == FUNC_EMOTION) return ProcessFunctionEmotion(command.Arg, command.TargetVID);
    if (func == FUNC_WAIT)
    {
        EndGoing();
        SetPixelPosition(command.PosDst, /*forceSetY=*/false);
        SetAdvancingRotation(command.DstRot);
        SetRotation(command.DstRot);
        return;
    }

    _isGoing = false;
    if (IsMoving()) EndMoving(StopBlendTime);
    SetPixelPosition(command.PosDst, /*forceSetY=*/false);
    if (func & FUNC_SKILL)
    {
        SetAdvancingRotation(command.DstRot);
        SetRotation(command.DstRot);
    }
    else if (func != FUNC_COMBO) // a combo turns the entity by itself
        BlendRotation(command.DstRot, MotionBlendTime);
    StartAction(func, command.Arg, command.DstRot);
}

// Walks to the position of the command. Its action follows on arrival, see FinishCommandedWalk().
void GameEntity::WalkToCommand(const Command& command)
{
    const glm::vec3 position = GetPixelPosition();
    // A monster's skill only changes the end of its walk, not the start.
    if (command.Func != FUNC_MOB_SKILL) _actor->SetSrcPixelPosition({position.x, 0, position.z});
    _actor->SetDestPixelPosition(command.PosDst);
    _destRot = command.DstRot;
    _isGoing = true;
    if (command.Func != FUNC_EMOTION || !IsMain()) EnableSkipCollision();
    _moveAfterFunc = {.Func = EnumFunc(command.Func), .Arg = command.Arg, .ArgExpanded = command.TargetVID};
    if (!IsMoving()) StartMoving();
}

void GameEntity::StartAction(uint8_t func, uint32_t arg, float rotation)
{
    if (func & FUNC_SKILL)
    {
        constexpr uint32_t LoopCountMask = 15; // a higher bit marks a skill that moves its user
        const uint32_t motion = func & ~uint32_t(FUNC_SKILL);
        UseSkill(0, motion, arg & LoopCountMask, arg > LoopCountMask); // the skill's number isn't known
    }
    else if (func == FUNC_ATTACK)
        RunNormalAttack(rotation);
    else if (func == FUNC_COMBO)
        RunComboAttack(rotation, arg);
    else if (func == FUNC_MOB_SKILL)
        _actor->InterceptOnceMotion(EnumAnimationName(NAME_SPECIAL_1 + arg), MotionBlendTime);
}
}
