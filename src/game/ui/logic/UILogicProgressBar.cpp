#include "ui/logic/UILogicProgressBar.h"
#include <cmath>

namespace GameMain
{
void UILogicProgressBar::SetFillAmount(float amount)
{
    amount = std::clamp(amount, 0.0f, 1.0f);
    if (std::exchange(_fillAmount, amount) == amount) return;
    UpdateBarFill();
    OnChange(amount);
}

int32_t UILogicProgressBar::CurrentStep() const
{
    // A value in the middle of two steps counts as the even one.
    return Steps > 1 ? int32_t(std::nearbyint(_fillAmount * float(Steps - 1))) : 0;
}

void UILogicProgressBar::SetCurrentStep(int32_t step)
{
    if (Steps > 1) _fillAmount = std::clamp(float(step) / float(Steps - 1), 0.0f, 1.0f);
}

void UILogicProgressBar::Move(int32_t steps)
{
    if (Steps > 1)
        SetCurrentStep(CurrentStep() + steps);
    else
        _fillAmount = std::clamp(_fillAmount + 0.1f * float(steps), 0.0f, 1.0f);
}

float UILogicProgressBar::GetShownAmount() const
{
    return Steps > 1 ? float(CurrentStep()) / float(Steps - 1) : _fillAmount;
}

void UILogicProgressBar::SetMinWidth(float width)
{
    _minWidth = width;
    UpdateBarFill();
}
void UILogicProgressBar::SetMaxWidth(float width)
{
    _maxWidth = width;
    UpdateBarFill();
}

void UILogicProgressBar::UpdateBarFill()
{
    const bool hasTarget = Kind == EnumProgressBarType::Resize ? bool(TargetTransform) : bool(TargetImage);
    if (!IsActive() || !hasTarget) return;
    const float amount = GetShownAmount();
    switch (Kind)
    {
    case EnumProgressBarType::Filled: TargetImage->SetFill(amount); break;
    case EnumProgressBarType::Resize:
    {
        const Ref<Object> parent = TargetTransform->Host()->Parent();
        const bool isFixed = _fillSizing == EnumProgressBarFillSizing::Fixed || !parent;
        const float width =
            isFixed ? _minWidth + amount * (_maxWidth - _minWidth) : amount * Rectangle::GetOrAdd(*parent).Size().x;
        TargetTransform->SetSize(/*axis=*/0, width);
        break;
    }
    case EnumProgressBarType::Sprites:
    {
        if (Sprites.empty()) break;
        const auto count = size_t(std::nearbyint(amount * float(Sprites.size()))); // 0 = no picture
        TargetImage->SetOverride(count ? Sprites[count - 1] : Asset<Picture>());
        TargetImage->SetAlpha(count ? 1 : 0);
        break;
    }
    }
}

void UILogicProgressBar::Started()
{
    if (Kind == EnumProgressBarType::Resize && _fillSizing == EnumProgressBarFillSizing::Parent && TargetTransform)
    {
        Rectangle& target = *TargetTransform; // only its width follows the value
        const float height = target.Size().y;
        target.SetAnchor(target.Pivot());
        target.SetSize(/*axis=*/1, height);
    }
    GetRectTransform().Resized.Add(*this, [this] { UpdateBarFill(); });
    UpdateBarFill();
}
}
