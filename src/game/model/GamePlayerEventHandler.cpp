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
constexpr double ReportInterval = 0.3; // seconds between two reports of the same kind

// As the previous position, this makes OnWaiting() send a report wherever the character stops. It must do so after a
// movement, because other clients still show a run.
constexpr glm::vec3 UnknownPosition(FLT_MAX);

void SendReport(const IActorEvent::State& state, uint32_t func, uint32_t arg)
{
    GameRequests::Instance().SendCharacterStatePacket(state.Position, state.Rotation, uint8_t(func), uint8_t(arg));
}

// Returns false while the interval runs. Otherwise starts the next one.
bool TryStartInterval(double& nextTime)
{
    if (Clock::Time() < nextTime) return false;
    nextTime = Clock::Time() + ReportInterval;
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
    constexpr float MinDistance = 1; // from the last report, in units
    if (!TryStartInterval(_nextWaitingNotifyTime)) return;
    const glm::vec3 offset = state.Position - _posPrevWaiting;
    if (std::hypot(offset.x, offset.z) < MinDistance) return;
    _posPrevWaiting = state.Position;
    SendReport(state, FUNC_WAIT, 0);
}

// Returns whether the character makes progress. In front of an obstacle it only steps to and fro, and beside one it
// slides slowly. If that were reported as movement, other clients would show a run to the goal.
bool GamePlayerEventHandler::UpdateProgress(glm::vec3 position, bool isGalloping)
{
    // Units. Others may walk, but a galloping rider who needs more time for this is sliding, at up to 3 units a second.
    const float Step = isGalloping ? 1 : 0.25f;
    constexpr double MaxStepTime = 0.25, NewStart = 1; // seconds
    const double now = Clock::Time() - Clock::Delta(); // the character hasn't moved in this frame yet
    const double distance = std::hypot(position.x - _progressPosition.x, position.z - _progressPosition.z);
    const double time = now - _progressTime;
    if (distance <= Step) return _isProgressing && time < MaxStepTime;
    _progressPosition = position;
    _progressTime = now;
    _isProgressing = time > NewStart || time * Step < distance * MaxStepTime; // a slow frame has a long step
    return _isProgressing;
}

static bool IsGalloping(const IGameEntity& character)
{
    const Ref<IActor> body = character.GetActor();
    const bool isWalking = body && body->GetMotionName() == NAME_WALK; // as in a wedding dress
    return character.IsMountingHorse() && !isWalking;
}

void GamePlayerEventHandler::OnMoving(const State& state)
{
    const Ref<IGameEntity> mainEntity = GamePlayer::Instance().GetMainActor();
    if (mainEntity && !UpdateProgress(mainEntity->GetPixelPosition(), IsGalloping(*mainEntity)))
        return OnWaiting({mainEntity->GetPixelPosition(), state.Rotation});
    if (!TryStartInterval(_nextMovingNotifyTime)) return;
    _posPrevWaiting = UnknownPosition;
    SendReport(state, FUNC_MOVE, 0);
}

void GamePlayerEventHandler::OnMove(const State& state)
{
    _nextWaitingNotifyTime = _nextMovingNotifyTime = Clock::Time() + ReportInterval;
    _posPrevWaiting = UnknownPosition;
    _progressPosition = state.Position;
    _progressTime = Clock::Time();
    _isProgressing = true;
    SendReport(state, FUNC_MOVE, 0);
}

void GamePlayerEventHandler::OnStop(const State& state) { SendReport(state, FUNC_WAIT, 0); }
void GamePlayerEventHandler::OnAttack(const State& state, uint32_t motion)
{
    _mustReportRest = true;
    SendReport(state, FUNC_COMBO, motion);
}

// Attacks may carry the character elsewhere on other screens, and while two players meet for an emotion, other screens
// ignore where they stop. This corrects it once the fight pauses or the emotion is over. Between two attacks, others
// would see a step.
void GamePlayerEventHandler::ReportRest(double minRest)
{
    const GamePlayer& player = GamePlayer::Instance();
    const bool isMeeting = player.IsProcessingEmotion();
    _mustReportRest |= isMeeting;
    const Ref<IGameEntity> character = _mustReportRest ? player.GetMainActor() : nullptr;
    const bool isResting = character && !isMeeting && character->IsWaiting();
    if (!isResting) _restStartTime = Clock::Time();
    if (!isResting || Clock::Time() - _restStartTime < minRest) return;
    _mustReportRest = false;
    SendReport({character->GetPixelPosition(), character->GetAdvancingRotation()}, FUNC_WAIT, 0);
}

void GamePlayerEventHandler::OnUseSkill(const State& state, uint32_t motion, uint32_t loopCount)
{
    SendReport(state, motion | FUNC_SKILL, loopCount);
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
    CharacterManager::Instance().AdjustCollisionWithOtherObjects(victim); // does nothing yet
    const glm::vec3 position = victim.GetLastPixelPosition();             // where the push moves it
    victim.Push(position.x, position.z); // to the same position, but it falls if that is far away
    _victimList.push_back({vid, {position.x, position.z}});
}

void GamePlayerEventHandler::FlushVictimList()
{
    constexpr size_t MaxVictims = 16; // further victims of this frame are dropped
    if (_victimList.empty()) return;
    PacketCGSyncPosition packet;
    // Truncated to whole units first, as in the reports of movement.
    const auto toHundredths = [](float units) { return Saturate<int32_t>(int64_t(Truncate<int32_t>(units)) * 100); };
    for (size_t i = 0; i < std::min(_victimList.size(), MaxVictims); ++i)
    {
        const glm::vec2 position = MapManager::Instance().LocalToGlobalPosition(_victimList[i].Position);
        packet._positions.push_back({_victimList[i].VID, toHundredths(position.x), toHundredths(position.y)});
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
