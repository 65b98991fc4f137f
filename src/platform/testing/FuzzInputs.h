#pragma once
#include <algorithm>
#include <cstdlib>
#include <random>
#include <string>
#include <vector>

namespace Platform::Testing
{
// Random inputs: noise, and good samples with a few changes; the same ones in each run. CORVANE_WILD=1000000 asks for
// that many.
class FuzzInputs
{
public:
    // Noise consists of these letters.
    FuzzInputs(std::vector<std::string> samples, std::string letters)
        : _samples(std::move(samples)), _letters(std::move(letters))
    {
    }

    static int Count()
    {
        const char* given = std::getenv("CORVANE_WILD");
        return given ? std::atoi(given) : 30'000;
    }
    std::string Next()
    {
        std::string made = Below(2) ? _samples[Below(_samples.size())] : "";
        if (made.empty())
            for (size_t i = Below(60); i > 0; --i)
                made += Letter();
        for (size_t changes = Below(4); changes > 0; --changes)
        {
            const size_t from = Below(made.size() + 1), size = Below(std::min(made.size() - from, size_t(8)) + 1);
            const std::string part = made.substr(from, size);
            switch (Below(4))
            {
            case 0: made.erase(from, size); break;
            case 1: made.insert(Below(made.size() + 1), part); break;
            case 2: made.insert(from, 1, Letter()); break;
            default: made.replace(from, size, size, char(_random()));
            }
        }
        return made;
    }
    size_t Below(size_t limit) { return _random() % limit; }

private:
    char Letter() { return _letters[Below(_letters.size())]; }

    std::vector<std::string> _samples;
    std::string _letters;
    std::mt19937 _random{8};
};
}
