#include "ui/Particles.h"
#include <cmath>

namespace Platform
{
void Particles::Update(float dt)
{
    for (One& one : _all)
    {
        one.age += dt;
        one.at += one.speed * dt;
    }
    std::erase_if(_all, [&](const One& one) { return one.age >= Seconds; });
    if (_playing) _due += Rate * dt;
    for (; _due >= 1; --_due)
    {
        const float spread = std::fmod(float(++_count % 1000) * 0.618f, 1.0f); // scattered, but the same each time
        _all.push_back(
            {Area().min + glm::vec2(spread, 0.2f) * Area().Size(), {(spread - 0.5f) * 60, 80 + 60 * spread}, 0});
    }
}

void Particles::Draw(Painter& painter)
{
    if (!Shown()) return;
    for (const One& one : _all)
    {
        Colour colour = CurrentColour();
        colour.a = uint8_t(std::lround(255 * (1 - one.age / Seconds)));
        painter.Image(*Shown(), {one.at - Size / 2, one.at + Size / 2}, colour);
    }
}
}
