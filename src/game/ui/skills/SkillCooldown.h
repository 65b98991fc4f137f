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
        const float duration = player.GetSkillCoolTime(skillSlot);
        const float remaining = duration - player.GetSkillElapsedCoolTime(skillSlot);
        Host()->SetActive(remaining > 0);
        if (remaining <= 0) return false;
        _inner->SetFill(remaining / duration);
        _outer->SetFill(remaining / duration);
        _seconds->SetText(fmt::format("{:.1f}", remaining));
        return true;
    }
    void Widgets(auto&& bind)
    {
        bind("Inner", _inner);
        bind("Outer", _outer);
        bind("Seconds", _seconds);
    }

private:
    Ref<Image> _inner, _outer; // the cover and its ring
    Ref<Label> _seconds;
};
}
