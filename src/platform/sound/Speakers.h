#pragma once
#include "sound/Sound.h"
#include <glm/vec3.hpp>
#include <map>

namespace Platform
{
// A sound that is playing, or is to be played.
struct Voice
{
    Asset<Platform::Sound> sound;
    float volume = 1, pitch = 1; // factors
    bool loops = false;
    bool isPlaced = false;     // heard from `position`; `blend`, `near` and `far` count only then
    float blend = 1;           // effect of the position: 0 = as if it weren't placed, 1 = full
    int priority = 128;        // 0 is the most important
    glm::vec3 position{0};     // metres from the listener: right, up, behind
    float near = 1, far = 500; // metres; full volume up to `near`, silent from `far` on
};

// Plays sounds. This base class is silent, but sounds take as long as they would with speakers. Tests use their own.
class Speakers
{
public:
    static Speakers& Current();
    static void Use(Speakers& speakers); // it must live until another one is used
    static void UseMachine();            // the sound device; without one everything is silent
    static void Close();

    virtual ~Speakers() = default;
    // Returns the number of the new voice; 0 if too many of the same or a higher priority are playing.
    virtual uint32_t Start(const Voice& voice);
    virtual void Change(uint32_t number, const Voice& to); // changes volume, pitch and position
    virtual void Stop(uint32_t number);
    virtual bool IsPlaying(uint32_t number);

private:
    std::map<uint32_t, double> _ends; // when each voice ends, by its number; Clock::RealTime()
    uint32_t _lastNumber = 0;
};
}
