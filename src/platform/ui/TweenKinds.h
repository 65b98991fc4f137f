#pragma once
#include "ui/Group.h"
#include "ui/Image.h"
#include "ui/Tween.h"

// The tweens that screens need most. Any other value: Tween::Run.
namespace Platform
{
inline Tween TweenAlpha(Ref<Group> group, float goal, float seconds)
{
    return Tween::Run(*group, [group] { return group->Alpha; }, goal, seconds, [group](float alpha) { group->Alpha = alpha; });
}
inline Tween TweenAlpha(Ref<Graphic> graphic, float goal, float seconds)
{
    return Tween::Run(*graphic, [graphic] { return graphic->Alpha(); }, goal, seconds, [graphic](float alpha) { graphic->SetAlpha(alpha); });
}
inline Tween TweenColour(Ref<Graphic> graphic, Colour goal, float seconds)
{
    return Tween::Run(*graphic, [graphic] { return graphic->CurrentColour(); }, goal, seconds, [graphic](Colour colour) { graphic->SetColour(colour); });
}
inline Tween TweenFill(Ref<Image> image, float goal, float seconds)
{
    return Tween::Run(*image, [image] { return image->Fill(); }, goal, seconds, [image](float fill) { image->SetFill(fill); });
}
inline Tween TweenPosition(Ref<Rectangle> place, glm::vec2 goal, float seconds)
{
    return Tween::Run(*place, [place] { return place->Position(); }, goal, seconds, [place](glm::vec2 at) { place->SetPosition(at); });
}
}
