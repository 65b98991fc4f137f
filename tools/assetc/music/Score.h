#pragma once
#include <string>
#include <vector>

// A piece of music from a text file. Score.cpp explains how it is written.
struct Note
{
    float start, length; // beats
    float pitch;         // half tones, 69 = A4
};
struct VoicePart
{
    std::string instrument;
    float volume = 1;
    float side = 0; // -1 left to 1 right
    std::vector<Note> notes{};
};
struct Score
{
    explicit Score(const std::string& text); // throws for mistakes, with their line

    std::string file;     // address of the sound
    float tempo = 60;     // beats a minute
    float loudness = -24; // decibels, of the whole
    float reverb = 0.3f;  // strength of the hall's echo
    bool loops = false;   // the last sounds ring on in the first bar
    float beats = 0;      // of the longest part
    std::vector<VoicePart> parts;

private:
    void ReadLine(const std::string& line);
    void ReadNotes(const std::string& line);
    float _partBeats = 0; // of the last part, until now
};
