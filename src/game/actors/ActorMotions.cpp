#include "actors/Actor.h"
#include "actors/ActorMotionController.h"
#include "actors/Effects.h"
#include "core/Log.h"
#include "drawing/InSight.h"
#include "machine/Random.h"
#include "model/GameData.h"
#include "runtime/Clock.h"

// The start of a motion: its variant, events and clip.
namespace GameMain
{
using enum EnumMotionPushType;

static constexpr float EndsEarly = 0.15f; // seconds by which a motion counts as finished before its clip

static float DurationOf(float length, float speed) { return speed > 0 ? length / speed : 0; }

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
    int32_t drawn = Random::Int(0, 100);
    for (uint32_t i = 0; i < variants->size(); ++i)
        if ((drawn -= (*variants)[i].Percentage) < 0) return {key.Mode, key.Index, i};
    return key;
}

bool Actor::BindMotionData(const MotionKey& key, bool isHorse)
{
    if (!_raceData) return false;
    _raceMotionData = _raceData->MotionModeData.GetMotionData(key);
    if (!_raceMotionData && isHorse)
        if (const Asset<RaceData> common = GetStaticHorseData())
            _raceMotionData = common->MotionModeData.GetMotionData(key);
    if (_raceMotionData || isHorse) return bool(_raceMotionData);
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
    const auto& record = _raceMotionData;
    if (!record) return;
    const auto add = [&](const MotionEventData& event) { // the events keep the record alive
        _motionController->AddEvent(std::shared_ptr<const MotionEventData>(record, &event), record->Type, record->Name);
    };
    for (const auto& event : record->MotionEventDataList)
        add(*event);
    for (const SoundData& sound : record->SoundDataList)
        add(sound);
}

// Reports that a movement ends or begins. Returns true if the new motion must not start.
bool Actor::IsRefused(EnumAnimationName motion, uint32_t skill)
{
    const bool isFall = motion == NAME_DAMAGE_FLYING || motion == NAME_DAMAGE_FLYING_BACK;
    if (_isRealDead && !isFall && motion != NAME_DEAD && motion != NAME_DEAD_BACK) return true;
    if (IsUsingSkill()) OnStop();
    if (IsStandUpMotion()) OnStop();
    if (!IsMoving())
    {
        if (motion == NAME_RUN || skill == MovingSkill) OnMove();
        return false;
    }
    if (motion == NAME_WALK || motion == NAME_RUN) return false;
    const bool isHurt = isFall || motion == NAME_DAMAGE || motion == NAME_DAMAGE_BACK;
    if (isHurt && !_isMain) return true;
    if (skill != MovingSkill) OnStop();
    return false;
}

MotionKey Actor::SetMotion(MotionKey key, float blendTime, bool isLoop, float speedRatio, uint32_t skill)
{
    key = GetRandomMotionKey(key);
    if (IsRefused(key.Name(), skill)) return {};
    _isHiding = false;
    EndEffect(_fishingEffect);

    const int32_t loopCount = isLoop ? 0 : 1;
    const bool isBound = BindMotionData(key, false);
    RefreshEvents();
    ActorGraphic::SetMotion(key, blendTime, loopCount, speedRatio, false);
    if (_horse)
    {
        const bool gallopsOn = isBound && _raceMotionData->LoopCount == 0 && key.Name() == NAME_HORSE_WILD_ATTACK;
        _horse->SetHorseMotion(key, blendTime, gallopsOn ? 0 : loopCount, speedRatio);
    }
    if (_motionController && _motionController->CurrentAnimation())
    {
        _motion.StartTime = Clock::Time();
        _motion.EndTime =
            _motion.StartTime + DurationOf(_motionController->CurrentClipLength(), speedRatio) - EndsEarly;
        HideWeaponTrace();
    }
    if (isBound)
    {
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
    }
    return key;
}

// Plays the horse's version of its rider's motion.
void Actor::SetHorseMotion(const MotionKey& key, float blendTime, int32_t loopCount, float speedRatio)
{
    const MotionKey own(uint32_t(_motionMode), key.Index, key.Type);
    _motion.MotionType = loopCount ? MOTION_TYPE_ONCE : MOTION_TYPE_LOOP;
    _motion.MotionKey = own;
    BindMotionData(own, true);
    RefreshEvents();
    ActorGraphic::SetMotion(own, blendTime, loopCount, speedRatio, true);
}

void Actor::SetNode(EnumMotionPushType type, const MotionKey& key, double start, float blendTime, float speedRatio,
                    uint32_t skill)
{
    _motion.MotionType = type;
    _motion.MotionKey = key;
    _motion.StartTime = start;
    _motion.EndTime = start + DurationOf(GetMotionDuration(), speedRatio) - EndsEarly;
    _motion.BlendTime = blendTime;
    _motion.SpeedRatio = speedRatio;
    _motion.Skill = skill;
}

bool Actor::InterceptMotion(EnumMotionPushType type, EnumAnimationName motion, float blendTime, uint32_t skill,
                            float speedRatio)
{
    const MotionKey wanted = _raceData ? _raceData->GetMotionKey(_motionMode, motion) : MotionKey();
    if (!wanted)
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
    const MotionKey key = SetMotion(wanted, blendTime, type == MOTION_TYPE_LOOP, speedRatio, skill);
    if (!key) return false;
    if (_flyEventHandler && IsNeedFlyTargetMotion()) _flyEventHandler->OnSetFlyTarget();
    if (!_raceMotionData) return false;
    SetNode(type, key, Clock::Time(), blendTime, speedRatio, skill);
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
    const MotionKey wanted = _raceData ? _raceData->GetMotionKey(_motionMode, motion) : MotionKey();
    if (!wanted) return;
    ClearMotion();
    const MotionKey key = SetMotion(wanted, blendTime, true, speedRatio, 0);
    if (!key) return;
    SetNode(MOTION_TYPE_LOOP, key, Clock::Time(), blendTime, speedRatio, 0);
    _motion.EndTime = _motion.StartTime + GetMotionDuration() - EndsEarly; // regardless of the speed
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
    SetLoopMotion(NAME_WAIT, blendingTime, 1);
}

void Actor::Move()
{
    if (!_isWalking) _body->LastThreat = Clock::Time(); // enemies walk until they have noticed somebody
    SetLoopMotion(_isWalking || IsWearingDress() ? NAME_WALK : NAME_RUN, 0.15f, _movSpd);
}

void Actor::SetRunMode()
{
    _isWalking = false;
    if (GetMotionName() == NAME_WALK) SetLoopMotion(NAME_RUN, 0.15f, _movSpd);
}

void Actor::SetWalkMode()
{
    _isWalking = true;
    if (GetMotionName() == NAME_RUN) SetLoopMotion(NAME_WALK, 0.15f, _movSpd);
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
    if (key)
        _motionQueue.push_back({type, GetLastMotionTime(blendTime), blendTime, GetMotionDuration(), speedRatio, key});
    return bool(key);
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
