#pragma once
#include "model/GamePlayer.h"
#include "ui/Image.h"
#include "ui/Label.h"

namespace GameMain
{
// Covers a skill during its cooldown, and shows the remaining seconds. Its layout is
// UserInterface/GUI/Character/SkillCooldown.
class SkillCooldown final : public Component
{
public:
    bool Show(uint32_t skillSlot) // updates the display; false if the skill is ready, which hides it
    {
        const GamePlayer& player = GamePlayer::Instance();
        const float length = player.GetSkillCoolTime(skillSlot),
                    left = length - player.GetSkillElapsedCoolTime(skillSlot);
        Host()->SetActive(left > 0);
        if (left <= 0) return false;
        _inner->SetFill(left / length);
        _outer->SetFill(left / length);
        _seconds->SetText(fmt::format("{:.1f}", left));
        return true;
    }
    void Widgets(auto&& bind)
    {
        bind("Inner", _inner);
        bind("Outer", _outer);
        bind("Seconds", _seconds);
    }

private:
    Ref<Image> _inner, _outer;
    Ref<Label> _seconds;
};
}
