// For the boards of the playing view and for mouse control; the game's own slots are in ui/slots: see "Which
// implementation to use" in docs/architecture.md.
#pragma once
#include "core/Delegate.h"
#include "ui/Image.h"
#include "ui/logic/UILogic.h"

namespace GameMain
{
// The value sets the visible part of the picture (Filled), its width (Resize), or which picture is shown (Sprites).
ENUMERATION(EnumProgressBarType, uint8_t, Filled, Resize, Sprites)
// The width for Resize: a share of the parent's width, or from MinWidth to MaxWidth.
ENUMERATION(EnumProgressBarFillSizing, uint8_t, Parent, Fixed)

// A bar of a logic window. Its value runs from 0 to 1.
class UILogicProgressBar final : public UILogicElement
{
public:
    Delegate<float> OnChange;

    // Changes of these fields show with the next refresh.
    EnumProgressBarType Kind = EnumProgressBarType::Filled;
    Ref<Image> TargetImage; // not for Resize
    std::vector<Asset<Picture>> Sprites;
    Ref<Rectangle> TargetTransform; // for Resize
    int32_t Steps = 0;              // 0 and 1 = none

    float FillAmount() const { return _fillAmount; }
    void SetFillAmount(float amount);
    void SetPercentage(float cur, float max) { SetFillAmount(cur > 0 ? cur / max : 0); }

    // With steps, the value is one of that many positions. These changes show with the next refresh and don't raise
    // OnChange.
    int32_t CurrentStep() const;
    void SetCurrentStep(int32_t step);
    void AddFill() { Move(1); }
    void RemoveFill() { Move(-1); }

    float MinWidth() const { return _minWidth; }
    float MaxWidth() const { return _maxWidth; }
    void SetMinWidth(float width);
    void SetMaxWidth(float width);

    void UpdateBarFill(); // refreshes the display

    void Started() override;
    static void Fields(auto& self, auto&& field)
    {
        UILogic::Fields(self, field);
        field("Kind", self.Kind);
        field("Target", self.TargetImage);
        field("Sprites", self.Sprites);
        field("Transform", self.TargetTransform);
        field("Sizing", self._fillSizing);
        field("MinWidth", self._minWidth);
        field("MaxWidth", self._maxWidth);
        field("Fill", self._fillAmount);
        field("Steps", self.Steps);
    }

private:
    void Move(int32_t steps);     // without steps, by tenths
    float GetShownAmount() const; // the amount rounded to a step

    EnumProgressBarFillSizing _fillSizing = EnumProgressBarFillSizing::Parent;
    float _minWidth = 0, _maxWidth = 100; // canvas units
    float _fillAmount = 1;
};
}
