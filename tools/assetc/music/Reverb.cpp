#include "Reverb.h"
#include <utility>

Reverb::Reverb(int sampleRate, float extraDelay)
{
    // Delays as in Freeverb, a well-known reverberator; these eight 1.7 times as long, for a larger hall.
    constexpr std::array Seconds{0.0353f, 0.0366f, 0.0338f, 0.0322f, 0.0289f, 0.0307f, 0.0269f, 0.0253f};
    const float rate = float(sampleRate);
    for (size_t i = 0; i < _delays.size(); ++i)
        _delays[i].samples.resize(size_t((Seconds[i] + extraDelay) * 1.7f * rate));
    _allPasses[0].samples.resize(size_t(0.0126f * rate + extraDelay * rate));
    _allPasses[1].samples.resize(size_t(0.0051f * rate + extraDelay * rate));
}

float Reverb::Next(float sample)
{
    constexpr float Feedback = 0.86f, Brightness = 0.55f, Spread = 0.5f;
    const auto advance = [](Delay& delay) -> float& { // returns the oldest sample, to be replaced
        float& oldest = delay.samples[delay.position];
        delay.position = (delay.position + 1) % delay.samples.size();
        return oldest;
    };
    float sum = 0;
    for (Delay& delay : _delays)
    {
        float& echo = advance(delay);
        delay.dull += Brightness * (echo - delay.dull);
        sum += echo;
        echo = sample + delay.dull * Feedback;
    }
    sum /= 8;
    for (Delay& delay : _allPasses)
    {
        float& kept = advance(delay);
        const float before = std::exchange(kept, sum + kept * Spread);
        sum = before - sum * Spread;
    }
    return sum;
}
