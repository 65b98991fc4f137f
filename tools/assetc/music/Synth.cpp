#include "Synth.h"
#include "Reverb.h"
#include <algorithm>
#include <array>
#include <cmath>
#include <fmt/format.h>
#include <numbers>

namespace
{
constexpr int Rate = 32000; // samples a second
constexpr float FullTurn = 2 * std::numbers::pi_v<float>;

struct Instrument
{
    const char* name;
    std::array<float, 10> partials; // how strong each overtone is; those above follow the last one
    float attack, release;          // seconds until it's loudest, and until it's silent after the end of the note
    float decay = 0;                // how fast it fades while it sounds, a second; 0: it is held
    float dulling = 0;              // how fast its overtones fade, a second
    float vibrato = 0;              // half tones
    float detune = 0;               // half tones between three players; 0: there is only one
    float breath = 0;               // share of noise
    float sweep = 0;                // half tones that it begins above the note
};

constexpr Instrument Instruments[] = {
    {.name = "strings",
     .partials = {0.75f, 0.5f, 0.38f, 0.3f, 0.23f, 0.18f, 0.14f, 0.11f, 0.09f, 0.07f},
     .attack = 1.1f,
     .release = 1.8f,
     .vibrato = 0.05f,
     .detune = 0.07f},
    {.name = "violins",
     .partials = {0.9f, 0.6f, 0.5f, 0.4f, 0.3f, 0.24f, 0.18f, 0.13f, 0.1f, 0.08f},
     .attack = 0.45f,
     .release = 1.1f,
     .vibrato = 0.14f,
     .detune = 0.06f,
     .breath = 0.01f},
    {.name = "cello",
     .partials = {0.8f, 0.7f, 0.5f, 0.4f, 0.28f, 0.2f, 0.15f, 0.11f, 0.08f, 0.06f},
     .attack = 0.22f,
     .release = 0.6f,
     .dulling = 0.15f,
     .vibrato = 0.11f,
     .detune = 0.03f,
     .breath = 0.004f},
    {.name = "horn",
     .partials = {0.9f, 0.7f, 0.5f, 0.32f, 0.2f, 0.12f, 0.08f, 0.05f, 0.03f, 0.02f},
     .attack = 0.14f,
     .release = 0.5f,
     .dulling = 0.3f,
     .vibrato = 0.05f,
     .detune = 0.025f,
     .breath = 0.004f},
    {.name = "flute",
     .partials = {1, 0.42f, 0.24f, 0.12f, 0.06f, 0.03f},
     .attack = 0.1f,
     .release = 0.35f,
     .dulling = 0.2f,
     .vibrato = 0.14f,
     .breath = 0.06f},
    {.name = "harp",
     .partials = {0.9f, 0.6f, 0.46f, 0.36f, 0.28f, 0.22f, 0.17f, 0.13f, 0.1f, 0.08f},
     .attack = 0.003f,
     .release = 0.9f,
     .decay = 1.2f,
     .dulling = 2},
    {.name = "bell",
     .partials = {1, 0.05f, 0, 0.3f, 0, 0, 0.1f, 0, 0, 0.05f},
     .attack = 0.003f,
     .release = 1.6f,
     .decay = 1.4f,
     .dulling = 3,
     .detune = 0.02f},
    {.name = "drum",
     .partials = {1, 0.2f},
     .attack = 0.006f,
     .release = 0.5f,
     .decay = 5,
     .dulling = 12,
     .breath = 0.02f,
     .sweep = 9},
    {.name = "tap",
     .partials = {1, 0.25f, 0.12f},
     .attack = 0.0015f,
     .release = 0.03f,
     .decay = 42,
     .dulling = 60,
     .breath = 0.25f,
     .sweep = 7},
    {.name = "air", .partials = {0.02f}, .attack = 0.05f, .release = 0.12f, .decay = 9, .breath = 1},
};

const Instrument& FindInstrument(const std::string& name)
{
    for (const Instrument& instrument : Instruments)
        if (instrument.name == name) return instrument;
    throw std::runtime_error(fmt::format("nobody plays \"{}\"", name));
}

// A single wave of an instrument. The last value repeats the first one.
class WaveTable
{
public:
    WaveTable(const Instrument& instrument, float frequency, int maxPartials)
    {
        const auto& partials = instrument.partials;
        for (int k = 0; k < maxPartials && frequency * float(k + 1) < Rate * 0.45f; ++k)
        {
            const float strength = size_t(k) < partials.size()
                                       ? partials[size_t(k)]
                                       : partials.back() * std::pow(float(partials.size()) / float(k + 1), 2.0f);
            if (strength > 0)
                for (size_t i = 0; i < _values.size(); ++i)
                    _values[i] += strength * std::sin(FullTurn * float(k + 1) * float(i) / Size);
        }
    }
    float At(float phase) const // 0 to 1
    {
        const float position = phase * Size, share = position - std::floor(position);
        return std::lerp(_values[size_t(position)], _values[size_t(position) + 1], share);
    }

private:
    static constexpr int Size = 2048;
    std::array<float, Size + 1> _values{};
};

struct StereoTrack
{
    std::vector<float> left, right;
    bool loops; // what goes beyond the end is heard at the start
    size_t Index(size_t i) const { return loops ? i % left.size() : i; }
};

// A note on an instrument. Times are seconds from its start.
class InstrumentNote
{
public:
    InstrumentNote(const Instrument& instrument, float pitch, float seconds, size_t firstSample)
        : _instrument(instrument), _frequency(440 * std::exp2((pitch - 69) / 12)), _seconds(seconds),
          _decay(instrument.decay * std::sqrt(_frequency / 440)), _firstSample(firstSample),
          _noise(uint32_t(firstSample) * 2654435761u + uint32_t(pitch)), _bright(instrument, _frequency, 28),
          _dull(instrument, _frequency, 1)
    {
    }

    // `side`: -1 left to 1 right
    void Play(StereoTrack& track, float volume, float side)
    {
        const int players = _instrument.detune > 0 ? 3 : 1;
        for (int player = 0; player < players; ++player)
        {
            const float detune = _instrument.detune * float(player - players / 2);
            const float ownSide = std::clamp(side + (players > 1 ? 0.5f * float(player - 1) : 0), -1.0f, 1.0f);
            const float angle = (ownSide + 1) * FullTurn / 8; // equal power at all sides
            PlayOnce(track, player, detune, std::cos(angle) * volume / float(players),
                     std::sin(angle) * volume / float(players));
        }
    }

private:
    void PlayOnce(StereoTrack& track, int player, float detune, float leftVolume, float rightVolume)
    {
        constexpr size_t SlowSteps = 16; // samples between two computations of what changes slowly
        const size_t count = size_t((_seconds + _instrument.release) * Rate);
        const float breathFilter = std::min(1.0f, _frequency * 9 / Rate);
        float phase = float(player) * 0.37f, phaseStep = 0; // shares of a wave
        float loudness = 0, loudnessStep = 0, brightness = 1, breath = 0;
        for (size_t i = 0; i < count; ++i)
        {
            const size_t index = track.Index(_firstSample + i);
            if (index >= track.left.size()) break;
            if (i % SlowSteps == 0)
            {
                const float time = float(i) / Rate;
                phaseStep = _frequency * (1 + BendAt(time, player, detune) * 0.05946f) / Rate; // 6 % are a half tone
                if (_instrument.dulling > 0) brightness = std::exp(-time * _instrument.dulling) * 0.9f + 0.1f;
                loudnessStep = (LoudnessAt(time + float(SlowSteps) / Rate) - loudness) / SlowSteps;
            }
            loudness += loudnessStep;
            phase += phaseStep;
            phase -= std::floor(phase);
            float value = _bright.At(phase);
            if (brightness < 1) value = std::lerp(_dull.At(phase), value, brightness);
            if (_instrument.breath > 0)
            {
                _noise = _noise * 1664525 + 1013904223;
                breath += breathFilter * (float(int32_t(_noise)) / 2147483648.0f - breath);
                value += breath * _instrument.breath * 3;
            }
            track.left[index] += value * loudness * leftVolume;
            track.right[index] += value * loudness * rightVolume;
        }
    }

    float LoudnessAt(float time) const
    {
        const float fall = _seconds > time ? 1 : std::max(0.0f, 1 - (time - _seconds) / _instrument.release);
        return std::min(1.0f, time / _instrument.attack) * std::exp(-_decay * time) * fall * fall;
    }

    // Returns how many half tones the pitch is above that of the note. The vibrato begins after a while.
    float BendAt(float time, int player, float detune) const
    {
        const float vibratoShare = std::clamp(time * 2 - 0.6f, 0.0f, 1.0f);
        return detune + _instrument.vibrato * vibratoShare * std::sin(FullTurn * (4.9f + 0.3f * float(player)) * time) +
               _instrument.sweep * std::exp(-time * 45);
    }

    const Instrument& _instrument;
    const float _frequency, _seconds, _decay;
    const size_t _firstSample;
    uint32_t _noise; // the last random number
    const WaveTable _bright, _dull;
};

void AddReverb(std::vector<float>& channel, float amount, bool loops, float extraDelay)
{
    Reverb reverb(Rate, extraDelay);
    const std::vector<float> dry = channel;
    if (loops)
        for (const float sample : dry)
            reverb.Next(sample); // the echo of the end is heard at the start
    for (size_t i = 0; i < dry.size(); ++i)
        channel[i] = dry[i] + reverb.Next(dry[i]) * amount * 2;
}

// Makes low tones quieter. Phones play nothing below 250 Hz, so higher tones have to carry the piece.
void Brighten(std::vector<float>& channel)
{
    constexpr float Hertz = 260, Reduction = 0.5f;
    const float share = 1 - std::exp(-FullTurn * Hertz / Rate);
    float low = 0;
    const auto filter = [&](float sample) {
        low += share * (sample - low);
        return sample - Reduction * low;
    };
    // The last second brings the filter into the state that it has at the end of the loop.
    for (size_t i = channel.size() - std::min<size_t>(channel.size(), Rate); i < channel.size(); ++i)
        filter(channel[i]);
    for (float& sample : channel)
        sample = filter(sample);
}

// Returns the track with the average loudness of the score, in decibels.
Platform::Sound MakeSound(const StereoTrack& track, float loudness)
{
    constexpr float FadeOut = 0.1f; // seconds at the end, if the piece doesn't loop
    const size_t length = track.left.size();
    double power = 0;
    for (size_t i = 0; i < length; ++i)
        power += double(track.left[i]) * track.left[i] + double(track.right[i]) * track.right[i];
    const float gain = std::pow(10.0f, loudness / 20) / float(std::sqrt(power / double(2 * length)) + 1e-9);
    Platform::Sound sound{.rate = Rate, .channels = 2};
    for (size_t i = 0; i < length; ++i)
    {
        const float fade = track.loops ? 1 : std::min(1.0f, float(length - i) / (FadeOut * Rate));
        for (const float value : {track.left[i], track.right[i]})
            sound.samples.push_back(int16_t(std::lround(std::tanh(value * gain * fade) * 32000)));
    }
    return sound;
}
}

Platform::Sound Play(const Score& score)
{
    constexpr float Tail = 0.5f; // seconds after the last note, if the piece doesn't loop
    const float beat = 60 / score.tempo;
    const size_t length = size_t((score.beats * beat + (score.loops ? 0 : Tail)) * Rate);
    StereoTrack track{std::vector<float>(length), std::vector<float>(length), score.loops};
    for (const VoicePart& part : score.parts)
    {
        const Instrument& instrument = FindInstrument(part.instrument);
        for (const Note& note : part.notes)
            InstrumentNote(instrument, note.pitch, note.length * beat, size_t(note.start * beat * Rate))
                .Play(track, part.volume, part.side);
    }
    AddReverb(track.left, score.reverb, score.loops, 0);
    AddReverb(track.right, score.reverb, score.loops, 0.0007f);
    if (score.loops) // music; sounds of the screens keep their low tones
        for (std::vector<float>* channel : {&track.left, &track.right})
            Brighten(*channel);
    return MakeSound(track, score.loudness);
}
