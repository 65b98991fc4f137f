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
    void SetHolder(Ref<Actor> actor); // call it after adding the component to the bow's model
    void Release();                   // lets the string go, and hides the arrow for a moment
    void LateUpdate(float) override;

private:
    bool HasArrowInHand() const;

    Ref<Actor> _actor;
    Ref<Object> _bowHand, _arrowHand;       // bones of the actor
    Ref<Object> _upperString, _lowerString; // the two halves; their models are one unit long
    Ref<Object> _arrow;
    double _releaseTime = -1;
};
}
