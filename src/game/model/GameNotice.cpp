#include "model/GameNotice.h"
#include "model/GameChat.h"
#include "model/events/MessageEvents.h"

namespace GameMain
{
namespace
{
// Returns whether to show the notice now, and counts it if it is due.
bool IsToShow(const GameNotice& notice, GameNoticeData& count)
{
    const LocalTime now = Clock::LocalNow();
    const bool isNew = count.LastDisplayDate == NoDate;
    if (notice.DisplayInterval == 0 ||
        (!isNew && now - count.LastDisplayDate < std::chrono::seconds(notice.DisplayInterval)))
        return false;
    count.LastDisplayDate = now;
    if (isNew) return false;
    ++count.DisplayCount;
    return notice.RepetitionCount == -1 || count.DisplayCount <= notice.RepetitionCount;
}
}

void ShowNotices(std::span<const GameNotice> notices, std::map<int32_t, GameNoticeData>& counts)
{
    const auto& screens = MessageEvents::Instance();
    for (const GameNotice& notice : notices)
    {
        if (!IsToShow(notice, counts[notice.Id])) continue;
        switch (notice.Type)
        {
        case EnumNoticeType::Notice: screens.OnReceiveBigNoticeMessage(notice.Content); break;
        case EnumNoticeType::Chat: break;
        case EnumNoticeType::SmallNotice: screens.OnReceiveNoticeMessage(notice.Content); break;
        case EnumNoticeType::Normal: screens.OnReceiveInfoMessage(notice.Content); break;
        default: continue;
        }
        GameChat::Instance().AppendChat(CHAT_TYPE_NOTICE, notice.Content);
    }
}
}
