#include "actors/BlobShadow.h"
#include "drawing/World.h"

namespace GameMain
{
void BlobShadow::UpdateVisibility()
{
    for (const Ref<MeshView>& view : Host()->AllInChildren<MeshView>(true))
        view->SetEnabled(Quality <= MaxQuality && !_isHidden);
}

void BlobShadow::SetHidden(bool isHidden)
{
    _isHidden = isHidden;
    UpdateVisibility();
}

// An approximation: wherever the sun stands, the body's height shifts and stretches the shadow only along z, and its
// width only along x.
void BlobShadow::OnUpdate(float height, float width)
{
    UpdateVisibility();
    const glm::vec3 light = -World::Light.toSun; // direction in which it shines
    Host()->SetLocalPosition({light.x * width * 0.5f, 0, light.z * height * 0.5f});
    Host()->SetLocalAngles({90, 0, 0}); // flat on the ground
    Host()->SetLocalScale({1 + width * std::abs(light.x), 1 + height * std::abs(light.z), 1});
}
}
