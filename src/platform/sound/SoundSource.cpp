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
Voice SoundSource::VoiceOf(const Asset<Platform::Sound>& sound, float volume) const
{
    Voice voice{.sound = sound,
                .volume = volume * Mixer::VolumeOf(Group),
                .pitch = Pitch,
                .isPlaced = InWorld,
                .blend = Blend,
                .priority = Priority,
                .near = MinDistance,
                .far = MaxDistance};
    if (const Ref<Camera> ear = InWorld ? Camera::Main() : Ref<Camera>())
        voice.at = ear->ToView() * glm::vec4(Host()->Position(), 1);
    return voice;
}

void SoundSource::Play()
{
    Stop();
    if (!Sound) return;
    Voice voice = VoiceOf(Sound, Volume);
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
    if (sound) Speakers::Current().Start(VoiceOf(sound, Volume * volume));
}

void SoundSource::Activated()
{
    if (PlayWhenShown) Play();
}

void SoundSource::Update(float)
{
    if (_voice) Speakers::Current().Change(_voice, VoiceOf(Sound, Volume));
}

void PlayTouch(std::string_view name)
{
    static std::map<std::string, uint32_t> frames; // in which each was last played
    if (std::exchange(frames[std::string(name)], Clock::Frame()) == Clock::Frame()) return;

    // Varies frequent sounds a little. It doesn't use Random, whose numbers belong to the game.
    static int heard = 0;
    ++heard;
    const bool isFrequent = name == "press" || name == "choose" || name == "open";
    const int variant = isFrequent ? heard % 3 + 1 : 1;
    const float part = float(heard) * 0.618034f, pitch = 0.97f + 0.06f * (part - std::floor(part));
    const auto sound = Assets::LoadNow<Sound>(variant == 1 ? fmt::format("sounds/{}.ogg", name)
                                                           : fmt::format("sounds/{}{}.ogg", name, variant));
    if (sound)
        Speakers::Current().Start({.sound = sound, .volume = Mixer::VolumeOf(SoundGroup::Effects), .pitch = pitch});
}
}
