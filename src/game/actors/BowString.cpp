#include "actors/BowString.h"
#include "actors/Actor.h"
#include "runtime/Clock.h"

namespace GameMain
{
namespace
{
void StretchTo(const Ref<Object>& half, glm::vec3 end)
{
    const glm::vec3 offset = end - half->LocalPosition();
    half->SetLocalRotation(LookRotation(offset));
    half->SetLocalScale({1, 1, glm::length(offset)});
}

// Returns whether the hand is so near to the string's path that it holds the string. Positions are relative to the bow,
// and the string is drawn along y. The farther the hand is back, the more it may be aside.
bool HoldsString(glm::vec3 hand, glm::vec3 stringAtRest)
{
    constexpr float MaxDistance = 0.25f, DistancePerDraw = 0.6f; // metres
    const glm::vec3 offset = hand - stringAtRest;
    return offset.y > 0 && glm::length(glm::vec2(offset.x, offset.z)) < MaxDistance + DistancePerDraw * offset.y;
}
}

void BowString::SetHolder(Ref<Actor> actor)
{
    _actor = actor;
    _upperString = Host()->Find("StringUpper");
    _lowerString = Host()->Find("StringLower");
    _arrow = Host()->Find("Arrow");
}

void BowString::Release() { _releaseTime = Clock::Time(); }

bool BowString::HasArrowInHand() const
{
    constexpr double SecondsToNextArrow = 0.2;
    const bool isShooting = _actor->HasMotionFlyEvent();
    const bool isReady = _actor->IsWaiting() && !_actor->IsMountingHorse(); // riders wait with empty hands
    return _actor->IsBowMode() && (isShooting || isReady) && Clock::Time() - _releaseTime > SecondsToNextArrow;
}

void BowString::LateUpdate(float)
{
    if (!_actor || !_upperString || !_lowerString || !_arrow) return;
    if (!_bowHand) _bowHand = _actor->FindBoneTransform(PART_MAIN, "equip_left_hand");
    if (!_arrowHand) _arrowHand = _actor->FindBoneTransform(PART_MAIN, "equip_arrow");
    const bool hasArrow = _bowHand && _arrowHand && HasArrowInHand();
    _arrow->SetActive(hasArrow);
    const glm::vec3 stringAtRest = (_upperString->LocalPosition() + _lowerString->LocalPosition()) * 0.5f;
    glm::vec3 middleOfString = stringAtRest;
    if (hasArrow)
    {
        const glm::vec3 hand = _bowHand->PointToLocal(_arrowHand->Position());
        const bool isOnString = HoldsString(hand, stringAtRest);
        if (isOnString) middleOfString = hand;
        // The arrow's model points along -z: from the hand to the grip of the bow, or as the hand bone does.
        const glm::vec3 towardsTail = isOnString ? hand : _bowHand->DirectionToLocal(_arrowHand->Forward());
        _arrow->SetLocalPosition(hand);
        _arrow->SetLocalRotation(LookRotation(towardsTail));
    }
    StretchTo(_upperString, middleOfString);
    StretchTo(_lowerString, middleOfString);
}
}
