#pragma once
#include "runtime/Object.h"
#include "sound/Mixer.h"
#include "sound/Sound.h"

namespace Platform
{
// Plays one sound that can be changed while it is heard, and any number of short ones.
class SoundSource final : public Component
{
public:
    Asset<Platform::Sound> Sound;
    SoundGroup Group = SoundGroup::Effects;
    float Volume = 1, Pitch = 1;
    bool Loop = false;
    bool PlayWhenShown = false;
    bool InWorld = false;                     // heard from the place of its object
    float Blend = 1;                          // strength of that effect: 0 = equally loud everywhere
    int Priority = 128;                       // 0 to 255: when too many sounds play, the highest number gives way
    float MinDistance = 1, MaxDistance = 500; // full volume up to the first, silent from the second on

    void Play(); // from the start; nothing without a sound
    void Stop();
    bool IsPlaying() const;
    void PlayOnce(const Asset<Platform::Sound>& sound, float volume = 1) const; // beside all others, to its end

    void Activated() override;
    void Update(float dt) override;
    void Deactivated() override { Stop(); }
    static void Fields(auto& self, auto&& field)
    {
        field("Sound", self.Sound);
        field("Group", self.Group);
        field("Volume", self.Volume);
        field("Pitch", self.Pitch);
        field("Loop", self.Loop);
        field("PlayWhenShown", self.PlayWhenShown);
        field("InWorld", self.InWorld);
        field("Blend", self.Blend);
        field("Priority", self.Priority);
        field("MinDistance", self.MinDistance);
        field("MaxDistance", self.MaxDistance);
    }
    static void Operations(auto&& operation)
    {
        operation("Play", &SoundSource::Play);
        operation("Stop", &SoundSource::Stop);
    }

private:
    struct Voice VoiceOf(const Asset<Platform::Sound>& sound, float volume) const;
    uint32_t _voice = 0;
};

// Plays the sound of a touch: "press", "choose", "open", "close" or "error". Equal ones in one frame, as for levels
// reached together, are heard once.
void PlayTouch(std::string_view name);

// Plays the sound of a touch whenever its object is shown.
class TouchSound final : public Component
{
public:
    std::string Name = "open";
    void Activated() override { PlayTouch(Name); }
    static void Fields(auto& self, auto&& field) { field("Name", self.Name); }
};
}
