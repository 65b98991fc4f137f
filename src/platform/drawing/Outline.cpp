#include "drawing/Outline.h"
#include "drawing/OcclusionFader.h"
#include "runtime/Clock.h"
#include <algorithm>
#include <cmath>
#include <functional>

namespace Platform
{
std::vector<Ref<MeshView>> Outline::Targets() const
{
    std::vector<Ref<MeshView>> views = Host()->AllInChildren<MeshView>();
    if (Mount) std::ranges::copy(Mount->AllInChildren<MeshView>(), std::back_inserter(views));
    const auto isOutlined = [this](const Ref<MeshView>& view) {
        if (!view || !view->IsActive() || !view->Mesh || !view->Material) return false;
        if (view->Host()->Layer == IgnoredLayer || view->Material->blend != Material::Blend::Opaque) return false;
        // An outline would reveal a hidden character.
        if (view->Appearance.visibility == MeshAppearance::HiddenFromAll) return false;
        const Ref<FadeGroup> group = view->GetFadeGroup();
        return !group || group->Fading.IsOver(); // IsOver() = opaque again
    };
    std::erase_if(views, std::not_fn(isOutlined));
    return views;
}

void Outline::Flash() { _lastFlash = Clock::Time(); }

float Outline::FlashLeft() const
{
    constexpr float Seconds = 0.25f;
    return std::clamp(1 - float(Clock::Time() - _lastFlash) / Seconds, 0.0f, 1.0f);
}

float Outline::Strength() const
{
    constexpr float FlashStrength = 0.4f; // weak, so that flashes in a crowd hide nobody
    return IsShown ? 1 : FlashLeft() * FlashStrength;
}

Colour Outline::Tint(Colour colour) const { return Mix(colour, Colour(255, 255, 255, colour.a), FlashLeft()); }
}
