// How music is written:
//
//     file bgm/login.mp3
//     tempo 63, hall 35 (percent), loudness -25 (decibels), loops
//     harp 60 -20                          an instrument, its volume and side in percent; its notes follow
//     D4 F#4/2 -/1 D3+A3+D4/4 | D3+A3+D4~0.5/4
//
// "/" gives the beats (1 without it), "-" is a rest, "+" joins a chord, and "~" breaks it: here a note every 0.5 beats,
// up and down again. Bar lines are for the eye.
#include "Score.h"
#include <algorithm>
#include <fmt/format.h>
#include <sstream>
#include <stdexcept>

namespace
{
float PitchOf(const std::string& name) // "F#4", "Bb2"
{
    static constexpr int Steps[] = {9, 11, 0, 2, 4, 5, 7}; // A to G
    const size_t last = name.size() - 1;
    if (name.size() < 2 || name.size() > 3 || name[0] < 'A' || name[0] > 'G' || name[last] < '0' || name[last] > '8' ||
        (last == 2 && name[1] != '#' && name[1] != 'b'))
        throw std::runtime_error(fmt::format("\"{}\" is no note", name));
    return float(12 * (name[last] - '0' + 1) + Steps[name[0] - 'A'] + (last == 2 ? name[1] == '#' ? 1 : -1 : 0));
}

float CutNumber(std::string& word, char sign, float otherwise)
{
    const size_t at = word.find(sign);
    if (at == std::string::npos) return otherwise;
    const float number = std::stof(word.substr(at + 1));
    word.resize(at);
    return number;
}

float AddNotes(VoicePart& part, float from, std::string word)
{
    const float length = CutNumber(word, '/', 1), step = CutNumber(word, '~', 0);
    if (word == "-") return from + length;
    std::vector<float> chord;
    std::istringstream names(word);
    for (std::string name; std::getline(names, name, '+');)
        chord.push_back(PitchOf(name));
    if (step <= 0)
        for (const float pitch : chord)
            part.notes.push_back({from, length, pitch});
    else
        for (size_t i = 0; float(i) * step < length; ++i)
        {
            const size_t turn = std::max<size_t>(2 * chord.size() - 2, 1), k = i % turn;
            part.notes.push_back({from + float(i) * step, step * 2, chord[std::min(k, turn - k)]});
        }
    return from + length;
}
}

Score::Score(const std::string& text)
{
    std::istringstream lines(text);
    int number = 0;
    float at = 0;
    for (std::string line; std::getline(lines, line);)
        try
        {
            ++number;
            std::istringstream words(line);
            std::string first;
            if (!(words >> first) || first == "#") continue;
            if (first == "file")
                words >> file;
            else if (first == "tempo")
                words >> tempo;
            else if (first == "loudness")
                words >> loudness;
            else if (first == "hall")
            {
                words >> hall;
                hall /= 100;
            }
            else if (first == "loops")
                loops = true;
            else if (std::islower(uint8_t(first[0])))
            {
                VoicePart& part = parts.emplace_back(VoicePart{first});
                words >> part.volume >> part.side;
                part.volume /= 100;
                part.side /= 100;
                at = 0;
            }
            else
            {
                if (parts.empty()) throw std::runtime_error("notes without an instrument");
                do
                    if (first != "|") at = AddNotes(parts.back(), at, first);
                while (words >> first);
                beats = std::max(beats, at);
            }
        }
        catch (const std::exception& failure)
        {
            throw std::runtime_error(fmt::format("line {}: {}", number, failure.what()));
        }
}
