#include "actors/Actor.h"
#include "core/Log.h"
#include "drawing/OcclusionFader.h"
#include "runtime/Clock.h"

// How attacks begin and follow each other, and what an actor may do meanwhile. A combo is a series of attacks; each of
// them is a step.
namespace GameMain
{
static constexpr uint32_t NoSkill = 0;
static constexpr float AlmostOver = 0.9f; // fraction of an attack after which another one can interrupt it

// ---- combos

int32_t Actor::GetCurrentComboType() const { return IsHandMode() || IsBowMode() || _horse ? 0 : _comboType; }

bool Actor::IsPausingAfterCombo() const
{
    constexpr double Pause = 0.05; // seconds between two combos, at normal speed
    return _comboIndex == 0 && (Clock::Time() - _comboEndTime) * double(_attackSpeed) <= Pause;
}

bool Actor::InputComboAttackCommand(float direction)
{
    _attackDirection = direction;
    if (_isNextStepQueued) return false;
    if (CanBeginComboStep())
    {
        RunNextComboStep();
        return true;
    }
    QueueComboStep();
    return false;
}

bool Actor::CanBeginComboStep() const
{
    if (_comboIndex == 0) return !IsPausingAfterCombo();
    if (!_raceMotionData) return false;
    const float elapsed = GetAttackingElapsedTime();
    if (!_raceMotionData->IsComboMotion) return elapsed > AlmostOver * _raceMotionData->MotionDuration;
    const ComboInputData& input = _raceMotionData->ComboInputData;
    return elapsed > input.NextComboTime && elapsed <= input.InputEndTime;
}

// Remembers an attack that was requested while the current step can't be interrupted. Too early requests are dropped,
// and after the input time all but those of a bow.
void Actor::QueueComboStep()
{
    if (_comboIndex == 0 || !_raceMotionData || !_raceMotionData->IsComboMotion) return;
    const ComboInputData& input = _raceMotionData->ComboInputData;
    const float elapsed = GetAttackingElapsedTime();
    if (elapsed <= input.InputStartTime) return;
    if (elapsed <= input.InputEndTime)
        _isNextStepQueued = true;
    else if (IsBowMode())
        _isNextComboQueued = true;
}

void Actor::ComboProcess()
{
    if (_comboIndex == 0)
    {
        _isNextStepQueued = false;
        if (!_isNextComboQueued || IsUsingSkill()) return;
        _isNextComboQueued = false;
        RunNextComboStep();
        return;
    }
    if (!_raceMotionData) return ClearCombo();
    if (!_isNextStepQueued || GetAttackingElapsedTime() <= _raceMotionData->ComboInputData.NextComboTime) return;
    RunNextComboStep();
    _isNextStepQueued = false;
}

void Actor::RunNextComboStep()
{
    const size_t step = size_t(_comboIndex);
    ++_comboIndex;
    const int32_t type = GetCurrentComboType();
    const std::vector<EnumAnimationName>* combo =
        _raceData ? _raceData->GetComboData(_motionMode, uint32_t(type)) : nullptr;
    if (!combo)
        return Log::Warning("RunNextCombo(ComboType={}, ComboIndex={}) - _raceData.GetComboData(motionMode={}) == NULL",
                            type, step + 1, EnumName(_motionMode));
    if (step >= combo->size())
        return Log::Warning("RunNextCombo(ComboType={}, ComboIndex={}) - (comboArrayIndex={}) >= "
                            "(comboData.ComboIndex.Count={})) == NULL",
                            type, step + 1, step, combo->size());
    // The last attack doesn't count as a combo motion. Starting it ends the combo: SetMotion() sets _comboIndex to 0.
    ComboAttack((*combo)[step], _attackDirection, MotionBlendTime);
    const bool isLastStep = step + 1 == combo->size();
    if (isLastStep && _horse) _comboIndex = 1; // a rider's next combo begins with its second attack
}

void Actor::ComboAttack(EnumAnimationName motion, float rotation, float blendTime)
{
    SetAdvancingRotation(rotation);
    BlendRotation(rotation, 0);
    if (!InterceptOnceMotion(motion, blendTime, NoSkill, _attackSpeed)) return;
    OnAttack(motion);
    _attackPosition = _pixelPosition;
}

void Actor::ClearCombo()
{
    _comboIndex = 0;
    _comboEndTime = Clock::Time();
    _isNextStepQueued = false;
    _raceMotionData = {}; // the attack that is still shown no longer hits or blocks other actions
}

// ---- single attacks

bool Actor::CanInputNormalAttackCommand() const
{
    if (IsWaiting()) return true;
    return IsNormalAttacking() && GetAttackingElapsedTime() > AlmostOver * _raceMotionData->MotionDuration;
}

void Actor::InputNormalAttackCommand(float direction)
{
    if (!CanInputNormalAttackCommand()) return;
    _attackDirection = direction;
    constexpr float TurnTime = 0.15f; // seconds
    NormalAttack(direction, TurnTime);
}

bool Actor::NormalAttack(float direction, float blendTime)
{
    const std::optional<EnumAnimationName> motion = _raceData ? _raceData->GetNormalAttack(_motionMode) : std::nullopt;
    if (!motion) return false;
    BlendRotation(direction, blendTime);
    SetAdvancingRotation(direction);
    if (!InterceptOnceMotion(*motion, MotionBlendTime, NoSkill, _attackSpeed)) return false;
    OnAttack(*motion);
    _attackPosition = _pixelPosition;
    return true;
}

void Actor::OnAttack(EnumAnimationName motion)
{
    _fadeGroup->LastThreat = Clock::Time();
    if (_actorEvent) _actorEvent->OnAttack({_pixelPosition, _targetRotation}, uint32_t(motion));
}

// ---- what the actor may do

bool Actor::IsNormalAttacking() const
{
    return _raceMotionData && _raceMotionData->IsAttackingMotion &&
           _raceMotionData->MotionAttackData.MotionType == MOTION_TYPE_NORMAL;
}

// Also true during the last attack of a combo, although the combo has ended by then, and during skills that swing a
// weapon.
bool Actor::IsAttacking() const
{
    return _comboIndex != 0 || (_raceMotionData && _raceMotionData->IsAttackingMotion) || IsSplashAttacking();
}

bool Actor::IsLock() const
{
    struct MotionRange
    {
        EnumAnimationName First, Last;
    };
    constexpr MotionRange Locked[] = {
        {NAME_NORMAL_ATTACK, NAME_COMBO_ATTACK_8},
        {NAME_FISHING_THROW, NAME_FISHING_FAIL},
        {NAME_SPECIAL_1, NAME_SPECIAL_6},
        {NAME_CLAP, NAME_CHEERS_2},
        // The names are one off: see IsActEmotion(). The emotions with a warrior, NAME_KISS_START and the like, can be
        // interrupted.
        {NAME_KISS_WITH_WARRIOR, NAME_KISS_WITH_WOLFMAN},
        {NAME_FRENCH_KISS_WITH_WARRIOR, NAME_FRENCH_KISS_WITH_WOLFMAN},
        {NAME_SLAP_HIT_WITH_WARRIOR, NAME_SLAP_HIT_WITH_WOLFMAN},
        {NAME_SLAP_HURT_WITH_WARRIOR, NAME_DANCE_6},
        {NAME_CONGRATULATION, NAME_JOY},
    };
    const EnumAnimationName motion = GetMotionName();
    if (motion >= NAME_SKILL && motion < NAME_SKILL_END) return !CanCancelSkill();
    return std::ranges::any_of(
        Locked, [motion](const MotionRange& range) { return motion >= range.First && motion <= range.Last; });
}

bool Actor::CanFishing() const
{
    const EnumAnimationName motion = GetMotionName();
    return CanAct() && (motion == NAME_WAIT || motion == NAME_WALK || motion == NAME_RUN);
}
}
