#pragma once
#include "runtime/Object.h"

namespace GameMain
{
using namespace Platform;
class Actor;

// The string of a bow and the arrow on it, which its holder's right hand draws.
class BowString final : public Component
{
public:
    void SetHolder(Ref<Actor> actor); // on the bow's model
    void Loose();                     // the arrow has flown
    void LateUpdate(float) override;

private:
    bool HasArrow() const;

    Ref<Actor> _actor;
    Ref<Object> _bowHand, _arrowHand, _upper, _lower, _arrow;
    double _loosed = -1;
};
}
