#include "screens/hud/MessageBubble.h"
#include "runtime/Clock.h"

namespace GameMain
{
Canvas& MessageBubble::OwnCanvas()
{
    if (!_canvas) _canvas = Host()->Get<Canvas>();
    return *_canvas;
}

void MessageBubble::SetActive(bool isActive)
{
    OwnCanvas().SetEnabled(isActive);
    m_flRemainSec = m_flDefaultSec;
}

void MessageBubble::Reset()
{
    OwnCanvas().SetEnabled(false);
    m_flRemainSec = 0;
}

void MessageBubble::OnUpdate(float)
{
    const double now = Clock::Time();
    if (now <= m_flTime + 1) return;
    m_flTime = now;
    if (m_flRemainSec > 0 && --m_flRemainSec == 0) OwnCanvas().SetEnabled(false);
}
}
