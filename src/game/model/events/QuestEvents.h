#pragma once
#include "core/BusEvent.h"

namespace GameMain
{
// Quests and the questions that they ask.
struct QuestEvents : Singleton<QuestEvents>
{
    BUS_EVENT(EventQuestReceive, OnQuestReceive, int32_t /*idx*/, std::string /*name*/, std::string /*iconType*/,
              std::string /*iconFile*/)
    BUS_EVENT(EventQuestClear, OnQuestClear, int32_t /*idx*/)
    BUS_EVENT(EventRefreshQuest, RefreshQuest)
    BUS_EVENT(EventQuestConfirm, OnQuestConfirm, uint32_t /*pid*/, std::string /*message*/, int32_t /*timeout*/)
};
}
