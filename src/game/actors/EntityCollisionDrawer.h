#pragma once
#include "drawing/Shapes.h"
#include "runtime/Object.h"

namespace GameMain
{
using namespace Platform;

// Shows developers, on the object of an actor, what of it touches others (green), can be hit (blue), where its weapon was (red) and whom it met (bright green).
class EntityCollisionDrawer final : public Component
{
public:
    static constexpr int Order = 1000; // when all stand where they are seen
    void LateUpdate(float) override;
    void Destroyed() override;

private:
    void Draw(glm::vec3 place, float radius, Colour colour);
    std::vector<Ref<Object>> _balls;
    size_t _drawn = 0;
};
}
