#pragma once
#include "ui/Graphic.h"
#include "ui/Group.h"
#include "ui/Tween.h"

// Shortcuts for the tweens that screens need most. For other values use Tween::Run.
namespace Platform
{
inline Tween TweenAlpha(Ref<Group> group, float goal, float seconds)
{
    return Tween::Run(
        *group, [group] { return group->Alpha; }, goal, seconds, [group](float alpha) { group->Alpha = alpha; });
}
inline Tween TweenAlpha(Ref<Graphic> graphic, float goal, float seconds)
{
    return Tween::Run(
        *graphic, [graphic] { return graphic->Alpha(); }, goal, seconds,
        [graphic](float alpha) { graphic->SetAlpha(alpha); });
}
}
