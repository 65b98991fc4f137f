#pragma once
#include "runtime/Object.h"
#include "sound/Mixer.h"
#include "sound/Sound.h"

namespace Platform
{
// Plays one sound, whose fields take effect while it plays, and any number of short ones.
class SoundSource final : public Component
{
public:
    Asset<Platform::Sound> Sound;
    SoundGroup Group = SoundGroup::Effects;
    float Volume = 1, Pitch = 1; // factors
    bool Loop = false;
    bool PlayWhenShown = false;
    bool InWorld = false;    // heard from the position of its object
    float Blend = 1;         // effect of that position: 0 = none, equally loud everywhere; 1 = full
    int Priority = 128;      // 0 to 255: when too many sounds play, those with the highest number end
    float MinDistance = 1;   // metres; full volume up to here
    float MaxDistance = 500; // metres; silent from here on

    void Play(); // from the start; does nothing if no sound is set
    void Stop();
    bool IsPlaying() const;
    // Plays a sound to its end, without stopping others. `volume` is a factor for that of this source.
    void PlayOnce(const Asset<Platform::Sound>& sound, float volume = 1) const;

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
    struct Voice MakeVoice(const Asset<Platform::Sound>& sound, float volume) const;
    uint32_t _voice = 0; // number of the playing voice, 0 = none
};

// Plays a sound of the user interface, such as "press", "choose", "open", "close" or "error": the file
// "sounds/press.ogg". Several calls with the same name in one frame play it once, for example when a player rises by
// several levels.
void PlayTouchSound(std::string_view name);

// Plays a sound of the user interface whenever its object is shown.
class TouchSound final : public Component
{
public:
    std::string Name = "open"; // see PlayTouchSound
    void Activated() override { PlayTouchSound(Name); }
    static void Fields(auto& self, auto&& field) { field("Name", self.Name); }
};
}
