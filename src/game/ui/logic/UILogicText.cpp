#include "ui/logic/UILogicText.h"

namespace GameMain
{
void UILogicText::SetPercentage(float cur, float max)
{
    SetText(fmt::format("%{:05.2f}", cur == 0 || max == 0 ? 0 : cur / max * 100));
}
void UILogicText::SetPercentageText(float cur, float max) { SetText(fmt::format("{}/{}", cur, max)); }
}
