#pragma once
#include "drawing/Ribbon.h"
#include "races/Motions.h"

namespace GameMain
{
using namespace VuriZaz;
class Actor;

// Shows the way of a weapon through the air, from grip to tip, once plain and once shimmering, while its actor attacks.
class WeaponTraceComponent final : public Component
{
public:
    static constexpr float LifeTime = 0.18f; // seconds; what is older has faded

    void SetInstance(Ref<Actor> actor, EnumPart part); // on the weapon's model
    void Show() { SetDrawn(true); }
    void Hide() { SetDrawn(false); }
    void Destroyed() override;

private:
    void SetDrawn(bool isDrawn);
    Ref<Actor> _actor;
    EnumPart _part = PART_WEAPON;
    Ref<Trail> _trail, _trail2;
};
}
