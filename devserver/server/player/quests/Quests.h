#pragma once
#include "server/player/Feature.h"

namespace DevServer
{
// The player's quests, and what is missing for them.
class Quests final : public Feature
{
public:
    using Feature::Feature;
    void Start();
    bool IsUnderWay(const Quest& quest) const;
    void TakeMainQuest();                       // the one for the player's level, unless there is one already
    bool SpeakTo(const Npc& npc, uint32_t vid); // false if none of the player's quests involves this NPC
    void Take(uint16_t index);
    void Restart(uint16_t index); // throws if there is no such quest
    void End(const Quest& quest);
    void Achieve(QuestObjective objective) { _character->objectives.insert(objective); }
    void CountKill(uint32_t race);
    uint32_t KillsLeft(const Quest& quest, const Kills& wanted) const;
    uint32_t CountMissing(const Quest& quest);
    const Quest* TrackedQuest() const; // the one whose goal the guide shows; null = none

private:
    void Announce(const Quest& quest);

    uint16_t _trackedQuest = 0; // the quest that was taken last
};
}
