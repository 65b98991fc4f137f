#include "scenes/PreloadingUI.h"

namespace GameMain
{
void PreloadingUI::StartBlackScreenShow(float to, float step, ClickAction atEnd)
{
    _overlapBlackImage->Host()->SetActive(true);
    Restart(_routineFade, *this, Fade(to, step, std::move(atEnd)));
}

void PreloadingUI::SetBlackImageAlpha(float alpha)
{
    if (alpha >= 1) _overlapBlackImage->Host()->SetActive(true);
    _overlapBlackImage->SetAlpha(alpha);
}

Routine PreloadingUI::Fade(float to, float step, ClickAction atEnd)
{
    constexpr float Speed = 4; // alpha per second, for a step of 1
    const bool darkens = step > 0;
    float alpha = darkens ? 0 : 1;
    SetBlackImageAlpha(alpha);
    while (darkens ? alpha < to : alpha > to)
        SetBlackImageAlpha(alpha += step * co_await NextFrame{} * Speed);
    if (!darkens) _overlapBlackImage->Host()->SetActive(false);
    if (atEnd) atEnd();
}
}
