#pragma once
#include "core/Words.h"
#include "ui/Clicks.h"

namespace GameMain
{
// The place of a button in the playing view. Until somebody gives it something to do it stays hidden, whoever shows it.
class ButtonPlace final : public Component
{
public:
    void SetAction(ClickAction action);
    void Activated() override;

private:
    bool _hasAction = false, _isWanted = false;
};
}
