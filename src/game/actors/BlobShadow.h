#pragma once
#include "core/Namespaces.h"
#include "runtime/Object.h"

namespace GameMain
{
using namespace VuriZaz;

// A flat round shadow below an actor, for low graphics quality.
class BlobShadow final : public Component
{
public:
    static constexpr auto Template = "GamePlay/Prefabs/BlobShadow";
    static constexpr int32_t MaxQuality = 2; // real shadows begin at quality 1, so 1 and 2 have both
    static inline int32_t Quality = 3;       // current graphics quality

    void Created() override { UpdateVisibility(); }
    void OnUpdate(float height, float width); // adapts it to the size of the body; it falls away from the sun
    void SetHidden(bool isHidden);

private:
    void UpdateVisibility();
    bool _isHidden = false;
};
}
