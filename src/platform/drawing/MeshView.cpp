#include "drawing/MeshView.h"
#include "drawing/OcclusionFader.h"
#include "runtime/Clock.h"
#include <algorithm>
#include <cmath>

namespace Platform
{
void MeshView::Activated()
{
    _index = _all.size();
    _all.push_back(this);
    _fadeGroup = Host()->FindInParents<FadeGroup>();
}

void MeshView::Deactivated()
{
    _all[_index] = _all.back();
    _all[_index]->_index = _index;
    _all.pop_back();
}

float MeshView::Opacity() const
{
    constexpr float OpacityForPlayer = 0.7f; // of characters that are hidden from others
    // Each change takes a second.
    const float progress = std::clamp(float(Clock::Time()) - Appearance.changeTime, 0.0f, 1.0f);
    if (Appearance.isDissolving) return 1 - progress;
    switch (Appearance.visibility)
    {
    case MeshAppearance::Visible: return 1;
    case MeshAppearance::FadingIn: return progress;
    case MeshAppearance::HiddenFromAll: return 1 - progress;
    case MeshAppearance::HiddenFromOthers: return std::lerp(1.0f, OpacityForPlayer, progress);
    }
    return 1;
}

// A horse fades with its rider.
Ref<FadeGroup> MeshView::GetFadeGroup() const
{
    return _fadeGroup && _fadeGroup->Rider ? _fadeGroup->Rider : _fadeGroup;
}
}
