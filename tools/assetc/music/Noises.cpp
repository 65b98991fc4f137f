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
constexpr int Rate = 32000;
constexpr float Turn = 2 * std::numbers::pi_v<float>;

struct Layer
{
    std::string kind;
    float from = 440, to = 440, length = 0.1f, volume = 1, at = 0, width = 1.5f;
    int times = 1;
    bool loops = false;
};

Layer ReadLayer(const std::string& text)
{
    Layer layer;
    std::istringstream words(text);
    words >> layer.kind >> layer.from >> layer.to >> layer.length >> layer.volume;
    if (!words || layer.from <= 0 || layer.to <= 0 || layer.length <= 0 || layer.length > 30)
        throw std::runtime_error(fmt::format("\"{}\" is no layer", text));
    for (std::string word; words >> word;)
        if (word == "at")
            words >> layer.at;
        else if (word == "width")
            words >> layer.width;
        else if (word == "times")
            words >> layer.times;
        else if (word == "loops")
            layer.loops = true;
        else
            throw std::runtime_error(fmt::format("nobody knows \"{}\"", word));
    return layer;
}

// Lets a band of pitches through, which may move with each sample.
struct Band
{
    float operator()(float in, float hertz, float width)
    {
        const float f = 2 * std::sin(std::min(hertz, Rate / 6.5f) / Rate * Turn / 2), high = in - low - band / width;
        band += f * high;
        low += f * band;
        return band / width;
    }
    float low = 0, band = 0;
};

// A volume that rises from 0 and fades again; `rise` is the part of the time until it's loudest.
float Swell(float share, float rise)
{
    return share < rise ? share / rise : std::pow(1 - (share - rise) / (1 - rise), 2.0f);
}

void Play(const Layer& layer, std::vector<float>& to, std::minstd_rand& random)
{
    std::uniform_real_distribution<float> any(-1, 1);
    const auto noise = [&] { return any(random); };
    const auto start = size_t(layer.at * Rate), count = size_t(layer.length * Rate);
    to.resize(std::max(to.size(), start + count));
    Band first, second;
    float phase = 0, wander = 0;
    for (size_t i = 0; i < count; ++i)
    {
        const float share = float(i) / float(count), hertz = layer.from * std::pow(layer.to / layer.from, share),
                    time = float(i) / Rate;
        float value = 0;
        if (layer.kind == "noise")
        {
            wander += (noise() - wander) * 0.0004f; // slow changes make loops less monotonous
            const float moved = hertz * (layer.loops ? 1 + 30 * wander : 1);
            value = second(first(noise(), moved, layer.width), moved, layer.width) * 4 *
                    (layer.loops ? 1 + 20 * wander : Swell(share, 0.25f));
        }
        else if (layer.kind == "tone")
        {
            phase += hertz / Rate;
            value = (std::sin(phase * Turn) + 0.35f * std::sin(phase * 2.76f * Turn)) * std::exp(-5 * share) *
                    std::min(1.0f, time / 0.002f);
        }
        else if (layer.kind == "voice")
        {
            phase += hertz * (1 + 0.03f * std::sin(time * 34 * Turn) + 0.05f * noise()) / Rate;
            const float throat = 2 * (phase - std::floor(phase)) - 1 + 0.35f * noise();
            value = (first(throat, hertz * 4.3f, 2.5f) * 2 + second(throat, hertz * 8, 3)) * 1.6f *
                    Swell(share, 0.18f) * (0.8f + 0.2f * std::sin(time * 27 * Turn));
        }
        to[start + i] += value * layer.volume;
    }
}

void PlayGrains(const Layer& layer, std::vector<float>& to, std::minstd_rand& random)
{
    std::uniform_real_distribution<float> any(0, 1);
    for (int i = 0; i < layer.times; ++i)
    {
        const float hertz = layer.from * std::pow(layer.to / layer.from, any(random)), share = any(random);
        Layer grain{"tone", hertz, hertz * 0.8f, 0.006f + 0.012f * any(random),
                    layer.volume * (layer.loops ? 0.3f + 0.7f * any(random) : 1 - 0.7f * share)};
        grain.at = layer.at + share * layer.length;
        Play(grain, to, random);
    }
}

void CloseLoop(std::vector<float>& samples)
{
    constexpr size_t Over = Rate / 2;
    if (samples.size() < 3 * Over) return;
    const size_t kept = samples.size() - Over;
    for (size_t i = 0; i < Over; ++i)
    {
        const float share = float(i) / Over;
        samples[i] = samples[i] * std::sqrt(share) + samples[kept + i] * std::sqrt(1 - share);
    }
    samples.resize(kept);
}

// In decibels, over 50 ms.
float LoudestMoment(const std::vector<float>& samples)
{
    constexpr size_t Moment = Rate / 20;
    float sum = 0, most = 1e-9f;
    for (size_t i = 0; i < samples.size(); ++i)
    {
        sum += samples[i] * samples[i] - (i < Moment ? 0 : samples[i - Moment] * samples[i - Moment]);
        most = std::max(most, sum);
    }
    return 10 * std::log10(most / Moment);
}
}

Platform::Sound MakeNoise(const std::string& layers)
{
    std::minstd_rand random(uint32_t(layers.size()) * 7919 + 1); // the same at each build
    std::vector<float> samples;
    std::istringstream parts(layers);
    float loudness = -15;
    bool loops = false;
    for (std::string part; std::getline(parts, part, ',');)
    {
        if (std::sscanf(part.c_str(), " loudness %f", &loudness) == 1) continue;
        const Layer layer = ReadLayer(part);
        loops |= layer.loops;
        if (layer.kind == "grains")
            PlayGrains(layer, samples, random);
        else if (layer.kind == "noise" || layer.kind == "tone" || layer.kind == "voice")
            Play(layer, samples, random);
        else
            throw std::runtime_error(fmt::format("nobody plays \"{}\"", layer.kind));
    }
    if (loops) CloseLoop(samples);
    constexpr float Most = 0.8f;
    float loudest = 0.001f;
    for (const float value : samples)
        loudest = std::max(loudest, std::abs(value));
    const float gain = std::min(std::pow(10.0f, (loudness - LoudestMoment(samples)) / 20), Most / loudest);
    Platform::Sound sound{.rate = Rate, .channels = 1};
    for (const float value : samples)
        sound.samples.push_back(int16_t(value * gain * 32767));
    return sound;
}
