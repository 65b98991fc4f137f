#include "actors/Actor.h"
#include "core/Log.h"
#include "drawing/InSight.h"
#include "runtime/Clock.h"

// How attacks begin and follow each other, and what an actor may do meanwhile.
namespace GameMain
{
using enum EnumMotionPushType;

// ---- combos

int32_t Actor::GetCurrentComboType() const { return IsHandMode() || IsBowMode() || _horse ? 0 : _comboType; }

bool Actor::RestsAfterCombo() const
{
    constexpr double Rest = 0.05; // seconds between two combos, at normal speed
    return _comboIndex == 0 && (Clock::Time() - _comboEndTime) * double(_atkSpd) <= Rest;
}

bool Actor::InputComboAttackCommand(float direction)
{
    _atkDirRot = direction;
    if (_isPreInput) return false;
    const float elapsed = GetAttackingElapsedTime();
    const auto begin = [this](bool isDue) {
        if (isDue) RunNextCombo();
        return isDue;
    };
    if (_comboIndex == 0) return begin(!RestsAfterCombo());
    if (!_raceMotionData) return false;
    if (!_raceMotionData->IsComboMotion) return begin(elapsed > 0.9f * _raceMotionData->MotionDuration);

    const ComboInputData& input = _raceMotionData->ComboInputData;
    if (elapsed > input.NextComboTime && elapsed <= input.InputEndTime) return begin(true);
    if (elapsed > input.InputEndTime)
        _isNextPreInput = _isNextPreInput || IsBowMode();
    else if (elapsed > input.InputStartTime)
        _isPreInput = true;
    return false;
}

void Actor::ComboProcess()
{
    if (_comboIndex == 0)
    {
        _isPreInput = false;
        if (!IsUsingSkill() && std::exchange(_isNextPreInput, false)) RunNextCombo();
        return;
    }
    if (!_raceMotionData) return ClearCombo();
    if (!_isPreInput || GetAttackingElapsedTime() <= _raceMotionData->ComboInputData.NextComboTime) return;
    RunNextCombo();
    _isPreInput = false;
}

void Actor::RunNextCombo()
{
    const size_t step = size_t(_comboIndex++);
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
    ComboAttack((*combo)[step], _atkDirRot, 0.1f);
    if (step + 1 == combo->size() && _horse) _comboIndex = 1; // the next combo of a rider begins with its second attack
}

void Actor::ComboAttack(EnumAnimationName motion, float rotation, float blendTime)
{
    SetAdvancingRotation(rotation);
    BlendRotation(rotation, 0);
    if (!InterceptMotion(MOTION_TYPE_ONCE, motion, blendTime, 0, _atkSpd)) return;
    OnAttack(motion);
    _atkPixelPosition = _pixelPosition;
}

void Actor::ClearCombo()
{
    _comboIndex = 0;
    _comboEndTime = Clock::Time();
    _isPreInput = false;
    _raceMotionData = {};
}

// ---- single attacks

bool Actor::CanInputNormalAttackCommand() const
{
    return IsWaiting() || (IsNormalAttacking() && GetAttackingElapsedTime() > 0.9f * _raceMotionData->MotionDuration);
}

void Actor::InputNormalAttackCommand(float direction)
{
    if (!CanInputNormalAttackCommand()) return;
    _atkDirRot = direction;
    NormalAttack(direction, 0.15f);
}

bool Actor::NormalAttack(float direction, float blendTime)
{
    const std::optional<EnumAnimationName> motion = _raceData ? _raceData->GetNormalAttack(_motionMode) : std::nullopt;
    if (!motion) return false;
    BlendRotation(direction, blendTime);
    SetAdvancingRotation(direction);
    if (!InterceptMotion(MOTION_TYPE_ONCE, *motion, 0.1f, 0, _atkSpd)) return false;
    OnAttack(*motion);
    _atkPixelPosition = _pixelPosition;
    return true;
}

void Actor::OnAttack(EnumAnimationName motion)
{
    _body->LastThreat = Clock::Time();
    if (_actorEvent) _actorEvent->OnAttack({_pixelPosition, _rotEnd}, uint32_t(motion));
}

// ---- what it may do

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
    constexpr std::pair<EnumAnimationName, EnumAnimationName> Locked[] = {
        {NAME_NORMAL_ATTACK, NAME_COMBO_ATTACK_8},
        {NAME_FISHING_THROW, NAME_FISHING_FAIL},
        {NAME_SPECIAL_1, NAME_SPECIAL_6},
        {NAME_CLAP, NAME_CHEERS_2},
        {NAME_KISS_WITH_WARRIOR, NAME_KISS_WITH_WOLFMAN},
        {NAME_FRENCH_KISS_WITH_WARRIOR, NAME_FRENCH_KISS_WITH_WOLFMAN},
        {NAME_SLAP_HIT_WITH_WARRIOR, NAME_SLAP_HIT_WITH_WOLFMAN},
        {NAME_SLAP_HURT_WITH_WARRIOR, NAME_DANCE_6},
        {NAME_CONGRATULATION, NAME_JOY},
    };
    const EnumAnimationName motion = GetMotionName();
    if (motion >= NAME_SKILL && motion < NAME_SKILL_END) return !CanCancelSkill();
    return std::ranges::any_of(Locked,
                               [motion](const auto& range) { return motion >= range.first && motion <= range.second; });
}

bool Actor::CanFishing() const
{
    const EnumAnimationName motion = GetMotionName();
    return CanAct() && (motion == NAME_WAIT || motion == NAME_WALK || motion == NAME_RUN);
}
}
