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
    std::erase_if(_ends, [now](const auto& one) { return one.second <= now; }); // most are never asked for again
    _ends[++_last] = now + (voice.loops ? std::numeric_limits<double>::infinity()
                                        : double(voice.sound->Seconds() / std::max(voice.pitch, 0.01f)));
    return _last;
}
void Speakers::Change(uint32_t, const Voice&) {}
void Speakers::Stop(uint32_t number) { _ends.erase(number); }
bool Speakers::IsPlaying(uint32_t number)
{
    const auto found = _ends.find(number);
    if (found != _ends.end() && found->second > Clock::RealTime()) return true;
    _ends.erase(number);
    return false;
}

namespace
{
class OpenAl final : public Speakers
{
public:
    explicit OpenAl(ALCdevice* device) : _device(device), _context(alcCreateContext(device, nullptr))
    {
        alcMakeContextCurrent(_context);
        alDistanceModel(AL_LINEAR_DISTANCE_CLAMPED);
        _sources.resize(Most);
        alGenSources(Most, _sources.data());
        if (alGetError() != AL_NO_ERROR) _sources.clear();
        _playing.resize(_sources.size());
    }
    ~OpenAl() override
    {
        alListenerf(AL_GAIN, 0);
        std::this_thread::sleep_for(std::chrono::duration<double>(Heard));
        for (uint32_t i = 0; i < _sources.size(); ++i)
            Free(i);
        alDeleteSources(int(_sources.size()), _sources.data());
        alcMakeContextCurrent(nullptr);
        alcDestroyContext(_context);
        alcCloseDevice(_device);
    }

    // A number is a place in the list plus a multiple of `Most` that grows with each sound, so an old one never means a
    // newer sound.
    uint32_t Start(const Voice& voice) override
    {
        if (_sources.empty()) return 0;
        const uint32_t i = PlaceFor(voice.priority);
        if (i == Most) return 0;
        Free(i);
        _playing[i] = {.number = (_rounds += Most) + i,
                       .buffer = BufferOf(*voice.sound, voice.loops),
                       .priority = voice.priority,
                       .loops = voice.loops,
                       .sound = voice.sound};
        alSourcei(_sources[i], AL_BUFFER, int(_playing[i].buffer));
        alSourcei(_sources[i], AL_LOOPING, voice.loops);
        Change(_playing[i].number, voice);
        alSourcePlay(_sources[i]);
        return _playing[i].number;
    }
    void Change(uint32_t number, const Voice& to) override
    {
        if (!Knows(number)) return;
        const uint32_t source = _sources[number % Most];
        alSourcef(source, AL_GAIN, _playing[number % Most].volume = to.volume);
        alSourcef(source, AL_PITCH, std::clamp(to.pitch, 0.1f, 4.0f));
        alSourcei(source, AL_SOURCE_RELATIVE, true);
        const glm::vec3 at = to.at * to.blend; // nearer: less to one side, and less faint
        alSource3f(source, AL_POSITION, at.x, at.y, at.z);
        alSourcef(source, AL_REFERENCE_DISTANCE, to.near);
        alSourcef(source, AL_MAX_DISTANCE, std::max(to.far, to.near + 0.01f));
        alSourcef(source, AL_ROLLOFF_FACTOR, to.isPlaced);
    }
    void Stop(uint32_t number) override
    {
        if (!Knows(number)) return;
        Playing& ended = _playing[number % Most];
        ended.number = 0;
        ended.priority = std::numeric_limits<int>::max(); // any sound may take its place
    }
    bool IsPlaying(uint32_t number) override { return Knows(number) && IsHeard(number % Most); }

    // Fades out stopped sounds, because a wave that is cut clicks: music and wind slowly, into what comes next. A long
    // frame counts as a short one: while a land loads, the old one is still heard.
    void Fade(float time)
    {
        constexpr float Longest = 0.05f, Short = 0.08f, Slow = 1;
        for (uint32_t i = 0; i < _playing.size(); ++i)
        {
            Playing& one = _playing[i];
            if (!one.buffer || one.number) continue;
            one.faded += std::min(time, Longest);
            const float length = one.loops ? Slow : Short;
            if (one.faded > length + Heard || !IsHeard(i))
                Free(i);
            else
                alSourcef(_sources[i], AL_GAIN, one.volume * std::max(1 - one.faded / length, 0.0f));
        }
    }

private:
    static constexpr uint32_t Most = 48;
    static constexpr float Heard = 0.1f; // seconds until the speakers have followed a change
    struct Playing
    {
        uint32_t number = 0, buffer = 0; // without a number it only fades
        int priority = 0;
        bool loops = false;
        float volume = 1, faded = 0; // seconds that it has faded
        Asset<Sound> sound{};
    };
    // Returns a free place, else that of the least important sound; `Most` if that is the new one.
    uint32_t PlaceFor(int priority)
    {
        for (uint32_t i = 0; i < Most; ++i)
            if (!IsHeard(i)) return i;
        const auto least = std::ranges::max_element(_playing, {}, &Playing::priority);
        return least->priority > priority ? uint32_t(least - _playing.begin()) : Most;
    }
    bool IsHeard(uint32_t i) const
    {
        int state = AL_STOPPED;
        alGetSourcei(_sources[i], AL_SOURCE_STATE, &state);
        return state == AL_PLAYING;
    }
    bool Knows(uint32_t number) const
    {
        return number && number % Most < _playing.size() && _playing[number % Most].number == number;
    }
    void Free(uint32_t i)
    {
        if (!_playing[i].buffer) return;
        alSourceStop(_sources[i]);
        alSourcei(_sources[i], AL_BUFFER, 0);
        const Playing ended = std::exchange(_playing[i], {});
        if (std::ranges::find(_playing, ended.buffer, &Playing::buffer) == _playing.end())
            alDeleteBuffers(1, &ended.buffer);
    }
    uint32_t BufferOf(const Sound& sound, bool loops) const // equal sounds share one
    {
        for (const Playing& other : _playing)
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
        std::vector<int16_t> samples = RiseInto(sound);
        const int round[] = {int(samples.size()) / sound.channels,
                             int(samples.size() + sound.samples.size()) / sound.channels};
        samples.insert(samples.end(), sound.samples.begin(), sound.samples.end());
        fill(samples);
        alBufferiv(buffer, AL_LOOP_POINTS_SOFT, round);
        return buffer;
    }

    ALCdevice* _device;
    ALCcontext* _context;
    std::vector<uint32_t> _sources;
    std::vector<Playing> _playing;
    uint32_t _rounds = 0;
};

Speakers silent;
std::unique_ptr<OpenAl> machine;
Speakers* current = &silent;
}

Speakers& Speakers::Current() { return *current; }
void Speakers::Use(Speakers& speakers) { current = &speakers; }
void Speakers::UseMachine()
{
    if (!machine)
        if (ALCdevice* device = alcOpenDevice(nullptr)) machine = std::make_unique<OpenAl>(device);
    if (machine)
        Frame::Fill(FrameStep::Saving, [] {
            if (machine) machine->Fade(Clock::UnscaledDelta());
        });
    else
        Log::Write(LogLevel::Info, "There is no sound device", "Speakers");
    current = machine ? static_cast<Speakers*>(machine.get()) : &silent;
}
void Speakers::Close()
{
    current = &silent;
    machine.reset();
}
}
