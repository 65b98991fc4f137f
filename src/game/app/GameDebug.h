#pragma once
#include "core/Singleton.h"

namespace GameMain
{
// What the developers' drawers show.
class GameDebug : public Singleton<GameDebug>
{
public:
    bool IsDrawMapAttribute = false, IsDrawEntityCollider = false;
    void ToggleDrawMapAttribute() { IsDrawMapAttribute = !IsDrawMapAttribute; }
    void ToggleDrawEntityCollider() { IsDrawEntityCollider = !IsDrawEntityCollider; }
};
}
