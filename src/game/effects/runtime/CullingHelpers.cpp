#include "effects/runtime/CullingHelpers.h"

namespace GameMain
{
namespace
{
std::unique_ptr<IFarClip> current;
}

float DefaultFarClip::GetFarClip()
{
    const Ref<Camera> camera = Camera::Main();
    return camera ? camera->Far : 0;
}

glm::vec3 DefaultFarClip::GetPosition()
{
    const Ref<Camera> camera = Camera::Main();
    return camera ? camera->Host()->Position() : glm::vec3(0);
}

void CullingHelpers::SetFarClip(std::unique_ptr<IFarClip> farClip)
{
    if (current) current->Destroy();
    current = std::move(farClip);
    current->Initialize();
}

IFarClip& CullingHelpers::GetFarClip()
{
    if (!current) SetFarClip(std::make_unique<DefaultFarClip>());
    return *current;
}
}
