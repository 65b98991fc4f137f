#pragma once
#include "ui/Image.h"

namespace Platform
{
// Copies of a picture that rise and fade, to celebrate. Only to be seen.
class Particles final : public Image
{
public:
    Particles() { PointerTarget = false; }
    float Rate = 20;   // a second
    float Seconds = 1; // each lives
    float Size = 24;

    void Play() { _playing = true; }
    void Stop() { _playing = false; } // those on their way go on
    void Clear() { _all.clear(); }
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
    struct One
    {
        glm::vec2 at, speed;
        float age;
    };
    std::vector<One> _all;
    float _due = 0;
    uint32_t _count = 0;
    bool _playing = false;
};
}
