#pragma once
#include "core/UpdateManager.h"
#include "ui/Canvas.h"

namespace GameMain
{
// Hides the canvas beside it some seconds after it was shown.
class MessageBubble final : public UpdateableBehaviour
{
public:
    void SetActive(bool isActive); // counts anew
    void Reset();                  // hidden, and nothing counts
    bool IsShown() { return Shown().Enabled(); }

    void OnUpdate(float time) override;
    static void Fields(auto& self, auto&& field) { field("Seconds", self.m_flDefaultSec); }

private:
    Canvas& Shown();
    Ref<Canvas> _canvas;
    float m_flDefaultSec = 8; // whole ones
    float m_flRemainSec = 0;  // 0: doesn't count
    double m_flTime = 0;      // of the last second that was counted
};
}
