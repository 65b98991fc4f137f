#pragma once
#include "sound/Sound.h"
#include <glm/vec3.hpp>
#include <map>

namespace Platform
{
// A sound that is playing.
struct Voice
{
    Asset<Platform::Sound> sound;
    float volume = 1, pitch = 1;
    bool loops = false;
    bool isPlaced = false; // full volume up to `near`, silent from `far` on
    float blend = 1;       // 0 = as if it weren't placed, 1 = only from its place
    int priority = 128;    // 0 is the most important
    glm::vec3 at{0};       // from the ear: right, up, behind
    float near = 1, far = 500;
};

// Plays sounds. This base class is silent, but sounds take as long as they would with speakers. Tests use their own.
class Speakers
{
public:
    static Speakers& Current();
    static void Use(Speakers& speakers); // it must live until another one is used
    static void UseMachine();            // silent without a sound device
    static void Close();

    virtual ~Speakers() = default;
    // Returns its number; 0 if there are too many of its priority or a higher one.
    virtual uint32_t Start(const Voice& voice);
    virtual void Change(uint32_t number, const Voice& to); // volume, pitch and place
    virtual void Stop(uint32_t number);
    virtual bool IsPlaying(uint32_t number);

private:
    std::map<uint32_t, double> _ends; // real time of each end
    uint32_t _last = 0;
};
}
