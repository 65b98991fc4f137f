#include "drawing/Outline.h"
#include "drawing/OcclusionFader.h"
#include "runtime/Clock.h"
#include <algorithm>
#include <cmath>

namespace Platform
{
std::vector<Ref<MeshView>> Outline::Targets() const
{
    std::vector<Ref<MeshView>> seen = Host()->AllInChildren<MeshView>();
    if (Mount) std::ranges::copy(Mount->AllInChildren<MeshView>(), std::back_inserter(seen));
    std::erase_if(seen, [this](const Ref<MeshView>& view) {
        const Ref<FadeGroup> body = view ? view->GetFadeGroup() : nullptr;
        if (body && !body->Fading.IsOver()) return true;
        // An outline would reveal a hidden character.
        const bool isHidden = view && view->Appearance.visibility == MeshAppearance::HiddenFromAll;
        return !view || isHidden || !view->IsActive() || view->Host()->Layer == IgnoredLayer || !view->Mesh ||
               !view->Material || view->Material->blend != Material::Blend::Opaque;
    });
    return seen;
}

void Outline::Flash() { _flashed = Clock::Time(); }

float Outline::FlashLeft() const
{
    constexpr float Seconds = 0.25f;
    return std::clamp(1 - float(Clock::Time() - _flashed) / Seconds, 0.0f, 1.0f);
}

// Weak, so that flashes in a crowd hide nobody.
float Outline::Strength() const { return IsShown ? 1 : FlashLeft() * 0.4f; }
Colour Outline::Tint(Colour colour) const { return Mix(colour, Colour(255, 255, 255, colour.a), FlashLeft()); }
}
