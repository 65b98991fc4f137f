#include "ui/Particles.h"
#include <cmath>

namespace Platform
{
void Particles::Update(float dt)
{
    for (Particle& particle : _particles)
    {
        particle.age += dt;
        particle.position += particle.speed * dt;
    }
    std::erase_if(_particles, [&](const Particle& particle) { return particle.age >= Seconds; });
    if (_playing) _pending += Rate * dt;
    for (; _pending >= 1; --_pending)
    {
        // Multiples of the golden ratio: scattered over the width, but the same each time.
        const float spread = std::fmod(float(++_count % 1000) * 0.618f, 1.0f);
        const Rect area = Area();
        _particles.push_back({.position = area.min + glm::vec2(spread, 0.2f) * area.Size(),
                              .speed = {(spread - 0.5f) * 60, 80 + 60 * spread},
                              .age = 0});
    }
}

void Particles::Draw(Painter& painter)
{
    if (!Shown()) return;
    for (const Particle& particle : _particles)
    {
        Colour colour = CurrentColour();
        colour.a = uint8_t(std::lround(255 * (1 - particle.age / Seconds)));
        painter.Image(*Shown(), {particle.position - Size / 2, particle.position + Size / 2}, colour);
    }
}
}
