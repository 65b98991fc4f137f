#pragma once
#include "ui/Image.h"

namespace Platform
{
// Copies of a picture that rise and fade, for celebrations. Purely decorative.
class Particles final : public Image
{
public:
    Particles() { PointerTarget = false; }
    float Rate = 20;   // particles per second
    float Seconds = 1; // lifetime of a particle
    float Size = 24;

    void Play() { _playing = true; }
    void Stop() { _playing = false; } // existing particles continue
    void Clear() { _particles.clear(); }
    bool IsPlaying() const { return _playing; }

    void Update(float dt) override;
    void Draw(Painter& painter) override;
    static void Fields(auto& self, auto&& field)
    {
        Image::Fields(self, field);
        field("Rate", self.Rate);
        field("Seconds", self.Seconds);
        field("Size", self.Size);
        field("Playing", self._playing);
    }

private:
    struct Particle
    {
        glm::vec2 position, speed; // units, units per second
        float age;                 // seconds
    };
    std::vector<Particle> _particles;
    float _pending = 0;  // particles to create, with a fraction
    uint32_t _count = 0; // created so far
    bool _playing = false;
};
}
