#pragma once
#include "core/Namespaces.h"
#include "runtime/Object.h"

namespace GameMain
{
using namespace VuriZaz;

// A flat shadow below an actor, for phones that draw no real ones.
class BlobShadow final : public Component
{
public:
    static constexpr auto Template = "GamePlay/Prefabs/BlobShadow";
    static inline int32_t Quality = 3; // graphics quality; visible up to 2

    void Created() override { UpdateVisibility(); }
    void OnUpdate(float height, float width); // size of the body; the shadow falls away from the sun
    void SetHidden(bool isHidden);

private:
    void UpdateVisibility();
    bool _isHidden = false;
};
}
