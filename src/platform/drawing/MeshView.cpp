#include "drawing/MeshView.h"
#include "drawing/OcclusionFader.h"
#include "runtime/Clock.h"
#include <algorithm>
#include <cmath>

namespace Platform
{
void MeshView::Activated()
{
    _place = _all.size();
    _all.push_back(this);
    _body = Host()->InParents<FadeGroup>();
}

void MeshView::Deactivated()
{
    _all[_place] = _all.back();
    _all[_place]->_place = _place;
    _all.pop_back();
}

float MeshView::Share() const
{
    constexpr float OfUs = 0.7f;
    const float age = std::clamp(float(Clock::Time()) - Look.w, 0.0f, 1.0f);
    if (Look.x > 0.5f || std::abs(Look.y - 2) < 0.5f) return 1 - age;
    return Look.y > 2.5f ? std::lerp(1.0f, OfUs, age) : Look.y > 0.5f ? age : 1;
}

Ref<FadeGroup> MeshView::PartOf() const { return _body && _body->Rider ? _body->Rider : _body; }
}
