#include "Synth.h"
#include <algorithm>
#include <array>
#include <cmath>
#include <fmt/format.h>
#include <numbers>

namespace
{
constexpr int Rate = 32000, TableSize = 2048;
constexpr size_t Slow = 16; // samples
constexpr float Round = 2 * std::numbers::pi_v<float>;

struct Instrument
{
    const char* name;
    std::array<float, 10> partials; // how strong each overtone is; those above follow the last one
    float attack, release;          // seconds
    float decay = 0;                // how fast it fades while it sounds, a second; 0: it is held
    float dulls = 0;                // how fast its overtones fade, a second
    float vibrato = 0;              // half tones
    float detune = 0;               // half tones between three that play together; 0: one plays
    float breath = 0;               // noise in it
    float sweep = 0;                // half tones that it begins above
};

constexpr Instrument Instruments[] = {
    {"strings", {0.75f, 0.5f, 0.38f, 0.3f, 0.23f, 0.18f, 0.14f, 0.11f, 0.09f, 0.07f}, 1.1f, 1.8f, 0, 0, 0.05f, 0.07f},
    {"violins",
     {0.9f, 0.6f, 0.5f, 0.4f, 0.3f, 0.24f, 0.18f, 0.13f, 0.1f, 0.08f},
     0.45f,
     1.1f,
     0,
     0,
     0.14f,
     0.06f,
     0.01f},
    {"cello",
     {0.8f, 0.7f, 0.5f, 0.4f, 0.28f, 0.2f, 0.15f, 0.11f, 0.08f, 0.06f},
     0.22f,
     0.6f,
     0,
     0.15f,
     0.11f,
     0.03f,
     0.004f},
    {"horn",
     {0.9f, 0.7f, 0.5f, 0.32f, 0.2f, 0.12f, 0.08f, 0.05f, 0.03f, 0.02f},
     0.14f,
     0.5f,
     0,
     0.3f,
     0.05f,
     0.025f,
     0.004f},
    {"flute", {1, 0.42f, 0.24f, 0.12f, 0.06f, 0.03f}, 0.1f, 0.35f, 0, 0.2f, 0.14f, 0, 0.06f},
    {"harp", {0.9f, 0.6f, 0.46f, 0.36f, 0.28f, 0.22f, 0.17f, 0.13f, 0.1f, 0.08f}, 0.003f, 0.9f, 1.2f, 2},
    {"bell", {1, 0.05f, 0, 0.3f, 0, 0, 0.1f, 0, 0, 0.05f}, 0.003f, 1.6f, 1.4f, 3, 0, 0.02f},
    {"drum", {1, 0.2f}, 0.006f, 0.5f, 5, 12, 0, 0, 0.02f, 9},
    {"tap", {1, 0.25f, 0.12f}, 0.0015f, 0.03f, 42, 60, 0, 0, 0.25f, 7},
    {"air", {0.02f}, 0.05f, 0.12f, 9, 0, 0, 0, 1},
};

using Table = std::array<float, TableSize + 1>;

Table MakeTable(const Instrument& instrument, float frequency, int most)
{
    Table table{};
    const auto& known = instrument.partials;
    for (int k = 0; k < most && frequency * float(k + 1) < Rate * 0.45f; ++k)
    {
        const float strength = size_t(k) < known.size()
                                   ? known[size_t(k)]
                                   : known.back() * std::pow(float(known.size()) / float(k + 1), 2.0f);
        if (strength > 0)
            for (size_t i = 0; i < table.size(); ++i)
                table[i] += strength * std::sin(Round * float(k + 1) * float(i) / TableSize);
    }
    return table;
}

struct Stage
{
    std::vector<float> left, right;
    bool loops;
    size_t Place(size_t i) const { return loops ? i % left.size() : i; }
};

void PlayNote(Stage& stage, const Instrument& instrument, float pitch, size_t start, float seconds, float volume,
              float side)
{
    const float frequency = 440 * std::exp2((pitch - 69) / 12), decay = instrument.decay * std::sqrt(frequency / 440),
                cut = std::min(1.0f, frequency * 9 / Rate);
    const Table bright = MakeTable(instrument, frequency, 28), dull = MakeTable(instrument, frequency, 1);
    const int players = instrument.detune > 0 ? 3 : 1;
    const size_t count = size_t((seconds + instrument.release) * Rate);
    const auto loudAt = [&](float time) {
        const float fall = seconds > time ? 1 : std::max(0.0f, 1 - (time - seconds) / instrument.release);
        return std::min(1.0f, time / instrument.attack) * std::exp(-decay * time) * fall * fall;
    };
    uint32_t noise = uint32_t(start) * 2654435761u + uint32_t(pitch);
    for (int player = 0; player < players; ++player)
    {
        const float off = instrument.detune * float(player - players / 2),
                    place = std::clamp(side + (players > 1 ? 0.5f * float(player - 1) : 0), -1.0f, 1.0f);
        const float toLeft = std::cos((place + 1) * Round / 8) * volume / float(players),
                    toRight = std::sin((place + 1) * Round / 8) * volume / float(players);
        float phase = float(player) * 0.37f, air = 0;
        float step = 0, clear = 1, loud = 0, louder = 0;
        for (size_t i = 0; i < count; ++i)
        {
            const size_t at = stage.Place(start + i);
            if (at >= stage.left.size()) break;
            if (i % Slow == 0) // values that change slowly
            {
                // The hand begins to tremble after a while.
                const float time = float(i) / Rate, late = std::clamp(time * 2 - 0.6f, 0.0f, 1.0f);
                const float bend = off +
                                   instrument.vibrato * late * std::sin(Round * (4.9f + 0.3f * float(player)) * time) +
                                   instrument.sweep * std::exp(-time * 45);
                step = frequency * (1 + bend * 0.05946f) / Rate;
                if (instrument.dulls > 0) clear = std::exp(-time * instrument.dulls) * 0.9f + 0.1f;
                louder = (loudAt(time + float(Slow) / Rate) - loud) / Slow;
            }
            loud += louder;
            phase += step;
            phase -= std::floor(phase);
            const float spot = phase * TableSize, part = spot - std::floor(spot);
            const auto read = [&](const Table& table) {
                return std::lerp(table[size_t(spot)], table[size_t(spot) + 1], part);
            };
            float value = read(bright);
            if (clear < 1) value = std::lerp(read(dull), value, clear);
            if (instrument.breath > 0)
            {
                noise = noise * 1664525 + 1013904223;
                air += cut * (float(int32_t(noise)) / 2147483648.0f - air);
                value += air * instrument.breath * 3;
            }
            stage.left[at] += value * loud * toLeft;
            stage.right[at] += value * loud * toRight;
        }
    }
}

// The echo of a hall: eight delays of different lengths that grow dull, spread by two more.
class Hall
{
public:
    explicit Hall(float spread)
    {
        constexpr float Ways[] = {0.0353f, 0.0366f, 0.0338f, 0.0322f, 0.0289f, 0.0307f, 0.0269f, 0.0253f};
        for (size_t i = 0; i < _ways.size(); ++i)
            _ways[i].echo.resize(size_t((Ways[i] + spread) * 1.7f * Rate));
        _spreaders[0].resize(size_t(0.0126f * Rate + spread * Rate));
        _spreaders[1].resize(size_t(0.0051f * Rate + spread * Rate));
    }
    float Answer(float sound)
    {
        float sum = 0;
        for (Way& way : _ways)
        {
            float& echo = way.echo[way.at];
            way.at = (way.at + 1) % way.echo.size();
            way.dull += 0.55f * (echo - way.dull);
            sum += echo;
            echo = sound + way.dull * 0.86f;
        }
        sum /= 8;
        for (size_t i = 0; i < _spreaders.size(); ++i)
        {
            float& kept = _spreaders[i][_at[i]];
            _at[i] = (_at[i] + 1) % _spreaders[i].size();
            const float before = std::exchange(kept, sum + kept * 0.5f);
            sum = before - sum * 0.5f;
        }
        return sum;
    }

private:
    struct Way
    {
        std::vector<float> echo;
        size_t at = 0;
        float dull = 0;
    };
    std::array<Way, 8> _ways;
    std::array<std::vector<float>, 2> _spreaders;
    std::array<size_t, 2> _at{};
};

void AddHall(std::vector<float>& side, float amount, bool loops, float spread)
{
    Hall hall(spread);
    const std::vector<float> dry = side;
    if (loops)
        for (const float sound : dry)
            hall.Answer(sound); // so that the end is still heard in the beginning
    for (size_t i = 0; i < dry.size(); ++i)
        side[i] = dry[i] + hall.Answer(dry[i]) * amount * 2;
}

// Phones play nothing below 250 Hz, so higher tones have to carry the piece.
void Brighten(std::vector<float>& side)
{
    constexpr float Hertz = 260, Less = 0.5f;
    const float share = 1 - std::exp(-Round * Hertz / Rate);
    float low = 0;
    const auto step = [&](float sound) {
        low += share * (sound - low);
        return sound - Less * low;
    };
    for (size_t i = side.size() - std::min<size_t>(side.size(), Rate); i < side.size(); ++i)
        step(side[i]); // as at the end of the loop
    for (float& sound : side)
        sound = step(sound);
}
}

Platform::Sound Play(const Score& score)
{
    constexpr float Tail = 0.5f; // seconds after the last note, if the piece doesn't loop
    const float beat = 60 / score.tempo;
    const size_t length = size_t((score.beats * beat + (score.loops ? 0 : Tail)) * Rate);
    Stage stage{std::vector<float>(length), std::vector<float>(length), score.loops};
    for (const VoicePart& part : score.parts)
    {
        const auto instrument =
            std::ranges::find(Instruments, part.instrument, [](const Instrument& i) { return std::string(i.name); });
        if (instrument == std::end(Instruments))
            throw std::runtime_error(fmt::format("nobody plays \"{}\"", part.instrument));
        for (const Note& note : part.notes)
            PlayNote(stage, *instrument, note.pitch, size_t(note.from * beat * Rate), note.length * beat, part.volume,
                     part.side);
    }
    AddHall(stage.left, score.hall, score.loops, 0);
    AddHall(stage.right, score.hall, score.loops, 0.0007f);
    if (score.loops)
        for (std::vector<float>* side : {&stage.left, &stage.right})
            Brighten(*side);

    double power = 0;
    for (size_t i = 0; i < length; ++i)
        power += double(stage.left[i]) * stage.left[i] + double(stage.right[i]) * stage.right[i];
    const float gain = std::pow(10.0f, score.loudness / 20) / float(std::sqrt(power / double(2 * length)) + 1e-9);
    Platform::Sound sound{.rate = Rate, .channels = 2};
    for (size_t i = 0; i < length; ++i)
        for (const float value : {stage.left[i], stage.right[i]})
        {
            const float end = score.loops ? 1 : std::min(1.0f, float(length - i) / (0.1f * Rate));
            sound.samples.push_back(int16_t(std::lround(std::tanh(value * gain * end) * 32000)));
        }
    return sound;
}
