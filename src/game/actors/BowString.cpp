#include "actors/BowString.h"
#include "actors/Actor.h"
#include "runtime/Clock.h"

namespace GameMain
{
namespace
{
constexpr double SecondsToNext = 0.2; // until the hand has another arrow
constexpr float Reach = 0.25f;        // units; a hand this near to the string's path holds it

void Stretch(const Ref<Object>& half, glm::vec3 to)
{
    const glm::vec3 way = to - half->LocalPosition();
    half->SetLocalRotation(LookRotation(way));
    half->SetLocalScale({1, 1, glm::length(way)});
}
}

void BowString::SetHolder(Ref<Actor> actor)
{
    _actor = actor;
    _upper = Host()->Find("StringUpper");
    _lower = Host()->Find("StringLower");
    _arrow = Host()->Find("Arrow");
}

void BowString::Release() { _loosed = Clock::Time(); }

bool BowString::HasArrow() const
{
    return _actor->IsBowMode() &&
           (_actor->HasMotionFlyEvent() || (_actor->IsWaiting() && !_actor->IsMountingHorse())) &&
           Clock::Time() - _loosed > SecondsToNext;
}

void BowString::LateUpdate(float)
{
    if (!_actor || !_upper || !_lower || !_arrow) return;
    if (!_bowHand) _bowHand = _actor->FindBoneTransform(PART_MAIN, "equip_left_hand");
    if (!_arrowHand) _arrowHand = _actor->FindBoneTransform(PART_MAIN, "equip_arrow");
    const bool hasArrow = _bowHand && _arrowHand && HasArrow();
    _arrow->SetActive(hasArrow);
    const glm::vec3 rest = (_upper->LocalPosition() + _lower->LocalPosition()) * 0.5f;
    glm::vec3 middle = rest;
    if (hasArrow)
    {
        const glm::vec3 hand = _bowHand->PointToLocal(_arrowHand->Position()), off = hand - rest;
        const bool isOnString = off.y > 0 && glm::length(glm::vec2(off.x, off.z)) < Reach + 0.6f * off.y;
        if (isOnString) middle = hand;
        const glm::vec3 tail = _bowHand->DirectionToLocal(_arrowHand->Forward()); // the hand bone points the other way
        _arrow->SetLocalPosition(hand);
        _arrow->SetLocalRotation(LookRotation(isOnString ? hand : tail));
    }
    Stretch(_upper, middle);
    Stretch(_lower, middle);
}
}
