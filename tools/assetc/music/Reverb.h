#pragma once
#include <array>
#include <vector>

// The echo of a hall, for one channel: eight parallel delays of different lengths that grow dull, then two all-pass
// filters that spread the echoes (a Schroeder reverberator).
class Reverb
{
public:
    Reverb(int sampleRate, float extraDelay); // extraDelay: seconds; two channels with different ones sound wide
    float Next(float sample);                 // returns the echo of all samples so far

private:
    struct Delay
    {
        std::vector<float> samples; // a ring buffer
        size_t position = 0;
        float dull = 0; // state of a low-pass filter
    };
    std::array<Delay, 8> _delays;
    std::array<Delay, 2> _allPasses;
};
