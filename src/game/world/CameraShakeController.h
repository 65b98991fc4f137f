#pragma once
#include "core/Singleton.h"

namespace GameMain
{
// Shakes the view. This base class does nothing; the main camera's own controller replaces it.
class CameraShakeController : public SingletonBehaviour<CameraShakeController>
{
public:
    virtual void DoShake(float /*strength*/, float /*seconds*/, bool /*isBlurred*/ = false) {} // strength 1 is strong
    virtual void ShakeEnd() {}
};
}
