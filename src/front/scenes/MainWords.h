#pragma once
#include "core/Words.h"
#include "ui/Clicks.h"

namespace GameMain
{
// A button of the HUD. It stays hidden until it has an action, even if it is activated before.
class ButtonPlace final : public Component
{
public:
    void SetAction(ClickAction action);
    void Activated() override;

private:
    bool _hasAction = false, _isWanted = false;
};
}
