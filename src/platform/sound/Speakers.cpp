#include "sound/Speakers.h"
#include "log/Log.h"
#include "runtime/Clock.h"
#include "runtime/Frame.h"
#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>
#include <algorithm>
#include <limits>
#include <memory>
#include <thread>
#include <vector>

namespace Platform
{
uint32_t Speakers::Start(const Voice& voice)
{
    const double now = Clock::RealTime();
    // Not left to IsPlaying(), which may never ask for them.
    std::erase_if(_ends, [now](const auto& entry) { return entry.second <= now; });
    const double seconds = voice.loops ? std::numeric_limits<double>::infinity()
                                       : double(voice.sound->Seconds() / std::max(voice.pitch, 0.01f));
    _ends[++_lastNumber] = now + seconds;
    return _lastNumber;
}
void Speakers::Change(uint32_t, const Voice&) {}
void Speakers::Stop(uint32_t number) { _ends.erase(number); }
bool Speakers::IsPlaying(uint32_t number)
{
    const auto found = _ends.find(number);
    return found != _ends.end() && found->second > Clock::RealTime();
}

namespace
{
// Plays on the sound device. It has a fixed number of channels (OpenAL's sources), each for one sound at a time.
class OpenAlSpeakers final : public Speakers
{
public:
    explicit OpenAlSpeakers(ALCdevice* device) : _device(device), _context(alcCreateContext(device, nullptr))
    {
        alcMakeContextCurrent(_context);
        alDistanceModel(AL_LINEAR_DISTANCE_CLAMPED);
        _sources.resize(MaxChannels);
        alGenSources(MaxChannels, _sources.data());
        if (alGetError() != AL_NO_ERROR) _sources.clear();
        _channels.resize(_sources.size());
    }
    ~OpenAlSpeakers() override
    {
        alListenerf(AL_GAIN, 0); // the device fades to silence; cutting the sounds off would click
        std::this_thread::sleep_for(std::chrono::duration<double>(DeviceDelay));
        for (uint32_t i = 0; i < _sources.size(); ++i)
            Free(i);
        alDeleteSources(int(_sources.size()), _sources.data());
        alcMakeContextCurrent(nullptr);
        alcDestroyContext(_context);
        alcCloseDevice(_device);
    }

    // A voice's number is the index of its channel plus a multiple of `MaxChannels` that grows with each voice. So the
    // number of an ended voice never means a newer one.
    uint32_t Start(const Voice& voice) override
    {
        if (_sources.empty()) return 0;
        const uint32_t i = ChannelFor(voice.priority);
        if (i == NoChannel) return 0;
        Free(i);
        _numberBase += MaxChannels;
        const uint32_t number = _numberBase + i;
        _channels[i] = {.number = number,
                        .buffer = BufferOf(*voice.sound, voice.loops),
                        .priority = voice.priority,
                        .loops = voice.loops,
                        .sound = voice.sound};
        alSourcei(_sources[i], AL_BUFFER, int(_channels[i].buffer));
        alSourcei(_sources[i], AL_LOOPING, voice.loops);
        Change(number, voice);
        alSourcePlay(_sources[i]);
        return number;
    }
    void Change(uint32_t number, const Voice& to) override
    {
        if (!IsCurrent(number)) return;
        const uint32_t source = _sources[number % MaxChannels];
        _channels[number % MaxChannels].volume = to.volume;
        alSourcef(source, AL_GAIN, to.volume);
        alSourcef(source, AL_PITCH, std::clamp(to.pitch, 0.1f, 4.0f));
        alSourcei(source, AL_SOURCE_RELATIVE, true);
        const glm::vec3 position = to.position * to.blend; // nearer, so louder, from the same side
        alSource3f(source, AL_POSITION, position.x, position.y, position.z);
        alSourcef(source, AL_REFERENCE_DISTANCE, to.near);
        alSourcef(source, AL_MAX_DISTANCE, std::max(to.far, to.near + 0.01f));
        alSourcef(source, AL_ROLLOFF_FACTOR, to.isPlaced); // 0 = the distance doesn't matter
    }
    void Stop(uint32_t number) override // FadeStopped() does the rest
    {
        if (!IsCurrent(number)) return;
        Channel& channel = _channels[number % MaxChannels];
        channel.number = 0;
        channel.priority = std::numeric_limits<int>::max(); // any new sound may take this channel
    }
    bool IsPlaying(uint32_t number) override { return IsCurrent(number) && IsAudible(number % MaxChannels); }

    // Fades out stopped sounds, because a wave that is cut off clicks. Loops, such as music and wind, fade slowly into
    // what follows. A long frame counts as a short one: while a land loads, the sounds of the previous one go on.
    void FadeStopped(float frameTime)
    {
        constexpr float MaxStep = 0.05f, FadeTime = 0.08f, LoopFadeTime = 1; // seconds
        for (uint32_t i = 0; i < _channels.size(); ++i)
        {
            Channel& channel = _channels[i];
            const bool isFading = channel.buffer && !channel.number;
            if (!isFading) continue;
            channel.faded += std::min(frameTime, MaxStep);
            const float length = channel.loops ? LoopFadeTime : FadeTime;
            if (channel.faded > length + DeviceDelay || !IsAudible(i))
                Free(i);
            else
                alSourcef(_sources[i], AL_GAIN, channel.volume * std::max(1 - channel.faded / length, 0.0f));
        }
    }

private:
    static constexpr uint32_t MaxChannels = 48;
    static constexpr uint32_t NoChannel = MaxChannels;
    static constexpr float DeviceDelay = 0.1f; // seconds until a changed volume can be heard
    struct Channel
    {
        uint32_t number = 0; // of its voice; 0 = it was stopped and fades out, or there is none
        uint32_t buffer = 0; // OpenAL's copy of the samples; 0 = the channel is free
        int priority = 0;
        bool loops = false;
        float volume = 1;
        float faded = 0; // seconds since it was stopped
        Asset<Sound> sound{};
    };
    // Returns a channel that is silent, else that of the least important sound. Returns NoChannel if none of them is
    // less important than the new one.
    uint32_t ChannelFor(int priority)
    {
        for (uint32_t i = 0; i < MaxChannels; ++i)
            if (!IsAudible(i)) return i;
        const auto leastImportant = std::ranges::max_element(_channels, {}, &Channel::priority);
        return leastImportant->priority > priority ? uint32_t(leastImportant - _channels.begin()) : NoChannel;
    }
    bool IsAudible(uint32_t i) const
    {
        int state = AL_STOPPED;
        alGetSourcei(_sources[i], AL_SOURCE_STATE, &state);
        return state == AL_PLAYING;
    }
    // Returns false for a voice that was stopped or whose channel has a newer one.
    bool IsCurrent(uint32_t number) const
    {
        return number && number % MaxChannels < _channels.size() && _channels[number % MaxChannels].number == number;
    }
    void Free(uint32_t i)
    {
        if (!_channels[i].buffer) return;
        alSourceStop(_sources[i]);
        alSourcei(_sources[i], AL_BUFFER, 0);
        const Channel ended = std::exchange(_channels[i], {});
        const bool isShared = std::ranges::find(_channels, ended.buffer, &Channel::buffer) != _channels.end();
        if (!isShared) alDeleteBuffers(1, &ended.buffer);
    }
    // Returns a buffer with the sound's samples. Channels that play the same sound share one.
    uint32_t BufferOf(const Sound& sound, bool loops) const
    {
        for (const Channel& other : _channels)
            if (other.buffer && other.sound.Get() == &sound && other.loops == loops) return other.buffer;
        uint32_t buffer = 0;
        alGenBuffers(1, &buffer);
        const auto fill = [&](const std::vector<int16_t>& samples) {
            alBufferData(buffer, sound.channels == 2 ? AL_FORMAT_STEREO16 : AL_FORMAT_MONO16, samples.data(),
                         int(samples.size() * sizeof(int16_t)), sound.rate);
        };
        if (!loops || !alIsExtensionPresent("AL_SOFT_loop_points"))
        {
            fill(sound.samples);
            return buffer;
        }
        std::vector<int16_t> samples = MakeLoopFadeIn(sound); // heard once; the loop begins after it
        const size_t loopBegin = samples.size();
        samples.insert(samples.end(), sound.samples.begin(), sound.samples.end());
        fill(samples);
        const int loopPoints[] = {int(loopBegin) / sound.channels, int(samples.size()) / sound.channels};
        alBufferiv(buffer, AL_LOOP_POINTS_SOFT, loopPoints);
        return buffer;
    }

    ALCdevice* _device;
    ALCcontext* _context;
    std::vector<uint32_t> _sources; // OpenAL's source of each channel
    std::vector<Channel> _channels;
    uint32_t _numberBase = 0; // a multiple of MaxChannels, see Start
};

Speakers silent;
std::unique_ptr<OpenAlSpeakers> machine; // null before UseMachine() and without a sound device
Speakers* current = &silent;
}

Speakers& Speakers::Current() { return *current; }
void Speakers::Use(Speakers& speakers) { current = &speakers; }
void Speakers::UseMachine()
{
    if (!machine)
        if (ALCdevice* device = alcOpenDevice(nullptr)) machine = std::make_unique<OpenAlSpeakers>(device);
    if (!machine)
    {
        Log::Write(LogLevel::Info, "There is no sound device", "Speakers");
        current = &silent;
        return;
    }
    Frame::AddToStep(FrameStep::Saving, [] {
        if (machine) machine->FadeStopped(Clock::UnscaledDelta());
    });
    current = machine.get();
}
void Speakers::Close()
{
    current = &silent;
    machine.reset();
}
}
