#pragma once
#include "sound/Speakers.h"
#include "testing/Testing.h"
#include <fmt/format.h>

namespace Platform::Testing
{
// Says what is played, with its volume.
struct RecordedSpeakers final : Speakers
{
    RecordedSpeakers() { Use(*this); }
    ~RecordedSpeakers() override { Close(); }
    uint32_t Start(const Voice& voice) override
    {
        last = voice;
        const uint32_t number = Speakers::Start(voice);
        Say(fmt::format("start:{}({:.2f}{})", number, voice.volume, voice.loops ? ",loops" : ""));
        return number;
    }
    void Change(uint32_t number, const Voice& to) override { Say(fmt::format("change:{}({:.2f})", number, (last = to).volume)); }
    void Stop(uint32_t number) override
    {
        Say(fmt::format("stop:{}", number));
        Speakers::Stop(number);
    }
    Voice last;
};
}
