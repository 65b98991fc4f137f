#include "model/EventManager.h"
#include "model/GameMail.h"
#include "model/GameQuest.h"
#include "model/QuestManager.h"
#include "model/events/PopupEvents.h"
#include "model/events/QuestEvents.h"
#include "session/GameNetworkStream.h"

namespace GameMain
{
namespace
{
// The flags tell which numbers the packet contains. A text is missing if it is blank.
void UpdateQuest(GameQuest& quests, const PacketGCQuestInfo& packet)
{
    const uint32_t id = packet.Index;
    if (!quests.IsQuest(id)) quests.MakeQuest(id);
    if (!IsBlank(packet.Title)) quests.SetQuestTitle(id, packet.Title);
    if (!IsBlank(packet.ClockName)) quests.SetQuestClockName(id, packet.ClockName);
    if (!IsBlank(packet.CounterName)) quests.SetQuestCounterName(id, packet.CounterName);
    if (!IsBlank(packet.IconFileName)) quests.SetQuestIconFileName(id, packet.IconFileName);
    if (packet.Flag & QUEST_SEND_CLOCK_VALUE) quests.SetQuestClockValue(id, packet.ClockValue);
    if (packet.Flag & QUEST_SEND_COUNTER_VALUE) quests.SetQuestCounterValue(id, packet.CounterValue);
}
}

template<> void GameNetworkStream::Recv(const PacketGCQuestInfo& packet)
{
    GameQuest& quests = GameQuest::Instance();
    switch (packet.QuestType)
    {
    case QUEST_PACKET_TYPE_BEGIN:
        quests.RegisterQuest({.Id = packet.Index,
                              .IconFileName = packet.IconFileName,
                              .CounterValue = packet.CounterValue,
                              .CounterName = packet.CounterName,
                              .ClockValue = packet.ClockValue,
                              .ClockName = packet.ClockName,
                              .Title = packet.Title});
        break;
    case QUEST_PACKET_TYPE_UPDATE: UpdateQuest(quests, packet); break;
    case QUEST_PACKET_TYPE_END: quests.DeleteQuest(packet.Index); break;
    default: break;
    }
    QuestEvents::Instance().RefreshQuest();
}

template<> void GameNetworkStream::Recv(const PacketGCScript& packet)
{
    const int32_t eventSet = EventManager::Instance().RegisterEventSetFromString(packet.Message);
    if (eventSet != -1) PopupEvents::Instance().OpenQuestWindow(packet.Skin, eventSet, packet.TargetVID);
}

template<> void GameNetworkStream::Recv(const PacketGCScriptBinary& packet)
{
    if (packet.Type == BinaryType_RewardItem) QuestManager::Instance().SetQuestRewardItems(packet.QuestRewardItems);
}

template<> void GameNetworkStream::Recv(const PacketGCQuestConfirm& packet)
{
    QuestEvents::Instance().OnQuestConfirm(packet.RequestPID, packet.Message, packet.Timeout);
    Log::Info("RecvQuestConfirmPacket pid={}", packet.RequestPID);
}

template<> void GameNetworkStream::Recv(const PacketGCMail& packet) { GameMail::Instance().HandleMailPacket(packet); }

void GameNetworkStream::RegisterQuestHandlers()
{
    On<PacketGCQuestInfo>({Phase_Game});
    On<PacketGCScript>({Phase_Game});
    On<PacketGCScriptBinary>({Phase_Game});
    On<PacketGCQuestConfirm>({Phase_Game});
    On<PacketGCMail>({Phase_Game});
}
}
