#include "actors/Actor.h"
#include "actors/Effects.h"
#include "core/Log.h"
#include "core/MathExtensions.h"
#include "drawing/OcclusionFader.h"
#include "drawing/Outline.h"
#include "runtime/Clock.h"
#include "webapi/RemoteConfig.h"

// The effects of a hit on the attacker and the victim.
namespace GameMain
{
void Actor::OnHit(uint32_t skill, IActor& victim, bool isSendPacket)
{
    if (_actorEvent) _actorEvent->OnHit(skill, victim, isSendPacket);
}

void Actor::ProcessDataAttackSuccess(const AttackData& attack, Actor& victim, glm::vec3 hitPosition, uint32_t skill,
                                     bool isSendPacket)
{
    if (attack.HittingType == HIT_TYPE_NONE) return;
    if (attack.ExternalForce > 0 && CanPushDestActor(victim))
    {
        PushCircle(victim);
        victim._physicsObject.IncreaseExternalForce(victim._shownPosition, attack.ExternalForce);
    }
    // Normal hits of others don't protect the victim; otherwise the local player's own hits would miss it. The
    // protection ends with this attack, so that the next one hits.
    if (skill != 0 || _isMain)
        victim._hitProtectionEnd = std::min(Clock::Time() + double(attack.InvisibleTime), _motion.EndTime);
    _hitStop = victim._hitStop = attack.StiffenTime;
    ShowHitEffects(victim);
    ReactToHit(attack, victim);
    OnHit(skill, victim, isSendPacket);
    _hitPositionList.push_back(hitPosition);
}

void Actor::ReactToHit(const AttackData& attack, Actor& victim) const
{
    if (victim.IsStone() || victim.IsDoor())
        HitStone(victim);
    else if (victim.IsBuilding()) // doesn't react
        return;
    else if (attack.HittingType == HIT_TYPE_GOOD || victim._isResistFallen)
        HitGood(victim);
    else if (attack.HittingType == HIT_TYPE_GREAT)
        HitGreat(victim);
    else
        Log::Error("ProcessAttackSuccess: Unknown AttackingData.HittingType {0}.", int32_t(attack.HittingType));
}

void Actor::ShowHitEffects(Actor& victim) const
{
    const glm::vec3 offset = victim._shownPosition - _shownPosition;
    if (victim.IsDoor() || victim.IsBuilding()) // too large for an effect in their middle
    {
        constexpr float DistanceFromAttacker = 0.3f; // metres
        if (!_battleHitEffectName.empty())
            PlayEffect(_battleHitEffectName, _shownPosition + NormalizedOrZero(offset) * DistanceFromAttacker);
        return;
    }
    if (!_battleHitEffectName.empty())
    {
        constexpr float ScaleForOthers = 0.5f; // the local player's own hits stand out in a crowd
        const glm::quat rotation = glm::angleAxis(std::atan2(-offset.x, offset.z), glm::vec3(0, 1, 0));
        const Ref<IParticleEffect> effect = PlayEffect(_battleHitEffectName, victim._shownPosition, rotation);
        if (effect && !_isMain) effect->SetTRS(victim._shownPosition, rotation, ScaleForOthers);
    }
    if (!_battleAttachEffectName.empty()) victim.AttachEffect(PART_MAIN, "", _battleAttachEffectName, glm::vec3(0));
}

// Returns whether the two look in opposite directions, so that a hit comes from the front.
bool Actor::IsFacing(const Actor& other) const
{
    return std::cos(glm::radians(_currentRotation - other._currentRotation)) < 0;
}

void Actor::HitStone(Actor& victim)
{
    if (victim._isStunned)
        victim.DieEnd();
    else
        victim.FlashHighlight();
}

void Actor::HitGood(Actor& victim) const // a light hit: the victim flinches
{
    if (victim.IsKnockDown()) return;
    if (victim._isStunned) return victim.DieEnd();
    victim.FlashHighlight();
    if (victim.IsLock()) return;
    // Not every race has a motion for hits from behind.
    bool hasFlinched = !IsFacing(victim) && victim.InterceptOnceMotion(NAME_DAMAGE_BACK, MotionBlendTime);
    if (!hasFlinched) hasFlinched = victim.InterceptOnceMotion(NAME_DAMAGE, MotionBlendTime);
    if (hasFlinched) victim.PushLoopMotion(NAME_WAIT, MotionBlendTime);
}

void Actor::HitGreat(Actor& victim) const // a heavy hit: the victim falls
{
    if (victim.IsKnockDown() || victim.IsStandUpMotion()) return;
    victim.FlashHighlight();
    if (victim.IsUsingSkill()) return; // even if it is stunned: then a light hit or the server kills it
    const bool fallsForward = !IsFacing(victim) && victim.InterceptOnceMotion(NAME_DAMAGE_FLYING_BACK, MotionBlendTime);
    const bool falls = fallsForward || victim.InterceptOnceMotion(NAME_DAMAGE_FLYING, MotionBlendTime);
    if (victim._isStunned)
        victim._isDead = true; // the fall is its death motion
    else if (falls)
    {
        victim.PushOnceMotion(fallsForward ? NAME_STAND_UP_BACK : NAME_STAND_UP, MotionBlendTime);
        victim.PushLoopMotion(NAME_WAIT, MotionBlendTime);
    }
}

// ---- outline

Ref<Outline> Actor::FindOrCreateOutline() // null if the server's settings forbid it
{
    if (_outline) return _outline;
    const bool isAllowed =
        API::RemoteConfig::Instantiated() && API::RemoteConfig::Instance().GetCurrentServer().HighlightEffect;
    if (!isAllowed) return nullptr;
    _outline = Host()->Add<Outline>();
    if (!_outline) return nullptr;
    constexpr uint8_t Opacity = 64;
    Colour colour(0, 255, 0, Opacity);
    if (IsEnemy() || IsStone())
        colour = Colour(255, 0, 0, Opacity);
    else if (IsPC())
        colour = Colour(255, 255, 0, Opacity);
    _outline->Edge = _outline->Glow = colour;
    _outline->IgnoredLayer = Layer_Entity_BlobShadow;
    if (_horse) _outline->Mount = _horse->Host();
    return _outline;
}

void Actor::SetHighlight(bool isShown)
{
    _fadeGroup->StaysVisible = isShown; // a highlighted actor stays in sight
    const Ref<Outline> outline = isShown ? FindOrCreateOutline() : _outline;
    if (outline) outline->IsShown = isShown;
}

void Actor::FlashHighlight()
{
    if (const Ref<Outline> outline = FindOrCreateOutline()) outline->Flash();
}
}
