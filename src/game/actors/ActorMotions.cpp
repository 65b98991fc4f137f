#include "actors/Actor.h"
#include "actors/ActorMotionController.h"
#include "actors/Effects.h"
#include "core/Log.h"
#include "drawing/OcclusionFader.h"
#include "machine/Random.h"
#include "model/GameData.h"
#include "runtime/Clock.h"

// The start of a motion: its variant, events and clip.
namespace GameMain
{
using enum EnumMotionPushType;

static constexpr float EndsEarly = 0.15f; // seconds before the end of its clip when a motion counts as finished

// At speed 0 the clip never ends. The motion ends at once, so that the actor isn't stuck in it.
static float PlayingTime(float length, float speedRatio) { return speedRatio > 0 ? length / speedRatio : 0; }

Asset<RaceData> Actor::GetStaticHorseData()
{
    static Asset<RaceData> horse; // never released
    if (!horse) horse = GameData::Instance().raceManager.Get(HorseRace);
    return horse;
}

MotionKey Actor::GetRandomMotionKey(const MotionKey& key) const
{
    const MotionList* variants = _raceData->MotionModeData.GetMotions(key);
    if (!variants || variants->size() < 2) return key;
    int32_t random = Random::Int(0, 100);
    for (uint32_t i = 0; i < variants->size(); ++i)
    {
        random -= (*variants)[i].Percentage;
        if (random < 0) return {key.Mode, key.Index, i};
    }
    return key;
}

// Finds the data of a motion. A horse uses that of the common race if its own race has none.
bool Actor::BindMotionData(const MotionKey& key, bool isHorse)
{
    if (!_raceData) return false;
    _raceMotionData = _raceData->MotionModeData.GetMotionData(key);
    if (isHorse && !_raceMotionData)
    {
        const Asset<RaceData> commonHorse = GetStaticHorseData();
        if (commonHorse) _raceMotionData = commonHorse->MotionModeData.GetMotionData(key);
    }
    if (isHorse || _raceMotionData) return bool(_raceMotionData);
    Log::Error("Failed to bind motion.");
    _comboIndex = 0;
    _comboEndTime = Clock::Time();
    return false;
}

void Actor::RefreshEvents()
{
    if (!_motionController) return;
    _motionController->ClearEvents();
    _motionController->SetTarget(Ref(*this));
    const std::shared_ptr<const RaceMotionData>& motion = _raceMotionData;
    if (!motion) return;
    const auto add = [&](const MotionEventData& event) { // the events keep the motion's data alive
        _motionController->AddEvent(std::shared_ptr<const MotionEventData>(motion, &event), motion->Type, motion->Name);
    };
    for (const auto& event : motion->MotionEventDataList)
        add(*event);
    for (const SoundData& sound : motion->SoundDataList)
        add(sound);
}

bool Actor::CanStartMotion(EnumAnimationName motion) const
{
    const bool isFall = motion == NAME_DAMAGE_FLYING || motion == NAME_DAMAGE_FLYING_BACK;
    if (_isDead) return isFall || motion == NAME_DEAD || motion == NAME_DEAD_BACK;
    const bool isHurt = isFall || motion == NAME_DAMAGE || motion == NAME_DAMAGE_BACK;
    const bool runsOn = IsMoving() && !_isMain; // hits stop only the local player's character
    return !isHurt || !runsOn;
}

// Reports the movement that ends with the current motion, or that begins with the new one.
void Actor::ReportMotionChange(EnumAnimationName motion, uint32_t skill)
{
    if (IsUsingSkill()) OnStop();
    if (IsStandUpMotion()) OnStop(); // reports where the fall has ended
    if (!IsMoving())
    {
        if (motion == NAME_RUN || skill == MovingSkill) OnMove();
        return;
    }
    const bool goesOn = motion == NAME_WALK || motion == NAME_RUN || skill == MovingSkill;
    if (!goesOn) OnStop();
}

// Starts a motion of the actor and its horse. Returns the chosen variant, or nothing if the motion can't start.
MotionKey Actor::SetMotion(MotionKey key, float blendTime, bool isLoop, float speedRatio, uint32_t skill)
{
    key = GetRandomMotionKey(key);
    if (!CanStartMotion(key.Name())) return {};
    ReportMotionChange(key.Name(), skill);
    _isHiding = false;
    EndEffect(_fishingEffect);

    constexpr bool IsHorse = false;
    const int32_t loopCount = isLoop ? 0 : 1;
    const bool isBound = BindMotionData(key, IsHorse);
    RefreshEvents();
    ActorGraphic::SetMotion(key, blendTime, loopCount, speedRatio, IsHorse);
    if (_horse)
    {
        const bool keepsGalloping = isBound && _raceMotionData->LoopCount == 0 && key.Name() == NAME_HORSE_WILD_ATTACK;
        _horse->SetHorseMotion(key, blendTime, keepsGalloping ? 0 : loopCount, speedRatio);
    }
    if (_motionController && _motionController->CurrentAnimation())
    {
        // SetCurrentMotion() sets both times again, except for a motion that has a clip but no data.
        _motion.StartTime = Clock::Time();
        _motion.EndTime =
            _motion.StartTime + PlayingTime(_motionController->CurrentClipLength(), speedRatio) - EndsEarly;
        HideWeaponTrace();
    }
    if (!isBound) return key;

    _motion.LoopCount = _raceMotionData->LoopCount;
    if (_raceMotionData->IsAttackingMotion)
    {
        ClearHitData();
        ShowWeaponTrace();
    }
    if (_comboIndex != 0 && !_raceMotionData->IsComboMotion)
    {
        _comboIndex = 0;
        _comboEndTime = Clock::Time();
    }
    return key;
}

// Plays the horse's version of its rider's motion. Loops if `loopCount` is 0.
void Actor::SetHorseMotion(const MotionKey& riderKey, float blendTime, int32_t loopCount, float speedRatio)
{
    constexpr bool IsHorse = true;
    const MotionKey key(uint32_t(_motionMode), riderKey.Index, riderKey.Type);
    _motion.MotionType = loopCount ? MOTION_TYPE_ONCE : MOTION_TYPE_LOOP;
    _motion.MotionKey = key;
    BindMotionData(key, IsHorse);
    RefreshEvents();
    ActorGraphic::SetMotion(key, blendTime, loopCount, speedRatio, IsHorse);
}

// Describes the motion that has just been started. Its loop count stays.
void Actor::SetCurrentMotion(EnumMotionPushType type, const MotionKey& key, double start, float blendTime,
                             float speedRatio, uint32_t skill)
{
    _motion.MotionType = type;
    _motion.MotionKey = key;
    _motion.StartTime = start;
    _motion.EndTime = start + PlayingTime(GetMotionDuration(), speedRatio) - EndsEarly;
    _motion.BlendTime = blendTime;
    _motion.SpeedRatio = speedRatio;
    _motion.Skill = skill;
}

bool Actor::InterceptMotion(EnumMotionPushType type, EnumAnimationName motion, float blendTime, uint32_t skill,
                            float speedRatio)
{
    const MotionKey requested = _raceData ? _raceData->GetMotionKey(_motionMode, motion) : MotionKey();
    if (!requested)
    {
        if (!_raceData)
            Log::Warning("InterceptMotion(pushType={}, motion={}, blendTime={}) - _raceData=null", EnumName(type),
                         EnumName(motion), blendTime);
        else
            Log::Warning("InterceptMotion(pushType={}, motion={}, motionMode={} blendTime={}) - GetMotionKey(!!! out "
                         "motionKey !!!) ERROR",
                         EnumName(type), EnumName(motion), EnumName(_motionMode), blendTime);
        return false;
    }
    ClearMotion();
    const MotionKey key = SetMotion(requested, blendTime, type == MOTION_TYPE_LOOP, speedRatio, skill);
    if (!key) return false;
    if (_flyEventHandler && IsNeedFlyTargetMotion()) _flyEventHandler->OnSetFlyTarget();
    if (!_raceMotionData) return false;
    SetCurrentMotion(type, key, Clock::Time(), blendTime, speedRatio, skill);
    return true;
}

bool Actor::InterceptOnceMotion(EnumAnimationName motion, float blendTime, uint32_t skill, float speedRatio)
{
    return InterceptMotion(MOTION_TYPE_ONCE, motion, blendTime, skill, speedRatio);
}

bool Actor::InterceptLoopMotion(EnumAnimationName motion, float blendTime)
{
    return InterceptMotion(MOTION_TYPE_LOOP, motion, blendTime, 0, 1);
}

void Actor::SetLoopMotion(EnumAnimationName motion, float blendTime, float speedRatio)
{
    const MotionKey requested = _raceData ? _raceData->GetMotionKey(_motionMode, motion) : MotionKey();
    if (!requested) return;
    ClearMotion();
    const MotionKey key = SetMotion(requested, blendTime, true, speedRatio, 0);
    if (!key) return;
    SetCurrentMotion(MOTION_TYPE_LOOP, key, Clock::Time(), blendTime, speedRatio, 0);
    _motion.EndTime = _motion.StartTime + GetMotionDuration() - EndsEarly; // only matters for a wait, whose speed is 1
}

void Actor::ClearMotion()
{
    _motionQueue.clear();
    _motion.MotionType = MOTION_TYPE_NONE;
    _motion.LoopCount = 0;
    _motion.Skill = 0;
}

void Actor::Stop(float blendingTime)
{
    ClearMotion();
    SetLoopMotion(NAME_WAIT, blendingTime);
}

void Actor::Move()
{
    if (!_isWalking) _fadeGroup->LastThreat = Clock::Time(); // enemies walk until they have noticed somebody
    SetLoopMotion(_isWalking || IsWearingDress() ? NAME_WALK : NAME_RUN, MoveBlendTime, _moveSpeed);
}

void Actor::SetRunMode()
{
    _isWalking = false;
    if (GetMotionName() == NAME_WALK) SetLoopMotion(NAME_RUN, MoveBlendTime, _moveSpeed);
}

void Actor::SetWalkMode()
{
    _isWalking = true;
    if (GetMotionName() == NAME_RUN) SetLoopMotion(NAME_WALK, MoveBlendTime, _moveSpeed);
}

// ---- queued motions

double Actor::GetLastMotionTime(float blendTime) const
{
    if (!_motionQueue.empty()) return _motionQueue.back().StartTime + _motionQueue.back().Duration - blendTime;
    return _motion.MotionType == MOTION_TYPE_ONCE ? _motion.EndTime - blendTime : Clock::Time();
}

bool Actor::PushMotion(EnumMotionPushType type, EnumAnimationName motion, float blendTime, float speedRatio)
{
    const MotionKey key = _raceData ? _raceData->GetMotionKey(_motionMode, motion) : MotionKey();
    if (!key) return false;
    _motionQueue.push_back(
        {.MotionType = type,
         .StartTime = GetLastMotionTime(blendTime),
         .BlendTime = blendTime,
         .Duration = GetMotionDuration(), // of the current motion; that of the queued one isn't known yet
         .SpeedRatio = speedRatio,
         .MotionKey = key});
    return true;
}
bool Actor::PushOnceMotion(EnumAnimationName motion, float blendTime, float speedRatio)
{
    return PushMotion(MOTION_TYPE_ONCE, motion, blendTime, speedRatio);
}
bool Actor::PushLoopMotion(EnumAnimationName motion, float blendTime, float speedRatio)
{
    return PushMotion(MOTION_TYPE_LOOP, motion, blendTime, speedRatio);
}
}
