#pragma once
#include "core/Singleton.h"
#include "runtime/Enumeration.h"
#include "runtime/Find.h"
#include <glm/vec2.hpp>
#include <vector>

namespace GameMain
{
OPEN_ENUMERATION(EnumQuestTrackType, uint8_t, QuestTrackType_FindItem, QuestTrackType_DeliverItem,
                 QuestTrackType_KillEnemy, QuestTrackType_TalkToNPC, QuestTrackType_GoToLocation,
                 QuestTrackType_CollectItem, QuestTrackType_UseItem)

// A goal of a tracked quest, such as enemies to kill or a person to talk to.
struct QuestTrackObjective
{
    QuestTrackObjective(int32_t id, EnumQuestTrackType type, std::string name, std::string description)
        : Type(type), Id(id), Name(std::move(name)), Description(std::move(description))
    {
    }
    void Complete() { IsCompleted = true; }
    void UnComplete() { IsCompleted = false; }
    void SetItem(uint32_t itemId) { ItemId = itemId; }
    void SetNpc(uint32_t npcId) { NpcId = npcId; }
    void SetLocation(float x, float y) { Location = {x, y}; }

    EnumQuestTrackType Type;
    int32_t Id;
    std::string Name, Description;
    bool IsCompleted = false;
    uint32_t ItemId = 0, NpcId = 0; // 0 = none
    glm::vec2 Location{0};
};

class QuestTrack
{
public:
    QuestTrack(int32_t id, std::string name, std::string description)
        : Id(id), Name(std::move(name)), Description(std::move(description))
    {
    }
    void AddObjective(QuestTrackObjective objective) { _objectives.push_back(std::move(objective)); }
    void RemoveObjective(int32_t id) { EraseBy(_objectives, id, &QuestTrackObjective::Id); }
    QuestTrackObjective* GetObjective(int32_t id) // or null
    {
        return FindBy(_objectives, id, &QuestTrackObjective::Id);
    }
    const std::vector<QuestTrackObjective>& GetObjectives() const { return _objectives; }

    int32_t Id;
    std::string Name, Description;

private:
    std::vector<QuestTrackObjective> _objectives;
};

// The quests whose goals are shown beside the game world. No server sends any yet.
class QuestTrackManager : public Singleton<QuestTrackManager>
{
public:
    void Clear() { _questTracks.clear(); }
    void RegisterQuestTrack(QuestTrack track) { _questTracks.push_back(std::move(track)); }
    void UnRegisterQuestTrack(int32_t id) { EraseBy(_questTracks, id, &QuestTrack::Id); }
    QuestTrack* GetQuestTrack(int32_t id) { return FindBy(_questTracks, id, &QuestTrack::Id); } // or null
    const std::vector<QuestTrack>& GetTracks() const { return _questTracks; }

private:
    std::vector<QuestTrack> _questTracks;
};
}
