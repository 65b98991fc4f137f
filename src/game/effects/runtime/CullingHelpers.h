#pragma once
#include "core/Namespaces.h"
#include "drawing/Camera.h"
#include <bit>

namespace GameMain
{
// The viewpoint and view distance for effects. The game can set a shorter distance than that of the camera.
class IFarClip
{
public:
    virtual ~IFarClip() = default;
    virtual float GetFarClip() = 0; // the view distance
    virtual glm::vec3 GetPosition() = 0;
    virtual void Initialize() {} // called when it is installed
    virtual void Destroy() {}    // called when another one replaces it
};

// Uses the main camera's position and view distance. Without a camera, the distance is 0.
class DefaultFarClip final : public IFarClip
{
public:
    float GetFarClip() override;
    glm::vec3 GetPosition() override;
};

class CullingHelpers // the installed IFarClip
{
public:
    static void SetFarClip(std::unique_ptr<IFarClip> farClip);
    static IFarClip& GetFarClip();
};

struct HashHelpers // not used yet
{
    static constexpr uint32_t Combine(uint32_t h1, uint32_t h2) { return (std::rotl(h1, 5) + h1) ^ h2; }
};
}
