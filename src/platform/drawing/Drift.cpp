#include "drawing/Drift.h"
#include <cmath>
#include <glm/ext/scalar_constants.hpp>

namespace Platform
{
void Drift::Created()
{
    _position = Host()->LocalPosition();
    _rotation = Host()->LocalRotation();
    _scale = Host()->LocalScale();
}

void Drift::Update(float dt)
{
    _time += dt;
    if (Swing.Spin != glm::vec3(0))
    {
        const auto angle = [&](float speed) { return float(std::fmod(_time * double(speed), 360.0)); };
        Host()->SetLocalRotation(_rotation * FromAngles({angle(Swing.Spin.x), angle(Swing.Spin.y), angle(Swing.Spin.z)}));
    }
    if (Swing.Period <= 0) return;
    const double turns = (_time / Swing.Period + Start) * 2 * glm::pi<double>();
    const glm::vec3 swing(std::sin(turns), std::sin(turns * 0.73), std::sin(turns * 1.27));
    if (Swing.Move != glm::vec3(0)) Host()->SetLocalPosition(_position + Swing.Move * swing);
    if (Swing.Turn != glm::vec3(0)) Host()->SetLocalRotation(_rotation * FromAngles(Swing.Turn * swing));
    if (Swing.Grow != 0) Host()->SetLocalScale(_scale * (1 + Swing.Grow * swing.x));
}
}
