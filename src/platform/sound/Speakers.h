#pragma once
#include "sound/Sound.h"
#include <glm/vec3.hpp>
#include <map>

namespace Platform
{
// One sound that is playing.
struct Voice
{
    Asset<Platform::Sound> sound;
    float volume = 1, pitch = 1;
    bool loops = false;
    bool isPlaced = false; // somewhere: as loud as said up to `near`, unheard from `far` on
    float blend = 1;       // 0: heard as if it weren't placed, 1: only from there
    int priority = 128;    // 0 is the most important
    glm::vec3 at{0};       // from the ear: right, up, behind
    float near = 1, far = 500;
};

// Where sounds go. This one is silent, but takes as long as it would with speakers; tests put their own in its place.
class Speakers
{
public:
    static Speakers& Current();
    static void Use(Speakers& speakers); // it must live until another one is used
    static void UseMachine();            // silent without a sound device
    static void Close();

    virtual ~Speakers() = default;
    virtual uint32_t Start(const Voice& voice);            // its number, 0: there are too many of its priority or a higher one
    virtual void Change(uint32_t number, const Voice& to); // volume, pitch and place
    virtual void Stop(uint32_t number);
    virtual bool IsPlaying(uint32_t number);

private:
    std::map<uint32_t, double> _ends; // when, in real time
    uint32_t _last = 0;
};
}
