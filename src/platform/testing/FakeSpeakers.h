#pragma once
#include "assets/Assets.h"
#include "sound/Speakers.h"
#include "testing/Testing.h"
#include <fmt/format.h>

namespace Platform::Testing
{
// Records all calls with the number of the voice and its volume, such as "start:1(0.50,loops) stop:1".
struct RecordedSpeakers final : Speakers
{
    RecordedSpeakers() { Use(*this); }
    ~RecordedSpeakers() override { Close(); }
    uint32_t Start(const Voice& voice) override
    {
        last = voice;
        const uint32_t number = Speakers::Start(voice);
        RecordEvent(fmt::format("start:{}({:.2f}{})", number, voice.volume, voice.loops ? ",loops" : ""));
        return number;
    }
    void Change(uint32_t number, const Voice& to) override
    {
        last = to;
        RecordEvent(fmt::format("change:{}({:.2f})", number, to.volume));
    }
    void Stop(uint32_t number) override
    {
        RecordEvent(fmt::format("stop:{}", number));
        Speakers::Stop(number);
    }
    Voice last; // as it was started or changed last
};

// Remembers the voices of each sound that could be heard.
struct VoiceRecorder final : Speakers
{
    VoiceRecorder() { Use(*this); }
    ~VoiceRecorder() override { Close(); }
    uint32_t Start(const Voice& voice) override
    {
        const uint32_t number = Speakers::Start(voice);
        if (voice.volume > 0) heard[voice.sound.Get()].push_back(number);
        return number;
    }
    // The numbers of all voices that have played this file.
    const std::vector<uint32_t>& Of(const std::string& file) { return heard[Assets::LoadNow<Sound>(file).Get()]; }
    int Count(const std::string& file) { return int(Of(file).size()); }

    std::map<const Sound*, std::vector<uint32_t>> heard;
};
}
