#include "screens/hud/MessageBubble.h"
#include "runtime/Clock.h"

namespace GameMain
{
Canvas& MessageBubble::GetCanvas()
{
    if (!_canvas) _canvas = Host()->Get<Canvas>();
    return *_canvas;
}

void MessageBubble::SetActive(bool isActive)
{
    GetCanvas().SetEnabled(isActive);
    m_flRemainSec = m_flDefaultSec;
}

void MessageBubble::Reset()
{
    GetCanvas().SetEnabled(false);
    m_flRemainSec = 0;
}

void MessageBubble::OnUpdate(float)
{
    constexpr double CountdownStep = 1; // seconds
    const double now = Clock::Time();
    if (now <= m_flTime + CountdownStep) return;
    m_flTime = now;
    if (m_flRemainSec > 0 && --m_flRemainSec == 0) GetCanvas().SetEnabled(false);
}
}
