#pragma once
#include "core/Singleton.h"

namespace GameMain
{
// Shakes what the player sees. As it stands here nothing shakes; the main camera's takes its place.
class CameraShakeController : public SingletonBehaviour<CameraShakeController>
{
public:
    virtual void DoShake(float /*amount*/, float /*seconds*/, bool /*isBlurred*/) {} // amount: 1 shakes strongly
    virtual void ShakeEnd() {}
};
}
