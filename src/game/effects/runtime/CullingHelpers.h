#pragma once
#include "core/Names.h"
#include "drawing/Camera.h"
#include <bit>

namespace GameMain
{
// From where and how far effects are seen, so that the game can end them nearer than the camera's sight.
class IFarClip
{
public:
    virtual ~IFarClip() = default;
    virtual float GetFarClip() = 0;
    virtual glm::vec3 GetPosition() = 0;
    virtual void Initialize() {} // it has been installed
    virtual void Destroy() {}    // another one takes its place
};

// As the main camera sees. Without one: nothing.
class DefaultFarClip final : public IFarClip
{
public:
    float GetFarClip() override;
    glm::vec3 GetPosition() override;
};

class CullingHelpers
{
public:
    static void SetFarClip(std::unique_ptr<IFarClip> farClip);
    static IFarClip& GetFarClip();
};

struct HashHelpers
{
    static constexpr uint32_t Combine(uint32_t h1, uint32_t h2) { return (std::rotl(h1, 5) + h1) ^ h2; }
};
}
