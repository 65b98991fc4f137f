// How music is written:
//
//     # First light                        a comment
//     file bgm/login.mp3                   address of the sound, Ogg Vorbis whatever its ending
//     tempo 63                             beats a minute
//     hall 35                              strength of the echo in percent
//     loudness -25                         decibels
//     loops                                the end leads into the beginning
//     harp 60 -20                          an instrument, its volume and side in percent; its notes follow
//     D4 F#4/2 -/1 D3+A3+D4/4 | D3+A3+D4~0.5/4
//
// "/" gives the beats (1 without it), "-" is a rest, "+" joins a chord, and "~" breaks it: here a note every 0.5 beats,
// up and down again. Bar lines have no meaning. The parts of all instruments begin together.
#include "Score.h"
#include <algorithm>
#include <fmt/format.h>
#include <sstream>
#include <stdexcept>

namespace
{
constexpr float HalfTones = 12; // in an octave

float ParsePitch(const std::string& name) // "F#4", "Bb2"
{
    static constexpr int FromC[] = {9, 11, 0, 2, 4, 5, 7}; // half tones of A to G
    const size_t last = name.size() - 1;
    const bool isAltered = name.size() == 3;
    if (name.size() < 2 || name.size() > 3 || name[0] < 'A' || name[0] > 'G' || name[last] < '0' || name[last] > '8' ||
        (isAltered && name[1] != '#' && name[1] != 'b'))
        throw std::runtime_error(fmt::format("\"{}\" is no note", name));
    // Half tones are counted from octave -1, so that A4 is 69.
    const float octave = float(name[last] - '0' + 1), step = float(FromC[name[0] - 'A']);
    const float alteration = !isAltered ? 0 : name[1] == '#' ? 1 : -1;
    return HalfTones * octave + step + alteration;
}

// Removes `sign` and the number after it from the end of a word. Returns the number, or the fallback without a sign.
float TakeNumberAfter(char sign, std::string& word, float fallback)
{
    const size_t position = word.find(sign);
    if (position == std::string::npos) return fallback;
    const float number = std::stof(word.substr(position + 1));
    word.resize(position);
    return number;
}

// Adds a note, a chord or a rest. Returns the beat at which it ends.
float AddNotes(VoicePart& part, float start, std::string word)
{
    const float length = TakeNumberAfter('/', word, 1);
    const float interval = TakeNumberAfter('~', word, 0); // between the notes of a broken chord; 0: all play together
    if (word == "-") return start + length;
    std::vector<float> chord;
    std::istringstream names(word);
    for (std::string name; std::getline(names, name, '+');)
        chord.push_back(ParsePitch(name));
    if (interval <= 0)
        for (const float pitch : chord)
            part.notes.push_back({start, length, pitch});
    else
        for (size_t i = 0; float(i) * interval < length; ++i)
        {
            const size_t period = std::max<size_t>(2 * chord.size() - 2, 1); // notes until it begins again
            const size_t step = i % period;                                  // up, then down again
            part.notes.push_back({start + float(i) * interval, interval * 2, chord[std::min(step, period - step)]});
        }
    return start + length;
}
}

Score::Score(const std::string& text)
{
    std::istringstream lines(text);
    int number = 0;
    for (std::string line; std::getline(lines, line);)
        try
        {
            ++number;
            ReadLine(line);
        }
        catch (const std::exception& failure)
        {
            throw std::runtime_error(fmt::format("line {}: {}", number, failure.what()));
        }
}

void Score::ReadLine(const std::string& line)
{
    std::istringstream words(line);
    std::string keyword;
    if (!(words >> keyword) || keyword == "#") return;
    if (keyword == "file")
        words >> file;
    else if (keyword == "tempo")
        words >> tempo;
    else if (keyword == "loudness")
        words >> loudness;
    else if (keyword == "hall")
    {
        words >> reverb;
        reverb /= 100;
    }
    else if (keyword == "loops")
        loops = true;
    else if (std::islower(uint8_t(keyword[0]))) // an instrument
    {
        VoicePart& part = parts.emplace_back(VoicePart{keyword});
        words >> part.volume >> part.side;
        part.volume /= 100;
        part.side /= 100;
        _partBeats = 0;
    }
    else
        ReadNotes(line);
}

void Score::ReadNotes(const std::string& line)
{
    if (parts.empty()) throw std::runtime_error("notes without an instrument");
    std::istringstream words(line);
    for (std::string word; words >> word;)
        if (word != "|") _partBeats = AddNotes(parts.back(), _partBeats, word);
    beats = std::max(beats, _partBeats);
}
