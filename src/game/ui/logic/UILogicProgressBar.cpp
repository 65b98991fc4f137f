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

int32_t UILogicProgressBar::CurrentStep() const { return _steps > 1 ? int32_t(std::nearbyint(_fillAmount * float(_steps - 1))) : 0; }

void UILogicProgressBar::SetCurrentStep(int32_t step)
{
    if (_steps > 1) _fillAmount = std::clamp(float(step) / float(_steps - 1), 0.0f, 1.0f);
}

void UILogicProgressBar::Move(int32_t steps)
{
    if (_steps > 1) SetCurrentStep(CurrentStep() + steps);
    else _fillAmount = std::clamp(_fillAmount + 0.1f * float(steps), 0.0f, 1.0f);
}

float UILogicProgressBar::ShownShare() const { return _steps > 1 ? float(CurrentStep()) / float(_steps - 1) : _fillAmount; }

void UILogicProgressBar::UpdateBarFill()
{
    if (!IsActive() || !_targetImage) return;
    const float share = ShownShare();
    switch (_type)
    {
    case EnumProgressBarType::Filled: _targetImage->SetFill(share); break;
    case EnumProgressBarType::Resize:
    {
        const Ref<Object> above = _targetImage->Host()->Parent();
        const bool isFixed = _fillSizing == EnumProgressBarFillSizing::Fixed || !above;
        _targetImage->Place().SetSize(0, isFixed ? _minWidth + share * (_maxWidth - _minWidth) : share * Rectangle::On(*above).Size().x);
        break;
    }
    case EnumProgressBarType::Sprites:
    {
        if (_sprites.empty()) break;
        const auto shown = size_t(std::nearbyint(share * float(_sprites.size())));
        _targetImage->SetOverride(shown ? _sprites[shown - 1] : Asset<Picture>());
        _targetImage->SetAlpha(shown ? 1 : 0);
        break;
    }
    }
}

void UILogicProgressBar::Started()
{
    if (_type == EnumProgressBarType::Resize && _fillSizing == EnumProgressBarFillSizing::Parent && _targetImage)
    {
        Rectangle& target = _targetImage->Place(); // only its width follows the value
        const float height = target.Size().y;
        target.SetAnchor(target.Pivot());
        target.SetSize(1, height);
    }
    GetRectTransform().Resized.Add(*this, [this] { UpdateBarFill(); });
    UpdateBarFill();
}
}
