#pragma once
#include "core/UpdateManager.h"
#include "ui/Canvas.h"

namespace GameMain
{
// Hides the canvas on the same object some seconds after it was shown.
class MessageBubble final : public UpdateableBehaviour
{
public:
    void SetActive(bool isActive); // restarts the countdown
    void Reset();                  // hides the canvas and stops the countdown
    bool IsShown() { return GetCanvas().Enabled(); }

    void OnUpdate(float time) override;
    static void Fields(auto& self, auto&& field) { field("Seconds", self.m_flDefaultSec); }

private:
    Canvas& GetCanvas();
    Ref<Canvas> _canvas;
    float m_flDefaultSec = 8; // whole seconds; the bubble may disappear up to a second earlier
    float m_flRemainSec = 0;  // 0 = no countdown
    double m_flTime = 0;      // game time of the last countdown step
};
}
