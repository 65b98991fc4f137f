#pragma once
#include <algorithm>
#include <cstdlib>
#include <random>
#include <string>
#include <vector>

namespace Platform::Testing
{
// Random inputs for a parser: half of them noise, half of them valid samples with a few changes. Each run gives the
// same ones. The environment variable CORVANE_WILD sets their number, such as CORVANE_WILD=1000000.
class FuzzInputs
{
public:
    // `letters` are those that noise consists of.
    FuzzInputs(std::vector<std::string> samples, std::string letters)
        : _samples(std::move(samples)), _letters(std::move(letters))
    {
    }

    static int Count()
    {
        const char* count = std::getenv("CORVANE_WILD");
        return count ? std::atoi(count) : 30'000;
    }
    std::string Next()
    {
        constexpr size_t MaxNoise = 60, MaxChanges = 4, MaxChangedLetters = 8;
        std::string input = Below(2) ? _samples[Below(_samples.size())] : "";
        if (input.empty())
            for (size_t i = Below(MaxNoise); i > 0; --i)
                input += Letter();
        for (size_t changes = Below(MaxChanges); changes > 0; --changes)
        {
            const size_t from = Below(input.size() + 1);
            const size_t size = Below(std::min(input.size() - from, MaxChangedLetters) + 1);
            const std::string part = input.substr(from, size);
            switch (Below(4))
            {
            case 0: input.erase(from, size); break;
            case 1: input.insert(Below(input.size() + 1), part); break; // repeats a part elsewhere
            case 2: input.insert(from, 1, Letter()); break;
            default: input.replace(from, size, size, char(_random())); // any byte, not only letters
            }
        }
        return input;
    }
    size_t Below(size_t limit) { return _random() % limit; } // a random number in [0, limit)

private:
    char Letter() { return _letters[Below(_letters.size())]; }

    std::vector<std::string> _samples;
    std::string _letters;
    std::mt19937 _random{8};
};
}
