#include "model/GameNotice.h"
#include "model/GameChat.h"
#include "model/events/MessageEvents.h"

namespace GameMain
{
namespace
{
// Returns whether to show the notice now, and updates its data if it is due.
bool UpdateNotice(const GameNotice& notice, GameNoticeData& data)
{
    constexpr int32_t Endless = -1;
    if (notice.DisplayInterval == 0) return false;
    const LocalTime now = Clock::LocalNow();
    const bool isNew = data.LastDisplayDate == NoDate;
    if (!isNew && now - data.LastDisplayDate < std::chrono::seconds(notice.DisplayInterval)) return false;
    data.LastDisplayDate = now;
    if (isNew) return false; // a new notice first waits for its interval
    ++data.DisplayCount;
    return notice.RepetitionCount == Endless || data.DisplayCount <= notice.RepetitionCount;
}
}

void ShowNotices(std::span<const GameNotice> notices, std::map<int32_t, GameNoticeData>& dataById)
{
    const auto& screens = MessageEvents::Instance();
    for (const GameNotice& notice : notices)
    {
        if (!UpdateNotice(notice, dataById[notice.Id])) continue;
        switch (notice.Type)
        {
        case EnumNoticeType::Notice: screens.OnReceiveBigNoticeMessage(notice.Content); break;
        case EnumNoticeType::Chat: break; // only in the chat
        case EnumNoticeType::SmallNotice: screens.OnReceiveNoticeMessage(notice.Content); break;
        case EnumNoticeType::Normal: screens.OnReceiveInfoMessage(notice.Content); break;
        default: continue; // this client doesn't show marquees
        }
        GameChat::Instance().AppendChat(CHAT_TYPE_NOTICE, notice.Content);
    }
}
}
