#include "ui/logic/UILogicText.h"

namespace GameMain
{
void UILogicText::SetPercentage(float cur, float max)
{
    const float percentage = cur == 0 || max == 0 ? 0 : cur / max * 100;
    SetText(fmt::format("%{:05.2f}", percentage));
}
void UILogicText::SetPercentageText(float cur, float max) { SetText(fmt::format("{}/{}", cur, max)); }
}
