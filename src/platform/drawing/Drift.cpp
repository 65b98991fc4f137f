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

Swing::Offset Swing::At(double seconds, float start) const
{
    Offset away;
    const auto angle = [&](float speed) { return float(std::fmod(seconds * double(speed), 360.0)); };
    if (Spin != glm::vec3(0)) away.rotation = FromAngles({angle(Spin.x), angle(Spin.y), angle(Spin.z)});
    if (Period <= 0) return away;
    const double turns = (seconds / Period + start) * 2 * glm::pi<double>();
    const glm::vec3 swing(std::sin(turns), std::sin(turns * 0.73), std::sin(turns * 1.27));
    away.position = Move * swing;
    if (Turn != glm::vec3(0)) away.rotation = FromAngles(Turn * swing);
    away.scale = 1 + Grow * swing.x;
    return away;
}

void Drift::Update(float dt)
{
    _time += dt;
    if (!Swing.Moves()) return;
    const Platform::Swing::Offset away = Swing.At(_time, Start);
    if (Swing.Move != glm::vec3(0)) Host()->SetLocalPosition(_position + away.position);
    if (Swing.Turn != glm::vec3(0) || Swing.Spin != glm::vec3(0)) Host()->SetLocalRotation(_rotation * away.rotation);
    if (Swing.Grow != 0) Host()->SetLocalScale(_scale * away.scale);
}
}
