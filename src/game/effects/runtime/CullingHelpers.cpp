#include "effects/runtime/CullingHelpers.h"

namespace GameMain
{
namespace
{
std::unique_ptr<IFarClip> current;
}

Ref<Camera> DefaultFarClip::GetCamera()
{
    if (!_mainCamera) _mainCamera = Camera::Main();
    return _mainCamera;
}

float DefaultFarClip::GetFarClip()
{
    const Ref<Camera> camera = GetCamera();
    return camera ? camera->Far : 0;
}

glm::vec3 DefaultFarClip::GetPosition()
{
    const Ref<Camera> camera = GetCamera();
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
