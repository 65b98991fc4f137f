#include "Noises.h"
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <fmt/format.h>
#include <numbers>
#include <random>
#include <sstream>
#include <stdexcept>

namespace
{
constexpr int Rate = 32000; // samples a second
constexpr float FullTurn = 2 * std::numbers::pi_v<float>;

struct Layer // Noises.h explains the fields
{
    std::string kind;
    float fromPitch = 440, toPitch = 440; // hertz
    float length = 0.1f, start = 0;       // seconds
    float volume = 1;
    float narrowness = 1.5f; // of the filter; the text calls it "width", though higher values are narrower
    int times = 1;
    bool loops = false;
};

Layer ReadLayer(const std::string& text)
{
    Layer layer;
    std::istringstream words(text);
    words >> layer.kind >> layer.fromPitch >> layer.toPitch >> layer.length >> layer.volume;
    if (!words || layer.fromPitch <= 0 || layer.toPitch <= 0 || layer.length <= 0 || layer.length > 30)
        throw std::runtime_error(fmt::format("\"{}\" is no layer", text));
    for (std::string word; words >> word;)
        if (word == "at")
            words >> layer.start;
        else if (word == "width")
            words >> layer.narrowness;
        else if (word == "times")
            words >> layer.times;
        else if (word == "loops")
            layer.loops = true;
        else
            throw std::runtime_error(fmt::format("nobody knows \"{}\"", word));
    return layer;
}

// A band-pass filter whose pitch may change with each sample (a state variable filter).
struct BandPass
{
    float Next(float sample, float hertz, float narrowness)
    {
        // From a sixth of the rate on, such a filter is unstable.
        const float f = 2 * std::sin(std::min(hertz, Rate / 6.5f) / Rate * FullTurn / 2);
        const float high = sample - low - band / narrowness;
        band += f * high;
        low += f * band;
        return band / narrowness;
    }
    float low = 0, band = 0;
};

// Returns a volume that rises from 0 and fades again. `share` is that of the whole time, `peak` when it is loudest.
float Swell(float share, float peak)
{
    return share < peak ? share / peak : std::pow(1 - (share - peak) / (1 - peak), 2.0f);
}

// Plays a layer of any kind but grains, sample by sample.
class LayerPlayer
{
public:
    LayerPlayer(const Layer& layer, std::minstd_rand& random) : _layer(layer), _random(random) {}

    void AddTo(std::vector<float>& samples)
    {
        const size_t start = size_t(_layer.start * Rate), count = size_t(_layer.length * Rate);
        samples.resize(std::max(samples.size(), start + count));
        for (size_t i = 0; i < count; ++i)
        {
            const float share = float(i) / float(count), time = float(i) / Rate;
            const float hertz = _layer.fromPitch * std::pow(_layer.toPitch / _layer.fromPitch, share);
            samples[start + i] += Next(hertz, share, time) * _layer.volume;
        }
    }

private:
    float Next(float hertz, float share, float time)
    {
        if (_layer.kind == "noise") return NextNoise(hertz, share);
        if (_layer.kind == "tone") return NextTone(hertz, share, time);
        return NextVoice(hertz, share, time);
    }

    float NextNoise(float hertz, float share)
    {
        _drift += (Random() - _drift) * 0.0004f; // slow changes make loops less monotonous
        const float pitch = hertz * (_layer.loops ? 1 + 30 * _drift : 1);
        const float once = _first.Next(Random(), pitch, _layer.narrowness);
        return _second.Next(once, pitch, _layer.narrowness) * 4 *
               (_layer.loops ? 1 + 20 * _drift : Swell(share, 0.25f));
    }

    // Two waves: 2.76 is the first overtone of a metal or wooden bar.
    float NextTone(float hertz, float share, float time)
    {
        _phase += hertz / Rate;
        return (std::sin(_phase * FullTurn) + 0.35f * std::sin(_phase * 2.76f * FullTurn)) * std::exp(-5 * share) *
               std::min(1.0f, time / 0.002f);
    }

    // A sawtooth wave with noise, through two bands as of a mouth.
    float NextVoice(float hertz, float share, float time)
    {
        _phase += hertz * (1 + 0.03f * std::sin(time * 34 * FullTurn) + 0.05f * Random()) / Rate;
        const float throat = 2 * (_phase - std::floor(_phase)) - 1 + 0.35f * Random();
        const float low = _first.Next(throat, hertz * 4.3f, 2.5f), high = _second.Next(throat, hertz * 8, 3);
        return (low * 2 + high) * 1.6f * Swell(share, 0.18f) * (0.8f + 0.2f * std::sin(time * 27 * FullTurn));
    }

    float Random() { return std::uniform_real_distribution<float>(-1, 1)(_random); }

    const Layer& _layer;
    std::minstd_rand& _random;
    BandPass _first, _second;
    float _phase = 0; // full waves so far
    float _drift = 0; // random, changes slowly, mostly between -0.02 and 0.02
};

void AddGrains(const Layer& layer, std::vector<float>& samples, std::minstd_rand& random)
{
    std::uniform_real_distribution<float> distribution(0, 1);
    for (int i = 0; i < layer.times; ++i)
    {
        const float hertz = layer.fromPitch * std::pow(layer.toPitch / layer.fromPitch, distribution(random));
        const float share = distribution(random); // of the layer's length
        Layer grain{.kind = "tone", .fromPitch = hertz, .toPitch = hertz * 0.8f};
        grain.length = 0.006f + 0.012f * distribution(random);
        grain.start = layer.start + share * layer.length;
        grain.volume = layer.volume * (layer.loops ? 0.3f + 0.7f * distribution(random) : 1 - 0.7f * share);
        LayerPlayer(grain, random).AddTo(samples);
    }
}

// Blends the last half second into the first one.
void CloseLoop(std::vector<float>& samples)
{
    constexpr size_t Overlap = Rate / 2;
    if (samples.size() < 3 * Overlap) return;
    const size_t kept = samples.size() - Overlap;
    for (size_t i = 0; i < Overlap; ++i)
    {
        const float share = float(i) / Overlap;
        samples[i] = samples[i] * std::sqrt(share) + samples[kept + i] * std::sqrt(1 - share);
    }
    samples.resize(kept);
}

// Returns the decibels of the loudest 50 milliseconds.
float LoudestMoment(const std::vector<float>& samples)
{
    constexpr size_t Moment = Rate / 20;
    float sum = 0, maxSum = 1e-9f; // of the squares of the last samples
    for (size_t i = 0; i < samples.size(); ++i)
    {
        sum += samples[i] * samples[i] - (i < Moment ? 0 : samples[i - Moment] * samples[i - Moment]);
        maxSum = std::max(maxSum, sum);
    }
    return 10 * std::log10(maxSum / Moment);
}
}

Platform::Sound MakeNoise(const std::string& layers)
{
    std::minstd_rand random(uint32_t(layers.size()) * 7919 + 1); // the same at each build
    std::vector<float> samples;
    std::istringstream parts(layers);
    float loudness = -15; // decibels of the loudest moment
    bool loops = false;
    for (std::string part; std::getline(parts, part, ',');)
    {
        if (std::sscanf(part.c_str(), " loudness %f", &loudness) == 1) continue;
        const Layer layer = ReadLayer(part);
        loops |= layer.loops;
        if (layer.kind == "grains")
            AddGrains(layer, samples, random);
        else if (layer.kind == "noise" || layer.kind == "tone" || layer.kind == "voice")
            LayerPlayer(layer, random).AddTo(samples);
        else
            throw std::runtime_error(fmt::format("nobody plays \"{}\"", layer.kind));
    }
    if (loops) CloseLoop(samples);
    constexpr float MaxPeak = 0.8f;
    float peak = 0.001f;
    for (const float value : samples)
        peak = std::max(peak, std::abs(value));
    const float gain = std::min(std::pow(10.0f, (loudness - LoudestMoment(samples)) / 20), MaxPeak / peak);
    Platform::Sound sound{.rate = Rate, .channels = 1};
    for (const float value : samples)
        sound.samples.push_back(int16_t(value * gain * 32767));
    return sound;
}
