#include "drawing/Sway.h"
#include <cmath>
#include <glm/ext/scalar_constants.hpp>

namespace Platform
{
void Sway::Created()
{
    _position = Host()->LocalPosition();
    _rotation = Host()->LocalRotation();
    _scale = Host()->LocalScale();
}

Swing::Offset Swing::At(double seconds, float start) const
{
    Offset offset;
    const auto angle = [&](float speed) { return float(std::fmod(seconds * double(speed), 360.0)); };
    if (Spin != glm::vec3(0)) offset.rotation = FromAngles({angle(Spin.x), angle(Spin.y), angle(Spin.z)});
    if (Period <= 0) return offset;
    const double phase = (seconds / Period + start) * 2 * glm::pi<double>();
    // -1 to 1, each axis at its own pace.
    const glm::vec3 swing(std::sin(phase), std::sin(phase * 0.73), std::sin(phase * 1.27));
    offset.position = Move * swing;
    if (Turn != glm::vec3(0)) offset.rotation = FromAngles(Turn * swing);
    offset.scale = 1 + Grow * swing.x;
    return offset;
}

void Sway::Update(float dt)
{
    _time += dt;
    if (!Swing.Moves()) return;
    const Platform::Swing::Offset offset = Swing.At(_time, Start);
    if (Swing.Move != glm::vec3(0)) Host()->SetLocalPosition(_position + offset.position);
    if (Swing.Turn != glm::vec3(0) || Swing.Spin != glm::vec3(0)) Host()->SetLocalRotation(_rotation * offset.rotation);
    if (Swing.Grow != 0) Host()->SetLocalScale(_scale * offset.scale);
}
}
