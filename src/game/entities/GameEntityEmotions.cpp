#include "core/Angles.h"
#include "core/GameTypes.h"
#include "core/Log.h"
#include "core/Timer.h"
#include "entities/CharacterManager.h"
#include "entities/CommonEffects.h"
#include "entities/GameEntity.h"
#include "machine/Random.h"
#include "model/GamePlayer.h"
#include "runtime/Clock.h"
#include "world/MapManager.h"

// Fishing, emoticons and emotions. For some emotions two players have to meet first.
namespace GameMain
{
// An idle entity starts at once. Later motions then wait for the end of this one, not of the idle motion.
bool GameEntity::PushOnceMotion(EnumAnimationName motion, float blendTime, float speedRatio)
{
    const bool isIdle = _actor->GetMotionName() == NAME_WAIT && _actor->GetMotionQueue().empty();
    return isIdle ? _actor->InterceptOnceMotion(motion, blendTime, 0, speedRatio)
                  : _actor->PushOnceMotion(motion, blendTime, speedRatio);
}
bool GameEntity::PushLoopMotion(EnumAnimationName motion, float blendTime, float speedRatio)
{
    return _actor->PushLoopMotion(motion, blendTime, speedRatio);
}

// ---- fishing

static constexpr float LineLength = 6; // units

bool GameEntity::IsFishingMode() const { return _actor->GetMotionMode() == MODE_FISHING; }
bool GameEntity::IsFishing() const { return _actor->IsFishing(); }
bool GameEntity::CanFishing() const { return _actor->CanFishing(); }

static std::optional<float> GetWaterHeight(glm::vec3 position)
{
    return MapManager::Instance().GetWaterHeight(std::trunc(position.x), std::trunc(position.z));
}

void GameEntity::StartFishing(float rotation)
{
    if (IsMain() && IsMoving()) EndMoving(MotionBlendTime); // other entities follow their commands
    BlendRotation(rotation, MotionBlendTime);
    SetAdvancingRotation(rotation);
    const glm::vec3 position = GetPixelPosition();
    // Half a turn, because models face backwards.
    glm::vec3 endOfLine = PlainCoord_GetRotatedPixelPosition(position.x, position.z, LineLength, rotation - 180);
    endOfLine.y = GetWaterHeight(endOfLine).value_or(position.y);
    _actor->SetFishingPosition(endOfLine);
    _actor->StartFishEffect();
    PushOnceMotion(NAME_FISHING_THROW, MotionBlendTime, 1);
    PushLoopMotion(NAME_FISHING_WAIT, MotionBlendTime, 1);
}

void GameEntity::ReactFishing()
{
    PushOnceMotion(NAME_FISHING_REACT, MotionBlendTime, 1);
    PushLoopMotion(NAME_FISHING_WAIT, MotionBlendTime, 1);
    _actor->ReachFishing();
}

void GameEntity::StopFishing() { EndFishing(NAME_FISHING_STOP); }
void GameEntity::CatchSuccess() { EndFishing(NAME_FISHING_CATCH); }
void GameEntity::CatchFail() { EndFishing(NAME_FISHING_FAIL); }
void GameEntity::EndFishing(EnumAnimationName motion)
{
    _actor->InterceptOnceMotion(motion, MotionBlendTime);
    PushLoopMotion(NAME_WAIT, MotionBlendTime, 1);
    _actor->EndFishEffect();
}

namespace
{
enum class FishingGround // from worst to best
{
    Land,
    CoveredWater, // the ground is above the water
    Water
};

FishingGround GetFishingGround(glm::vec3 position)
{
    const MapManager& map = MapManager::Instance();
    if (!map.IsAttrOn(position.x, position.z, AttrFlags::Water)) return FishingGround::Land;
    const std::optional<float> surface = GetWaterHeight(position);
    const bool isOpen = !surface || *surface >= map.GetTerrainHeight(position.x, position.z);
    return isOpen ? FishingGround::Water : FishingGround::CoveredWater;
}

float RoundAsServer(int32_t rotation)
{
    constexpr int32_t Step = 5; // degrees; packets have multiples of it
    return float(int32_t(ClampDegree(float(rotation))) / Step * Step);
}
}

// Turns the entity a little, so that not all lines are cast in the same direction. Then looks for water on both sides,
// from ahead to the back. Returns the direction to the water; a rotation is the opposite, see Rotation.h.
std::optional<int32_t> GameEntity::GetFishingRot() const
{
    constexpr int MaxRandomTurn = 30;            // degrees
    constexpr float SearchStep = 10, Half = 180; // degrees
    const float turned = GetAdvancingRotation() + float(Random::Int(-MaxRandomTurn, MaxRandomTurn));
    _actor->SetAdvancingRotation(ClampDegree(turned));
    const float ahead = std::fmod(GetAdvancingRotation(), 360.0f) - 180;

    const glm::vec3 position = GetPixelPosition();
    const auto getGround = [&](float angle) {
        return GetFishingGround(PlainCoord_GetRotatedPixelPosition(position.x, position.z, LineLength, angle));
    };
    for (float turn = 0; turn <= Half; turn += SearchStep)
        for (const float angle : {ahead + turn, ahead - turn})
        {
            const int32_t rotation = int32_t(angle);
            // The server casts the line at its rounded rotation, so there must be water, too.
            const FishingGround ground = std::min(getGround(angle), getGround(RoundAsServer(rotation)));
            if (ground == FishingGround::Water) return rotation;
            if (ground == FishingGround::CoveredWater) break; // a bank: tries the next direction
        }
    return {};
}

// ---- emoticons

void GameEntity::SetFishEmoticon() { SetEmoticon(EMOTICON_FISH); }

void GameEntity::SetEmoticon(EnumEmoticon emoticon)
{
    if (emoticon >= EMOTICON_NUM)
        return Log::Warning("GameEntity[VID:{0}].SetEmoticon(emoticon:{1}<EMOTICON_NUM:{2})", _vid, EnumName(emoticon),
                            EnumName(EMOTICON_NUM));
    constexpr double MinInterval = 1; // seconds
    const double now = ElapsedTimer::GetTime();
    if ((_emoticon && _emoticon->IsAlive()) || now - _emoticonTime < MinInterval) return;
    _emoticonTime = now;
    const uint32_t effect = EffectOf(emoticon);
    if (!CommonEffects::Find(effect)) return;
    constexpr float AboveCentre = 0.85f, AboveCentreOfRider = 1.55f; // units; the name of a rider is higher, too
    const float height = IsMountingHorse() ? AboveCentreOfRider : AboveCentre;
    const glm::vec3 position = _actor->GetBounds().Center + glm::vec3(0, height, 0);
    _actor->AttachEffect(PART_MAIN, "", std::to_string(effect), _emoticon, position, glm::vec3(0), /*isSmoke=*/false);
}

// ---- emotions

bool GameEntity::IsActingEmotion() const { return _actor->IsActEmotion(); }

// Gestures come by chat, movements a little later. Another player finishes them first; the gesture would end the walk
// before its destination.
void GameEntity::ActEmotion(EnumAnimationName motion)
{
    constexpr double MaxWait = 2; // seconds
    const bool isArriving = !_commandQueue.Empty() || (_isGoing && IsMoving());
    if (IsMain() || !isArriving)
        PushOnceMotion(motion, MotionBlendTime, 1);
    else
        _waitingGesture = {.motion = motion, .endTime = Clock::Time() + MaxWait};
}

void GameEntity::StartWaitingGesture()
{
    if (!_waitingGesture || !_commandQueue.Empty() || (_isGoing && IsMoving())) return;
    const WaitingGesture gesture = *_waitingGesture;
    _waitingGesture.reset();
    if (Clock::Time() < gesture.endTime && !IsDead()) PushOnceMotion(gesture.motion, MotionBlendTime, 1);
}

static void NotifyLocalPlayer(bool isActing)
{
    if (!GamePlayer::Instantiated()) return;
    if (isActing)
        GamePlayer::Instance().StartEmotionProcess();
    else
        GamePlayer::Instance().EndEmotionProcess();
}

static Ref<IGameEntity> FindEntity(uint32_t vid)
{
    return CharacterManager::Instantiated() ? CharacterManager::Instance().GetEntity(vid) : nullptr;
}

// Both stop. Then the entity walks to its partner by a command, whose action is ProcessFunctionEmotion(). Meanwhile
// both ignore other commands.
void GameEntity::ActDualEmotion(IGameEntity& partner, EnumAnimationName partnersMotion, EnumAnimationName ownMotion)
{
    constexpr float StandBlendTime = 0.05f; // seconds
    constexpr uint64_t WalkDelay = 500;     // milliseconds
    constexpr double MaxWait = 10;          // seconds
    CancelDualEmotion();                    // releases the partner of an earlier emotion
    if (!IsWaiting()) _actor->SetLoopMotion(NAME_WAIT, StandBlendTime, 1);
    if (!partner.IsWaiting()) partner.GetActor()->SetLoopMotion(NAME_WAIT, StandBlendTime, 1);

    // The meeting point is one unit in front of the partner.
    const glm::vec3 partnerPosition = partner.GetPixelPosition();
    const glm::vec3 fromPartner = (GetPixelPosition() - partnerPosition) * glm::vec3(1, 0, 1);
    const float distance = glm::length(fromPartner);
    const glm::vec3 direction = distance > 0 ? fromPartner / distance : glm::vec3(0);
    const glm::vec3 meetingPoint = glm::vec3(partnerPosition.x, 0, partnerPosition.z) + direction;

    const uint32_t motions = uint32_t(ownMotion) << 16 | (uint32_t(partnersMotion) & 0xFFFF);
    PushTCPState(uint64_t(ElapsedTimer::GetServerTime()) + WalkDelay, meetingPoint, 0, FUNC_EMOTION, motions,
                 partner.GetVID());
    DisableChangingTCPState();
    partner.DisableChangingTCPState();
    _dualEmotion = {.IsPending = true,
                    .InvolvesLocalPlayer = IsMain() || partner.IsMain(),
                    .PartnerVID = partner.GetVID(),
                    .EndTime = Clock::Time() + MaxWait};
    if (_dualEmotion.InvolvesLocalPlayer) NotifyLocalPlayer(true);
}

void GameEntity::UpdateDualEmotion() // cancels the emotion if the two can't meet
{
    if (!_dualEmotion.IsPending) return;
    const Ref<IGameEntity> partner = FindEntity(_dualEmotion.PartnerVID);
    // Hit or led elsewhere on the way to the partner.
    const bool isInterrupted = _moveAfterFunc.Func == FUNC_EMOTION && !(_isGoing && IsMoving());
    const bool isTooLate = Clock::Time() > _dualEmotion.EndTime;
    if (!partner || partner->IsDead() || IsDead() || isInterrupted || isTooLate) CancelDualEmotion();
}

void GameEntity::CancelDualEmotion()
{
    if (!std::exchange(_dualEmotion.IsPending, false)) return;
    EnableChangingTCPState();
    if (_moveAfterFunc.Func == FUNC_EMOTION) _moveAfterFunc.Func = FUNC_WAIT;
    if (const Ref<IGameEntity> partner = FindEntity(_dualEmotion.PartnerVID)) partner->EnableChangingTCPState();
    if (_dualEmotion.InvolvesLocalPlayer) NotifyLocalPlayer(false);
}

// Plays the variant of a motion for the partner's job. `firstMotion` is that for a warrior, although it is called
// NAME_KISS_START or the like; the names of the others are one off.
static void PlayWithPartner(IActor& actor, uint16_t firstMotion, uint32_t partnersRace, float blendTime)
{
    actor.InterceptOnceMotion(EnumAnimationName(firstMotion + RaceToJob(partnersRace)), blendTime);
    const float rotation = actor.GetTargetRotation();
    actor.SetRotation(rotation);
    actor.SetAdvancingRotation(rotation);
}

// Starts an emotion for two once they have met. `motions` has the entity's own motion in the upper 16 bits, and that of
// the partner in the lower ones.
void GameEntity::ProcessFunctionEmotion(uint32_t motions, uint32_t partnerVid)
{
    if (IsMoving()) EndMoving(StopBlendTime);
    EnableChangingTCPState();
    _dualEmotion.IsPending = false;
    const Ref<IGameEntity> partner = FindEntity(partnerVid);
    if (partner)
    {
        partner->EnableChangingTCPState();
        if (partner->IsMoving()) partner->EndMoving(StopBlendTime);
        LookAtDestEntity(*partner);
        PlayWithPartner(*_actor, uint16_t(motions >> 16), partner->GetRace(), MotionBlendTime);
        partner->LookAtDestEntity(*this);
        PlayWithPartner(*partner->GetActor(), uint16_t(motions), _race, MotionBlendTime);
    }
    if (IsMain() || (partner && partner->IsMain())) NotifyLocalPlayer(false);
}
}
