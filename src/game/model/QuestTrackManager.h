#pragma once
#include "core/Singleton.h"
#include "runtime/Enumeration.h"
#include <glm/vec2.hpp>
#include <vector>

namespace GameMain
{
OPEN_ENUMERATION(EnumQuestTrackType, uint8_t, QuestTrackType_FindItem, QuestTrackType_DeliverItem, QuestTrackType_KillEnemy, QuestTrackType_TalkToNPC,
                 QuestTrackType_GoToLocation, QuestTrackType_CollectItem, QuestTrackType_UseItem)

struct QuestTrackObjective
{
    EnumQuestTrackType Type = QuestTrackType_FindItem;
    int32_t Id = 0;
    std::string Name, Description;
    bool IsCompleted = false;
    uint32_t ItemId = 0, NpcId = 0;
    glm::vec2 Location{0};
};

struct QuestTrack
{
    int32_t Id = 0;
    std::string Name, Description;
    std::vector<QuestTrackObjective> Objectives;
};

// The quests whose goals stand beside the world. No server announces any yet.
class QuestTrackManager : public Singleton<QuestTrackManager>
{
public:
    void Clear() { _questTracks.clear(); }
    const std::vector<QuestTrack>& GetTracks() const { return _questTracks; }

private:
    std::vector<QuestTrack> _questTracks;
};
}
