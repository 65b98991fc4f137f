#pragma once
#include "runtime/Object.h"

namespace GameMain
{
using namespace Platform;
class Actor;

// The string of a bow and its arrow. The holder's right hand draws both.
class BowString final : public Component
{
public:
    void SetHolder(Ref<Actor> actor); // call on the bow's model
    void Release();                   // call when the arrow is shot
    void LateUpdate(float) override;

private:
    bool HasArrow() const;

    Ref<Actor> _actor;
    Ref<Object> _bowHand, _arrowHand, _upper, _lower, _arrow;
    double _loosed = -1;
};
}
