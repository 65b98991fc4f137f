#pragma once
#include "core/Dates.h"
#include "runtime/Enumeration.h"
#include <map>
#include <span>
#include <string>

namespace GameMain
{
// How a notice is shown: as an announcement, only in the chat, at the top, at the bottom, or not at all.
ENUMERATION(EnumNoticeType, uint8_t, Notice, Chat, SmallNotice, Normal, Marquee)

// A text by the server's operators that is shown repeatedly.
struct GameNotice
{
    int32_t Id = 0;
    EnumNoticeType Type = EnumNoticeType::Notice;
    std::string Content;
    LocalTime DisplayDate{};     // not used yet
    int32_t DisplayInterval = 0; // seconds, 0 = never
    int32_t RepetitionCount = 0; // -1 = endless

    static void Fields(auto& self, auto&& json)
    {
        json("id", self.Id);
        json("content", self.Content);
        json("type", self.Type);
        json("display_date", self.DisplayDate);
        json("display_interval", self.DisplayInterval);
        json("repetition_count", self.RepetitionCount);
    }
};

// How often a notice was due. Kept when the notices are fetched again.
struct GameNoticeData
{
    int32_t NoticeId = 0;
    int32_t DisplayCount = 0; // also counts after the last repetition
    LocalTime LastDisplayDate = NoDate;
};

// Shows the notices that are due, also in the chat. A new notice first waits for its interval. The main screen calls
// this once a second.
void ShowNotices(std::span<const GameNotice> notices, std::map<int32_t, GameNoticeData>& dataById);
}
