#pragma once
#include "core/Singleton.h"

namespace GameMain
{
// The switches of the developers' debug drawers.
class GameDebug : public Singleton<GameDebug>
{
public:
    bool IsDrawMapAttribute = false, IsDrawEntityCollider = false;
    void ToggleDrawMapAttribute() { IsDrawMapAttribute = !IsDrawMapAttribute; }
    void ToggleDrawEntityCollider() { IsDrawEntityCollider = !IsDrawEntityCollider; }
};
}
