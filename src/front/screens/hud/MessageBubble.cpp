#include "screens/hud/MessageBubble.h"
#include "runtime/Clock.h"

namespace GameMain
{
Canvas& MessageBubble::Shown()
{
    if (!_canvas) _canvas = Host()->Get<Canvas>();
    return *_canvas;
}

void MessageBubble::SetActive(bool isActive)
{
    Shown().SetEnabled(isActive);
    m_flRemainSec = m_flDefaultSec;
}

void MessageBubble::Reset()
{
    Shown().SetEnabled(false);
    m_flRemainSec = 0;
}

void MessageBubble::OnUpdate(float)
{
    const double now = Clock::Time();
    if (now <= m_flTime + 1) return;
    m_flTime = now;
    if (m_flRemainSec > 0 && --m_flRemainSec == 0) Shown().SetEnabled(false);
}
}
