#pragma once
#include "net/packets/CGPlay.h"
#include "server/player/Feature.h"

namespace DevServer
{
// The player's quests and their progress. The last page of a quest says what it asks for.
class Quests final : public Feature
{
public:
    using Feature::Feature;
    void Start();
    bool IsUnderWay(const Quest& quest) const;
    const Quest* TrackedQuest() const; // the one whose goal the guide shows; null = none
    void TakeMainQuest();              // the one for the player's level, unless there is one already
    // `isFollowUp`: another quest has led to it, so the player hasn't asked for it.
    void Take(uint16_t index, bool isFollowUp = false);
    void Restart(uint16_t index); // throws if there is no such quest
    void Complete(const Quest& quest);
    bool OpenDialogOf(const Npc& npc, uint32_t vid); // false if none of the player's quests involves this NPC

    // ---- progress
    void Achieve(QuestObjective objective) { _character->objectives.insert(objective); }
    void CountKill(uint32_t race);
    uint32_t KillsLeft(const Quest& quest, const Kills& wanted) const;
    uint32_t CountMissing(const Quest& quest); // kills, items and objectives; 0 = the NPC gives the reward

private:
    void PressButton(const PacketCGScriptButton& request);
    void Announce(const Quest& quest); // adds it to the client's list, with a button
};
}
