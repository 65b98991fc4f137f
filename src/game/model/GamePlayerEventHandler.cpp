#include "model/GamePlayerEventHandler.h"
#include "actors/IActor.h"
#include "entities/CharacterManager.h"
#include "model/GamePlayer.h"
#include "net/packets/CGPlay.h"
#include "runtime/Numbers.h"
#include "session/GameRequests.h"
#include "world/MapManager.h"
#include <cfloat>

namespace GameMain
{
namespace
{
constexpr double NotifyPause = 0.3;   // seconds between two reports of the same kind
constexpr glm::vec3 Nowhere(FLT_MAX); // forces a waiting report: other clients still show a run

void Report(const IActorEvent::State& state, uint32_t func, uint32_t arg)
{
    GameRequests::Instance().SendCharacterStatePacket(state.Position, state.Rotation, uint8_t(func), uint8_t(arg));
}

// Returns whether a report is due, and schedules the next one.
bool IsDue(double& time)
{
    if (Clock::Time() < time) return false;
    time = Clock::Time() + NotifyPause;
    return true;
}
}

GamePlayerEventHandler::GamePlayerEventHandler() { GamePlayer::MainActorEvents = this; }
GamePlayerEventHandler::~GamePlayerEventHandler()
{
    if (GamePlayer::MainActorEvents == this) GamePlayer::MainActorEvents = nullptr;
}

void GamePlayerEventHandler::OnWaiting(const State& state)
{
    const glm::vec3 way = state.Position - _posPrevWaiting;
    if (!IsDue(_nextWaitingNotifyTime) || std::hypot(way.x, way.z) < 1) return;
    _posPrevWaiting = state.Position;
    Report(state, FUNC_WAIT, 0);
}

// Returns whether the player makes progress. Against an obstacle they only step to and fro; other clients would
// show a run to the goal if it were reported.
bool GamePlayerEventHandler::IsMakingProgress(glm::vec3 place)
{
    constexpr float Step = 0.25f;
    constexpr double Patience = 0.25;
    if (std::hypot(place.x - _mark.x, place.z - _mark.z) > Step)
    {
        _mark = place;
        _markTime = Clock::Time();
    }
    return Clock::Time() - _markTime < Patience;
}

void GamePlayerEventHandler::OnMoving(const State& state)
{
    const Ref<IGameEntity> self = GamePlayer::Instance().GetMainActor();
    if (self && !IsMakingProgress(self->GetPixelPosition()))
        return OnWaiting({self->GetPixelPosition(), state.Rotation});
    if (!IsDue(_nextMovingNotifyTime)) return;
    _posPrevWaiting = Nowhere;
    Report(state, FUNC_MOVE, 0);
}

void GamePlayerEventHandler::OnMove(const State& state)
{
    _nextWaitingNotifyTime = _nextMovingNotifyTime = Clock::Time() + NotifyPause;
    _posPrevWaiting = Nowhere;
    _mark = state.Position;
    _markTime = Clock::Time();
    Report(state, FUNC_MOVE, 0);
}

void GamePlayerEventHandler::OnStop(const State& state) { Report(state, FUNC_WAIT, 0); }
void GamePlayerEventHandler::OnAttack(const State& state, uint32_t motion) { Report(state, FUNC_COMBO, motion); }
void GamePlayerEventHandler::OnUseSkill(const State& state, uint32_t motion, uint32_t loopCount)
{
    Report(state, motion | FUNC_SKILL, loopCount);
}

void GamePlayerEventHandler::OnSetAffect(EnumAffect affect) { GamePlayer::Instance().SetAffect(affect); }
void GamePlayerEventHandler::OnResetAffect(EnumAffect affect) { GamePlayer::Instance().ResetAffect(affect); }
void GamePlayerEventHandler::OnClearAffects() { GamePlayer::Instance().ClearAffects(); }
void GamePlayerEventHandler::OnPickPetOrderPick(uint32_t petVid, uint32_t vid)
{
    GameRequests::Instance().SendPickPetCommandPacket(petVid, vid);
}

void GamePlayerEventHandler::OnChangeShape()
{
    GamePlayer& player = GamePlayer::Instance();
    if (!player.JoystickDragging) player.Stop(); // otherwise the stick moves the new body on
}

void GamePlayerEventHandler::OnHit(uint32_t skill, IActor& victim, bool isSendPacket)
{
    const uint32_t vid = victim.GetVID();
    GamePlayer::Instance().SetTarget(vid, false);
    if (isSendPacket) GameRequests::Instance().SendAttackPacket(skill, vid);
    if (!victim.IsPushing()) return;
    CharacterManager::Instance().AdjustCollisionWithOtherObjects(victim);
    const glm::vec3 place = victim.GetLastPixelPosition();
    victim.Push(place.x, place.z);
    _victimList.push_back({vid, {place.x, place.z}});
}

void GamePlayerEventHandler::FlushVictimList()
{
    constexpr size_t Most = 16; // further victims of this frame are dropped
    if (_victimList.empty()) return;
    PacketCGSyncPosition packet;
    const auto hundredths = [](float unit) { return Saturate<int32_t>(int64_t(Truncate<int32_t>(unit)) * 100); };
    for (size_t i = 0; i < std::min(_victimList.size(), Most); ++i)
    {
        const glm::vec2 place = MapManager::Instance().LocalToGlobalPosition(_victimList[i].Place);
        packet._positions.push_back({_victimList[i].VID, hundredths(place.x), hundredths(place.y)});
    }
    GameRequests::Instance().Send(packet);
    _victimList.clear();
}

IFlyEventHandler* GamePlayerEventHandler::ForBow(IGameEntity& targetEntity)
{
    if (!Instantiated()) return nullptr;
    Instance()._bowEvents.Target = targetEntity;
    return &Instance()._bowEvents;
}

void GamePlayerEventHandler::BowEvents::OnSetFlyTarget()
{
    const Ref<IActor> actor = Target ? Target->GetActor() : Ref<IActor>();
    const auto* aim = dynamic_cast<const IFlyTargetableObject*>(actor.Get());
    if (aim) GameRequests::Instance().SendFlyTargetingPacket(Target->GetVID(), aim->OnGetFlyTargetPosition());
}

void GamePlayerEventHandler::BowEvents::OnShoot(uint32_t skillIndex)
{
    GameRequests::Instance().SendShootPacket(skillIndex);
}
}
