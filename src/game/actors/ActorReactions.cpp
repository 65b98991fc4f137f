#include "actors/Actor.h"
#include "actors/Effects.h"
#include "core/Log.h"
#include "drawing/InSight.h"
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
        victim._physicsObject.IncreaseExternalForce(victim._position, attack.ExternalForce);
    }
    if (skill != 0 || _isMain) victim._invisibleTime = Clock::Time() + double(attack.InvisibleTime);
    _delay = victim._delay = attack.StiffenTime;
    ShowHitEffects(victim);

    if (victim.IsStone() || victim.IsDoor())
        HitStone(victim);
    else if (victim.IsBuilding())
    {
    }
    else if (attack.HittingType == HIT_TYPE_GOOD || victim._isResistFallen)
        HitGood(victim);
    else if (attack.HittingType == HIT_TYPE_GREAT)
        HitGreate(victim);
    else
        Log::Error("ProcessAttackSuccess: Unknown AttackingData.HittingType {0}.", int32_t(attack.HittingType));
    OnHit(skill, victim, isSendPacket);
    _hitPositionList.push_back(hitPosition);
}

void Actor::ShowHitEffects(Actor& victim) const
{
    constexpr float OfOthers = 0.5f; // size of other attackers' effects: the player's own stand out in a crowd
    const glm::vec3 way = victim._position - _position;
    if (victim.IsDoor() || victim.IsBuilding())
    {
        constexpr float Before = 0.3f; // units from the attacker, on the near side of the victim
        const float length = glm::length(way);
        const glm::vec3 at = _position + (length < 0.00001f ? glm::vec3(0) : way / length) * Before;
        if (!_battleHitEffectName.empty()) ShowEffect(_battleHitEffectName, at, {1, 0, 0, 0}, true);
        return;
    }
    const float yaw = std::atan2(-way.x, way.z);
    const glm::quat turn = glm::angleAxis(yaw, glm::vec3(0, 1, 0));
    if (const auto flash = _battleHitEffectName.empty()
                               ? Ref<IParticleEffect>()
                               : ShowEffect(_battleHitEffectName, victim._position, turn, true);
        flash && !_isMain)
        flash->SetTRS(victim._position, turn, OfOthers);
    if (!_battleAttachEffectName.empty()) victim.AttachEffect(PART_MAIN, "", _battleAttachEffectName, glm::vec3(0));
}

bool Actor::IsFacing(const Actor& other) const { return std::cos(glm::radians(_curRotation - other._curRotation)) < 0; }

void Actor::HitStone(Actor& victim)
{
    if (victim._isStun)
        victim.DieEnd();
    else
        victim.FlashHighlight();
}

void Actor::HitGood(Actor& victim) const
{
    if (victim.IsKnockDown()) return;
    if (victim._isStun) return victim.DieEnd();
    victim.FlashHighlight();
    if (victim.IsLock()) return;
    if ((!IsFacing(victim) && victim.InterceptOnceMotion(NAME_DAMAGE_BACK, 0.1f, 0, 1)) ||
        victim.InterceptOnceMotion(NAME_DAMAGE, 0.1f, 0, 1))
        victim.PushLoopMotion(NAME_WAIT, 0.1f, 1);
}

void Actor::HitGreate(Actor& victim) const
{
    if (victim.IsKnockDown() || victim.IsStandUpMotion()) return;
    victim.FlashHighlight();
    if (victim.IsUsingSkill()) return;
    const bool fallsForward = !IsFacing(victim) && victim.InterceptOnceMotion(NAME_DAMAGE_FLYING_BACK, 0.1f, 0, 1);
    const bool falls = fallsForward || victim.InterceptOnceMotion(NAME_DAMAGE_FLYING, 0.1f, 0, 1);
    if (victim._isStun)
        victim._isRealDead = true;
    else if (falls)
    {
        victim.PushOnceMotion(fallsForward ? NAME_STAND_UP_BACK : NAME_STAND_UP, 0.1f, 1);
        victim.PushLoopMotion(NAME_WAIT, 0.1f, 1);
    }
}

// ---- outline

Ref<Outline> Actor::Highlight()
{
    if (_highlightEffect || !API::RemoteConfig::Instantiated() ||
        !API::RemoteConfig::Instance().GetCurrentServer().HighlightEffect)
        return _highlightEffect;
    _highlightEffect = Host()->Add<Outline>();
    if (!_highlightEffect) return nullptr;
    constexpr uint8_t Weak = 64;
    _highlightEffect->Edge = _highlightEffect->Glow = IsEnemy() || IsStone() ? Colour(255, 0, 0, Weak)
                                                      : IsPC()               ? Colour(255, 255, 0, Weak)
                                                                             : Colour(0, 255, 0, Weak);
    _highlightEffect->IgnoredLayer = Layer_Entity_BlobShadow;
    if (_horse) _highlightEffect->Mount = _horse->Host();
    return _highlightEffect;
}

void Actor::SetHighlight(bool isShown)
{
    _body->IsSought = isShown; // a highlighted actor stays in sight
    if (const Ref<Outline> light = isShown || _highlightEffect ? Highlight() : nullptr) light->IsShown = isShown;
}

void Actor::FlashHighlight()
{
    if (const Ref<Outline> light = Highlight()) light->Flash();
}
}
