// For boards of the playing view and for a mouse; bags and quick bars that players touch are in ui/slots: see "Which of two counts" in docs/architecture.md.
#pragma once
#include "core/Delegate.h"
#include "ui/Image.h"
#include "ui/logic/UILogic.h"

namespace GameMain
{
ENUMERATION(EnumProgressBarType, uint8_t, Filled, Resize, Sprites) // how far the picture shows, how wide it is, which one it is
ENUMERATION(EnumProgressBarFillSizing, uint8_t, Parent, Fixed)     // a share of the parent's width, from the smallest to the largest width

// A bar of a logic window. Its value runs from 0 to 1.
class UILogicProgressBar final : public UILogicElement
{
public:
    Delegate<float> OnChange;

    float FillAmount() const { return _fillAmount; }
    void SetFillAmount(float amount);
    void SetPercentage(float cur, float max) { SetFillAmount(cur > 0 ? cur / max : 0); }

    // With steps the value stands at one of so many places; 0 and 1 mean none. These three are seen and told with the next refresh.
    int32_t CurrentStep() const;
    void SetCurrentStep(int32_t step);
    void AddFill() { Move(1); }
    void RemoveFill() { Move(-1); }

    void UpdateBarFill(); // refreshes what is seen
    void SetTarget(Ref<Image> image, int32_t steps = 0) { _targetImage = image, _steps = steps; }

    void Started() override;
    static void Fields(auto& self, auto&& field)
    {
        UILogic::Fields(self, field);
        field("Kind", self._type);
        field("Target", self._targetImage);
        field("Sprites", self._sprites);
        field("Sizing", self._fillSizing);
        field("MinWidth", self._minWidth);
        field("MaxWidth", self._maxWidth);
        field("Fill", self._fillAmount);
        field("Steps", self._steps);
    }

private:
    void Move(int32_t steps);
    float ShownShare() const;

    EnumProgressBarType _type = EnumProgressBarType::Filled;
    Ref<Image> _targetImage;
    std::vector<Asset<Picture>> _sprites;
    EnumProgressBarFillSizing _fillSizing = EnumProgressBarFillSizing::Parent;
    float _minWidth = 0, _maxWidth = 100; // canvas units
    float _fillAmount = 1;
    int32_t _steps = 0;
};
}
