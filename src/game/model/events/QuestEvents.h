#pragma once
#include "core/BusEvent.h"

namespace GameMain
{
// Quests and the questions that they ask.
struct QuestEvents : Singleton<QuestEvents>
{
    EVENT_RAISED_BY(EventQuestReceive, OnQuestReceive, int32_t /*questIndex*/, std::string /*name*/,
                    std::string /*iconType*/, std::string /*iconFile*/)
    EVENT_RAISED_BY(EventQuestClear, OnQuestClear, int32_t /*questIndex*/)
    EVENT_RAISED_BY(EventRefreshQuest, RefreshQuest)
    // Another player's quest asks this player to agree.
    EVENT_RAISED_BY(EventQuestConfirm, OnQuestConfirm, uint32_t /*pid*/, std::string /*message*/,
                    int32_t /*timeoutSeconds*/)
};
}
