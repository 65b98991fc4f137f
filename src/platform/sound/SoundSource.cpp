#include "sound/SoundSource.h"
#include "assets/Assets.h"
#include "drawing/Camera.h"
#include "runtime/Clock.h"
#include "sound/Speakers.h"
#include <cmath>
#include <fmt/format.h>
#include <map>

namespace Platform
{
Voice SoundSource::MakeVoice(const Asset<Platform::Sound>& sound, float volume) const
{
    Voice voice{.sound = sound,
                .volume = volume * Mixer::VolumeOf(Group),
                .pitch = Pitch,
                .isPlaced = InWorld,
                .blend = Blend,
                .priority = Priority,
                .near = MinDistance,
                .far = MaxDistance};
    const Ref<Camera> listener = Camera::Main();
    if (InWorld && listener) voice.position = listener->ToView() * glm::vec4(Host()->Position(), 1);
    return voice;
}

void SoundSource::Play()
{
    Stop();
    if (!Sound) return;
    Voice voice = MakeVoice(Sound, Volume);
    voice.loops = Loop;
    _voice = Speakers::Current().Start(voice);
}

void SoundSource::Stop()
{
    if (_voice) Speakers::Current().Stop(std::exchange(_voice, 0));
}

bool SoundSource::IsPlaying() const { return _voice && Speakers::Current().IsPlaying(_voice); }

void SoundSource::PlayOnce(const Asset<Platform::Sound>& sound, float volume) const
{
    if (sound) Speakers::Current().Start(MakeVoice(sound, Volume * volume));
}

void SoundSource::Activated()
{
    if (PlayWhenShown) Play();
}

void SoundSource::Update(float)
{
    if (_voice) Speakers::Current().Change(_voice, MakeVoice(Sound, Volume));
}

void PlayTouchSound(std::string_view name)
{
    static std::map<std::string, uint32_t> lastFrames; // number of the frame in which each sound was last played
    if (std::exchange(lastFrames[std::string(name)], Clock::Frame()) == Clock::Frame()) return;

    // Frequent sounds have three files: "press.ogg", "press2.ogg" and "press3.ogg".
    static int playCount = 0;
    ++playCount;
    const bool isFrequent = name == "press" || name == "choose" || name == "open";
    const int variant = isFrequent ? playCount % 3 + 1 : 1;
    const auto sound = Assets::LoadNow<Sound>(variant == 1 ? fmt::format("sounds/{}.ogg", name)
                                                           : fmt::format("sounds/{}{}.ogg", name, variant));

    // Varies the pitch by up to 3 %. Multiples of the golden ratio spread evenly and never repeat. Random isn't used,
    // as its numbers belong to the game.
    constexpr float GoldenRatio = 0.618034f, MinPitch = 0.97f, PitchRange = 0.06f;
    const float multiple = float(playCount) * GoldenRatio;
    const float pitch = MinPitch + PitchRange * (multiple - std::floor(multiple));
    if (sound)
        Speakers::Current().Start({.sound = sound, .volume = Mixer::VolumeOf(SoundGroup::Effects), .pitch = pitch});
}
}
