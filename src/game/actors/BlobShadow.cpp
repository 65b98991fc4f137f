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

// The body's height only shifts and stretches the shadow along z. Along x, its width does.
void BlobShadow::OnUpdate(float height, float width)
{
    UpdateVisibility();
    // Only an approximation: the shadow grows with the width along x and with the height along z.
    const glm::vec3 light = -World::Light.toSun; // direction in which it shines
    // Wherever the sun stands, the height lengthens the shadow only along z, and the width only along x.
    Host()->SetLocalPosition({light.x * width * 0.5f, 0, light.z * height * 0.5f});
    Host()->SetLocalAngles({90, 0, 0}); // flat on the ground
    Host()->SetLocalScale({1 + width * std::abs(light.x), 1 + height * std::abs(light.z), 1});
}
}
